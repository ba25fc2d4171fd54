// A page with its marks, guides, canvas, tiles and selection.

#include <algorithm>
#include <cmath>

#include "document/data.h"
#include "document/objects/canvas_object.h"
#include "document/objects/seen.h"
#include "document/operations/repeated_cuts.h"
#include "document/pages/page.h"
#include "document/pages/page_tiles.h"
#include "document/tile_fitting.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "project/dravo.h"
#include "project/elements/values.h"

namespace {

using Marks = JOV_VektRegistrationArea;
using Division = JOV_VektTilingData::Division;

// WriteMarks and ReadMarks share this table, as the writers and readers below share the two after
// it, so a word changed here changes in both directions and projects saved with the old one no
// longer match.
constexpr std::string_view kMarkModes[] = {"n", "r", "a"};
constexpr std::string_view kCanvasSources[] = {"l", "f"};
constexpr std::string_view kDivisionTypes[] = {"even", "fixed", "custom"};
// Pairs the two attribute names of a corner with the member that holds it, so that writing and
// reading walk the same list and can't disagree on which corner is which.
constexpr struct {
  const char *x, *y;
  JOV_Point<double> Marks::*member;
} kCorners[] = {{"areg_tlx", "areg_tly", &Marks::topLeft},
                {"areg_trx", "areg_try", &Marks::topRight},
                {"areg_blx", "areg_bly", &Marks::bottomLeft},
                {"areg_brx", "areg_bry", &Marks::bottomRight}};

// The limit is kFarthest turned into inches, so a length read here still lies within kFarthest
// after it is multiplied back into document units. The usual value passes through the same clamp.
double ReadInches(const JOV_XmlNode& element, std::string_view name, double usual = 0) {
  constexpr double kMost = kFarthest / kDocumentUnitsPerInch;
  return std::clamp(ReadOr(element, name, usual), -kMost, kMost);
}

// Adds attributes to the "page" element that the caller has opened, so it has to run before that
// tag is closed. Which ones follow "regmark" depends on the mode. For corners the rectangle isn't
// written, since ReadMarks derives it from them.
void WriteMarks(const Marks& marks, JOV_XmlWriter& writer) {
  writer.Attribute("regmark", ToWord(marks.mode, kMarkModes));
  if (marks.mode == Marks::kRectangle) {
    writer.Attribute("rreg_l", marks.rect.left).Attribute("rreg_r", marks.rect.right);
    writer.Attribute("rreg_t", marks.rect.top).Attribute("rreg_b", marks.rect.bottom);
  }
  if (marks.mode != Marks::kCorners) return;
  for (const auto& [x, y, member] : kCorners)
    writer.Attribute(x, (marks.*member).x).Attribute(y, (marks.*member).y);
  // An empty photo is left out. ReadMarks then gets zeros for it, and FindPhoto takes that as the
  // sign to look for the photo among the pictures.
  if (marks.photo.IsEmpty()) return;
  writer.Attribute("photo_l", marks.photo.left).Attribute("photo_r", marks.photo.right);
  writer.Attribute("photo_t", marks.photo.top).Attribute("photo_b", marks.photo.bottom);
}

// The mode comes first because it decides which other attributes are looked at. Without a known
// mode the marks stay as they were.
void ReadMarks(Marks& marks, const JOV_XmlNode& element) {
  if (!ReadWord(element, "regmark", kMarkModes, marks.mode)) return;
  if (marks.mode == Marks::kRectangle)
    marks.rect = {ReadInches(element, "rreg_l"), ReadInches(element, "rreg_t"),
                  ReadInches(element, "rreg_r"), ReadInches(element, "rreg_b")};
  if (marks.mode != Marks::kCorners) return;
  for (const auto& [x, y, member] : kCorners)
    marks.*member = {ReadInches(element, x), ReadInches(element, y)};
  // FindPhoto relies on this rectangle when it tests whether a picture lies under all the marks,
  // so it must follow the corners.
  marks.rect = marks.GetBounds();
  marks.photo = {ReadInches(element, "photo_l"), ReadInches(element, "photo_t"),
                 ReadInches(element, "photo_r"), ReadInches(element, "photo_b")};
}

/// Earlier files don't tell where the photo lay. It came into a corner of the mat, over the marks,
/// and may have been moved since.
void FindPhoto(JOV_VektPage& page) {
  Marks& marks = page.GetRegistration();
  if (marks.mode != Marks::kCorners || !marks.photo.IsEmpty()) return;
  // Snaps one side of a picture to the nearer end of the mat, where the end is the mat's length
  // less the picture's. On a mat 12 wide, a picture 4 wide has its end at 8: a left side at 1.5
  // gives 0, one at 7 gives 8. A tie goes to 0.
  const auto getNearer = [](double at, double end) {
    return std::abs(at) <= std::abs(end - at) ? 0 : end;
  };
  const JOV_Point<double> mat = page.GetData()->GetMatSizeOriented();
  // The test for an empty photo inside makes the first fitting image win, though the visit goes on
  // over the rest. A picture fits if its snapped place, with 0.01 inch to spare, holds the
  // rectangle of the marks. It is the snapped place that is kept, not where the picture lies now.
  VisitSeen(page.GetRoot(), kWithPictures, [&](const auto& seen) {
    const JOV_Rect<double> box = seen.leaf.GetBounds() / kDocumentUnitsPerInch;
    const double x = getNearer(box.left, mat.x - box.Width());
    const double y = getNearer(box.top, mat.y - box.Height());
    const JOV_Rect<double> place = {x, y, x + box.Width(), y + box.Height()};
    if (seen.leaf.GetKind() == JOV_VektObject::kImage && marks.photo.IsEmpty() &&
        Grown(place, 0.01).Contains(marks.rect))
      marks.photo = place;
  });
}

// Both lists go into one element, and "d" alone tells on reading which kind a guide is.
void WriteGuides(const JOV_VektGuidelineList& guides, JOV_XmlWriter& writer) {
  writer << "<guides>\n";
  for (const auto* list : {&guides.GetHorizontals(), &guides.GetVerticals()})
    for (const auto& guide : *list) {
      (writer << "<guide")
          .Attribute("d", guide->kind == JOV_VektGuideline::kHorizontal ? "h" : "v");
      writer.Attribute("n", guide->name).Attribute("c", guide->color);
      writer.Attribute("x", guide->x).Attribute("y", guide->y).Attribute("a", guide->extra);
      writer.Attribute("l", guide->locked).Attribute("v", guide->visible) << "/>\n";
    }
  writer << "</guides>\n";
}

void ReadGuides(JOV_VektGuidelineList& guides, const JOV_XmlNode& element) {
  constexpr size_t kMostGuides = 10'000;
  // Guides already in the list count towards the limit too. With 9,999 there, one more is taken
  // and the next is skipped.
  size_t count = guides.GetHorizontals().size() + guides.GetVerticals().size();
  for (const JOV_XmlNode child : element.GetChildren()) {
    // The count goes up only for "guide" elements, since the first test ends the condition for
    // others. Past the limit the loop runs on but adds nothing.
    if (child.GetName() != "guide" || ++count > kMostGuides) continue;
    JOV_VektGuideline guide{.x = ReadInches(child, "x"), .y = ReadInches(child, "y")};
    // A guide without "d" is horizontal, and any word but "h" makes it vertical.
    if (ReadOr(child, "d", std::string("h")) != "h") guide.kind = JOV_VektGuideline::kVertical;
    child.GetAttribute("n", guide.name);
    child.GetAttribute("c", guide.color);
    child.GetAttribute("a", guide.extra);
    child.GetAttribute("l", guide.locked);
    child.GetAttribute("v", guide.visible);
    guides.Add(guide);
  }
}

// Expects the writer inside an opened tag and leaves it open, so that the caller can close it and
// put the canvas object into it.
void WriteCanvasSettings(const JOV_VektCanvasSettings& canvas, JOV_XmlWriter& writer) {
  writer.Attribute("id", canvas.id).Attribute("st", ToWord(canvas.source, kCanvasSources));
  writer.Attribute("x", canvas.x).Attribute("y", canvas.y);
  writer.Attribute("w", canvas.width).Attribute("h", canvas.height);
  writer.Attribute("kr", canvas.keepRatio).Attribute("a", canvas.angle);
  writer.Attribute("fh", canvas.flipHorizontal).Attribute("fv", canvas.flipVertical);
  writer.Attribute("ufc", canvas.useFillColor).Attribute("fc", canvas.fillColor);
  writer.Attribute("vn", canvas.viewName).Attribute("sn", canvas.sizeName);
}

JOV_VektCanvasSettings ReadCanvasSettings(const JOV_XmlNode& element) {
  JOV_VektCanvasSettings canvas{.x = ReadInches(element, "x"), .y = ReadInches(element, "y")};
  ReadWord(element, "st", kCanvasSources, canvas.source);
  constexpr double kSmallest = 0.1;
  // A missing width reads as 0 and so fails the test like one that is too small. In both cases the
  // default of the settings stays, and the canvas can't shrink to nothing. The height goes the
  // same way.
  if (const double width = ReadInches(element, "w"); width >= kSmallest) canvas.width = width;
  if (const double height = ReadInches(element, "h"); height >= kSmallest) canvas.height = height;
  // fmod keeps the sign of its first argument, so a negative rest needs a full turn added. From
  // -450 it leaves -90, which becomes 270.
  const double angle = std::fmod(ReadOr(element, "a", 0.0), 360);
  canvas.angle = angle < 0 ? angle + 360 : angle;
  element.GetAttribute("kr", canvas.keepRatio);
  element.GetAttribute("fh", canvas.flipHorizontal);
  element.GetAttribute("fv", canvas.flipVertical);
  element.GetAttribute("ufc", canvas.useFillColor);
  // Asks for the attribute itself first, because ReadOr would put an empty colour in place of the
  // default if there were none.
  if (element.FindAttribute("fc").data()) canvas.fillColor = ReadOr(element, "fc", JOV_Color());
  element.GetAttribute("vn", canvas.viewName);
  element.GetAttribute("sn", canvas.sizeName);
  return canvas;
}

/// The outlines in a file lie as the settings say, and stay to their last bit. Where they plainly
/// don't, the settings hold.
void PlaceCanvas(JOV_VektObjectCanvas& canvas, const JOV_VektCanvasSettings& settings) {
  constexpr double kTolerance = 0.005;
  const JOV_Point<double> place = canvas.GetPosition(), size = canvas.GetSize();
  // The largest of the four differences decides. If the settings say a width of 12 and the outline
  // has 12.003, the outline stays; at 12.01 the settings are applied.
  const double error =
      std::max({std::abs(place.x - settings.x), std::abs(place.y - settings.y),
                std::abs(size.x - settings.width), std::abs(size.y - settings.height)});
  // Position and size are compared only for a canvas without an angle. A turned one keeps the
  // outlines of the file whatever the difference.
  if (settings.angle == 0 && error > kTolerance) {
    JOV_VektCanvasSettings loose = settings;
    // Width and height must both come out as stored, even if their ratio differs from that of the
    // outline, so the ratio is set free while they are applied and the stored choice is put back
    // after.
    loose.keepRatio = false;
    canvas.ApplySettings(loose);
    canvas.SetKeepAspectRatio(settings.keepRatio);
  }
  canvas.SetSettings(settings);
}

// The drawn box and the fixed sizes are written in inches, but the edges of the tiles and uncut
// outlines in whole document units. ReadTiles relies on this difference.
void WriteTiles(const JOV_VektTilingData& tiling, const JOV_VektPage& page, JOV_XmlWriter& writer) {
  const Division &columns = tiling.GetColumns(), &rows = tiling.GetRows();
  (writer << "<tiles").Attribute("col_type", ToWord(columns.type, kDivisionTypes));
  writer.Attribute("row_type", ToWord(rows.type, kDivisionTypes));
  writer.Attribute("col_even", columns.nEven).Attribute("row_even", rows.nEven);
  writer.Attribute("col_fixed", columns.dFixed).Attribute("row_fixed", rows.dFixed);
  writer.Attribute("col_overlap", columns.bOverlap).Attribute("col_overlap_inch", columns.dOverlap);
  writer.Attribute("row_overlap", rows.bOverlap).Attribute("row_overlap_inch", rows.dOverlap);
  // A box of zeros means that none is known. It is left out, and ReadTiles then works one out from
  // the tiles.
  if (tiling.GetDesign().box != JOV_Rect<double>{}) {
    const JOV_Rect<double> drawn = tiling.GetDesign().box / kDocumentUnitsPerInch;
    writer.Attribute("drawn_l", drawn.left).Attribute("drawn_t", drawn.top);
    writer.Attribute("drawn_r", drawn.right).Attribute("drawn_b", drawn.bottom);
  }
  writer << " >\n";
  for (const auto& [rect, active] : tiling.GetTiles()) {
    (writer << "<tile").Attribute("l", rect.left).Attribute("t", rect.top);
    writer.Attribute("r", rect.right).Attribute("b", rect.bottom).Attribute("active", active);
    writer << " />\n";
  }
  if (tiling.FollowDesign())
    for (const auto& uncut : FindUncutHidden(tiling, GetTiledDesign(page).hidden)) {
      // The casts cut off the fraction, so an edge at 12.7 is stored as 12 and one at -12.7 as
      // -12. What compares these boxes after reading can't expect the exact outline.
      const JOV_Rect<double>& tile = uncut.box;
      (writer << "<uncut").Attribute("id", uncut.nObjectId).Attribute("l", int64_t(tile.left));
      writer.Attribute("t", int64_t(tile.top)).Attribute("r", int64_t(tile.right));
      writer.Attribute("b", int64_t(tile.bottom)) << " />\n";
    }
  writer << "</tiles>";
}

// The side is the prefix of the attributes: "col" leads to "col_type", "col_even" and so on. A
// missing fixed size becomes 1 inch, a missing overlap 0.
Division ReadDivision(const JOV_XmlNode& element, const std::string& side) {
  Division division;
  ReadWord(element, side + "_type", kDivisionTypes, division.type);
  element.GetAttribute(side + "_even", division.nEven);
  division.dFixed = ReadInches(element, side + "_fixed", 1);
  element.GetAttribute(side + "_overlap", division.bOverlap);
  division.dOverlap = ReadInches(element, side + "_overlap_inch");
  return division;
}

void ReadTiles(JOV_VektTilingData& tiling, const JOV_XmlNode& element) {
  tiling.ClearTiles();  // first, so that the settings lay out none
  tiling.SetColumns(ReadDivision(element, "col"));
  tiling.SetRows(ReadDivision(element, "row"));
  const JOV_Rect<double> drawn{ReadInches(element, "drawn_l"), ReadInches(element, "drawn_t"),
                               ReadInches(element, "drawn_r"), ReadInches(element, "drawn_b")};
  JOV_VektTilingData::Design design{drawn * kDocumentUnitsPerInch};
  for (const JOV_XmlNode tile : element.GetChildren()) {
    // Tiles and uncut outlines name their edges alike, so one reader serves both. Each edge is
    // held within kFarthest.
    const auto edge = [&tile](const char* name) {
      return std::clamp<int64_t>(ReadOr(tile, name, 0L), -kFarthest, kFarthest);
    };
    const JOV_Rect<int64_t> rect{edge("l"), edge("t"), edge("r"), edge("b")};
    if (tile.GetName() == "uncut") design.hidden.push_back({rect, ReadOr(tile, "id", 0L)});
    // A tile with four zero edges, as when its attributes are missing, is dropped. One that
    // doesn't say whether it is active counts as active.
    if (tile.GetName() == "tile" && rect != JOV_Rect<int64_t>())
      tiling.GetTiles().push_back({rect, ReadOr(tile, "active", true)});
  }
  // Undoes the margin: the bounds of the tiles, drawn in by kMargin on each side, stand for the
  // box they were laid around. Without tiles the box stays at zeros.
  if (drawn == JOV_Rect<double>{} && !tiling.GetTiles().empty())  // earlier projects don't tell it
    design.box = Grown(tiling.GetTilesBounds(), -JOV_VektTilingData::kMargin);
  tiling.SetDesign(std::move(design));
}

/// The tiles of the design as it is now: once it is read again, nothing tells what has happened to
/// it since they were fitted.
JOV_VektTilingData GetFittedTiles(const JOV_VektPage& page, JOV_Point<double> matSize) {
  // Fits a copy, so that saving a page doesn't change it. If no box is known afterwards, the
  // page's own tiles are written as they are.
  JOV_VektTilingData tiling = page.GetTilingData();
  if (tiling.FollowDesign()) FitTilesToPage(tiling, page, matSize);
  return tiling.GetDesign().box == JOV_Rect<double>{} ? page.GetTilingData() : tiling;
}

/// Tiles follow the design after it was opened, too. It may have been changed before it was saved,
/// though.
void FindTiledOutlines(JOV_VektPage& page) {
  // Needs both the objects and the tiles of the page, so ReadPage calls it only after all children
  // are read. The outlines come from the objects as they are now, but the box stays the one from
  // the file.
  JOV_VektTilingData& tiling = page.GetTilingData();
  if (!tiling.FollowDesign()) return;
  JOV_VektTilingData::Design design = GetTiledDesign(page);
  design.box = tiling.GetDesign().box;
  // The tiles also cover what was hidden.
  const JOV_Rect<double> all =
      Grown(Unite(design.box, JOV_Rect<double>(tiling.GetTilesBounds())), 1);
  // An outline that reaches more than one unit beyond the box and the tiles can't have been there
  // when they were fitted, so it isn't counted as tiled.
  for (auto* outlines : {&design.outlines, &design.hidden})
    std::erase_if(*outlines, [&all](const auto& outline) { return !all.Contains(outline.box); });
  // The last argument is the list of uncut outlines that ReadTiles left in the tiling. SetDesign
  // replaces that list, so it has to come after.
  design.hidden = KeepCutLines(tiling.GetTiles(), design.hidden, tiling.GetDesign().hidden);
  tiling.SetDesign(std::move(design));
}

}  // namespace

