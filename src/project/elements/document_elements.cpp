// The root of a project file, and what it says of the document as a whole.

#include <algorithm>

#include "document/data.h"
#include "document/pages/page.h"
#include "geometry/units.h"
#include "project/dravo.h"
#include "project/elements/values.h"
#include "project/preview_renderer.h"
#include "project/project_notes.h"

namespace {

// ToWord writes an entry of these lists and ReadWord finds it again, so each list has to stay in
// the order of its enum. A word that is changed or moved changes what existing files mean.
constexpr std::string_view kOrientations[] = {"horizontal", "vertical"};
constexpr std::string_view kUnits[] = {"in", "mm", "cm"};
constexpr std::string_view kSortTypes[] = {"near", "far", "back", "front"};
/// By JOV_VektToolData::VEKT_TOOL_TYPE.
constexpr std::string_view kTools[] = {"arrow",
                                       "arrow_node",
                                       "text",
                                       "text_vert",
                                       "text_path",
                                       "",
                                       "zoom",
                                       "zoom_out",
                                       "hand",
                                       "draw_bezier",
                                       "distort",
                                       "cut",
                                       "",
                                       "dropper",
                                       "freehand",
                                       "lasso",
                                       "brush",
                                       "erase",
                                       "gradient",
                                       "ruler",
                                       "crop",
                                       "shape_rect",
                                       "shape_circle",
                                       "shape_star",
                                       "shape_arrow",
                                       "shape_triangle",
                                       "shape_roundrect",
                                       "shape_polygon",
                                       "stencil",
                                       "text_arch",
                                       "shape_spiral"};
// A tool that is added without a word stops the build here. Its entry has to stand at the tool's
// own number, which is the index: 9 is draw_bezier, 24 is shape_arrow.
static_assert(std::size(kTools) == JOV_VektToolData::kToolCount);

// The name and the registration marks come from the first page alone. A document without pages
// still gets the element, but no corners.
void WriteSpoolData(const JOV_VektData& data, const CutterNames& cutter, JOV_XmlWriter& writer) {
  const JOV_VektPage* page = data.GetPage(0);
  const auto& [application, directCut] = data.GetSpool();
  (writer << "<spool_data").Attribute("name", page ? page->GetName() : JOV_String());
  writer.Attribute("app", application).Attribute("directcut", directCut);
  // The corners are written only for a direct cut whose page has registration marks. The attribute
  // regmark below is independent of them and comes from the cutter.
  if (directCut && page && page->GetRegistration().mode != JOV_VektRegistrationArea::kNone) {
    const JOV_Rect<double>& marks = page->GetRegistration().rect;
    writer.Attribute("directcut_regmark_l", marks.left).Attribute("directcut_regmark_t", marks.top);
    writer.Attribute("directcut_regmark_r", marks.right)
        .Attribute("directcut_regmark_b", marks.bottom);
  }
  writer.Attribute("regmark", cutter.hasMarks).Attribute("cutter", cutter.company);
  writer.Attribute("model", cutter.model) << " />\n";
}

void ReadMat(JOV_VektData& data, const JOV_XmlNode& element) {
  // The raw attribute wins over the one in inches, and that over the size the document has
  // already: mat_w="12" alone gives 12000, with mat_wu="11500" beside it 11500 counts. The clamp
  // comes last, so it bounds the value wherever it came from.
  const auto readSide = [&element](const char* raw, const char* inches, int64_t usual) {
    if (double length; element.GetAttribute(inches, length)) usual = InchToMilliInch(length);
    return std::clamp(ReadOr(element, raw, usual), JOV_VektData::kMinMatSize,
                      JOV_VektData::kMaxMatSize);
  };
  const int64_t width = readSide("mat_wu", "mat_w", data.GetMatSizeRaw().x);
  const int64_t height = readSide("mat_hu", "mat_h", data.GetMatSizeRaw().y);
  data.SetMatSizeRaw(width, height);
  // The material is cut down to the mat and fills it when the file says nothing: on a mat 12000
  // wide, material_wu="15000" becomes 12000. This needs the clamped width and height from above.
  data.SetMaterialSizeRaw(std::min(ReadOr(element, "material_wu", width), width),
                          std::min(ReadOr(element, "material_hu", height), height));
  // WriteDocumentData leaves the offset out when both parts are zero, hence zero for what is
  // missing.
  data.SetMaterialOffsetRaw(ReadOr(element, "material_xu", 0L), ReadOr(element, "material_yu", 0L));
  if (JOV_VektData::Orientation way; ReadWord(element, "mat_orientation", kOrientations, way))
    data.SetOrientation(way, false);
  if (DocumentUnits units; ReadWord(element, "mat_units", kUnits, units)) data.SetUnits(units);
  data.SetZoom(ReadOr(element, "mat_zoom", 1.0));
}

void WriteCutOrder(const JOV_VektCutOrderOptions& order, JOV_XmlWriter& writer) {
  // Default options leave no trace in the file, and ReadCutOrder then keeps what the document
  // holds. Once one of them differs, the five attributes are written together.
  if (order == JOV_VektCutOrderOptions()) return;
  writer.Attribute("order_sort", ToWord(order.nSortType, kSortTypes))
      .Attribute("order_compound", order.bKeepCompoundPaths)
      .Attribute("order_inner", order.bInnerPathsFirst)
      .Attribute("order_bands", order.bMinimizeRoller)
      .Attribute("order_band", order.fRollerBand);
}

void ReadCutOrder(JOV_VektCutOrderOptions& order, const JOV_XmlNode& element) {
  ReadWord(element, "order_sort", kSortTypes, order.nSortType);
  element.GetAttribute("order_compound", order.bKeepCompoundPaths);
  element.GetAttribute("order_inner", order.bInnerPathsFirst);
  element.GetAttribute("order_bands", order.bMinimizeRoller);
  // A band that is too narrow is ignored rather than raised to the limit, and so is NaN, which
  // fails the comparison. One that is too wide is cut down to kFarthest.
  if (double band; element.GetAttribute("order_band", band) && band >= order.kNarrowestBand)
    order.fRollerBand = std::min(band, kFarthest);
}

}  // namespace

