/*
 * Keeps a project's state and its list of pages consistent while both change. Title, mat and view
 * sit in m_State, which Clone copies whole; pages come in through Adopt, or as they are through
 * SetPages, and m_pCurrentPage is a bare pointer that must stay on a page of the list. Mat sizes
 * are stored unturned in thousandths of an inch, and the oriented getters work out the shown
 * values on each call. The cut area and the cutter's corner also depend on one current cutter that
 * all documents share.
 */
#include "document/data.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <filesystem>

#include "document/current_cutter.h"
#include "document/document_id.h"
#include "document/objects/canvas_object.h"
#include "document/pages/page.h"
#include "foundation/localized_text.h"
#include "foundation/move_before.h"
#include "geometry/units.h"

namespace {

// Null without a cutter. It is not owned here, so a cutter has to be unset before it is destroyed.
const CurrentCutter* s_pCutter = nullptr;
std::atomic<int64_t> s_nLastSerial = 0;

JOV_Point<double> ToInches(JOV_Point<int64_t> raw, bool turned = false) {
  if (turned) std::swap(raw.x, raw.y);
  return {MilliInchToInch(raw.x), MilliInchToInch(raw.y)};
}

bool IsWithin(int64_t value, int64_t least, int64_t most) {
  return value >= least && value <= most;
}

/// By a right angle.
void TurnGuides(JOV_VektGuidelineList& guides, const Matrix3x3& turn) {
  const JOV_VektGuidelineList before = std::exchange(guides, {});
  for (const auto* lines : {&before.GetHorizontals(), &before.GetVerticals()})
    for (const auto& line : *lines) {
      JOV_VektGuideline turned = *line;
      const JOV_Point<double> place = turn.Map({line->x, line->y});
      // A horizontal line at y = 3 on a mat 24 high becomes, on turning to vertical, a vertical
      // one at x = 24 - 3 = 21. The coordinate that doesn't place the line is set to 0.
      turned.kind = line->kind == line->kVertical ? line->kHorizontal : line->kVertical;
      turned.x = turned.kind == turned.kVertical ? place.x : 0;
      turned.y = turned.kind == turned.kVertical ? 0 : place.y;
      guides.Add(turned);
    }
}

}  // namespace

const CurrentCutter* GetCurrentCutter() { return s_pCutter; }
void SetCurrentCutter(const CurrentCutter* cutter) { s_pCutter = cutter; }

double GetUnitsPerInch(DocumentUnits units) {
  if (units == DocumentUnits::kMillimeter) return 25.4;
  return units == DocumentUnits::kCentimeter ? 2.54 : 1;
}

int64_t InchToMilliInch(double inches) {
  // Not a number fails the comparison and so gives 0 without reaching llround. 8.5 gives 8500.
  return std::abs(inches) <= kFarthest ? std::llround(inches * 1000) : 0;
}

JOV_VektData::JOV_VektData() : m_nSerial(++s_nLastSerial) {}
JOV_VektData::~JOV_VektData() = default;

void JOV_VektData::Clear() {
  SetPages({});
  m_State.info = {};
  m_State.nextPageNumber = 1;
}

void JOV_VektData::Reset() {
  SetPages({});
  m_State.nextPageNumber = 1;
  m_State.mat = {};
  m_State.units = DocumentUnits::kInch;
  m_State.origin.reset();
  m_State.toolData = {};
}

std::unique_ptr<JOV_VektData> JOV_VektData::Clone(bool withPages) const {
  auto copy = std::make_unique<JOV_VektData>();
  copy->m_State = m_State;
  if (!withPages) return copy;
  for (const auto& page : m_vPages) copy->AppendPage(page->Clone());
  // AppendPage makes each added page current, so the index can be set only after the last one.
  copy->SetCurrentPageIndex(GetCurrentPageIndex());
  return copy;
}

std::optional<JOV_VektData::FileStamp> JOV_VektData::GetStamp(const JOV_Path& path) {
  std::error_code failure;
  const std::filesystem::path file = path.GetPathText();
  const auto time = last_write_time(file, failure);
  const uintmax_t size = file_size(file, failure);
  return failure ? std::nullopt : std::optional(FileStamp(time.time_since_epoch().count(), size));
}

void JOV_VektData::SetFilePath(const JOV_Path& path) {
  m_State.filePath = path;
  // HasFileChanged compares with this stamp, so it has to be taken again after saving, or the
  // program's own writing would look like somebody else's.
  m_State.fileStamp = GetStamp(path);
  m_State.title = path.GetFileName(JOV_Path::kWithoutExtension | JOV_Path::kCloudName);
}

