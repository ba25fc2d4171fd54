#pragma once

#include "cutting/ui/printing/page_printer.h"
#include "ui/controls/button.h"
#include "ui/dialog.h"

class Workspace;

/// Asks how, and prints the current page on one sheet, at its true size. The marks are on from the
/// start where the mat shows them, for a page that was printed with them before and for one with
/// lines that are only cut around what is printed, until the user chooses otherwise for that page;
/// and always for a sheet that is to be cut next. False when nothing was printed; the user knows
/// why.
bool PrintCurrentPage(Workspace& workspace, JOV_Dialog* owner, bool bToBeCut = false);

/// All marks of the current page lie within its mat, which an exported page is as large as. There
/// is a cutter that has any.
bool AreMarksOnMat(const Workspace& workspace);

/// The current page remembers how it lies between its marks, now that it has been printed or
/// exported with them.
void RememberMarks(Workspace& workspace);

/// The program's own options in the desktop's print window.
class JOV_VektPrintDialog : public JOV_Dialog {
 public:
  static constexpr char kForm[] = "JOVNS_VektPrintOptionsViewController";

  PrintOptions options;
  bool bHasMarks = false;
  bool bHasSelection = false;

 private:
  void UpdateControls() override;
  bool OnCommand(long id) override;

  JOV_ControlCheckBox m_checkPrintRegMarks{this, 'cReg'};
  JOV_ControlCheckBox m_checkPrintOutlines{this, 'cOut'};
  JOV_ControlCheckBox m_checkPrintSelection{this, 'cSel'};
};
