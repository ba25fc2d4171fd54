#pragma once

#include <map>
#include <memory>
#include <vector>

#include "foundation/rect.h"

class JOV_VektObject;
class JOV_VektPage;
class Workspace;

/// So far right and down, in inches, goes what would else hide its twin.
inline constexpr double kPasteStep = 0.25;

/// Copies of objects, to be pasted any number of times. What is pasted has fresh ids, lies on top
/// of the page in the stacking that it had, and is selected. Pasting is for the caller's UndoScope.
class JOV_VektObjectClipboard {
 public:
  JOV_VektObjectClipboard();
  ~JOV_VektObjectClipboard();

  size_t GetCount() const { return m_vCopies.size(); }
  void CopySelection(const JOV_VektPage& page);
  /// Where the objects were. With `bStepOffset` that is only for the first time on a page on which
  /// they don't lie any more: else each time a quarter of an inch further right and down. What lay
  /// on another project's mat and would lie beside this one's comes onto it.
  void Paste(Workspace& workspace, bool bStepOffset);

  enum class Fill { kDone, kNoneFits, kTooMany };
  /// A layer of as many rows and columns as fit into an area with gaps around each, in inches. It
  /// takes the place of the originals where they still lie under it.
  Fill PasteFill(JOV_VektPage& page, const JOV_Rect<double>& area, double gap) const;

 private:
  JOV_Point<double> FindWayOntoMat(Workspace& workspace);

  std::vector<std::unique_ptr<JOV_VektObject>> m_vCopies;  // back to front
  int64_t m_nSource = 0;                                   // the document that they are from
  JOV_Rect<double> m_Drawing;                              // all that was on their page
  JOV_Rect<double> m_Mat;                                  // theirs, in inches
  double m_fOffset = 0;
  std::pair<int64_t, int64_t> m_LastPage;  // its document and its id: where the offset counts
  /// How far it came onto the mat, from one document to another: what is copied piece by piece
  /// keeps its arrangement.
  std::map<std::pair<int64_t, int64_t>, JOV_Point<double>> m_mapWays;
  int m_nPasteCount = 0;
};

/// The selection of one page, in the same place on another. False without one.
bool CopyToPage(JOV_VektPage& from, JOV_VektPage& to, bool bKeepOriginals);
