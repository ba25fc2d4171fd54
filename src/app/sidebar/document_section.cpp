#include <algorithm>

#include "app/frame/mat_sizes.h"
#include "app/sidebar/section.h"
#include "document/current_cutter.h"
#include "document/objects/canvas_object.h"
#include "document/pages/page.h"
#include "foundation/localized_text.h"
#include "ui/color/color_button.h"
#include "ui/controls/button.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/measure_edit_box.h"
#include "ui/controls/static_text.h"
#include "ui/controls/value_controls.h"
#include "workspace/length_fields.h"
#include "workspace/settings/app_settings.h"
#include "workspace/tables/command_table.h"
#include "workspace/tables/list_table.h"
#include "workspace/undo_scope.h"

namespace {

enum Texts : unsigned { kCustomSize = 1128, kTitle = 1236, kPageColorStep = 112004 };

using Settings = JOV_VektAppSettings;

constexpr long kPresetCount = std::size(kMatPresets);
constexpr double kMinGridDistance = 0.01;
constexpr double kMaxGridDistance = 800 / 25.4;
constexpr long kMaxGridDivisions = 20;
constexpr long kChooseTemplate = 'mCnv';

/// The mat, and how the page is shown on it. What the menus can do too is left to their commands.
class JOV_VektPropertiesSectionUI4Document : public JOV_VektPropertiesSectionUI4 {
 public:
  explicit JOV_VektPropertiesSectionUI4Document(Workspace& workspace)
      : JOV_VektPropertiesSectionUI4(
            workspace, Workspace::kSettings | Workspace::kDocuments | Workspace::kCutter) {}

 private:
  void InitControls() override;
  void UpdateControls() override;
  void OnUse(long id) override;

  void FillMatSizes(MatSize current);
  void ShowGrid(DocumentUnits units);
  void ShowPage(const JOV_VektPage& page);
  void OnMatSize();
  void ApplyViewSetting(long id);