JOV_Path JOV_VektData::GetFolder() const {
  JOV_Path folder;
  return m_State.filePath.GetParentFolder(folder) ? folder : m_State.folder;
}

bool JOV_VektData::HasFileChanged() const {
  const auto stamp = GetStamp(m_State.filePath);
  // No stamp now counts as unchanged; a stamp now where there was none before counts as changed.
  return stamp && stamp != m_State.fileStamp;
}

void JOV_VektData::ResetTitle() {
  m_State.filePath = {};
  m_State.title = State{}.title;
}

// Mat and material.

JOV_Point<double> JOV_VektData::GetMatSize() const { return ToInches(GetMat().size); }

JOV_Point<double> JOV_VektData::GetMatSizeOriented() const {
  return ToInches(GetMat().size, GetOrientation() == kVertical);
}

JOV_Point<double> JOV_VektData::GetMaterialSize() const { return ToInches(GetMat().materialSize); }

JOV_Point<double> JOV_VektData::GetMaterialSizeOriented() const {
  return ToInches(GetMat().materialSize, GetOrientation() == kVertical);
}

bool JOV_VektData::SetMatSizeRaw(int64_t width, int64_t height) {
  if (!IsWithin(width, kMinMatSize, kMaxMatSize) || !IsWithin(height, kMinMatSize, kMaxMatSize))
    return false;
  m_State.mat.size = m_State.mat.materialSize = {width, height};
  return true;
}

bool JOV_VektData::SetMatSize(double width, double height) {
  return SetMatSizeRaw(InchToMilliInch(width), InchToMilliInch(height));
}

bool JOV_VektData::SetMaterialSizeRaw(int64_t width, int64_t height) {
  Mat& mat = m_State.mat;
  if (!IsWithin(width, kMinMatSize, mat.size.x) || !IsWithin(height, kMinMatSize, mat.size.y))
    return false;
  mat.materialSize = {width, height};
  return true;
}

bool JOV_VektData::SetMaterialOffsetRaw(int64_t x, int64_t y) {
  Mat& mat = m_State.mat;
  if (!IsWithin(x, 0, mat.size.x) || !IsWithin(y, 0, mat.size.y)) return false;
  mat.materialOffset = {x, y};
  return true;
}

void JOV_VektData::SetOrientation(Orientation orientation, bool rotateObjects) {
  if (std::exchange(m_State.mat.orientation, orientation) == orientation) return;
  // Turning to vertical maps (x, y) to (height - y, x), and turning back maps (x, y) to (y, height
  // - x). On a mat 12 wide and 24 high, (2, 3) goes to (21, 2) and back again. The factor brings
  // the height into the units of what is turned: document units for objects, 1 for what is kept in
  // inches.
  const auto getTurn = [&](double unitsPerInch) {
    const double height = GetMatSize().y * unitsPerInch;
    return orientation == kVertical ? Matrix3x3::Affine(0, 1, -1, 0, height, 0)
                                    : Matrix3x3::Affine(0, -1, 1, 0, 0, height);
  };
  for (const auto& page : m_vPages) {
    // It shows the mat itself.
    if (JOV_VektObject* photo = page->GetScanImage())
      photo->TransformPaths(getTurn(kDocumentUnitsPerInch));
    if (!rotateObjects) continue;
    for (const auto& object : page->GetRoot().GetChildren())
      object->TransformPaths(getTurn(kDocumentUnitsPerInch));
    if (JOV_VektObjectCanvas* canvas = page->GetCanvasObject())
      canvas->Turn(orientation == kVertical ? -90 : 90, getTurn(1));
    page->GetRegistration().Turn(getTurn(1));
    TurnGuides(page->GetGuides(), getTurn(1));
    JOV_Point<double>& printed = page->GetPrintedLayout().places;
    // With 0 units per inch the matrix keeps its turn but loses its shift.
    printed = getTurn(0).Map(printed);
  }
}

JOV_Rect<double> JOV_VektData::GetCutArea() const {
  const JOV_Rect<double> margins = s_pCutter ? s_pCutter->GetMargins() : JOV_Rect<double>{};
  const auto [width, height] = GetMatSize();
  return {margins.left, margins.top, width - margins.right, height - margins.bottom};
}

JOV_Rect<double> JOV_VektData::GetCutAreaOriented() const {
  const JOV_Rect<double> area = GetCutArea();
  if (GetOrientation() == kHorizontal) return area;
  const double height = GetMatSize().y;
  // The same turn as in SetOrientation: the bottom edge becomes the left one. On a mat 24 high, an
  // area from top 1 to bottom 22 is shown from left 2 to right 23.
  return {height - area.bottom, area.left, height - area.top, area.right};
}

