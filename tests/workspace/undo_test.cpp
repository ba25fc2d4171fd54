/*
 * Edits documents inside undo scopes and checks that undo and redo lead back to exactly the same
 * content. A test opens an UndoScope, changes objects or pages and commits, which adds a step to
 * the history; a scope that ends without a commit adds none. Description turns a document into
 * comparable values, and the random tests use it to hold the document against the states recorded
 * so far. Changes made outside a scope reach no step, and several tests rely on that to see what
 * undo leaves alone.
 */
#include <cmath>
#include <random>

#include <gtest/gtest.h>

#include "document/objects/folder.h"
#include "document/objects/group.h"
#include "document/text/text_object.h"
#include "document/text/text_style.h"
#include "support/test_workspace.h"
#include "workspace/apply.h"
#include "workspace/undo/undo_action.h"

namespace {

using Object = JOV_VektObject;

/// Matrices to the last bit; boxes, which are worked out from them, but for rounding.
struct Description {
  // Brackets enclose an object together with its children, so nesting counts: (1(2)) differs from
  // (1)(2).
  std::string exact;
  std::vector<double> boxes;

  // The format %a writes a double in hexadecimal without rounding, so a difference in the last bit
  // changes the text.
  void Add(double value) {
    JOV_String text;
    text.Format(" %a", value);
    exact += text.Std();
  }
  void Add(const Matrix3x3& m) {
    for (const double value : {m.m11, m.m12, m.m21, m.m22, m.m31, m.m32}) Add(value);
  }
  void Add(const Object& object) {
    // Describing also tests the tree: an object with a parent must be what its root finds under
    // its id. A stale or doubled id fails here even if nobody compares the description.
    EXPECT_TRUE(!object.GetParent() || object.GetRoot()->FindById(object.GetObjectId()) == &object);
    const JOV_VektAppearance& look = object.GetAppearance();
    exact += "(" + std::to_string(object.GetObjectId()) + object.GetName().Std();
    for (const double value : {double(object.GetKind()), double(object.IsLocked()),
                               double(object.IsPermGroup()), look.fillColor.fRed, look.strokeWidth})
      Add(value);
    Add(object.GetMatrix());
    if (look.gradient) Add(look.gradient->GetTransform());
    const JOV_Rect<double> box = object.GetBounds();
    boxes.insert(boxes.end(), {box.left, box.top, box.right, box.bottom});
    for (const auto& child : object.GetChildren()) Add(*child);
    exact += ")";
  }
  explicit Description(const JOV_VektData& data) {
    Add(data.GetOrientation());
    for (const auto& page : data.GetPages()) {
      exact += "\n" + page->GetName().Std();
      Add(page->GetRoot());
    }
  }
  bool operator==(const Description& other) const {
    // Boxes of different number are unequal as well, since std::ranges::equal compares the lengths
    // too.
    return exact == other.exact && std::ranges::equal(boxes, other.boxes, [](double a, double b) {
             return std::abs(a - b) < 1e-6;
           });
  }
};

/// Stands for texts: a container that is one object with what is in it.
struct Whole : JOV_VektObjectGroup {
  Whole() : JOV_VektObjectGroup(kCanvas) {}
  // The inherited version cannot know this type, so a new instance would not be a Whole without
  // the override.
  std::unique_ptr<Object> CreateInstance() const override { return std::make_unique<Whole>(); }
};

// Adds random edits to a workspace. Both base classes have a member called Run, and the using
// declaration selects the one of the workspace.
class UndoHistory : public testing::Test, public TestWorkspace {
 protected:
  using TestWorkspace::Run;

  // Takes the remainder itself because the standard fixes the numbers of mt19937 but not those of
  // its distributions, so a seed gives the same choices everywhere. The count must not be zero.
  size_t Pick(size_t count) { return m_Random() % count; }

  // Entry 0 is skipped and has to be the root, because EditAtRandom dereferences the parent of
  // what it gets. With four entries, 1 + Pick(3) gives 1 to 3. A page with nothing but its root
  // gives null.
  Object* PickObject() {
    std::vector<Object*> all;
    Page().GetRoot().VisitTree([&](Object& object) { all.push_back(&object); });
    return all.size() < 2 ? nullptr : all[1 + Pick(all.size() - 1)];
  }

