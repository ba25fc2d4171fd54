#pragma once

#include "document/pictures/picture.h"
#include "foundation/files/path.h"

class JOV_VektPathList;

/// How an outline is filled with a repeated picture. A value; copies share the picture.
///
/// The tiles begin at the top left corner of the object's box and are turned and sheared about its
/// centre. Lengths are in inches, angles in degrees.
struct JOV_VektPatternFill {
  enum SourceType : int { kLibrary = 0, kFile = 1, kPatternFile = 2 };
  enum OffsetType : int { kNoOffset = 0, kRow = 1, kColumn = 2 };

  JOV_VektPicture::Ptr m_pPicture;  // nothing is drawn without one
  JOV_Path m_pathSource;            // the file that the user chose
  SourceType m_nSourceType = kLibrary;
  long m_nDpiX = 72;  // of the picture
  long m_nDpiY = 72;
  /// The design and the pattern of the library that it is, or 0.
  uint32_t m_nDataId3 = 0;
  uint32_t m_nDataId4 = 0;

  double m_fOriginX = 0;
  double m_fOriginY = 0;
  double m_fWidth = 1;  // of one tile
  double m_fHeight = 1;
  double m_fRotate = 0;
  double m_fSkew = 0;
  OffsetType m_nOffsetType = kNoOffset;
  double m_fOffset = 0;           // by which every second row or column is shifted
  bool m_bTransformSync = false;  // the tiles are turned, scaled and flipped with the object
  bool m_bMirrorH = false;        // every second column
  bool m_bMirrorV = false;        // every second row

  /// The same picture, laid in the same way or by the shapes, which may be turned differently.
  bool operator==(const JOV_VektPatternFill& other) const;

  /// Takes the picture of a picture file or a pattern file of the library. False, changing nothing,
  /// when it can't be read.
  bool SetImageFile(const JOV_Path& path);
  /// With its resolution.
  void SetPicture(JOV_VektPicture::Ptr picture);
  /// The picture's true size.
  double GetImageWidthInches() const;
  double GetImageHeightInches() const;

  /// Paints the tiles of an object with this box, in document units, all over the context's clip.
  void Render(JOV_GfxContext2d& context, const JOV_Rect<double>& box, double alpha = 1) const;

  /// Leaves the tiles where they are on the page when the object gets another box.
  void ChangeBox(const JOV_Rect<double>& from, const JOV_Rect<double>& to);
  /// Takes the tiles along with an object that a transform has just brought from a box to where its
  /// outline is now. A flip mirrors the picture where no more than one is seen: of several, every
  /// second one alone could be.
  void Transform(const Matrix3x3& matrix, const JOV_Rect<double>& from,
                 const JOV_VektPathList& outline);

  /// Makes one tile fill the outline, in the picture's proportions and at its present angle.
  void Cover(const JOV_VektPathList& outline);

  /// The record of library files.
  void WriteBinary(JOV_BitStream& stream) const;
  void ReadBinary(JOV_BitReader& reader);

 private:
  Matrix3x3 GetSlant() const;
  JOV_Point<double> GetTileSize() const;  // in document units
  /// From the first tile as the unit square to the page, for an object with this box.
  Matrix3x3 GetPlacing(const JOV_Rect<double>& box) const;
  /// Has the first tile begin at a point of the page.
  void SetStart(JOV_Point<double> start, const JOV_Rect<double>& box);
};
