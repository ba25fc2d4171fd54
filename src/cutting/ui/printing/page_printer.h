#pragma once

#include <optional>

#include "cutting/printcut/reg_marks.h"
#include "document/objects/object.h"
#include "document/output/print_commands.h"
#include "geometry/matrix.h"

class JOV_VektData;
class JOV_VektPage;

struct PrintOptions {
  bool bOutlines = false;  // thin lines where the knife will go
  bool bRegMarks = false;
  bool bSelectionOnly = false;
  bool bOutlinesOnly = false;  // and nothing else of the design
};

/// What goes onto a printed sheet. It holds copies, so that a worker can draw it.
class JOV_VektDevicePrinter {
 public:
  /// The marks have been laid out; none are printed without.
  JOV_VektDevicePrinter(JOV_VektPage& page, const PrintOptions& options,
                        std::optional<JOV_VektRegMarks> marks);
  ~JOV_VektDevicePrinter();

  bool IsEmpty() const {
    return (!m_pPrinted || m_pPrinted->GetChildren().empty()) && m_vOutlined.empty();
  }
  /// Some of the design is where the printer doesn't reach. What lies beside the mat doesn't count.
  bool IsCutOff() const { return m_bCutOff; }
  /// Around all that is printed, marks too, in inches on the mat.
  const JOV_Rect<double>& GetBox() const { return m_Box; }
  /// The context has document units, from the sheet's top left corner on.
  void PrintPage(JOV_GfxContext2d& context) const;

 private:
  void Measure(const JOV_VektObject& printed, const JOV_VektData& document);

  std::unique_ptr<JOV_VektObject> m_pPrinted;
  JOV_VektPrintCommandList m_vOutlined;
  std::optional<JOV_VektRegMarks> m_marks;
  Matrix3x3 m_mToSheet;
  bool m_bCutOff = false;
  JOV_Rect<double> m_Box;
};
