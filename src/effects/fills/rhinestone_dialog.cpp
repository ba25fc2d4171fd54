/*
 * Builds the rhinestone window, where stone size, spacing and kind are picked and the stones that
 * result are counted. The size can be typed or chosen from a table, and SelectSizeRow keeps the
 * table in step with the field. InitControls fills both lists once the base class has set up its
 * controls. For every result ShowResult writes a note with the count and, through GetAdvice, a
 * hint where stones overlap.
 */
#include "document/attachments/rhinestones.h"
#include "document/attachments/stone_list.h"
#include "document/drawing/painting.h"
#include "document/operations/counters.h"
#include "effects/fills/attachment_dialog.h"
#include "effects/fills/stone_sizes.h"
#include "foundation/localized_text.h"
#include "geometry/plane.h"
#include "geometry/point_grid.h"
#include "geometry/units.h"
#include "ui/controls/item_view.h"
#include "ui/controls/list_view.h"
#include "ui/theme.h"

namespace {

enum RhinestoneTexts {
  kStone = 1169,
  kPearl = 1170,
  kRhinestones = 4093,
  kStoneCount = 119005,
  kStonesOverlap = 119006,
  kColorsOverlap = 143200,
  kLaidStonesOverlap = 151700,
};
using JOV_VektControlRhinestoneStonesScrollView = JOV_ControlScrollView;
using Stones = JOV_VektRhinestoneStoneList;

/// Each shape lays its stones without knowing those of the others. Answers what to advise where
/// they overlap, or 0; welded shapes would have one colour.
unsigned GetAdvice(const JOV_VektObject& scene, double diameter) {
  // The grid stores only numbers, which are indices into this list, so both have to grow together.
  std::vector<std::pair<JOV_Point<double>, JOV_Color>> stones;
  PointGrid grid(diameter);
  unsigned advice = 0;
  for (const JOV_VektObject* leaf : GetLeaves(scene)) {
    const JOV_Color color = GetPainting(*leaf).fillColor;
    for (const JOV_Rect<double>& box : GetStoneBoxes(*leaf)) {
      grid.VisitNear(box.Center(), [&](size_t number) {
        const auto& [centre, other] = stones[number];
        // Stones that just touch are no overlap, hence the tolerance. Once two colours have met,
        // the advice stays `kColorsOverlap`, even if later pairs share a colour.
        if (GetPointDistance(centre, box.Center()) < diameter - kFineTolerance)
          advice = advice == kColorsOverlap || other != color ? kColorsOverlap : kStonesOverlap;
      });
      // A stone is added only after its own search, so it never meets itself and each pair is
      // looked at once. Its number is the list's size before the list grows.
      grid.Add(box.Center(), stones.size());
      stones.emplace_back(box.Center(), color);
    }
  }
  return advice;
}

/// The kinds of stones, to pick one.
class JOV_VektControlRhinestoneStones : public JOV_ControlItemView {
 public:
  using JOV_ControlItemView::JOV_ControlItemView;
  long GetItemCount() const override { return long(Stones::Get().GetCount()); }
  JOV_String GetItemName(long item) const override {
    return Stones::Get().GetStone(size_t(item))->GetName();
  }

 private:
  static constexpr long kCell = 40;
  long GetItemWidth() const override { return kCell; }
  long GetItemHeight() const override { return kCell; }
  void DrawItem(const QV_DRAWITEM& item) override {
    if (item.bSelected) item.context.FillRect(item.rcItem, GetThemeColors().accent);
    Stones::DrawStone(*Stones::Get().GetStone(size_t(item.nItem)), item.context,
                      {5, 5, kCell - 5, kCell - 5});
  }
};

class JOV_VektRhinestoneDialog : public AttachmentDialog<JOV_VektRhinestoneSettings> {
 public:
  explicit JOV_VektRhinestoneDialog(Workspace& workspace)
      : AttachmentDialog(workspace, {"JOVNS_VektRhinestoneWindowController", kRhinestones,
                                     kRhinestones, FxWindow::kAutomatic}) {
    const auto isAdjusted = [this] { return m_Settings.bAutoAdjustSpacing; };
    // Typing a size moves the selection in the table to the row that fits.
    AddNumber('eSiz', m_Settings.fStoneSize, {0.1, 99, 0.1}, 2).Needed().OnChange([this] {
      SelectSizeRow();
    });
    AddNumber('eSpc', m_Settings.fStoneSpacing, {0, 99, 0.1}, 2).Needed();
    AddFlag('cFil', m_Settings.bFillShape);
    AddFlag('cAsp', m_Settings.bAutoAdjustSpacing);
    AddChoice('mAsp', m_Settings.nAutoAdjustSpacing).WithLabel('sAsd').ShownIf(isAdjusted);
    AddCount('eAsp', m_Settings.nAutoAdjustSpacingThreshold, {0, 100})
        .Clamped()
        .WithLabel('sAsp')
        .ShownIf(isAdjusted);
  }