// Numbers up to 9, draw_bezier, pass for each format. From 10, distort, the format needs
// kMoreTools, and shape_arrow is refused even then. Writing and reading both ask here, so that
// they agree on what a format can hold.
bool JOV_VektDravo::KnowsTool(int tool) const {
  constexpr int kFirstTools = 10;
  return tool < kFirstTools || (Has(Since::kMoreTools) && tool != JOV_VektToolData::kShapeArrow);
}

JOV_XmlNode JOV_VektDravo::FindBody(const JOV_XmlNode& root) const {
  return root.GetChild(GetBodyName());
}

void JOV_VektDravo::WriteNotes(const JOV_VektProjectInfo& info, JOV_XmlWriter& writer) {
  WriteProjectNotes(info, writer);
}

// Writes the parts in a fixed order around WriteDocumentData; the flags and the format decide
// which of them appear. An overflow only shows while the objects are being written, so the caller
// has to check the result before using the text: on false, the writer has received it all the
// same.
bool JOV_VektDravo::Write(const JOV_VektData& data, unsigned flags, JOV_XmlWriter& writer) {
  writer << "<kelvo version_major=\"5\" version_minor=\"8\" product=\"" << GetProduct() << "\">\n";
  if ((flags & kWriteSpoolData) && Has(Since::kSpoolData))
    WriteSpoolData(data, context.cutter.value_or(CutterNames()), writer);
  if (const JOV_Path folder = data.GetFolder(); (flags & kWriteFolder) && !folder.IsEmpty())
    (writer << "<recovered").Attribute("folder", folder.GetPathText()) << " />\n";
  if (!(flags & kWriteNoNotes)) WriteNotes(data.GetProjectInfo(), writer);
  if (!(flags & kWriteNoPreview))
    if (const std::string png = MakeProjectPreview(data, flags & kWritePagePreview); !png.empty())
      (writer << "<preview").AttributeBase64("data", png) << " />\n";
  if (!(flags & kWriteNoNotes) && Has(Since::kHelp))
    WriteProjectHelp(data.GetProjectInfo(), writer);
  WriteDocumentData(data, writer);
  writer << "</kelvo>\n";
  return !HasOverflowed();
}

