/*
 * Shows one text in many fonts as a grid of cells, in which the user marks fonts until a single
 * one is left to choose. SetSampleText comes first, because the samples are clones of the text
 * that it prepares. The grid counts in items, while marks and samples are kept by index in the
 * list of fonts, and GetFontAt leads from one to the other. Marking a cell reports to the dialog,
 * which lets the user confirm while exactly one font is marked.
 */
#include "editing/text/font_preview.h"

#include "document/drawing/draw_flags.h"
#include "document/text/text_object.h"
#include "platform/system.h"

using platform::GetSystemColor;
using platform::SystemColor;

namespace {

constexpr double kGap = 6;       // around a cell
constexpr double kPadding = 8;   // inside it
constexpr double kLabel = 20;    // under it
constexpr size_t kLetters = 80;  // more could not be read
// The check comes before a sample is added, so up to 301 exist at once.
constexpr size_t kKeptSamples = 300;

}  // namespace

JOV_VektControlFontPreview::JOV_VektControlFontPreview(JOV_Dialog* dialog, long id)
    : JOV_ControlItemView(dialog, id) {}
JOV_VektControlFontPreview::~JOV_VektControlFontPreview() = default;

void JOV_VektControlFontPreview::SetSampleText(const JOV_VektObjectGroupText& text,
                                               JOV_FontList::Fonts fonts) {
  m_pText = text.Clone();
  JOV_VektObjectGroupText& sample = *AsText(m_pText.get());
  // Selects what follows the first 80 letters and deletes it, in the clone and not in the
  // document's text.
  sample.SetSelectionRange(kLetters, SIZE_MAX);
  sample.DeleteText(false);
  sample.SetMatrix({});
  sample.Relayout();
  sample.SetAttachment(nullptr);
  sample.SetStyle(ObjectStyle::kNormal);
  sample.SetDashSettings(nullptr);
  sample.SetFillType(FillType::kColor);
  sample.SetFillAlpha(1);
  const JOV_Rect<double> box = sample.GetBounds();
  // The cell takes the proportions of the text within limits: a box of 460 by 115 gives 230 by
  // 57.5. An empty box has no proportions to divide by and gets a height of 50.
  m_Cell.x = std::clamp(box.Width(), 150.0, 230.0);
  m_Cell.y = box.IsEmpty() ? 50 : std::clamp(m_Cell.x * box.Height() / box.Width(), 40.0, 150.0);
  m_vFonts = std::move(fonts);
  // Samples and marks are kept by index in m_vFonts, so neither may outlive the list that it was
  // made for.
  m_mapSamples.clear();
  ClearSelection();
}

void JOV_VektControlFontPreview::SetScale(double scale) {
  // The samples stay as they are, since DrawItem fits them into whatever room the cell has.
  m_dScale = scale;
  ItemsChanged();
}

void JOV_VektControlFontPreview::SetShowSelectedOnly(bool only) {
  m_bMarkedOnly = only;
  // The same item number now means another font, so the selected item can't be kept.
  SelectItem(-1);
  ItemsChanged();
  if (GetScrollView()) GetScrollView()->ScrollToOrigin();
}

void JOV_VektControlFontPreview::ClearSelection() {
  m_setMarked.clear();
  m_bMarkedOnly = false;
  SelectItem(-1);
  ItemsChanged();
}

const JOV_VektFontRef* JOV_VektControlFontPreview::GetSingleSelection() const {
  // Points into m_vFonts, and so holds until SetSampleText replaces the list.
  return m_setMarked.size() == 1 ? &m_vFonts[*m_setMarked.begin()] : nullptr;
}

long JOV_VektControlFontPreview::GetItemCount() const {
  return long(m_bMarkedOnly ? m_setMarked.size() : m_vFonts.size());
}

long JOV_VektControlFontPreview::GetItemWidth() const {
  // The name needs room even when the text is small. At a scale of 0.25, a cell of 150 would
  // shrink to 37.5, so 134 is used, and with the margins the item is 162 wide.
  return long(std::max(m_Cell.x * m_dScale, 134.0) + 2 * (kGap + kPadding));
}

long JOV_VektControlFontPreview::GetItemHeight() const {
  return long(m_Cell.y * m_dScale + 2 * (kGap + kPadding) + kLabel);
}

size_t JOV_VektControlFontPreview::GetFontAt(long item) const {
  // The set is sorted, so marked fonts keep the order of the list: with 2, 5 and 9 marked, item 1
  // is font 5.
  return m_bMarkedOnly ? *std::next(m_setMarked.begin(), item) : size_t(item);
}

