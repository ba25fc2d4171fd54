#pragma once

#include "geometry/matrix.h"
#include "project/context.h"

class JOV_VektData;
class JOV_VektGradient;
class JOV_VektObject;
class JOV_VektObjectGlyph;
class JOV_VektObjectGroupText;
class JOV_VektObjectImage;
class JOV_VektPage;
class JOV_XmlNode;
class JOV_XmlWriter;
struct JOV_VektPatternFill;
struct JOV_VektProjectInfo;
struct PathKeys;

enum ProjectWriteFlags : unsigned {
  kWritePagePreview = 0x1,  // the preview shows the first page, and without this the mat
  kWriteNoNotes = 0x2,
  kWriteNoPreview = 0x4,
  kWriteLinkedImages = 0x8,
  kWriteSpoolData = 0x40,
  kWriteFolder = 0x80,  // for work that is to be recovered
};

/// What came with which version. An earlier one doesn't write it, and the user is told beforehand
/// (project/earlier/losses.h).
enum class Since : int {
  kLayerState = 3,  // in the object's own element
  kIdLists = 3,
  kGradients = 3,
  kTiles = 3,
  kHelp = 3,
  kColorKeyCut = 3,

  kStrokeDetails = 4,  // with the opacities
  kToolNumbers = 4,
  kFlexCut = 4,
  kLineFills = 4,   // and piercing
  kTextLayout = 4,  // alignment, line spacing, arches
  kMarks = 4,
  kRadiusSets = 4,  // of gradients
  kMoreTools = 4,
  kJoiningPages = 4,  // the first page of an inserted project joins the current one

  kCreasing = 5,
  kClips = 5,
  kGuides = 5,
  kCanvas = 5,
  kMaterials = 5,
  kStoneSpacing = 5,
  kLetterFit = 5,
  kPictureLinks = 5,  // and crops
  kSpoolData = 5,
};

/// The project format: a writer and a reader for each of its elements, in project/elements. This is
/// version 5, in which everything is saved; another version derives from it, overrides what it does
/// differently and has a row in the table of project_file.h.
///
/// One object serves one file. It touches nothing but what it is given, so it can work on any
/// thread. Writers change nothing. Readers take what they understand and pass over the rest; what
/// is lost that way is counted in the context.
///
/// Whatever the format has no attribute for is written in attributes of our own, and only where it
/// differs from the usual; other readers pass over them.
class JOV_VektDravo {
 public:
  virtual ~JOV_VektDravo() = default;

  JOV_VektDravoContext context;

  virtual int GetVersion() const { return 5; }
  bool Has(Since feature) const { return GetVersion() >= int(feature); }

  // The whole file, within the element "xml".

  /// False when the document can't be written so that it could be read again.
  virtual bool Write(const JOV_VektData& data, unsigned flags, JOV_XmlWriter& writer);
  /// Into a document without pages. False, changing nothing, when the file has no body of this
  /// version.
  virtual bool Read(JOV_VektData& data, const JOV_XmlNode& file);

  virtual void WriteNotes(const JOV_VektProjectInfo& info, JOV_XmlWriter& writer);
  virtual void WriteDocumentData(const JOV_VektData& data, JOV_XmlWriter& writer);
  virtual void ReadDocumentData(JOV_VektData& data, const JOV_XmlNode& element);
  virtual void ReadPages(JOV_VektData& data, const JOV_XmlNode& element);

  // Pages.

  virtual void WritePage(const JOV_VektPage& page, JOV_XmlWriter& writer);
  /// The beginning of that: all that comes before the objects.
  void WritePageSettings(const JOV_VektPage& page, JOV_XmlWriter& writer);
  virtual void ReadPage(JOV_VektPage& page, const JOV_XmlNode& element);
  virtual void ReadCanvas(JOV_VektPage& page, const JOV_XmlNode& element);
  /// The element "layers", in which earlier versions keep a page's objects.
  virtual void ReadLayerList(JOV_VektObject& parent, const JOV_XmlNode& element);

  // Objects. Those that are read into are new and lie in no parent.

  virtual void WriteObject(const JOV_VektObject& object, JOV_XmlWriter& writer);
  /// Adds those of an element "objects" to a container.
  virtual void ReadObjects(JOV_VektObject& parent, const JOV_XmlNode& element);
  /// Null for what leaves no object, as an empty text.
  virtual std::unique_ptr<JOV_VektObject> CreateObjectByName(const JOV_XmlNode& element);
  virtual void ReadObjectShape(JOV_VektObject& shape, const JOV_XmlNode& element);
  virtual void ReadGroup(JOV_VektObject& group, const JOV_XmlNode& element);