bool JOV_VektDravo::Read(JOV_VektData& data, const JOV_XmlNode& file) {
  // The snapshots of version 2 have no root around their body.
  const bool isBare = !file.GetChild("kelvo") && file.GetChild("vekt_undo");
  // The body is searched for in the root made just before it in the same declaration, so the two
  // can't swap places. A file with neither kelvo nor vekt_undo isn't bare and ends at the check
  // below.
  const JOV_XmlNode root = isBare ? file : file.GetChild("kelvo"), body = FindBody(root);
  // Up to here neither data nor context has been changed, so a refused file leaves the document as
  // it was.
  if (!body) return false;
  // This is only the fallback: ReadPages overwrites it when the pages name a current one. It has
  // to be in the context before ReadDocumentData runs.
  root.GetChild("vekt_undo").GetAttribute("page_index", context.currentPageIndex);
  ReadProjectNotes(data.GetProjectInfo(), root.GetChild("project_notes"));
  ReadProjectHelp(data.GetProjectInfo(), root.GetChild("project_help"));
  root.GetChild("spool_data").GetAttribute("app", data.GetSpool().application);
  root.GetChild("spool_data").GetAttribute("directcut", data.GetSpool().directCut);
  data.SetFolder(JOV_Path(root.GetChild("recovered").FindAttribute("folder")));
  ReadDocumentData(data, body);
  return true;
}

void JOV_VektDravo::WriteDocumentData(const JOV_VektData& data, JOV_XmlWriter& writer) {
  context.matSize = data.GetMatSizeOriented();
  const JOV_VektPage* current = data.GetCurrentPage();
  if (context.isSnapshot) {
    (writer << "<vekt_undo").Attribute("page_index", data.GetCurrentPageIndex());
    if (context.currentPageOnly && current) writer.Attribute("page", current->GetPageId());
    writer << " />\n";
  }
  const JOV_VektData::Mat& mat = data.GetMat();
  (writer << '<' << GetBodyName()).Attribute("mat_wu", mat.size.x).Attribute("mat_hu", mat.size.y);
  writer.Attribute("material_wu", mat.materialSize.x).Attribute("material_hu", mat.materialSize.y);
  if (const auto [x, y] = mat.materialOffset; x != 0 || y != 0)
    writer.Attribute("material_xu", x).Attribute("material_yu", y);
  writer.Attribute("mat_orientation", ToWord(mat.orientation, kOrientations));
  writer.Attribute("mat_units", ToWord(data.GetUnits(), kUnits))
      .Attribute("mat_zoom", data.GetZoom());
  WriteCutOrder(data.GetCutOrderOptions(), writer);
  if (context.cutter)
    writer.Attribute("cut_machine", context.cutter->company)
        .Attribute("cut_model", context.cutter->model);
  const int tool = data.GetToolData().tool;
  // A tool the format doesn't know goes without its word from kTools; the attribute itself stays.
  writer.Attribute("tool_type", KnowsTool(tool) ? ToWord(tool, kTools) : "") << " >\n<pages";
  if (current)
    writer.Attribute("current", data.GetCurrentPageIndex()) << ">\n";
  else
    writer << " >\n";
  // A snapshot of the current page alone still counts the index over the whole document: for the
  // third of three pages, current is 2 beside a single page element.
  for (const auto& page : data.GetPages())
    if (!context.currentPageOnly || page.get() == current) WritePage(*page, writer);
  writer << "</pages>\n</" << GetBodyName() << ">\n";
}

void JOV_VektDravo::ReadDocumentData(JOV_VektData& data, const JOV_XmlNode& element) {
  // The mat comes before the pages, which are made for a document that has its size by then.
  ReadMat(data, element);
  ReadCutOrder(data.GetCutOrderOptions(), element);
  if (int tool; ReadWord(element, "tool_type", kTools, tool) && KnowsTool(tool))
    data.SetToolState(tool);
  for (const JOV_XmlNode child : element.GetChildren())
    if (child.GetName() == "pages") ReadPages(data, child);
}

void JOV_VektDravo::ReadPages(JOV_VektData& data, const JOV_XmlNode& element) {
  constexpr int kMostPages = 10'000;
  for (const JOV_XmlNode child : element.GetChildren()) {
    if (child.GetName() != "page") continue;
    // Pages already in the document count too. Of 10,002 page elements read into an empty one,
    // 10,000 become pages and the other two are counted as damaged.
    if (data.GetPageCount() >= kMostPages) {
      ++context.damagedObjects;
      continue;
    }
    auto page = std::make_unique<JOV_VektPage>(data);
    ReadPage(*page, child);
    data.AppendPage(std::move(page));
  }
  // This comes after the loop so that the index is set when the pages are there. Without the
  // attribute, the page_index that Read found still counts.
  element.GetAttribute("current", context.currentPageIndex);
  data.SetCurrentPageIndex(context.currentPageIndex);
}
