/*
 * Collects what a sheet will show when it is constructed, and replays it later without the page.
 * The printed objects are kept as a tree of their own, the knife's outlines as print commands and
 * the marks as a copy. While collecting, it also measures the box around them and notes whether
 * the printer misses some of the design. PrintPage only reads, and draws the marks last.
 */
#include "cutting/ui/printing/page_printer.h"

#include "document/data.h"
#include "document/drawing/draw_flags.h"
#include "document/objects/clip_area.h"
#include "document/output/cut_job_objects.h"
#include "document/output/output_tree.h"
#include "document/output/printed_sheet.h"
#include "document/pages/page.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "graphics/gfx_context2d.h"

namespace {

// The outlines' coordinates are in these dots, and PrintPage scales them back by the same number.
// Twelve dots are 0.005 inches, or 0.127 mm.
constexpr long kDotsPerInch = 2400;
// One dot would hardly be seen: a thin line is an eighth of a millimetre.
constexpr double kThinLine = 12;

}  // namespace

JOV_VektDevicePrinter::JOV_VektDevicePrinter(JOV_VektPage& page, const PrintOptions& options,
                                             std::optional<JOV_VektRegMarks> marks)
    : m_marks(std::move(marks)), m_mToSheet(GetPageToSheet(*page.GetData())) {
  // The argument has been moved from, so only the member may be read here.
  if (m_marks)
    for (const PrintedMark& mark : m_marks->GetMarks())
      m_Box = Unite(m_Box, mark.GetBounds() / kDocumentUnitsPerInch);
  const unsigned selection = options.bSelectionOnly ? unsigned(kSelectionOnly) : 0;
  // With outlines only, m_pPrinted stays null, which IsEmpty and PrintPage allow for.
  if (!options.bOutlinesOnly) {
    m_pPrinted = MakeOutputTree(page.GetRoot(), kPrinted | selection);
    WeldMarked(*m_pPrinted);
    for (const JOV_VektObject* part : GetPaintedParts(*m_pPrinted)) Measure(*part, *page.GetData());
  }
  if (!options.bOutlinesOnly && !options.bOutlines) return;
  // A second tree, without kPrinted, since a line for the knife may belong to something that isn't
  // printed.
  const ObjectPointer tree = MakeOutputTree(page.GetRoot(), selection);
  JOV_VektCutJobObjects outlined;
  outlined.AddCuttableObjects(*tree);
  outlined.SetUp({.bClipToArea = false});
  for (const JOV_VektObject* object : outlined.FilterObjects(0)) {
    EmitPrintCommands(*object, kDotsPerInch, m_vOutlined);
    Measure(*object, *page.GetData());
  }
}

JOV_VektDevicePrinter::~JOV_VektDevicePrinter() = default;

// On a mat 12 inches wide, a box from 12 to 14 is passed over, while one from 11 to 13 widens
// m_Box and is checked against the printable area.
void JOV_VektDevicePrinter::Measure(const JOV_VektObject& printed, const JOV_VektData& document) {
  constexpr double kSlack = 0.01;  // inches, as the rest
  const JOV_Rect<double> box = ClipArea().GetBounds(printed) / kDocumentUnitsPerInch;
  const JOV_Point<double> mat = document.GetMatSizeOriented();
  if (box.right <= 0 || box.bottom <= 0 || box.left >= mat.x || box.top >= mat.y) return;
  m_bCutOff |= !Grown(GetPrintableArea(document), kSlack).Contains(box);
  m_Box = Unite(m_Box, box);
}

void JOV_VektDevicePrinter::PrintPage(JOV_GfxContext2d& context) const {
  context.Save();
  context.Translate(m_mToSheet.m31, m_mToSheet.m32);
  // The sheet is either upright or turned by a quarter: m12 is the sine of the angle, so 1 gives
  // 90 degrees.
  context.Rotate(90 * m_mToSheet.m12);
  if (m_pPrinted) m_pPrinted->Draw(context, kDrawFill | kDrawStroke);
  // Keeps the scale and the pen of the outlines from the marks, which are drawn in document units.
  context.Save();
  context.Zoom(kDocumentUnitsPerInch / kDotsPerInch, kDocumentUnitsPerInch / kDotsPerInch);
  context.SetLineWidth(kThinLine);
  context.SetLineCap(1);  // round, where closed paths meet their start
  for (const auto& outline : m_vOutlined) outline.ReplayToContext(context, outline.kStrokeBlack);
  context.Restore();
  if (m_marks) m_marks->DrawOutput(context);
  context.Restore();
}