JOV_Point<double> JOV_VektData::GetCutterOriginPoint() const {
  // Conventions 2 and 3 lie on the right of the unturned mat, 0 and 2 at the bottom. On a mat of
  // 12 by 24, 2 gives (12, 24), which is shown at (0, 12) when vertical. Without a cutter, -1
  // leads to (0, 0).
  const int convention = s_pCutter ? s_pCutter->GetOriginConvention() : -1;
  if (!IsWithin(convention, 0, 3)) return {};
  const auto [width, height] = GetMatSize();
  const JOV_Point<double> corner(convention >= 2 ? width : 0, convention % 2 == 0 ? height : 0);
  return GetOrientation() == kHorizontal ? corner : JOV_Point(height - corner.y, corner.x);
}

JOV_Point<double> JOV_VektData::GetOrigin() const {
  const JOV_Rect<double> area = GetCutArea();
  return m_State.origin.value_or(JOV_Point(area.left, area.top));
}

bool JOV_VektData::SetZoom(double zoom) {
  // Put as a negation so that not a number is refused too.
  if (!(zoom > 0.01 && zoom < 100)) return false;
  m_State.zoom = zoom;
  return true;
}

// Pages.

void JOV_VektData::SetPages(Pages pages) {
  // The pages are taken without Adopt, so their ids and owner stay as they are. The old ones live
  // on in the parameter until the return, when the current page is already one of the new ones, or
  // null if there are none.
  std::swap(m_vPages, pages);
  if (IndexOfPage(m_pCurrentPage) < 0) m_pCurrentPage = GetPage(0);
}

JOV_VektPage* JOV_VektData::GetPage(int index) const {
  return index >= 0 && index < GetPageCount() ? m_vPages[size_t(index)].get() : nullptr;
}

JOV_VektPage* JOV_VektData::FindPage(int64_t id) const {
  const auto found = std::ranges::find(m_vPages, id, &JOV_VektPage::GetPageId);
  return found == m_vPages.end() ? nullptr : found->get();
}

int JOV_VektData::IndexOfPage(const JOV_VektPage* page) const {
  for (int i = 0; i < GetPageCount(); ++i)
    if (GetPage(i) == page) return i;
  return -1;
}

int JOV_VektData::GetCurrentPageIndex() const { return std::max(IndexOfPage(m_pCurrentPage), 0); }

void JOV_VektData::SetCurrentPageIndex(int index) {
  if (JOV_VektPage* page = GetPage(index)) m_pCurrentPage = page;
}

JOV_String JOV_VektData::NextPageName(bool advance) {
  // The counter doesn't look at the pages, so deleting one doesn't free its number.
  const JOV_String name = FormatString(TranslateName("Page %d").c_str(), m_State.nextPageNumber);
  if (advance) ++m_State.nextPageNumber;
  return name;
}

void JOV_VektData::Adopt(JOV_VektPage& page) {
  page.m_pData = this;
  // Has to run before the page joins the list, or FindPage would meet the page itself and renumber
  // it.
  if (FindPage(page.GetPageId())) page.SetPageId(NewDocumentId());
}

JOV_VektPage& JOV_VektData::AppendPage(std::unique_ptr<JOV_VektPage> page) {
  Adopt(*page);
  m_pCurrentPage = m_vPages.emplace_back(std::move(page)).get();
  return *m_pCurrentPage;
}

JOV_VektPage& JOV_VektData::AppendNewPage() {
  return AppendPage(std::make_unique<JOV_VektPage>(*this));
}

bool JOV_VektData::ReplacePage(std::unique_ptr<JOV_VektPage> page, int64_t id) {
  const int index = IndexOfPage(FindPage(id));
  if (index < 0 || !page) return false;
  if (GetPage(index) == m_pCurrentPage) m_pCurrentPage = page.get();
  // The old page leaves before Adopt looks for its id, so that a replacement with the same id can
  // keep it.
  m_vPages.erase(m_vPages.begin() + index);
  Adopt(*page);
  m_vPages.insert(m_vPages.begin() + index, std::move(page));
  return true;
}

bool JOV_VektData::DeletePage(const JOV_VektPage* page) {
  const int index = IndexOfPage(page);
  if (index < 0) return false;
  m_vPages.erase(m_vPages.begin() + index);
  if (m_vPages.empty()) AppendNewPage();
  // This holds whichever page was current before: deleting index 2 makes index 1 current, and
  // deleting index 0 the new first page.
  m_pCurrentPage = GetPage(std::max(index - 1, 0));
  return true;
}

// The current page stays current, as it is held by pointer and not by index.
bool JOV_VektData::MovePage(int from, int to) { return MoveBefore(m_vPages, from, to); }