void JOV_VektDravo::WritePage(const JOV_VektPage& page, JOV_XmlWriter& writer) {
  WritePageSettings(page, writer);
  writer << "<objects>";
  WriteChildren(page.GetRoot(), writer);
  writer << "</objects></page>\n";
}

// Leaves the "page" element open, and whoever calls it must close it, as WritePage does after the
// objects. Parts that the chosen version of the format doesn't have are passed over by Has.
void JOV_VektDravo::WritePageSettings(const JOV_VektPage& page, JOV_XmlWriter& writer) {
  (writer << "<page").Attribute("id", page.GetPageId()).Attribute("name", page.GetName());
  writer.Attribute("color", page.GetColor().GetPacked());
  if (Has(Since::kMarks)) WriteMarks(page.GetRegistration(), writer);
  // A size of 0 means no layout and writes nothing. "printed_latest" is written only when false,
  // since ReadPage takes true where it is missing.
  if (const PrintedLayout& printed = page.GetPrintedLayout(); printed.size > 0) {
    writer.Attribute("printed_x", printed.places.x).Attribute("printed_y", printed.places.y);
    writer.Attribute("printed_size", printed.size);
    if (!printed.isLatest) writer.Attribute("printed_latest", false);
  }
  if (Has(Since::kGuides)) writer.Attribute("guides", page.AreGuidesVisible());
  if (Has(Since::kCanvas)) writer.Attribute("canvas", page.IsCanvasVisible());
  writer << " >\n";
  if (Has(Since::kGuides)) WriteGuides(page.GetGuides(), writer);
  if (const JOV_VektObjectCanvas* canvas = page.GetCanvasObject(); canvas && Has(Since::kCanvas)) {
    // The settings become attributes of the opened "canvas" tag, which the next line closes. The
    // canvas object has to be the first child of "objects", because ReadCanvas looks nowhere else.
    WriteCanvasSettings(canvas->GetSettings(), writer << "<canvas");
    WriteObject(*canvas, writer << ">\n<objects>");
    writer << "</objects></canvas>";
  }
  if (Has(Since::kTiles))
    WriteTiles(context.matSize ? GetFittedTiles(page, *context.matSize) : page.GetTilingData(),
               page, writer);
  // Places of objects that are no longer on the page are dropped here.
  for (const auto& [id, place] : page.GetMaterialPlaces())
    if (Has(Since::kMaterials) && page.FindObjectById(id))
      (writer << "<material_place").Attribute("id", id).Attribute("n", place) << " />\n";
  writer << "<selection>";
  for (const int64_t id : page.GetSelection().GetIds())
    (writer << "<select").Attribute("id", id) << " />\n";
  writer << "</selection>";
}

