#pragma once

#include <functional>
#include <unordered_set>

#include "document/objects/clip_area.h"
#include "document/output/output_objects.h"

/// What is really cut, printed or exported of a page: of clipped outlines what is seen, objects
/// marked for welding united, what reaches out of the area cropped, dashed outlines as their
/// dashes. The page is left as it is.
///
///     JOV_VektCutJobObjects objects;
///     objects.AddCuttableObjects(page.GetRoot());
///     objects.SetUp({.area = document.GetCutAreaOriented()});
///     for (JOV_VektObject* object : objects.FilterObjects(objects.kSkipImages)) ...
///
/// The output lasts until the next SetUp or Reset, and no longer than the page's objects.
class JOV_VektCutJobObjects {
 public:
  struct SETTINGS {
    JOV_Rect<double> area{0, 0, 12, 12};  // inches
    bool bFitCurves = false;              // to what is welded
    double fTolerance = 0.1;              // of those curves, in document units
    bool bWeld = true;
    bool bClipToArea = true;
    bool bDashes = true;
    bool bWithImages = false;  // for a list of cut jobs
    /// Whether two objects may be welded; null for all that are marked.
    std::function<bool(JOV_VektObject&, JOV_VektObject&)> shareASheet = {};
  };
  enum Filter : unsigned {
    kSkipImages = 1,
    kSkipCutOnly = 2,    // of print and cut
    kSkipPrintOnly = 4,  // of print and cut
  };

  void Reset();
  void AddCuttableObjects(JOV_VektObject& root);
  void AddCuttableObjectsAndImages(JOV_VektObject& root);
  /// Whole leaves, whatever clips them.
  void AddObjects(const std::vector<JOV_VektObject*>& leaves);
  void SetUp(const SETTINGS& settings);

  std::vector<JOV_VektObject*> FilterObjects(unsigned flags) const;
  /// With the pictures at the end.
  std::vector<JOV_VektObject*> FilterObjectsWithImages(unsigned flags) const;

  /// The page's object for which an output object stands; the topmost of those that were welded.
  JOV_VektObject* GetSource(JOV_VektObject* output) const;
  /// Of which it consists, or a part of them. Null for one that isn't dashed.
  const JOV_VektObjectDash* FindDashes(JOV_VektObject* output) const {
    return m_Replacements.FindDashes(*GetSource(output));
  }
  /// With all that were welded.
  std::vector<JOV_VektObject*> GetSources(JOV_VektObject* output) const;
  /// A shape that was welded into it lay wholly in another one, so that it isn't cut.
  bool HidesShapes(JOV_VektObject* output) const { return m_Hiding.contains(GetSource(output)); }
  /// Calls `visit` with what is cut of some output objects in one go: each line once.
  using VisitCutPath = std::function<void(const JOV_VektPath& path, JOV_VektObject& object)>;
  void VisitCut(const std::vector<JOV_VektObject*>& objects, const VisitCutPath& visit) const;
  /// Objects that could not be united with their neighbours, and are in the output as they are.
  size_t CountUnwelded() const { return m_nUnwelded; }
  /// Something reached out of the area.
  bool IsCropped() const { return m_bCropped; }

 private:
  struct Source {
    JOV_VektObject* object;
    ClipArea seen;
    bool isFrameLine;
  };
  void ClipToFrames(const SETTINGS& settings);
  void Weld(bool bFrameLines, const SETTINGS& settings);
  void ClipToArea(const JOV_Rect<double>& area);

  std::vector<Source> m_vSources;
  std::vector<JOV_VektObject*> m_vImages;
  std::vector<JOV_VektObject*> m_vOutput;
  JOV_VektOutputObjects m_Replacements;
  std::unordered_map<const JOV_VektObject*, JOV_VektObject*> m_mapSources;
  // By source.
  std::unordered_map<const JOV_VektObject*, std::vector<JOV_VektObject*>> m_mapWelds;
  std::unordered_set<const JOV_VektObject*> m_Hiding;
  size_t m_nUnwelded = 0;
  bool m_bCropped = false;
};
