#pragma once

#include <functional>

#include "foundation/table_row.h"

class Workspace;

// What has to be done when the program starts and ends is a row in the file that does it:
//
//     const StartUpLoadRow kPens({.name = "Import Pens", .statusText = kTextPens, .load =
//     LoadPens}); const StartUpStepRow kRecovery({StartUpPhase::kWindowShown, "Check Recov",
//     OfferRecovery}); const QuitQuestionRow kUnsaved(AskToSaveAll);
//
// The user waits for the loads: what can be read when it is first needed has no row.

/// Before the main window is made. Settings, language and the user's folders are there.
struct StartUpLoad {
  const char* name;         // for the support log
  unsigned statusText = 0;  // for the splash screen
  std::function<void()> load;
};

enum class StartUpPhase {
  kWindowMade,   // not yet shown; it has the size that it had last
  kWindowShown,  // before the files of the command line are opened
  kRunning,      // on a later turn of the main queue
  kQuit,         // all questions are answered; the settings are saved afterwards
};

struct StartUpStep {
  StartUpPhase phase;
  const char* name;
  std::function<void(Workspace&)> run;
};

/// Asked before the program ends; false keeps it running. It closes nothing yet, since the next one
/// may be cancelled.
using QuitQuestion = std::function<bool(Workspace&)>;

using StartUpLoadRow = TableRow<StartUpLoad>;
using StartUpStepRow = TableRow<StartUpStep>;
using QuitQuestionRow = TableRow<QuitQuestion>;
