/*
 * Shows the pointer's position, a message and the zoom, and lets the zoom be picked from a list or
 * typed. Both ways end in ZoomTo, which changes the canvas and then writes the real zoom back into
 * the box.
 */
#include <algorithm>
#include <cmath>

#include "app/frame/frame_panes.h"
#include "ui/controls/combo_box.h"
#include "ui/controls/static_text.h"
#include "workspace/length_fields.h"
#include "workspace/tools/tool_canvas.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kFit = 1303 };

// The list has the fit entry before these, so entry n stands for kZoomSteps[n - 1].
constexpr long kZoomSteps[] = {500, 400, 300, 200, 150, 100, 75, 50, 25};

JOV_String AsPercent(long percent) { return std::to_string(percent) + "%"; }

/// The strip along the bottom: where the pointer is, a message, and the zoom.
class JOV_VektStatusBarUI : public FramePane {
 public:
  explicit JOV_VektStatusBarUI(Workspace& workspace)
      : FramePane(workspace, Workspace::kView | Workspace::kDocuments) {}

  void SetStatusText(const JOV_String& text) override { m_Message.SetText(text); }

  void ShowCursorPosition(double x, double y) override {
    const JOV_VektData* data = GetWorkspace().GetCurrentData();
    m_Position.FormatText("%.2f, %.2f %s", x, y, data ? GetUnitName(data->GetUnits()) : "");
  }

 private:
  void InitControls() override {
    m_Zoom.AddStringById(kFit);
    for (const long percent : kZoomSteps) m_Zoom.AddString(AsPercent(percent));
  }

  void UpdateControls() override {
    const JOV_VektData* data = GetWorkspace().GetCurrentData();
    m_Zoom.Enable(data);
    // Rounded to whole percents: a zoom of 0.667 is shown as 67%.
    m_Zoom.SetText(AsPercent(data ? std::lround(data->GetZoom() * 100) : 100));
    if (data) return;
    m_Position.SetText({});
    m_Message.SetText({});
  }

  bool OnCommand(long) override {
    const long step = m_Zoom.GetCurSel();
    if (step == 0) GetWorkspace().GetCanvas()->ZoomToFit();
    // Entry 3 gives kZoomSteps[2], 300 percent. After a fit, or with nothing chosen, 0 is passed,
    // which just refreshes the box.
    ZoomTo(step > 0 ? kZoomSteps[step - 1] : 0);
    return true;
  }

  void OnEditEnd(long) override { ZoomTo(m_Zoom.GetEdit().GetInt()); }

  void ZoomTo(long percent) {
    ToolCanvas& canvas = *GetWorkspace().GetCanvas();
    // Zero or less leaves the zoom alone, and a typed 5 is raised to 10 percent. UpdateControls
    // then replaces what was typed.
    if (percent > 0) canvas.ZoomAt(std::max(double(percent) / 100, 0.1), canvas.GetViewCentre());
    UpdateControls();
  }

  JOV_ControlStaticText m_Position{this, 'sSt1'};
  JOV_ControlStaticText m_Message{this, 'sSt2'};
  JOV_ControlComboBox m_Zoom{this, 'mZmm'};
};

const FramePaneRow kRow({FramePlace::kStatusBar, "JOVNS_VektStatusBarViewController",
                         Make<JOV_VektStatusBarUI>});

}  // namespace