  // A quarter of the containers are a Whole, a third of the remaining three quarters, so another
  // quarter, are folders, and half are plain groups.
  std::unique_ptr<Object> MakeContainer() {
    if (Pick(4) == 0) return std::make_unique<Whole>();
    if (Pick(3) == 0) return std::make_unique<JOV_VektObjectGroupFolder>();
    return std::make_unique<JOV_VektObjectGroup>();
  }

  // Makes one change, which may destroy the picked objects, so neither pointer is used after the
  // switch. An empty page gets a box, as does one call in five otherwise.
  void EditAtRandom() {
    Object *object = PickObject(), *other = PickObject();
    // Ranges from 0 to 99 / 37 = 2.68. Most of these fractions are inexact in binary, so the
    // matrices gather rounding that undo has to restore to the bit.
    const double amount = double(Pick(100)) / 37;
    if (!object || Pick(5) == 0) return void(AddBox(amount, 1, 1 + amount, 2));
    Object& parent = *object->GetParent();
    const JOV_VektGradient gradient;
    switch (Pick(19)) {
      case 0:
        object->Move(amount, -amount);
        break;
      case 1:
        object->RotateAboutCenter(amount * 20);
        break;
      case 2:
        object->ScaleBy(1.1, 0.9);
        break;
      case 3:
        // Divided by three, the amount stays below 0.9 and so within the range of a colour part.
        object->SetFillColor(JOV_Color(amount / 3, 0.0, 0.0));
        break;
      case 4:
        object->SetGradient(&gradient);
        break;
      case 5:
        object->SetName(std::to_string(amount));
        break;
      case 6:
        object->SetPermGroup(!object->IsPermGroup());
        break;
      case 7:
        object->TransformPathsInPlace(Matrix3x3::Translation(amount, 3));
        break;
      case 8:
        object->MoveToIndex(int(Pick(5)));
        break;
      case 9:
        Page().DeleteObject(object);
        break;
      case 10:
        parent.AddChild(object->Clone());
        break;
      case 11:
      case 12:
        // The container joins the parent before the object leaves it, as the left side of the
        // arrow is evaluated before the arguments of the call.
        parent.AddChild(MakeContainer())->AddChild(object->RemoveFromParent());
        break;
      case 13:
        // Ungroups: the children move to the object's place first, since deleting the object would
        // take them along.
        parent.TakeChildrenOf(*object, object->GetIndexInParent());
        parent.DeleteChild(object);
        break;
      case 14:
        // An object put into itself or into one of its descendants would close a circle in the
        // tree.
        if (other->IsContainer() && other != object && !object->IsAncestorOf(other))
          other->InsertChild(object->RemoveFromParent(), int(Pick(3)));
        break;
      case 15: {  // another kind of object under the same id
        auto successor = MakeContainer();
        successor->SetObjectId(object->GetObjectId());
        successor->TakeChildrenOf(*object);
        // Comes last, because the id and the children are still read from the old object above.
        parent.ReplaceChild(object, std::move(successor));
        break;
      }
      case 16:
        Data().SetOrientation(JOV_VektData::Orientation(Pick(2)), true);
        break;
      case 17:
        object->ToggleLocked();
        break;
      default:
        EditPagesAtRandom();
    }
  }

  // Relies on the document having at least one page, as Pick cannot choose from none. Cases 4 and
  // 5 both select a page.
  void EditPagesAtRandom() {
    const auto pickPage = [this] { return int(Pick(size_t(Data().GetPageCount()))); };
    switch (Pick(6)) {
      case 0:
        Data().AppendNewPage();
        break;
      case 1:
        Data().DeletePage(Data().GetPage(pickPage()));
        break;
      case 2:
        Data().MovePage(pickPage(), pickPage());
        break;
      case 3:
        Page().SetName(std::to_string(Pick(100)));
        break;
      default:
        workspace.SelectPage(pickPage());
    }
  }

  void MoveAsStep(Object* object, unsigned options = 0) {
    UndoScope step(workspace, "Move");
    object->Move(1, 0);
    step.Commit(options);
  }