// The steps after the first loop need what it has read. WritePageSettings puts canvas and tiles
// before the objects, so none of these steps could run while the children are being read.
void JOV_VektDravo::ReadPage(JOV_VektPage& page, const JOV_XmlNode& element) {
  if (!context.freshIds) page.SetPageId(ReadOr(element, "id", 0L));
  page.SetName(ReadOr(element, "name", page.GetName()));
  if (JOV_Color color; ReadPackedColor(element, "color", color)) page.SetColor(color);
  ReadMarks(page.GetRegistration(), element);
  page.GetPrintedLayout() = {{ReadOr(element, "printed_x", 0.0), ReadOr(element, "printed_y", 0.0)},
                             ReadOr(element, "printed_size", 0.0),
                             ReadOr(element, "printed_latest", true)};
  page.SetCanvasVisible(ReadOr(element, "canvas", page.IsCanvasVisible()));
  page.SetGuidesVisible(ReadOr(element, "guides", page.AreGuidesVisible()));
  for (const JOV_XmlNode child : element.GetChildren()) {
    if (child.GetName() == "guides") ReadGuides(page.GetGuides(), child);
    if (child.GetName() == "objects") ReadObjects(page.GetRoot(), child);
    if (child.GetName() == "tiles") ReadTiles(page.GetTilingData(), child);
    if (child.GetName() == "canvas") ReadCanvas(page, child);
  }
  FindPhoto(page);
  // The flag is cleared as it is read, so that it counts for this page alone and not for the next
  // one.
  if (std::exchange(context.tellsNoRepeats, false)) RecognizeRepeats(page.GetRoot());
  FindTiledOutlines(page);

  // With fresh ids, those in the file don't name the objects of this page, so neither the places
  // nor the selection can be carried over.
  if (context.freshIds) return;
  // Ids of 0 or less are skipped, which covers a missing id, and a negative place becomes 0.
  for (const JOV_XmlNode child : element.GetChildren())
    if (const long id = ReadOr(child, "id", 0L); child.GetName() == "material_place" && id > 0)
      page.GetMaterialPlaces()[id] = std::max(ReadOr(child, "n", 0), 0);
  std::vector<int64_t> selected;
  for (const JOV_XmlNode entry : element.GetChild("selection").GetChildren())
    if (const long id = ReadOr(entry, "id", 0L); id > 0) selected.push_back(id);
  page.GetSelection().SelectIds(selected);
}

// The outlines are read before PlaceCanvas, which compares them with the settings. If the first
// object isn't a "group_canvas", the page keeps the canvas it had.
void JOV_VektDravo::ReadCanvas(JOV_VektPage& page, const JOV_XmlNode& element) {
  const JOV_XmlNode first = *element.GetChild("objects").GetChildren().begin();
  if (first.GetName() != "group_canvas") return;
  auto canvas = std::make_unique<JOV_VektObjectCanvas>();
  ReadGroup(*canvas, first);
  PlaceCanvas(*canvas, ReadCanvasSettings(element));
  page.SetCanvasObject(std::move(canvas));
}