  virtual void WriteTextGroup(const JOV_VektObjectGroupText& text, JOV_XmlWriter& writer);
  virtual void ReadTextGroup(JOV_VektObjectGroupText& text, const JOV_XmlNode& element);
  virtual void WriteGlyph(const JOV_VektObjectGlyph& glyph, JOV_XmlWriter& writer);
  virtual void ReadGlyph(JOV_VektObjectGlyph& glyph, const JOV_XmlNode& element);
  virtual void WriteImage(const JOV_VektObjectImage& image, JOV_XmlWriter& writer);
  virtual void ReadImage(JOV_VektObjectImage& image, const JOV_XmlNode& element);

  // What objects are made of.

  /// The attributes with which the element of every object begins.
  virtual void WriteStyle(const JOV_VektObject& object, JOV_XmlWriter& writer);
  /// Before the object has children, as several of them would reach those too.
  virtual void ReadStyle(JOV_VektObject& object, const JOV_XmlNode& element);
  virtual void WritePathList(const JOV_VektObject& object, JOV_XmlWriter& writer);
  /// Before the object has its transform.
  virtual void ReadPathList(JOV_VektObject& object, const JOV_XmlNode& element);
  /// Attachment, pattern, gradient and material: an element for each that the object has.
  virtual void WriteEffects(const JOV_VektObject& object, JOV_XmlWriter& writer);
  /// Any other element is passed over.
  virtual void ReadEffect(JOV_VektObject& object, const JOV_XmlNode& element);
  virtual void WritePatternFill(const JOV_VektPatternFill& pattern, JOV_XmlWriter& writer);
  /// Its earlier form, with bare pixels. Both are read.
  void WritePatternFillLegacy(const JOV_VektPatternFill& pattern, JOV_XmlWriter& writer);
  virtual void ReadPatternFill(JOV_VektPatternFill& pattern, const JOV_XmlNode& element);

  /// Something was nested too deeply to be read again.
  bool HasOverflowed() const { return m_bOverflowed; }

 protected:
  /// The tag's name and the shared attributes; the caller ends it.
  void BeginObject(const char* name, const JOV_VektObject& object, JOV_XmlWriter& writer);
  Matrix3x3 GetWrittenMatrix(const JOV_VektObject& object) const;
  void WriteTransform(const JOV_VektObject& object, JOV_XmlWriter& writer);
  /// The start tag of an object's outline, whose paths know their places afterwards.
  void BeginPathList(const char* name, const JOV_VektObject& object, uint32_t key,
                     JOV_XmlWriter& writer);
  void WriteAttachment(const JOV_VektObject& object, JOV_XmlWriter& writer);
  void WriteGroupMaterial(const JOV_VektObject& group, JOV_XmlWriter& writer);
  /// For the members that have none of their own, once they are there.
  void ReadGroupMaterial(JOV_VektObject& group, const JOV_XmlNode& element);
  void WriteChildren(const JOV_VektObject& object, JOV_XmlWriter& writer);
  /// From the element's child "transform", once outline and children are there.
  void ReadTransform(JOV_VektObject& object, const JOV_XmlNode& element);
  /// The element's children that make a leaf: outline, effects and transform.
  void ReadLeaf(JOV_VektObject& object, const JOV_XmlNode& element);
  /// From the element's data, or from the context's table. Null when it has neither.
  std::shared_ptr<const JOV_VektPicture> ReadPicture(const JOV_XmlNode& element);
  /// Of the element "layer" or "layer_folder" that the object stands for.
  static void ApplyLayerAttributes(JOV_VektObject& object, const JOV_XmlNode& layer);
  /// Earlier files have clips that reach over the siblings after them, up to the next one. With
  /// those each becomes a clipping group.
  void GroupClipped(JOV_VektObject& parent);
  /// Once the group has its shape and its text.
  void AttachText(JOV_VektObject& group, const JOV_XmlNode& element);
  /// Not a clip that the version can't tell from a shape, and which would cover what it clips.
  bool IsWritten(const JOV_VektObject& child) const;
  /// Damaged ones are counted. Without the keys, their numbers are the coordinates themselves.
  void ReadOutlinePath(JOV_VektObject& object, const JOV_XmlNode& element, const PathKeys& keys);

  void NoteOverflow() { m_bOverflowed = true; }

  virtual const char* GetProduct() const { return "marlune2"; }
  virtual const char* GetBodyName() const { return "vekt5_data"; }
  virtual JOV_XmlNode FindBody(const JOV_XmlNode& root) const;
  /// How many of the file's units of a shadow make an inch.
  virtual double GetShadowScale(const JOV_VektObject& object) const { return 1; }
  /// The tools that the version has a name for.
  virtual bool KnowsTool(int tool) const;

 private:
  void WriteContainer(const char* name, const JOV_VektObject& object, JOV_XmlWriter& writer);

  std::set<int64_t> m_TextsToLayOut;            // by their ids
  std::vector<const JOV_VektObject*> m_vClips;  // of earlier files, while their group is read
  int m_nDepth = 0;
  Matrix3x3 m_mDissolved;  // of the groups around that are too deep to be written
  bool m_bOverflowed = false;
};

using JOV_VektDravoV5 = JOV_VektDravo;