const JOV_VektObject& JOV_VektControlFontPreview::GetSample(size_t font) {
  // Emptied before the lookup, so that the sample returned survives. The next call may destroy it,
  // so callers must not keep the reference.
  if (m_mapSamples.size() > kKeptSamples) m_mapSamples.clear();
  std::unique_ptr<JOV_VektObject>& sample = m_mapSamples[font];
  if (!sample) {
    sample = m_pText->Clone();
    // If the font can't be applied, the sample is emptied, and the cell shows the name alone
    // rather than letters in a wrong font. The empty sample is kept, which saves another attempt
    // at each drawing.
    if (!AsText(sample.get())->ApplyStyle({.font = m_vFonts[font]}, JOV_VektTextStyle::kFont))
      sample->DeleteAllChildren();
  }
  return *sample;
}

void JOV_VektControlFontPreview::DrawItem(const QV_DRAWITEM& item) {
  JOV_GfxContext2d& context = item.context;
  const size_t font = GetFontAt(item.nItem);
  const bool isMarked = m_setMarked.contains(font);
  const uint32_t ink = GetSystemColor(SystemColor::kText);
  const uint32_t accent = GetSystemColor(SystemColor::kSelectedTextBackground);
  const JOV_Rect<double> all = item.rcItem;
  context.FillRect(all, GetSystemColor(SystemColor::kTextBackground));

  // The half pixel lets a line of width 1 cover whole pixels instead of blurring over two.
  context.AddRoundRect({kGap + 0.5, kGap + 0.5, all.right - kGap - 0.5, all.bottom - kGap - 0.5},
                       5);
  context.SetColorAlpha(accent, isMarked ? 0.2 : 0);
  context.Fill(true);
  context.SetColorAlpha(isMarked ? accent : ink, isMarked ? 1 : item.bSelected ? 0.6 : 0.2);
  context.SetLineWidth(isMarked ? 2 : 1);
  context.Stroke();

  constexpr double kInset = kGap + kPadding;
  const JOV_Color color(ink);
  GetSample(font).DrawScaled(
      context, {kInset, kInset, all.right - kInset, all.bottom - kInset - kLabel},
      kDrawFill | kDrawFillColor | kDrawStrokeColor | kDrawHairline, &color, &color);
  context.SetColorAlpha(ink, 0.75);
  context.SetFont({.dSize = 11});
  context.DrawText(m_vFonts[font].GetName(), {kInset, 0, all.right - kInset, all.bottom - kInset},
                   1);
}

bool JOV_VektControlFontPreview::UseItem(long item) {
  // Looked up before the marks change: when just the marked fonts are shown, unmarking one moves
  // those behind it to other items.
  const size_t font = GetFontAt(item);
  if (!m_setMarked.erase(font)) m_setMarked.insert(font);
  ItemsChanged();
  ReportCommand();
  return true;
}

const JOV_VektFontRef* JOV_VektFontPreviewDialog::Run(JOV_Dialog* owner) {
  // The font returned belongs to the preview inside this dialog, so the dialog must outlive its
  // use.
  if (DoModal("JOVNS_VektFontPreviewWindowController", owner) != 'ok  ') return nullptr;
  return m_Preview.GetSingleSelection();
}

void JOV_VektFontPreviewDialog::InitControls() {
  m_Preview.SetScrollView(&m_Scroll);
  // In percent; OnCommand divides by 100, and 100 matches the scale that the preview starts with.
  m_Size.SetRange(25, 200);
  m_Size.SetPos(100);
  m_Change.Enable(false);
}

bool JOV_VektFontPreviewDialog::OnCommand(long id) {
  switch (id) {
    case 'slSz':
      m_Preview.SetScale(double(m_Size.GetPos()) / 100);
      break;
    case 'cSel':
      m_Preview.SetShowSelectedOnly(m_MarkedOnly.GetCheck());
      break;
    case 'bDes':
      // ClearSelection goes back to showing all fonts, and the box has to agree with that.
      m_MarkedOnly.SetCheck(false);
      m_Preview.ClearSelection();
      break;
    case 'bChn':
      EndModal('ok  ');
      break;
    // A mark has changed in the grid, which has already updated itself; what remains is the button
    // below.
    case 'uStv':
      break;
    default:
      return false;
  }
  m_Change.Enable(m_Preview.GetSingleSelection());
  return true;
}
