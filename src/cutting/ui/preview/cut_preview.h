#pragma once

#include <optional>

#include "cutting/job/cut_task.h"
#include "cutting/ui/preview/machine_picture.h"
#include "ui/controls/static_text.h"
#include "workspace/preview/object_preview.h"

class CutSession;
enum class DocumentUnits : int;

/// What a cut preview shows: the very outlines that the driver gets, placed by the driver's own
/// function. It shares nothing with the page or the jobs.
struct JOV_VektControlCutPreviewData {
  struct Part {
    std::vector<CutOutline> vOutlines;
    std::vector<Matrix3x3> vPlaces;  // one for each copy; they only move and mirror
    bool bFaint = false;
  };

  /// Of the session's jobs that begin at these places, as they are built. What another holder than
  /// the given one does is faint.
  static JOV_VektControlCutPreviewData Of(const CutSession& session,
                                          const std::vector<size_t>& steps,
                                          std::optional<int> holder = {});

  std::vector<Part> vParts;
  JOV_Rect<double> rcMaterial;  // the mat, or the piece that the copies are cut from
  JOV_Rect<double> rcDesign;    // around all copies, where they are cut
  JOV_Point<double> origin;     // the machine's
  std::optional<JOV_VektControlCutPreview_Cutter> machine;
  DocumentUnits units{};
};

/// Draws the outlines into a context whose coordinates are document units, as far as they are in
/// sight.
void DrawCutOutlines(JOV_GfxContext2d& context, const JOV_VektControlCutPreviewData& data,
                     const JOV_Rect<double>& sight);

/// Shows where on the material the machine will cut. It binds the form's 'uPrv' inside 'uPrs' and
/// the size under it, 'sSiz'.
class JOV_VektControlCutPreview : public JOV_VektControlObjectPreview {
 public:
  explicit JOV_VektControlCutPreview(JOV_Dialog* dialog);

  void SetData(JOV_VektControlCutPreviewData data, size_t nJobs = 1);
  const JOV_VektControlCutPreviewData& GetData() const { return m_Data; }
  /// For the zoom buttons; false for any other id.
  bool OnZoomCommand(long id);

  /// Shows the head, in document units, in place of the job; a click is reported then and pans no
  /// more.
  void ShowHead(std::optional<JOV_Point<double>> position);
  JOT_Event<JOV_Point<double>> m_EventPointClicked;

  void OnMouseDown(const JOV_MouseEvent& event) override;

 private:
  void DrawOverlay(JOV_GfxContext2d& context) override;
  void DrawRulers(JOV_GfxContext2d& context) const;

  JOV_VektControlCutPreviewData m_Data;
  std::optional<JOV_Point<double>> m_Head;
  JOV_ControlScrollView m_Scroll;
  JOV_ControlStaticText m_Size;
};