  // Tests that draw numbers seed this first, so a failing seed can be run again by itself.
  std::mt19937 m_Random;
};

// Here states[at] is what the document must look like now, with entry 0 for the fresh document and
// at for the number of steps in force.
TEST_F(UndoHistory, RandomEditsAreUndoneAndRedoneExactly) {
  for (unsigned seed = 1; seed <= 25; ++seed) {
    SCOPED_TRACE(seed);
    m_Random.seed(seed);
    workspace.NewDocument();
    std::vector<Description> states{Description(Data())};
    size_t at = 0;
    for (int turn = 0; turn < 80; ++turn) {
      if (Pick(8) == 0 && at > 0) {
        ASSERT_TRUE(Undo());
        --at;
      } else {
        UndoScope step(workspace, "Edit");
        for (size_t count = 1 + Pick(4); count > 0; --count) {
          std::optional<UndoScope> inner;
          if (Pick(4) == 0) inner.emplace(workspace, "Inner");
          EditAtRandom();
          if (inner && Pick(3) > 0) inner->Commit();
        }
        // One step in eight is dropped without a commit. The scope ends before the comparison
        // below, so by then the document must be back at states[at].
        if (Pick(8) > 0 && step.Commit()) {
          // A new step ends what could be redone. With entries 0 to 5 and at = 3, at becomes 4,
          // entries 4 and 5 go, and the new state becomes entry 4.
          states.erase(states.begin() + ptrdiff_t(++at), states.end());
          states.emplace_back(Data());
        }
      }
      ASSERT_TRUE(Description(Data()) == states[at]) << turn;
    }
    // The second round undoes and redoes steps that have already been through both.
    for (int round = 0; round < 2; ++round) {
      while (Undo()) ASSERT_TRUE(Description(Data()) == states[--at]) << at;
      EXPECT_EQ(at, 0u);
      while (Redo()) ASSERT_TRUE(Description(Data()) == states[++at]) << at;
      EXPECT_EQ(at, states.size() - 1);
    }
  }
}

TEST_F(UndoHistory, ChangesWithoutStepsInBetweenLeaveASoundPage) {
  for (unsigned seed = 1; seed <= 20; ++seed) {
    m_Random.seed(seed);
    workspace.NewDocument();
    for (int turn = 0; turn < 150; ++turn) {
      std::optional<UndoScope> step;
      // A third of the edits run without a step, so undo meets a document that differs from the
      // one its steps were made on. No earlier state can be expected then, just a sound tree.
      if (Pick(3) > 0) step.emplace(workspace, "Edit");
      EditAtRandom();
      if (step) step->Commit();
      for (size_t count = Pick(4); count > 0; --count) Run(Pick(2) ? 'undV' : 'redV');
      // Built for the check of ids inside it and compared with nothing.
      Description checked(Data());
    }
  }
}

TEST_F(UndoHistory, ADragThatComesBackMakesNoStep) {
  Selection().Add(AddBox(1, 1, 1, 1));
  UndoScope drag(workspace, "Move");
  Selection().BeginTransform();
  Selection().Move(2, 0);
  EXPECT_FALSE(History().CanUndo());
  // Puts the selection back to where BeginTransform found it, so the commit finds no difference
  // and adds no step. The box itself was added outside a scope and does not count either.
  Selection().RevertTransform();
  EXPECT_FALSE(drag.Commit());
  EXPECT_EQ(History().GetStepCount(), 0u);
}

TEST_F(UndoHistory, BringsBackSelectionAndPageButNotWhatWasHiddenSince) {
  const int64_t id = AddBox(1, 1, 1, 1)->GetObjectId(), otherId = AddBox(3, 1, 1, 1)->GetObjectId();
  Selection().SelectIds({id});
  UndoScope step(workspace, "Edit");
  Page().FindObjectById(otherId)->SetName("named");
  Page().DeleteSelection();
  step.Commit();
  // Hiding and adding a page happen after the commit and outside a scope. Undo goes back to the
  // first page but leaves the other box hidden, while the name from the step is taken back.
  Page().FindObjectById(otherId)->SetVisible(false);
  Data().AppendNewPage();

  ASSERT_TRUE(Undo());
  EXPECT_EQ(Data().GetCurrentPageIndex(), 0);
  EXPECT_EQ(Selection().GetIds(), std::vector{id});
  EXPECT_TRUE(Page().FindObjectById(id)->IsSelected());
  EXPECT_TRUE(Page().FindObjectById(otherId)->GetName().IsEmpty());
  EXPECT_FALSE(Page().FindObjectById(otherId)->IsVisible());
}

TEST_F(UndoHistory, WhatWasHiddenIsStillHiddenOnceItsMakingIsRedone) {
  UndoScope step(workspace, "Box");
  const int64_t id = AddBox(1, 1, 1, 1)->GetObjectId();
  step.Commit();
  // Hidden after its step was committed. Redo must therefore bring back the box as undo found it,
  // not as the commit recorded it.
  Page().FindObjectById(id)->SetVisible(false);

  ASSERT_TRUE(Undo());
  ASSERT_TRUE(Redo());
  EXPECT_FALSE(Page().FindObjectById(id)->IsVisible());
}

TEST_F(UndoHistory, APageKeepsTheNameThatItGotSince) {
  UndoScope step(workspace, "Marks");
  Page().GetRegistration().mode = JOV_VektRegistrationArea::kRectangle;
  step.Commit();
  // The step changed the registration alone, so undoing it must not put back the whole page with
  // its old name.
  Page().SetName("Front");

  ASSERT_TRUE(Undo());
  EXPECT_EQ(Page().GetRegistration().mode, JOV_VektRegistrationArea::kNone);
  EXPECT_EQ(Page().GetName().Std(), "Front");
}

TEST_F(UndoHistory, KnowsWhetherTheDocumentIsAsItWasSaved) {
  Object* box = AddBox(1, 1, 1, 1);
  EXPECT_TRUE(History().IsModified());
  MoveAsStep(box);
  History().SetSaved();
  EXPECT_FALSE(History().IsModified());
  Undo();
  EXPECT_TRUE(History().IsModified());
  Redo();
  EXPECT_FALSE(History().IsModified());

  Undo();
  // Being saved has to be tied to the step itself, as a count of steps would match here.
  MoveAsStep(box);  // as many steps as when it was saved, but others
  EXPECT_TRUE(History().IsModified());
  EXPECT_FALSE(History().CanRedo());

  History().SetSaved();
  // A change without a step has to count too, although the history stands where it was saved.
  workspace.MarkChanged(Workspace::kView);
  EXPECT_TRUE(History().IsModified());
}

TEST_F(UndoHistory, FoldingIsNoChangeButADeletedGroupComesBackFolded) {
  const int64_t id = Page().AddObject(std::make_unique<JOV_VektObjectGroup>())->GetObjectId();
  // Looks the group up anew at each use, since a deleted group may come back as another object.
  const auto group = [&] { return Page().FindObjectById(id); };
  const auto expand = [&](bool expanded) {
    // PassOver lets the change through without marking the document as modified.
    History().PassOver([&] { group()->SetExpanded(expanded); });
  };
  group()->AddChild(MakeBox(1, 1, 1, 1));
  group()->SetExpanded(true);
  History().SetSaved();
  expand(false);
  EXPECT_FALSE(History().IsModified());
  MoveAsStep(group());
  Undo();
  EXPECT_FALSE(History().IsModified() || group()->IsExpanded());

  for (const bool expanded : {true, false}) {
    expand(expanded);
    UndoScope step(workspace, "Delete");
    Page().DeleteObject(group());
    step.Commit();
    Undo();
    EXPECT_EQ(group()->IsExpanded(), expanded);
    EXPECT_FALSE(History().IsModified());
  }
  // The last deletion met a folded group. Redo deletes it again, now unfolded, and so has to
  // record its state afresh for the undo that follows.
  expand(true);
  Redo();
  Undo();
  EXPECT_TRUE(group()->IsExpanded());
}

TEST_F(UndoHistory, DropsTheOldestStepsAndJoinsThoseThatAskForIt) {
  Object* box = AddBox(0, 0, 1, 1);
  History().SetLimit(3);
  for (int i = 0; i < 4; ++i) MoveAsStep(box);
  // The first of these moves starts a step, as the one before did not ask to be joined, and the
  // other four join it. The box goes from 4 to 9 in one step, and the limit of three leaves the
  // steps from 2 to 3, 3 to 4 and 4 to 9. Undo therefore stops at 4, 3 and 2.
  for (int i = 0; i < 5; ++i) MoveAsStep(box, UndoScope::kJoinPrevious);
  for (const double x : {4, 3, 2}) {
    ASSERT_TRUE(Undo());
    EXPECT_DOUBLE_EQ(box->GetPosition().x, x);
  }
  EXPECT_FALSE(Undo());
}

TEST_F(UndoHistory, AStepHoldsOnlyWhatChangedAndStaysWhenItCannotBeFetched) {
  struct Store : UndoStepStore {
    void Keep(const std::shared_ptr<JOV_UndoAction_Vekt>& kept) override { step = kept; }
    bool Fetch(JOV_UndoAction_Vekt&) override { return readable; }
    std::shared_ptr<JOV_UndoAction_Vekt> step;
    bool readable = false;
  };
  Store* store = new Store;
  // The history owns the store from here; the plain pointer is good for as long as it keeps it.
  History().SetStore(std::unique_ptr<Store>(store));
  for (int i = 0; i < 100; ++i) AddBox(i, 0, 1, 1);
  Object* box = Page().GetRoot().GetChild(50);
  MoveAsStep(box);
  const PageEdit& edit = store->step->edits.at(0).pages.at(0);
  // Of a hundred boxes just the moved one is in the step, and as a transform, not as a copy of the
  // object.
  EXPECT_EQ(edit.transforms.size(), 1u);
  EXPECT_TRUE(edit.objects.empty() && edit.children.empty());

  // Fetch reports failure, so nothing is undone. The step must stay in place for the second
  // attempt, which takes the box from 51 back to 50.
  EXPECT_EQ(History().Undo(), 0u);
  store->readable = true;
  EXPECT_NE(History().Undo(), 0u);
  EXPECT_DOUBLE_EQ(box->GetPosition().x, 50);
}

TEST_F(UndoHistory, ATextIsUndoneAsOneObject) {
  const int64_t id = Page().AddObject(std::make_unique<JOV_VektObjectGroupText>())->GetObjectId();
  const auto getText = [&] {
    // The cast is unchecked and relies on the id staying with a text. The lookup is repeated
    // because undo may put another object in its place.
    return static_cast<JOV_VektObjectGroupText*>(Page().FindObjectById(id));
  };
  for (const char* word : {"Open", " late"}) {
    UndoScope step(workspace, "Type");
    getText()->InsertText(word, {});
    getText()->RotateAboutCenter(30);
    ASSERT_TRUE(step.Commit());
  }
  const Description typed(Data());
  Undo();
  EXPECT_EQ(getText()->GetText(), "Open");
  Redo();
  EXPECT_TRUE(Description(Data()) == typed);
}

TEST_F(UndoHistory, AScopeOutlivesItsDocument) {
  UndoScope step(workspace, "Edit");
  AddBox(0, 0, 1, 1);
  // The scope is still open and must neither commit to the closed document nor touch it when it
  // ends.
  workspace.CloseDocument(Data());
  EXPECT_FALSE(step.Commit());
  EXPECT_FALSE(UndoScope(workspace, "Edit").Commit());
}

TEST_F(UndoHistory, AChangeIsOneStepThatSelectsItsResults) {
  Object* first = AddBox(0, 0, 1, 1);
  Object* group = Page().AddObject(std::make_unique<JOV_VektObjectGroup>());
  Object* inner = group->AddChild(MakeBox(2, 0, 1, 1));
  Object* last = AddBox(4, 0, 1, 1);
  Selection().Select({inner, first});
  const Description before(Data());

  ASSERT_TRUE(RunOnSelection(workspace, 4011, [](Sources sources, const Cancel&) {
    ObjectChange change;
    // Sources come in the order of the page, not of the selection: sources[0] is the first box
    // although inner was selected before it. Its replacement at 7 and the box behind it at 6 take
    // its place. Deleting inner empties the group, which goes too, so the root is left with three
    // children.
    change.Replace(*sources[0], MakeBox(7, 0, 1, 1));
    change.Add(ObjectChange::kBehindSource, sources[0], MakeBox(6, 0, 1, 1));
    change.Delete(*sources[1]);
    return change;
  }));
  const JOV_VektObjectRoot& root = Page().GetRoot();
  ASSERT_EQ(root.GetChildren().size(), 3u);
  EXPECT_DOUBLE_EQ(root.GetChild(0)->GetPosition().x, 6);
  EXPECT_DOUBLE_EQ(root.GetChild(1)->GetPosition().x, 7);
  EXPECT_EQ(root.GetChild(2), last);
  EXPECT_EQ(Selection().GetObjects(), (std::vector{root.GetChild(0), root.GetChild(1)}));
  Undo();
  EXPECT_TRUE(Description(Data()) == before);

  ObjectChange impossible;
  impossible.Transform(*last, Matrix3x3::Translation(5, 0));
  // A scale of 0 flattens the object and cannot be reversed. The whole change is refused,
  // including the harmless move before it, and the step that can be redone survives.
  impossible.Transform(*root.GetChild(0), Matrix3x3::Scale(0, 1));
  EXPECT_FALSE(Apply(workspace, 4011, std::move(impossible)));
  EXPECT_TRUE(Description(Data()) == before);
  EXPECT_TRUE(History().CanRedo());
}

}  // namespace