  JOV_ControlDropList m_Size{this, 'mDsz'};
  JOV_ControlDropList m_Orientation{this, 'mDor'};
  JOV_ControlDropList m_Units{this, 'mDun'};
  JOV_ControlCheckBox m_Grid{this, 'cGrd'};
  JOV_ControlEditBoxMeasure m_GridLines{this, 'eGrd'};
  JOV_ControlEditBox m_GridDivisions{this, 'eGrs'};
  JOV_ControlSlider m_Alpha{this, 'slWa'};
  JOV_ControlStaticText m_AlphaNumber{this, 'sWsa'};
  JOV_ControlCheckBox m_Outlines{this, 'cOut'};
  JOV_ControlCheckBox m_RegMarks{this, 'cSrm'};
  JOV_ControlCheckBox m_PrintMargin{this, 'cSpm'};
  JOV_ControlCheckBox m_ShowPageColor{this, 'cBgc'};
  JOV_ControlColorButton m_PageColor{this, 'bBgc'};
  JOV_ControlCheckBox m_ShowCanvas{this, 'cCvs'};
  JOV_ControlButton m_SetCanvas{this, 'bCvs'};
  JOV_ControlStaticText m_CanvasName{this, 'sCvs'};
  JOV_ControlCheckBox m_Guides{this, 'cGid'};
  JOV_ControlButton m_EditGuides{this, 'bGid'};
  std::vector<JOV_String> m_vSizeTitles;
};

using DocumentSection = JOV_VektPropertiesSectionUI4Document;

void DocumentSection::InitControls() {
  m_GridLines.AttachSpinner(kMinGridDistance, kMaxGridDistance);
  m_GridDivisions.SetFilter(JOV_ControlEditBox::kInteger);
  m_GridDivisions.AttachSpinner(1, kMaxGridDivisions);
  m_Alpha.SetRange(0, 100);
}

void DocumentSection::UpdateControls() {
  const JOV_VektData* data = GetWorkspace().GetCurrentData();
  Enable(data);
  if (!data) return;
  FillMatSizes(data->GetMatSizeRaw());
  m_Orientation.SetCurSel(data->GetOrientation());
  m_Units.SetCurSel(long(data->GetUnits()));
  ShowGrid(data->GetUnits());

  const Settings& settings = GetWorkspace().GetSettings();
  m_Alpha.SetPos(settings.workspace_alpha_fill);
  m_AlphaNumber.FormatText("%d%%", settings.workspace_alpha_fill);
  m_Outlines.SetCheck(settings.outlines_only);
  const bool bHasMarks = GetCurrentCutter() && GetCurrentCutter()->HasMarks();
  m_RegMarks.Enable(bHasMarks);
  m_RegMarks.SetCheck(bHasMarks && settings.m_bShowRegMarks);
  m_PrintMargin.SetCheck(settings.m_bShowPrintMargin);
  m_ShowPageColor.SetCheck(settings.m_bShowPageColor);
  m_PageColor.Enable(settings.m_bShowPageColor);
  ShowPage(*data->GetCurrentPage());
}

// The menu's sizes, a line, the user's own, and one for any other.
void DocumentSection::FillMatSizes(MatSize current) {
  std::vector<JOV_String> titles;
  long shown = -1;
  const auto add = [&](const JOV_String& title, bool isCurrent) {
    if (isCurrent && shown < 0) shown = long(titles.size());
    titles.push_back(title);
  };
  for (const MatPresetRow& preset : kMatPresets) add(preset.title, preset.size == current);
  add({}, false);
  for (const JOV_VektMatSizeItem& item : JOV_VektMatSizeList::Get().items)
    add(item.GetTitle(), item.size == current);
  add(JOV_String(kCustomSize), true);

  if (titles != m_vSizeTitles) {
    m_Size.ResetContent();
    for (const JOV_String& title : titles)
      title.IsEmpty() ? m_Size.AddSeparator() : m_Size.AddString(TranslateFormWords(title.Std()));
    m_vSizeTitles = std::move(titles);
  }
  m_Size.SetCurSel(shown);
}

void DocumentSection::ShowGrid(DocumentUnits units) {
  const Settings& settings = GetWorkspace().GetSettings();
  const double factor = GetUnitsPerInch(units);
  m_Grid.SetCheck(settings.show_grid);
  m_GridLines.SetSpinRange(kMinGridDistance * factor, kMaxGridDistance * factor, factor);
  ShowLength(m_GridLines, units, settings.user_grid_hdistance);
  m_GridDivisions.SetInt(settings.user_grid_hsubdivisions);
  m_GridLines.Enable(settings.show_grid);
  m_GridDivisions.Enable(settings.show_grid);
}

void DocumentSection::ShowPage(const JOV_VektPage& page) {
  m_PageColor.SetColor(page.GetColor());
  m_ShowCanvas.SetCheck(page.IsCanvasVisible());
  m_SetCanvas.Enable(page.IsCanvasVisible() && CommandRows::Find(kChooseTemplate));
  m_CanvasName.SetText(page.GetCanvasObject() ? TranslateName(page.GetCanvasObject()->GetName())
                                              : "");
  m_CanvasName.Show(page.GetCanvasObject());
  m_Guides.SetCheck(page.AreGuidesVisible());
  m_EditGuides.Enable(page.AreGuidesVisible());
}

void DocumentSection::OnMatSize() {
  const long index = m_Size.GetCurSel();
  if (index == m_Size.GetCount() - 1)
    GetWorkspace().Run('mSz5');
  else if (index > kPresetCount)
    ChooseFromMenuList(GetWorkspace(), 'lMat', int(index - kPresetCount - 1));
  else if (index >= 0 && index < kPresetCount)
    GetWorkspace().Run(kMatPresets[index].code);
}

void DocumentSection::OnUse(long id) {
  Workspace& workspace = GetWorkspace();
  JOV_VektPage& page = *workspace.GetCurrentPage();
  const auto run = [&workspace](long code) { workspace.Run(code); };
  switch (id) {
    case 'mDsz':
      return OnMatSize();
    case 'mDor':
      return run(m_Orientation.GetCurSel() == JOV_VektData::kHorizontal ? 'mMoH' : 'mMoV');
    case 'mDun': {
      const auto units = DocumentUnits(m_Units.GetCurSel());
      return run(units == DocumentUnits::kInch         ? 'mRu1'
                 : units == DocumentUnits::kCentimeter ? 'mRu2'
                                                       : 'mRu3');
    }
    case 'cGrd':
      return run('mGrd');
    case 'cOut':
      return run('mDou');
    case 'cGid':
      return run(m_Guides.GetCheck() ? 'mVGs' : 'mVGh');
    case 'bGid':
      return run('mVGe');
    case 'bCvs':
      return run(kChooseTemplate);
    case 'cCvs':
      page.SetCanvasVisible(m_ShowCanvas.GetCheck());
      if (page.GetCanvasObject()) page.GetCanvasObject()->SetVisible(page.IsCanvasVisible());
      return workspace.MarkChanged(Workspace::kMat | Workspace::kObjects);
    case 'bBgc': {
      UndoScope step(workspace, kPageColorStep);
      page.SetColor(m_PageColor.GetColor());
      step.Commit();
      return;
    }
    default:
      return ApplyViewSetting(id);
  }
}

void DocumentSection::ApplyViewSetting(long id) {
  Settings& settings = GetWorkspace().GetSettings();
  if (id == 'slWa') settings.workspace_alpha_fill = int(m_Alpha.GetPos());
  if (id == 'cSrm') settings.m_bShowRegMarks = m_RegMarks.GetCheck();
  if (id == 'cSpm') settings.m_bShowPrintMargin = m_PrintMargin.GetCheck();
  if (id == 'cBgc') settings.m_bShowPageColor = m_ShowPageColor.GetCheck();
  if (long count = 0; id == 'eGrs' && m_GridDivisions.GetIntChecked(count) && count > 0)
    settings.user_grid_hsubdivisions = int(std::min(count, kMaxGridDivisions));
  if (double inches = 0;
      id == 'eGrd' &&
      ReadLength(m_GridLines, GetWorkspace().GetCurrentData()->GetUnits(), inches) && inches > 0)
    settings.user_grid_hdistance = std::clamp(inches, kMinGridDistance, kMaxGridDistance);
  GetWorkspace().ApplyPreferences();
}

const SectionRow kRow({.type = SectionType::kDocument,
                       .icon = "prop_doc",
                       .title = kTitle,
                       .form = "JOVNS_VektPropDocumentViewController",
                       .make = Make<DocumentSection>});

}  // namespace
