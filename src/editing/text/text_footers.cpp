// The options of the tools for arched text and for text on a path.

#include "document/pages/selection.h"
#include "document/text/arch_text.h"
#include "document/text/text_on_path.h"
#include "document/text/text_selection.h"
#include "editing/text/text_defaults.h"
#include "editing/text/text_dialogs.h"
#include "geometry/units.h"
#include "workspace/tools/footer_section.h"
#include "workspace/tools/tool_canvas.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned {
  kTextOnTop = 1264,
  kTextAtBottom = 1265,
  kTextStartOffset = 4073,
  kTextRadius = 4083,
  kTextAngle = 4084,
  kTextPosition = 4085,
};

// Shows the first selected arched text, or the defaults when there is none. Radius and position go
// both to the defaults and to all selected arched texts, the angle just to the texts.
class JOV_VektFooterSectionUI_ToolTextArch : public JOV_VektFooterSectionUI {
 public:
  using JOV_VektFooterSectionUI::JOV_VektFooterSectionUI;

 private:
  void InitControls() override {
    m_Angle.SetFilter(JOV_ControlEditBox::kSignedInteger);
    m_Angle.AttachSpinner(-360, 360, 15);
    for (const unsigned text : {kTextOnTop, kTextAtBottom}) m_Position.AddStringById(text);
  }

  void UpdateControls() override {
    if (!m_Workspace.GetCurrentData()) return;
    const auto texts = CollectArchTexts(m_Workspace.GetSelection()->GetObjects());
    const TextArch& arch = texts.empty() ? GetTextDefaults(m_Workspace).arch : texts[0]->GetArch();
    m_Radius.SetUnits(m_Workspace.GetCurrentData()->GetUnits(), 0.1);
    // The stored radius is that before stretching. One of 2 in a text stretched to 2 upwards is
    // shown as 4, and the defaults have no stretch.
    m_Radius.SetInches(arch.radius * (texts.empty() ? 1 : texts[0]->GetStretch().y));
    m_Angle.SetInt(arch.angle);
    // The angle isn't kept for the next text, so without a selected one there is nothing to set.
    m_Angle.Enable(!texts.empty());
    // The list has two rows, so the type is reduced to even or odd: type 3 would show the second.
    m_Position.SetCurSel(arch.type % 2);
  }

  void OnEditEnd(long id) override {
    TextArch typed;
    // An arched text made for the moment tests the radius, so that a refused one reaches neither
    // the defaults nor the selection.
    if (id == 'eRad' && m_Radius.GetInches(typed.radius) &&
        JOV_VektObjectGroupTextArch().SetArch(typed)) {
      GetTextDefaults(m_Workspace).arch.radius = typed.radius;
      Set(kTextRadius,
          [&](TextArch& arch, double stretch) { arch.radius = typed.radius / stretch; });
    }
    if (id == 'eAng' && m_Angle.GetIntChecked(typed.angle))
      Set(kTextAngle, [&](TextArch& arch, double) { arch.angle = typed.angle; });
    // Also after refused input: the field then shows the value in force again.
    UpdateControls();
  }

  bool OnCommand(long id) override {
    if (id != 'mPos') return false;
    // The rows were added in the order of the first two types, so the row number is the type.
    const auto type = TextArch::Type(m_Position.GetCurSel());
    GetTextDefaults(m_Workspace).arch.type = type;
    Set(kTextPosition, [&](TextArch& arch, double) { arch.type = type; });
    return true;
  }

  // Calls the change once for each arched text, on a copy of its arch and with its own vertical
  // stretch. A typed radius of 4 is stored as 2 where the stretch is 2, and as 4 where it is 1.
  // With no such text selected the loop does nothing, and the caller's change to the defaults is
  // what remains.
  void Set(unsigned undoName, const std::function<void(TextArch&, double stretch)>& change) {
    if (!m_Workspace.GetCurrentData()) return;
    ToolCanvas* canvas = m_Workspace.GetCanvas();
    if (canvas && m_Workspace.GetSelection()->IsEmpty()) canvas->LetWrite();  // the next text
    UndoScope step(m_Workspace, undoName);
    for (auto* text : CollectArchTexts(m_Workspace.GetSelection()->GetObjects())) {
      TextArch arch = text->GetArch();
      change(arch, text->GetStretch().y);
      text->SetArch(arch);
    }
    step.Commit();
  }

  LengthField m_Radius{this, 'eRad'};
  JOV_ControlEditBox m_Angle{this, 'eAng'};
  JOV_ControlDropList m_Position{this, 'mPos'};
};

// Edits how far along its path a text starts. There is no default for this, so the field is off
// and shows 0 until a text on a path is selected.
class JOV_VektFooterSectionUI_ToolTextPath : public JOV_VektFooterSectionUI {
 public:
  using JOV_VektFooterSectionUI::JOV_VektFooterSectionUI;

 private:
  JOV_VektObjectGroupTextPath* GetText() const {
    const JOV_VektSelection* selection = m_Workspace.GetSelection();
    return selection ? FindTextOnPath(selection->GetObjects()) : nullptr;
  }
  // Needs a selected text on a path: GetText may give null, and both callers test it first.
  double GetStretch() const { return GetText()->GetStretch().x; }

  void UpdateControls() override {
    if (!m_Workspace.GetCurrentData()) return;
    const JOV_VektObjectGroupTextPath* text = GetText();
    m_Offset.SetUnits(m_Workspace.GetCurrentData()->GetUnits(), 0);
    m_Offset.SetInches(text ? text->GetStartOffset() * GetStretch() / kDocumentUnitsPerInch : 0);
    m_Offset.Enable(text);
  }

  void OnEditEnd(long id) override {
    if (double inches = 0; GetText() && m_Offset.GetInches(inches)) {
      UndoScope step(m_Workspace, kTextStartOffset);
      // The offset is stored in document units, before stretching. An inch typed for a text
      // stretched to 2 is kept as half an inch's units, and UpdateControls multiplies it back to
      // 1.
      GetText()->SetStartOffset(inches * kDocumentUnitsPerInch / GetStretch());
      step.Commit();
    }
    UpdateControls();
  }

  LengthField m_Offset{this, 'eOff'};
};

const FooterSectionRow s_arch({ToolId::kTextArch, "JOVNS_VektFooterSectionTextArchViewController",
                               Make<JOV_VektFooterSectionUI_ToolTextArch>});
const FooterSectionRow s_path({ToolId::kTextPath, "JOVNS_VektFooterSectionTextPathViewController",
                               Make<JOV_VektFooterSectionUI_ToolTextPath>});

}  // namespace