 private:
  void InitControls() override {
    FxDialog::InitControls();
    FillSizeRows();
    m_Stones.SetScrollView(&m_StonesScroll);
    m_Stones.ItemsChanged();
    // Without any kinds there is nothing to select, and the stored name stays as it is.
    if (m_Stones.GetItemCount() == 0) return;
    // Searches from the last kind down and stops at 0 even if no name matches. The name is then
    // written back, so an unknown one is replaced by that of the first kind.
    long kind = m_Stones.GetItemCount() - 1;
    while (kind > 0 && m_Stones.GetItemName(kind) != m_Settings.sStoneName) --kind;
    m_Stones.SelectItem(kind);
    m_Settings.sStoneName = m_Stones.GetItemName(kind);
  }

  void FillSizeRows() {
    for (const QV_LVCOLUMN& column : {QV_LVCOLUMN{JOV_String(kStone), 60},
                                      {JOV_String(kPearl), 56},
                                      {"mm", 100},
                                      {TranslateName("inch"), 100}})
      m_Sizes.AppendColumn(column);
    // Rows are added in the order of `kStoneSizes`, because the handler below uses the row number
    // as index into that table.
    for (const RHINESTONE_SIZE_ROW& size : kStoneSizes) {
      const long row = m_Sizes.AppendItem({size.stone});
      m_Sizes.SetItemText(row, 1, size.pearl);
      m_Sizes.SetItemText(row, 2, FormatString("%.2f - %.2f", size.fSmallest, size.fSize));
      m_Sizes.SetItemText(row, 3, size.inches);
    }
    m_Sizes.FitColumns();
    // The first row is selected before the handler is attached, so opening the window cannot
    // change the stored size.
    SelectSizeRow();
    m_Sizes.m_EventSelChanged.Attach([this](long row) {
      // A negative row means that nothing is selected, and would index before the table.
      if (row < 0) return;
      m_Settings.fStoneSize = kStoneSizes[row].fSize;
      OnSettingsChanged();
    });
  }

  void SelectSizeRow() {
    // Finds the first row whose size is not below the wanted one, which needs `kStoneSizes` sorted
    // by rising `fSize`. With rows of 2.0 and 2.4 mm, 2.1 selects the one of 2.4.
    const auto* size = std::ranges::lower_bound(kStoneSizes, m_Settings.fStoneSize, {},
                                                &RHINESTONE_SIZE_ROW::fSize);
    const long row = size == std::end(kStoneSizes) ? 0 : size - kStoneSizes;
    m_Sizes.SelectItem(row);
    m_Sizes.EnsureVisible(row);
  }

  bool OnCommand(long id) override {
    // Other commands, and a click that leaves no stone selected, are left to the base class.
    if (id != 'uStv' || m_Stones.GetSelectedItem() < 0) return FxDialog::OnCommand(id);
    m_Settings.sStoneName = m_Stones.GetItemName(m_Stones.GetSelectedItem());
    OnSettingsChanged();
    return true;
  }

  void ShowResult(ObjectChange::Objects scene, const OperationResult& result) override {
    // The scene has a copy of each source, but not the clips that lie around those.
    size_t count = 0;
    // Child i of the scene's first object belongs to source i. The clip area is taken from the
    // source, as the copy stands outside its surroundings.
    for (size_t i = 0; i < GetSources().size(); ++i)
      if (const JOV_VektObject* copy = scene[0]->GetChild(i))
        count += JOV_VektObjectUtilsRhinestoneCounter::CountStones(
            *copy, ClipArea::Around(*GetSources()[i]));
    const JOV_String note = FormatString(kStoneCount, int(count));
    // The size is in millimetres: 5.08 mm are 0.2 inches, then turned into document units.
    const double diameter = m_Settings.fStoneSize / 25.4 * kDocumentUnitsPerInch;
    unsigned advice = GetAdvice(*scene[0], diameter);
    // Shapes that have stones already would have these welded.
    const auto hasStones = [](const JOV_VektObject* leaf) { return leaf->GetRhinestoneSettings(); };
    // This asks the sources, not the copies, since those in the scene already carry the new
    // stones.
    if (advice == kStonesOverlap && std::ranges::any_of(GetLeaves(GetSources()), hasStones))
      advice = kLaidStonesOverlap;
    SetNote(advice ? note.Std() + "\n" + JOV_String(advice).Std() : note.Std());
    // The scene is given away last, because the count and the advice above still read it.
    FxDialog::ShowResult(std::move(scene), result);
  }

  JOV_ControlListView m_Sizes{&m_Pane, 'lvSz'};
  JOV_VektControlRhinestoneStonesScrollView m_StonesScroll{&m_Pane, 'uSts'};
  JOV_VektControlRhinestoneStones m_Stones{&m_Pane, 'uStv'};
};

const CommandRows kCommands{{'mOrh', ShowFx<JOV_VektRhinestoneDialog>, HasShapesSelected}};

}  // namespace
