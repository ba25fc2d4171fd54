/*
 * Takes documents through undo steps, automatic saves and the death of a run, and compares what
 * comes back with what was there. A change goes through Step, which commits it and delivers the
 * notifications; Flush then brings the files in the document's folder up to date. Crash copies the
 * working folder aside, and LeftDocuments turns such a copy into project files. The later tests
 * follow older undo steps, which move from memory into files named cp_ and the step's number and
 * are read again when undo reaches them.
 */
#include "workspace/recovery/recovery.h"

#include <filesystem>
#include <sstream>

#include <gtest/gtest.h>

#include "document/paths/path_polygons.h"
#include "project/auto_save_files.h"
#include "project/project_file.h"
#include "project/sample_project.h"
#include "support/full_disk.h"
#include "support/test_home.h"
#include "support/test_workspace.h"
#include "workspace/recovery/auto_save.h"
#include "workspace/recovery/step_files.h"
#include "workspace/settings/app_folders.h"

namespace fs = std::filesystem;

namespace {

using Folders = JOV_VektAppFolders;

// A workspace that starts with an empty working folder. Members are set up before the
// constructor's body runs, so isNewRun deletes the folder of the previous test before autoSave is
// fetched, and the body then makes the folders anew. The destructor discards the dead copies that
// a test leaves behind.
struct Recovery : testing::Test, TestWorkspace {
  Recovery() {
    Folders::CreateFolders();
    Folders::Get(Folders::kRecovery).DeleteFolderContents(true);
  }
  ~Recovery() override { LeftDocuments().DiscardAll(); }

  // Follows the current document, whose serial number names the folder. A test that closes the
  // document has to take the path beforehand.
  JOV_Path GetFolder() {
    return Folders::GetWorkingFolder().GetPathText() + "/" + std::to_string(Data().GetSerial());
  }
  void Step(const std::function<void()>& change) {
    UndoScope step(workspace, JOV_String("Change"));
    change();
    step.Commit();
    workspace.DeliverNotifications();
  }
  /// Leaves what is on the disk now as a run that has died would.
  static std::string Crash() {
    const std::string own = Folders::GetWorkingFolder().GetPathText();
    // Throws if the copied files are there already, so a test can do this once unless the copy has
    // been removed since.
    fs::copy(own, own + "-dead", fs::copy_options::recursive);
    return own + "-dead";
  }
  // Two documents count as equal here when their project files agree to the byte.
  static std::string ToText(const JOV_VektData& data) {
    const JOV_Path file(MakeTestFolder() + "/a.mlu5");
    JOV_VektDravoWriter().Write(file, data);
    return file.ReadFile().value();
  }

