#include "cutting/ui/printing/page_printer.h"

#include "document/drawing/draw_flags.h"
#include "document/output/printed_sheet.h"
#include "document/pages/page.h"
#include "graphics/gfx_context2d.h"

namespace {

bool IsInSelection(const JOV_VektObject* object) {
  while (object && !object->IsSelected()) object = object->GetParent();
  return object;
}

}  // namespace

JOV_VektDevicePrinter::JOV_VektDevicePrinter(JOV_VektPage& page, const PrintOptions& options,
                                             std::optional<JOV_VektRegMarks> marks)
    : m_marks(std::move(marks)), m_mToSheet(GetPageToSheet(*page.GetData())) {
  std::vector<JOV_VektObject*> printed, outlined;
  if (!options.bOutlinesOnly) page.GetRoot().CollectPrinted(printed);
  if (options.bOutlinesOnly || options.bOutlines) page.GetRoot().CollectCuttable(outlined);
  for (const auto& [objects, copies] :
       {std::pair(&printed, &m_vPrinted), {&outlined, &m_vOutlined}})
    for (const JOV_VektObject* object : *objects)
      if (!options.bSelectionOnly || IsInSelection(object)) copies->push_back(object->Clone());
}

JOV_VektDevicePrinter::~JOV_VektDevicePrinter() = default;

void JOV_VektDevicePrinter::PrintPage(JOV_GfxContext2d& context) const {
  // One dot of a printer would hardly be seen: a thin line is an eighth of a millimetre.
  constexpr double kThinLinesPerUnit = 2;
  context.Save();
  context.Translate(m_mToSheet.m31, m_mToSheet.m32);
  if (!m_mToSheet.IsIdentity()) context.Rotate(90);
  for (const auto& object : m_vPrinted)
    object->Draw(context, kDrawFill | kDrawStroke | kDrawWithoutScores);
  const double zoom = context.GetZoomFactor();
  const JOV_Color black;
  context.SetZoomFactor(kThinLinesPerUnit);
  for (const auto& object : m_vOutlined)
    object->Draw(context, kDrawStroke | kDrawUnstroked | kDrawHairline | kDrawStrokeColor, nullptr,
                 &black);
  context.SetZoomFactor(zoom);
  if (m_marks) m_marks->DrawOutput(context);
  context.Restore();
}
