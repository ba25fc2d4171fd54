/*
 * Tests how a workspace gathers change notices, keeps a tool and history for each document, ends a
 * drag before a command and runs operations on a worker, and how the guides dialog edits a page's
 * guides. Each test builds its own TestWorkspace and drives it from the main thread. Notices
 * arrive through the main queue, so a test must serve that queue before it checks what was heard.
 */
#include <QLineEdit>

#include <gmock/gmock.h>

#include "platform/main_queue.h"
#include "support/test_workspace.h"
#include "ui/native/dialog_impl.h"
#include "workspace/apply.h"
#include "workspace/data_list.h"
#include "workspace/guides_dialog.h"
#include "workspace/tables/command_table.h"
#include "workspace/workspace_window.h"

namespace {

// Posts a marker behind what is queued already and serves until the marker has run. This relies on
// the queue keeping its order.
void ServeQueue() {
  bool served = false;
  platform::PostToMain([&served] { served = true; });
  platform::ServeMainUntil([&served] { return served; });
}

TEST(Workspace, DeliversGatheredChangesOnceToThoseStillSubscribed) {
  TestWorkspace test;
  std::vector<unsigned> heard;
  Subscription second;
  const Subscription first = test.workspace.Subscribe(Workspace::kObjects, [&](unsigned changes) {
    heard.push_back(changes);
    // Drops the other subscription in the middle of a delivery; its callback, which fails the
    // test, must then be skipped although it was due in the same round.
    second = nullptr;
  });
  second = test.workspace.Subscribe(Workspace::kEverything, [](unsigned) { FAIL(); });
  test.workspace.Notify(Workspace::kObjects);
  test.workspace.Notify(Workspace::kMat);
  EXPECT_TRUE(heard.empty());
  ServeQueue();
  // The first subscription asked for kObjects only, so this must not add a second entry to what
  // was heard.
  test.workspace.Notify(Workspace::kTool);
  Workspace().Notify(Workspace::kObjects);  // gone before its turn
  ServeQueue();
  EXPECT_THAT(heard, testing::ElementsAre(Workspace::kObjects | Workspace::kMat));
}

TEST(Workspace, NamesAndChoosesDocumentsEachWithItsOwnToolAndHistory) {
  TestWorkspace test;
  Workspace& workspace = test.workspace;
  workspace.SetTool(JOV_VektToolData::kHand);
  test.AddBox(0, 0, 1, 1);
  // The reference has to stay valid while a third document is added, since it names the one to
  // close.
  const JOV_VektData& second = workspace.NewDocument();
  workspace.NewDocument();
  EXPECT_FALSE(test.History().IsModified());
  workspace.CloseDocument(second);
  EXPECT_EQ(test.Data().GetTitle(), "Untitled-3");
  // Closing the second document frees its number, so 2 is suggested again although Untitled-3 is
  // still open.
  EXPECT_EQ(workspace.GetDocuments().SuggestUntitledName(), "Untitled-2");
  EXPECT_EQ(workspace.GetTool(), JOV_VektToolData::kArrow);
  workspace.CloseDocument(test.Data());
  EXPECT_EQ(workspace.GetTool(), JOV_VektToolData::kHand);
  EXPECT_TRUE(test.History().IsModified());

  // This closes the last document; each command must now refuse instead of reaching for a page.
  workspace.CloseDocument(test.Data());
  for (const long code : {'undV', 'redV', 'sall', 'mDsl', 'mVGe', 'none'})
    EXPECT_FALSE(workspace.Run(code));
}

TEST(Workspace, EndsTheToolsActionBeforeACommandIsAsked) {
  TestWorkspace test;
  struct Window : WorkspaceWindow {
    bool OfferCommandToTool(long code) override { return code == 'sall'; }
    void EndToolAction() override { drag->Commit(); }
    std::optional<UndoScope> drag;
  } window;
  test.workspace.SetWindow(&window);
  // Stands for a drag still under way: the box added next belongs to this scope, which
  // EndToolAction commits.
  window.drag.emplace(test.workspace, "Draw");
  test.AddBox(0, 0, 1, 1);
  EXPECT_TRUE(test.Run('sall'));
  // The window claimed the command for its tool, so Run reports success but selects nothing.
  EXPECT_TRUE(test.Selection().IsEmpty());
  EXPECT_TRUE(test.Undo());
  EXPECT_TRUE(test.Page().IsEmpty());
  EXPECT_THAT(CommandRows::Find('redV')->title(test.workspace).Std(), testing::EndsWith(" (Draw)"));
}

TEST(Workspace, RunsOperationsOnAWorkerAndDropsResultsForAPageThatHasChanged) {
  TestWorkspace test;
  struct Window : WorkspaceWindow {
    JOV_Dialog* GetOwner() override { return &frame; }
    JOV_Dialog frame;
  } window;
  ASSERT_TRUE(window.frame.CreateWindow({0, 0, 200, 100}, 0));
  test.workspace.SetWindow(&window);
  JOV_VektObject* box = test.AddBox(0, 0, 1, 1);
  test.Selection().Add(box);
  // The disturbed round comes first because its result is dropped and leaves the box in place for
  // the second round, which deletes it.
  for (const bool disturbed : {true, false}) {
    const auto operation = [&](Sources sources, const Cancel&) {
      // The operation gets copies, not the page's own objects, so it can read them off the main
      // thread.
      EXPECT_FALSE(platform::IsMainThread() || sources[0] == box);
      if (disturbed) platform::CallOnMain([box] { box->Move(1, 0); });
      ObjectChange change;
      change.Delete(*sources[0]);
      return change;
    };
    EXPECT_EQ(RunOnSelection(test.workspace, 4011, operation), !disturbed);
    EXPECT_EQ(test.Page().IsEmpty(), !disturbed);
  }
}

TEST(GuidesDialog, AddsInTheDocumentsUnitsAndMovesAGuideToTheOtherList) {
  TestWorkspace test;
  test.Data().SetUnits(DocumentUnits::kMillimeter);
  JOV_VektGuidelinesDialog dialog(test.workspace);
  ASSERT_TRUE(dialog.CreateModeless(JOV_VektGuidelinesDialog::kForm));
  auto* y = qobject_cast<QLineEdit*>(dialog.GetImpl()->FindView('eGly'));
  JOV_ControlDropList type;
  ASSERT_TRUE(y && dialog.AttachControl('mTyp', type));
  JOV_VektGuidelineList& guides = test.Page().GetGuides();

  // The second time an equal guide is in the other list already.
  for (int round = 0; round < 2; ++round) {
    type.SetCurSel(JOV_VektGuideline::kHorizontal);
    y->selectAll();
    // 25.4 millimetres are one inch, stored as 1. The second bAdd below must not add an equal
    // guide.
    y->insert("25.4");
    dialog.OnCommand('bAdd');
    dialog.OnCommand('bAdd');
    ASSERT_EQ(guides.GetHorizontals().size(), 1u);
    EXPECT_DOUBLE_EQ(guides.GetHorizontal(0)->y, 1);
    type.SetCurSel(JOV_VektGuideline::kVertical);
    dialog.OnCommand('bMod');
    EXPECT_TRUE(guides.GetHorizontals().empty());
  }
  // No horizontal guide is left here, and neither command may take the vertical one.
  dialog.OnCommand('bRem');
  dialog.OnCommand('bRmh');
  EXPECT_EQ(guides.GetVerticals().size(), 1u);
  EXPECT_TRUE(test.History().IsModified());
}

}  // namespace