  const bool isNewRun = (Folders::DeleteWorkingFolder(), true);
  JOV_VektAutoSave& autoSave = workspace.Get<JOV_VektAutoSave>();
};

TEST_F(Recovery, BringsBackEveryChangedDocumentAsItWas) {
  Step([&] { AddBox(1, 1, 1, 1); });
  workspace.NewDocument();  // which has nothing to lose
  auto sample = std::make_unique<JOV_VektData>();
  FillSampleProject(*sample);
  workspace.AddDocument(std::move(sample));
  Step([&] { AddBox(2, 2, 1, 1); });
  autoSave.Flush();
  Step([&] { Data().MovePage(1, 0); });
  // Made outside a step, so the history knows nothing of the guide. MarkChanged is what reports
  // it.
  Data().GetPage(1)->GetGuides().Add({.y = 3});
  workspace.MarkChanged(Workspace::kView);
  autoSave.Flush();
  EXPECT_TRUE(LeftDocuments().IsEmpty());  // a run that is alive is left alone

  const std::string dead = Crash();
  LeftDocuments left;
  EXPECT_EQ(left.RecoverAll(), 2u);
  EXPECT_FALSE(fs::exists(dead));
  const std::vector<JOV_Path> files = ListRecoveredProjects();
  ASSERT_EQ(files.size(), 2u);
  // The test does not rely on the sequence of the files, so the current document may be either
  // one.
  EXPECT_TRUE(files[0].ReadFile() == ToText(Data()) || files[1].ReadFile() == ToText(Data()));
}

TEST_F(Recovery, OnlyChangedPagesAreWrittenAndNothingIsLeftOfSavedOrClosedWork) {
  Step([&] { AddBox(1, 1, 1, 1); });
  const fs::path first =
      GetFolder().GetPathText() + "/_sa_" + std::to_string(Page().GetPageId()) + "_0";
  autoSave.Flush();
  // Sets a time that a rewrite would replace. Finding it again below shows that adding a page left
  // this page's file alone.
  fs::last_write_time(first, fs::file_time_type());
  Step([&] { Data().AppendNewPage(); });
  autoSave.Flush();
  EXPECT_EQ(fs::last_write_time(first), fs::file_time_type());

  History().SetSaved();
  autoSave.Flush();
  EXPECT_FALSE(GetAutoSaveIndex(GetFolder()).FileExists());
  // Takes back the new page, so the document differs from the saved one and needs its automatic
  // save again.
  Undo();
  autoSave.Flush();
  JOV_VektData read;
  EXPECT_EQ(ReadAutoSave(GetFolder(), read), AutoSaveRead::kWhole);
  const JOV_Path folder = GetFolder();
  workspace.CloseDocument(Data());
  autoSave.Flush();
  EXPECT_FALSE(folder.FileExists());
}

TEST_F(Recovery, AFullDiskKeepsTheLastSaveAndWhatIsNotRecoveredStays) {
  Step([&] { AddBox(1, 1, 1, 1), Data().AppendNewPage(); });
  autoSave.Flush();
  {
    // The disk counts as full while this lives. The save that fails in this block must leave the
    // previous one readable, and the Flush after the block has room again.
    const FullDisk full(100);
    Step([&] { AddBox(2, 2, 1, 1); });
    autoSave.Flush();
    JOV_VektData read;
    EXPECT_EQ(ReadAutoSave(GetFolder(), read), AutoSaveRead::kWhole);
  }
  autoSave.Flush();
  const std::string dead = Crash() + "/" + std::to_string(Data().GetSerial());
  // Cuts the file of the first page to 50 bytes. The document still counts as recovered and has
  // objects on that page, but its folder stays, since not everything in it could be read.
  fs::resize_file(dead + "/_sa_" + std::to_string(Data().GetPage(0)->GetPageId()) + "_0", 50);
  LeftDocuments left;
  EXPECT_EQ(left.RecoverAll(), 1u);
  EXPECT_FALSE(left.IsEmpty());
  JOV_VektData read;
  ASSERT_TRUE(JOV_VektDravoReader().Read(ListRecoveredProjects().at(0), read));
  EXPECT_FALSE(read.GetPage(0)->IsEmpty());
}

TEST_F(Recovery, OlderStepsLeaveTheMemoryAndAreUndoneExactly) {
  std::vector<std::string> states;
  for (int i = 0; i < 12; ++i) {
    // Entry i is the document before step i, so undoing from the end must meet the entries
    // backwards.
    states.push_back(ToText(Data()));
    std::optional<FullDisk> full;
    // Lives to the end of the loop's body and so covers the Flush too. The tenth step has to be
    // undone as exactly as the others.
    if (i == 9) full.emplace(100);
    Step([&] {
      JOV_VektObject* shape = i == 0 ? AddBox(0, 0, 1, 1) : Page().GetRoot().GetChild(0);
      for (int oval = 0; oval < 40; ++oval)
        shape->GetOwnPaths().AddOval({0.1, 0.1, 7.0 + oval, 7.0 + i});
      // Turning leaves rounding in the numbers, which turning back by 11 would not remove to the
      // last bit.
      shape->RotateAboutCenter(11);
    });
    autoSave.Flush();
  }
  const std::string last = ToText(Data());
  EXPECT_TRUE(fs::exists(GetFolder().GetPathText() + "/cp_3"));
  for (; !states.empty(); states.pop_back()) {
    ASSERT_TRUE(Undo());
    ASSERT_TRUE(ToText(Data()) == states.back()) << states.size();
  }
  while (Redo()) continue;
  EXPECT_TRUE(ToText(Data()) == last);
  // Undo has read the third step back into memory, and no Flush has run since that could write it
  // out again.
  EXPECT_FALSE(fs::exists(GetFolder().GetPathText() + "/cp_3"));
}

/// Without the writer of projects, which could leave out the same things both times.
std::string Describe(const JOV_VektObject& shape) {
  std::ostringstream text;
  // The space keeps neighbours apart: without it, 1 and 23 would read like 12 and 3.
  const auto add = [&text](const auto&... values) { ((text << values << ' '), ...); };
  const JOV_VektAppearance& look = shape.GetAppearance();
  // Seventeen digits tell any two doubles apart. The default of six would print 1/3 and 0.333333
  // alike.
  text.precision(17);
  add(shape.GetName().Std(), shape.GetLabel().Std(), shape.GetSourcePath().GetPathText());
  add(int(look.fillType), look.fillAlpha, int(look.fillRule), int(look.strokeType));
  add(look.strokeAlpha, look.strokeWidth, int(look.strokeCap), int(look.strokeJoin));
  add(look.miterLimit, int(look.cutDrawType), int(look.blendMode), int(look.style));
  add(int(look.shadowType), look.shadowSize, look.shadowMiterLimit, look.weld, look.tool);
  add(shape.IsVisible(), shape.IsLocked(), shape.GetKeepAspectRatio(), shape.HasAttachments());
  if (const JOV_VektStrokeDash* dashes = shape.GetDashSettings())
    for (const double length : dashes->m_fLengths) add(length);
  for (const auto& path : shape.GetOwnPaths().GetPaths()) {
    add('\n', path->IsClosed());
    for (const JOV_VektPoint& node : path->GetNodes()) add(node.m_dX, node.m_dY, int(node.m_nKind));
  }
  return text.str();
}

TEST_F(Recovery, ADeletedShapeComesBackFromItsFileWithAllThatItHad) {
  JOV_VektObject* shape = nullptr;
  Step([&] {
    shape = AddBox(0.1, 0.3, 1, 1);
    JOV_VektPathList& paths = shape->GetOwnPaths();
    for (int oval = 0; oval < 40; ++oval) paths.AddOval({0.1, 0.1, 7.0 + oval, 7.7});
    AddPolygon(paths, {{1, 1}, {5, 1}, {5, 5}, {1, 1}}, false);  // open, though its ends meet
    AddPolygon(paths, {{2, 2}, {2, 2}, {3, 1e-7}}, false);
    paths.GetPaths()[1]->SetNodeType(3, JOV_VektPoint::kSmooth);
    // Outer spaces, quotes, markup signs and a tab test whether the name is escaped in the file.
    shape->SetName(" a <\"b\"> &\tc ");
    // Fractions like this one have no finite binary or decimal form, so a value shortened in the
    // file shows up in the comparison.
    shape->SetFillAlpha(1 / 3.);
    shape->SetFillRule(ObjectFillRule::kWinding);
    shape->SetStrokeAlpha(1 / 7.);
    shape->SetStrokeWidth(1 / 9.);
    shape->SetStrokeCap(StrokeCap::kRound);
    shape->SetStrokeJoin(StrokeJoin::kBevel);
    shape->SetMiterLimit(10 / 3.);
    shape->SetCutDrawType(CutDrawType::kScore);
    shape->SetShadowType(ShadowType::kPointed);
    shape->SetShadowSize(1 / 25.4);
    shape->SetStyle(ObjectStyle::kBlackout);
    shape->SetWeld(true);
    JOV_VektStrokeDash dashes;
    dashes.Set({10 / 3., 2, 1, 2});
    shape->SetDashSettings(&dashes);
    shape->RotateAboutCenter(11);
    shape->ScaleBy(-1.3, 0.7);
  });
  const std::string before = Describe(*shape);
  // Destroys the shape, so the pointer must not be used from here on. The last line asks the page
  // for the restored one.
  Step([&] { shape->RemoveFromParent().reset(); });
  // Pushes the deletion, which is step 2, out of the recent steps that stay in memory.
  for (size_t i = 0; i < UndoStepFiles::kRecentSteps; ++i) Step([&] { AddBox(1, 1, 1, 1); });
  autoSave.Flush();
  ASSERT_TRUE(fs::exists(GetFolder().GetPathText() + "/cp_2"));
  for (size_t i = 0; i <= UndoStepFiles::kRecentSteps; ++i) ASSERT_TRUE(Undo());
  EXPECT_EQ(Describe(*Page().GetRoot().GetChild(0)), before);
}

TEST_F(Recovery, AStepWhoseFileIsDamagedChangesNothingAndWorksOnceThatIsWhole) {
  Step([&] {
    for (int i = 0; i < 200; ++i) Page().GetSelection().Add(AddBox(i * 0.1, 0, 1, 1));
  });
  const std::string before = ToText(Data());
  Step([&] { Page().GetSelection().Rotate(10, 33, {0.1, 0.7}); });
  const std::string turned = ToText(Data());
  for (size_t i = 0; i < UndoStepFiles::kRecentSteps; ++i)
    Step([&] { Page().GetSelection().Select({AddBox(1, 1, 1, 1)}); });
  autoSave.Flush();
  // After these, the next step to undo is the turn, which has to come from cp_2.
  for (size_t i = 0; i < UndoStepFiles::kRecentSteps; ++i) ASSERT_TRUE(Undo());

  const JOV_Path file(GetFolder().GetPathText() + "/cp_2");
  const std::string whole = file.ReadFile().value();
  for (const auto& [good, bad] : {std::pair("<item t=\"8\"", "<item t=\"18\""),
                                  {"<item t=\"8\"", "<item t=\"7\""},
                                  {"<item t=\"8\"", "<item t=\"1\""},
                                  {" n=\"0\"", " n=\"1\""},
                                  {"</vekt_undo>", ""}}) {
    // Starts from the whole text in each round, so the damage does not add up. The piece must
    // occur in the file: otherwise rfind gives npos and replace throws.
    file.WriteFile(std::string(whole).replace(whole.rfind(good), strlen(good), bad), true);
    EXPECT_EQ(History().Undo(), 0u) << bad;
    // Had a part of the step been applied before the damage was met, it would show here.
    EXPECT_TRUE(ToText(Data()) == turned);
  }
  file.WriteFile(whole, true);
  ASSERT_TRUE(Undo());
  EXPECT_TRUE(ToText(Data()) == before);
  EXPECT_EQ(Page().GetSelection().GetCount(), 200u);
  ASSERT_TRUE(Undo());
  EXPECT_TRUE(Page().IsEmpty());
  ASSERT_TRUE(Redo() && Redo());
  EXPECT_TRUE(ToText(Data()) == turned);
}

}  // namespace
