/*
 * Checks the side bar from its bare list of groups up to clicks and keys in a real window. The
 * list is tested by itself and the gradient presets against a folder; the other tests share a
 * fixture that finds controls by four-character tags, works them and then reads the objects, the
 * number of undo steps and the look set for the next drawing. A dialog holds up the click that
 * opens it, so what is to happen inside is queued with Later or Answer beforehand. Pen sets, line
 * styles, cutters and settings outlive a test, which is why several tests end by resetting them.
 */
#include "app/sidebar/side_bar.h"

#include <QAbstractButton>
#include <QAccessible>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QSlider>
#include <QTextBrowser>
#include <random>

#include "app/sidebar/appearance/gradient_dialog.h"
#include "app/sidebar/appearance/line_style_dialog.h"
#include "app/sidebar/appearance/pen_dialog.h"
#include "app/sidebar/hints.h"
#include "cutting/models/user_cutters.h"
#include "document/appearance/line_styles.h"
#include "document/objects/folder.h"
#include "document/objects/group.h"
#include "document/objects/shown_name.h"
#include "document/pictures/image_object.h"
#include "document/pictures/pattern_fill.h"
#include "editing/text/ground.h"
#include "editing/text/text_defaults.h"
#include "editing/tools/drawing/new_shape.h"
#include "foundation/files/path_list.h"
#include "foundation/localized_text.h"
#include "support/source_folder.h"
#include "support/test_home.h"
#include "support/test_window.h"
#include "workspace/settings/app_folders.h"
#include "workspace/tables/list_table.h"

namespace {

using enum SectionType;
using GroupList = JOV_VektPropSideBarUI_EntryGroupList;
using Object = JOV_VektObject;

// The order counts: the groups, read one after another, must give exactly this list. The random
// test draws its index from eight entries.
const std::vector<SectionType> kAllTypes{kDocument, kPosition, kAppearance, kStyle,
                                         kText,     kEdition,  kLayers,     kHints};

// Does 2000 random splits, merges, floats and resizes, the same in each run because the seed is
// fixed, and checks the whole list after each. Group indices go up to 3 whether or not there are
// so many groups at the time.
TEST(SideBarGroups, FillTheBarWhateverIsDoneAndComeBackAsSaved) {
  std::mt19937 random(1);
  GroupList list(kAllTypes);
  list.SetBarHeight(900);
  for (int round = 0; round < 2000; ++round) {
    switch (random() % 4) {
      case 0:
        list.SplitAt(kAllTypes[random() % 8]);
        break;
      case 1:
        list.MergeNext(random() % 4);
        break;
      case 2:
        list.SetFloating(kAllTypes[random() % 8], random() % 3 == 0);
        break;
      default:
        // The cast comes before the subtraction, so heights run from -200 to 1199 and don't wrap
        // round as unsigned numbers would.
        list.SetGroupHeight(random() % 4, long(random() % 1400) - 200);
    }
    long top = 0;
    std::vector<SectionType> entries;
    // The groups must fill the bar without a gap: each top is the sum of the heights before it,
    // and the last one ends at 900. A group has an open entry exactly when at least one of its
    // entries is docked, and the open one must be docked itself.
    for (const GroupList::Group& group : list.GetGroups()) {
      ASSERT_EQ(group.top, top);
      ASSERT_GE(group.height, group.GetMinHeight());
      const auto docked = [&](SectionType type) { return !list.IsFloating(type); };
      ASSERT_EQ(group.open.has_value(), std::ranges::any_of(group.entries, docked));
      ASSERT_TRUE(!group.open || docked(*group.open));
      top += group.height;
      entries.insert(entries.end(), group.entries.begin(), group.entries.end());
    }
    ASSERT_EQ(top, 900);
    ASSERT_EQ(entries, kAllTypes);

    // The layout goes in before the height is known, and must still come out the same once the
    // height is set.
    GroupList restored(kAllTypes);
    restored.ApplyLayout(list.GetLayout());
    restored.SetBarHeight(900);
    ASSERT_EQ(restored.GetLayout(), list.GetLayout());
  }
}

TEST(SideBarGroups, ADamagedLayoutStillFits) {
  GroupList list(kAllTypes);
  list.SetBarHeight(700);
  // Negative, huge, unknown and repeated values at once. What remains must be two groups, the
  // second beginning with kLayers, whose heights still add up to 700 in spite of LONG_MAX.
  list.ApplyLayout({{2, -5}, {99, 100}, {8, LONG_MAX}, {8, 3}, {4, LONG_MAX}});
  ASSERT_EQ(list.GetGroups().size(), 2);
  EXPECT_EQ(list.GetGroups()[1].entries.front(), kLayers);
  EXPECT_EQ(list.GetGroups()[0].height + list.GetGroups()[1].height, 700);
}

TEST(GradientPresets, AreKeptInFilesOfTheirFolder) {
  // Ends in a slash because file names are simply appended to it below.
  const JOV_Path folder = MakeTestFolder() + "/";
  JOV_VektGradient gradient;
  gradient.SetKind(JOV_VektGradient::kRadial);
  // Both stops lie at 0.3, so the comparison after reading also shows that stops at one place keep
  // their order.
  for (const JOV_Color& side : {JOV_Color(10, 200, 30), JOV_Color(200, 10, 30)})
    gradient.AddStop({0.3f, side, 0.5f});
  GRADIENT_PRESET_SET presets;
  // The name holds a path and angle brackets, so it can neither serve as a file name nor stand in
  // XML as it is, yet it must be read back unchanged. A folder that doesn't exist makes the next
  // call fail, and names that differ only in case count as taken.
  ASSERT_TRUE(presets.AddGradientPreset("../<Leaf>", gradient, folder));
  EXPECT_FALSE(presets.AddGradientPreset("Lost", gradient, folder.GetPathText() + "none/"));
  EXPECT_FALSE(presets.IsGradientPresetNameFree("../<LEAF>"));
  EXPECT_TRUE(presets.IsGradientPresetNameFree("BW Linear"));

  const auto write = [&](const char* name, const char* text) {
    JOV_Path(folder.GetPathText() + name).WriteFile(text, true);
  };
  write("a.GRAD", "<xml><gradient name='A' type='RADIAL'><stop offset='7'/></gradient></xml>");
  write("b.grad", "<xml><gradient name='No stops'/></xml>");
  write("c.grad", "<xml><gradient");
  write("d.gradx", "<xml><gradient><stop/></gradient></xml>");
  GRADIENT_PRESET_SET read;
  read.LoadGradientPresets(folder, false);
  // The saved preset comes third and the one from a.GRAD fourth. So the extension and the type may
  // be in capitals, and the stop's offset of 7 is brought down to 1.
  ASSERT_EQ(read.GetPresets().size(), 4);
  EXPECT_EQ(read.GetPresets()[2].name, "../<Leaf>");
  EXPECT_EQ(read.GetPresets()[2].gradient, gradient);
  EXPECT_EQ(read.GetPresets()[3].gradient.GetKind(), JOV_VektGradient::kRadial);
  EXPECT_EQ(read.GetPresets()[3].gradient.GetStops()[0].fOffset, 1);

  EXPECT_FALSE(read.RemoveGradientPreset(0));
  // Copied first, since the entry is gone after the removal and the path is needed to see that the
  // file went with it. Preset 0 can't be removed at all.
  const JOV_Path file = read.GetPresets()[2].file;
  EXPECT_TRUE(read.RemoveGradientPreset(2));
  EXPECT_FALSE(file.FileExists());
}

// A window with the side bar in inches, and short ways to work its controls. Objects are mostly
// changed directly, which takes no undo step, so the step counts in the tests show what the bar
// itself did.
class SideBar : public testing::Test, public TestWindow {
 protected:
  SideBar() {
    JOV_VektAppFolders::CreateFolders();
    Data().SetUnits(DocumentUnits::kInch);
    // The units were set behind the workspace's back; this tells the bar to show them.
    workspace.Notify(Workspace::kMat);
    Settle();
  }

  JOV_VektPropSideBarUI& Bar() { return *JOV_VektPropSideBarUI::Find(workspace); }
  // The tags of the section buttons count up in their last character, so the type is just added to
  // 'bSb0'.
  void Open(SectionType type) { ClickOn('bSb0' + long(type)); }
  // Looks in the dialog in front if there is one. The result is null when the tag isn't found or
  // belongs to another kind of view, and the callers use it unchecked.
  template <class View>
  View* Get(long tag) {
    return qobject_cast<View*>(Find(tag, QApplication::activeModalWidget()));
  }
  std::string TextOf(long tag) { return Get<QLineEdit>(tag)->text().toStdString(); }
  std::string ChoiceOf(long tag) { return Get<QComboBox>(tag)->currentText().toStdString(); }
  void Enter(long tag, const char* text) {
    TypeInto(tag, text);
    Press(Qt::Key_Return);
  }
  // A missing entry ends this helper but not the test that called it, as ASSERT only leaves its
  // own function. The signal is sent by hand because Qt keeps it for choices by the user; so
  // choosing the entry that is already shown is reported too.
  void Choose(long tag, const char* text) {
    QComboBox* list = Get<QComboBox>(tag);
    ASSERT_GE(list->findText(text), 0) << text;
    list->setCurrentText(text);
    Q_EMIT list->activated(list->currentIndex());
    Settle();
  }
  // Points are in the view's own coordinates and may lie outside it. The moves carry the pressed
  // left button and stop half way, so the view sees a drag under way before it reaches the end.
  void DragIn(long tag, QPoint from, QPoint to) {
    QWidget* view = Get<QWidget>(tag);
    QTest::mousePress(view, Qt::LeftButton, {}, from);
    for (const QPoint point : {(from + to) / 2, to}) {
      QMouseEvent move(QEvent::MouseMove, point, view->mapToGlobal(point), Qt::NoButton,
                       Qt::LeftButton, {});
      QApplication::sendEvent(view, &move);
      Settle();
    }
    QTest::mouseRelease(view, Qt::LeftButton, {}, to);
    Settle();
  }
  // Rows are 32 high and hit in the middle: row 3 at y = 112. The usual x of 200 selects; the
  // tests use 12 for the eye, 34 for the lock and 66 to fold a layer.
  void ClickRow(int row, int x = 200, Qt::KeyboardModifiers modifiers = {}) {
    QTest::mouseClick(Find('uLyv'), Qt::LeftButton, modifiers, {x, row * 32 + 16});
    Settle();
  }
  // Appends the object, so it comes on top in the list, as row 0 when it has no parent. A layer
  // starts unfolded. No undo step is made.
  Object* AddNamed(const char* name, Object* parent = nullptr, bool layer = false) {
    Object* object = (parent ? parent : &Page().GetRoot())
                         ->AddChild(layer ? std::make_unique<JOV_VektObjectGroupFolder>()
                                          : TestWorkspace::MakeBox(1, 1, 1, 1));
    object->SetName(name);
    object->SetExpanded(layer);
    workspace.Notify(Workspace::kObjects);
    Settle();
    return object;
  }
  /// As the panel lists it.
  static std::string Tree(const Object& parent) {
    // Later children lie higher, so each is put in front of the text so far: c, then L with M and
    // b in it, then a give "aL(M(b))c". Plain groups are named but not opened.
    std::string text;
    for (const auto& child : parent.GetChildren())
      text = child->GetName().Std() + (child->IsLayer() ? "(" + Tree(*child) + ")" : "") + text;
    return text;
  }
  // Width, stroke, fill colour, style and weld all differ, so the fields have something mixed to
  // show. The position 1.23456 has more digits than a field displays, so writing a shown text back
  // would be noticed as a change.
  std::pair<Object*, Object*> SelectTwoThatDiffer() {
    Object* a = AddBox(1.23456, 1, 2, 1);
    Object* b = AddBox(4, 1, 2, 1);
    for (Object* object : {a, b}) object->SetFillType(FillType::kColor);
    a->SetFillColor({255, 0, 0});
    a->SetStrokeWidth(3);
    a->SetStrokeType(StrokeType::kNone);
    b->SetStrokeType(StrokeType::kColor);
    a->SetStyle(ObjectStyle::kBlackout);
    a->SetWeld(true);
    Select({a, b});
    return {a, b};
  }
};

// Puts the focus in every visible field of every section and presses Return, then picks the entry
// that stands for mixed values and cancels the colour dialog. Neither the change number nor the
// undo history may move.
TEST_F(SideBar, ShowingAndLeavingFieldsChangesNothing) {
  SelectTwoThatDiffer();
  const int64_t before = Page().GetRoot().GetChangeNumber();
  for (const SectionType type : kAllTypes) {
    Open(type);
    for (QLineEdit* field : NativeView<QWidget>(Bar())->findChildren<QLineEdit*>()) {
      if (!field->isVisible()) continue;
      field->setFocus();
      Press(Qt::Key_Return);
    }
  }
  Open(kStyle);
  Choose('mSty', "---------");
  Open(kAppearance);
  Choose('mSil', "---------");
  Answer('not!');
  ClickOn('bFco');
  EXPECT_EQ(Page().GetRoot().GetChangeNumber(), before);
  EXPECT_EQ(History().GetStepCount(), 0);

  while (workspace.GetCurrentData()) workspace.CloseDocument(Data());
  Settle();
  // Nothing is compared here: with no document open, the sections just have to open without
  // failing.
  for (const SectionType type : kAllTypes) Bar().OpenEntry(type);
}

TEST_F(SideBar, IsWidenedByItsWholeEdge) {
  const auto* bar = NativeView<QWidget>(Bar());
  // Asks every 10 pixels what lies on top near the left edge; a section that reached over the
  // handle would show up with its y.
  for (int y = 5; y < bar->height(); y += 10) EXPECT_EQ(bar->childAt(2, y), Find('uPsp')) << y;
}

TEST_F(SideBar, SetsTheMatAndFollowsTheMenus) {
  Choose('mDsz', "12 × 24 in");
  // The raw size is in thousandths of an inch, so 24 inches are 24000.
  EXPECT_EQ(Data().GetMatSizeRaw().x, 24000);
  workspace.Run('undV');
  Settle();
  EXPECT_EQ(ChoiceOf('mDsz'), "12 × 12 in");
  // Queued for the dialog that "Custom size" opens. After cancelling, the list must go back to the
  // real size and not stay on the entry that was picked.
  Answer('not!');
  Choose('mDsz', "Custom size");
  EXPECT_EQ(ChoiceOf('mDsz'), "12 × 12 in");

  QApplication::setActiveWindow(Native());
  Choose('mDun', "mm");
  // A unit that is typed wins over the document's: one inch is shown as 25.40 mm.
  Enter('eGrd', "1in");
  EXPECT_EQ(TextOf('eGrd'), "25.40 mm");
  // Zero for the spacing and for its parts must still leave a usable grid, of 1/6, and not 0 or a
  // division by it.
  Enter('eGrd', "0");
  Enter('eGrs', "0");
  EXPECT_DOUBLE_EQ(workspace.GetSettings().GetGridSpacing(), 1.0 / 6);

  Open(kPosition);
  // Switched from the menu while the document section is closed, so the section has to show the
  // new state when it opens again.
  ChooseMenuItem('mGrd');
  Open(kDocument);
  EXPECT_FALSE(Get<QAbstractButton>('cGrd')->isChecked());
  EXPECT_FALSE(Find('eGrd')->isEnabled());

  EXPECT_FALSE(Find('cSrm')->isEnabled()) << "no cutter looks for them";
  AddUserCutter(*GetCutterCatalogue().FindByCompany("silhouette_cameo"));
  workspace.Notify(Workspace::kCutter);
  Settle();
  EXPECT_TRUE(Find('cSrm')->isEnabled());
  StartCutters(0);
}

TEST_F(SideBar, PlacesAndSizesByTheReferencePoint) {
  Object* box = AddBox(1, 1, 2, 1);
  box->SetKeepAspectRatio(true);
  Select({box});
  Open(kPosition);
  // Picks a point on the right side of the box, so x reads 1 + 2 = 3. The 127 mm are 5 inches and
  // put that side at 5, the left one at 3. Widening to 4 then leaves the position at 3 and 1, and
  // the kept ratio doubles the height to 2.
  QTest::mouseClick(Find('uPsa'), Qt::LeftButton, {}, {50, 50});
  EXPECT_EQ(TextOf('ePsx'), "3.000 in");
  Enter('ePsx', "127 mm");
  Enter('ePsw', "4");
  EXPECT_NEAR(box->GetPosition().x, 3, 1e-9);
  EXPECT_NEAR(box->GetPosition().y, 1, 1e-9);
  EXPECT_NEAR(box->GetSize().y, 2, 1e-9);
  // Not a number: the field returns to the old value and no step is added to the two before.
  Enter('ePsh', "tall");
  EXPECT_EQ(TextOf('ePsh'), "2.000 in");
  EXPECT_EQ(History().GetStepCount(), 2);

  ClickOn('bRcw');  // the right end goes down
  EXPECT_GT(box->GetMatrix().Map({1, 0}).y, box->GetMatrix().Map({0, 0}).y);
}

TEST_F(SideBar, OneThatMayBeSquashedDoesNotSquashTheOthers) {
  Object *square = AddBox(1, 1, 1, 1), *other = AddBox(3, 1, 1, 1);
  square->SetKeepAspectRatio(true);
  other->SetKeepAspectRatio(false);
  Select({square, other});
  Open(kPosition);
  // The two squares span 3 inches, from 1 to 4, so 6 doubles them. The one that keeps its ratio
  // must become 2 high, although the other may be stretched in width alone.
  Enter('ePsw', "6");
  EXPECT_NEAR(square->GetSize().y, 2, 1e-9);
}

TEST_F(SideBar, AppliesOnlyWhatWasEditedInOneStepEach) {
  const auto [a, b] = SelectTwoThatDiffer();
  Open(kAppearance);
  // An empty field stands for widths that differ. Setting the opacity afterwards must not even
  // them out, which the checks on strokeWidth show.
  EXPECT_EQ(TextOf('eStw'), "");
  EXPECT_EQ(ChoiceOf('mSil'), "---------");
  // A bare number is a percentage too: 40 gives 0.4, as 80% gives 0.8.
  Enter('eSta', "40");
  EXPECT_DOUBLE_EQ(b->GetAppearance().strokeAlpha, 0.4);
  Enter('eSta', "80%");
  EXPECT_DOUBLE_EQ(a->GetAppearance().strokeAlpha, 0.8);
  EXPECT_EQ(a->GetAppearance().strokeWidth, 3);
  EXPECT_NE(b->GetAppearance().strokeWidth, 3);

  const QRect slider = Find('slFa')->rect();
  // The whole drag counts as one step, the third after the two typed values.
  DragIn('slFa', {slider.right() - 5, slider.center().y()}, slider.center());
  EXPECT_NEAR(a->GetAppearance().fillAlpha, 0.5, 0.1);
  EXPECT_EQ(History().GetStepCount(), 3);

  Choose('mLns', "6, 3");
  EXPECT_EQ(b->GetDashSettings()->m_fLengths[1], 3);
  Select({a});
  // Selecting an object passes its width on to what is drawn next. With nothing selected, the
  // typed 5 goes there alone and the history stays at four steps.
  EXPECT_EQ(workspace.GetDefaultAppearance().strokeWidth, 3);
  Select({});
  Enter('eStw', "5");
  EXPECT_EQ(workspace.GetDefaultAppearance().strokeWidth, 5);
  EXPECT_EQ(History().GetStepCount(), 4);
}

// Two widths count as one when they differ by a rounding error, but not when they differ by a
// small step of any unit. At a width of 30 the factor 0.99995 makes 0.0015, which is ignored,
// while 0.01 mm makes 0.038 and must empty the field.
TEST_F(SideBar, AWidthThatDiffersByAHairIsOneAndIsSetForAll) {
  Object *petal = AddBox(1, 1, 1, 1), *turned = AddBox(3, 1, 1, 1);
  Open(kAppearance);
  constexpr double kPoint = 96 / 72.0, kMillimeter = 96 / 25.4;
  for (const double width : {0.1, 4.375, 30.0})
    for (const auto& [other, isSame] : {std::pair(width * 0.99995, true),
                                        {width + 0.1 * kPoint, false},
                                        {width + 0.01 * kMillimeter, false},
                                        {width + 0.001 * 96, false}}) {
      petal->SetStrokeWidth(width);
      turned->SetStrokeWidth(other);
      // The widths were set directly on the objects; selecting afresh makes the field read them
      // again.
      Select({});
      Select({petal, turned});
      EXPECT_EQ(TextOf('eStw').empty(), !isSame) << width << ' ' << other;
    }
  petal->SetStrokeWidth(2);
  turned->SetStrokeWidth(2.00001);
  Select({petal});
  Select({petal, turned});
  // The same text that the field already shows. It must be applied all the same, so that 2.00001
  // becomes exactly 2.
  Enter('eStw', "2.00");
  EXPECT_EQ(turned->GetAppearance().strokeWidth, 2);
}

TEST_F(SideBar, GivesOneGradientToAllAndKeepsItsStopsInOrder) {
  const auto [a, b] = SelectTwoThatDiffer();
  Open(kAppearance);
  Choose('mFil', "Gradient");
  // Two clicks add stops at a quarter and at the middle; the second is pulled off the bar again.
  // Then the black stop from the left end is dragged to three quarters, past the new one, so it
  // must end up as number 1 of three.
  Later([this] {
    const int width = Get<QWidget>('uGds')->width();
    QTest::mouseClick(Get<QWidget>('uGds'), Qt::LeftButton, {}, {width / 4, 8});
    QTest::mouseClick(Get<QWidget>('uGds'), Qt::LeftButton, {}, {width / 2, 8});
    DragIn('uGds', {width / 2, 8}, {width / 2, 90});  // away again
    DragIn('uGds', {6, 8}, {width * 3 / 4, 8});       // black, past the new one
    ClickOn('ok  ');
  });
  ClickOn('bFco');
  const JOV_VektGradient& gradient = *a->GetAppearance().gradient;
  ASSERT_EQ(gradient.GetStops().size(), 3);
  EXPECT_EQ(gradient.GetStops()[1].color.GetPacked(), 0xFF000000);
  EXPECT_NEAR(gradient.GetStops()[1].fOffset, 0.75, 0.02);
  EXPECT_EQ(gradient, *b->GetAppearance().gradient);
  // One gradient is laid over the whole selection, not over each object. Choosing the fill and
  // closing the dialog make one step each.
  EXPECT_NEAR(gradient.GetPoints().end.x, Selection().GetBounds().right, 1e-6);
  EXPECT_EQ(History().GetStepCount(), 2);
  EXPECT_GT(GetGradientPresets().GetPresets().size(), 10);

  // OK alone leaves one gradient where it is, and joins two that lie apart.
  for (const bool liesApart : {false, true}) {
    // Lengths here are in inches and the gradient's points in units of 96 to the inch, so an end
    // at 1 reads 96. When b's gradient ends at 2 instead, the two don't match and both are laid
    // over the selection.
    a->SetGradientGeometry(0, 0, 1, 1);
    b->SetGradientGeometry(0, 0, liesApart ? 2 : 1, 1);
    Later([this] { ClickOn('ok  '); });
    ClickOn('bFco');
    EXPECT_NEAR(b->GetAppearance().gradient->GetPoints().end.x,
                liesApart ? Selection().GetBounds().right : 96, 1e-6);
  }

  // New colours come along the line that was dragged, but for one that lies elsewhere.
  for (const double end : {5.0, 50.0}) {
    // The objects reach from about 1 to 6 inches. A line that ends at 5 crosses them and is kept,
    // at 5 × 96 = 480; one that ends at 50 lies mostly elsewhere and is replaced by one across the
    // selection.
    Selection().Set(&Object::SetGradientGeometry, 2.0, 1.0, end, 2.0);
    const JOV_Color first = b->GetAppearance().gradient->GetStops()[0].color;
    Later([this] {
      // Reversing shows that the new colours did arrive: the last stop must have what was the
      // first one's colour.
      ClickOn('bRev');
      ClickOn('ok  ');
    });
    ClickOn('bFco');
    EXPECT_EQ(b->GetAppearance().gradient->GetStops()[2].color, first);
    EXPECT_NEAR(b->GetAppearance().gradient->GetPoints().end.x,
                end == 5 ? 480 : Selection().GetBounds().right, 1e-6);
  }
}

// Here one object already has a gradient, so the other gets one across its own bounds, from its
// left side to its right, and not a part of one that covers both.
TEST_F(SideBar, GivesEachAWholeGradientBesideOneThatHasItsOwn) {
  const auto [a, b] = SelectTwoThatDiffer();
  const JOV_VektGradient own;
  a->SetGradient(&own);
  a->SetFillType(FillType::kGradient);
  Open(kAppearance);
  Choose('mFil', "Gradient");
  EXPECT_NEAR(b->GetAppearance().gradient->GetPoints().start.x, b->GetBounds().left, 1e-6);
  EXPECT_NEAR(b->GetAppearance().gradient->GetPoints().end.x, b->GetBounds().right, 1e-6);
}

TEST_F(SideBar, GivesTheNextShapeThePictureOfATurnedOneUpright) {
  const auto [a, b] = SelectTwoThatDiffer();
  JOV_VektPatternFill picture;
  picture.m_bTransformSync = true;
  picture.m_fOriginX = 0.25;
  a->SetFillType(FillType::kPattern);
  a->SetPatternFill(&picture);
  // The default look is taken over when the selection changes, so the object is deselected and
  // selected again before reading it.
  const auto getNext = [&, &a = *a] {
    Select({});
    Select({&a});
    Settle();
    return *workspace.GetDefaultAppearance().pattern;
  };
  EXPECT_EQ(getNext().m_fOriginX, 0.25);
  // The turn is stored in the picture as -30, but the next shape must get the picture with 0. The
  // origin of 0.25 does carry over.
  a->RotateAboutCenter(30);
  EXPECT_NEAR(a->GetAppearance().pattern->m_fRotate, -30, 1e-9);
  EXPECT_EQ(getNext().m_fRotate, 0);
}

TEST_F(SideBar, GivesPensAndKeepsSetsOfTheUsersOwn) {
  const JOV_Path folder = MakeTestFolder() + "/";
  LoadPenSets(folder);
  const auto [a, b] = SelectTwoThatDiffer();
  a->SetStrokeColor({250, 0, 0});
  Open(kAppearance);
  Choose('mSil', "Pen");
  // The stroke's colour of 250, 0, 0 decides which pen is given when the fill of the list changes
  // to pens.
  EXPECT_EQ(a->GetAppearance().pen->name, "Red");

  JOV_VektPenColorDialog dialog(workspace, GetPenSets(), a->GetAppearance().pen.Get());
  const auto command = [&](long id) { static_cast<JOV_Dialog&>(dialog).OnCommand(id); };
  // Answers the small dialog for a name that the next command opens on top of the pen dialog, so
  // it has to be called before that command.
  const auto name = [this](const char* text) {
    Later([this, text] {
      Get<QLineEdit>('eNam')->setText(text);
      ClickOn('ok  ');
    });
  };
  // Runs inside the dialog that is opened by Run below. OK is enabled only while a pen is marked,
  // so it goes off when a new and empty set is shown.
  Later([&] {
    EXPECT_TRUE(Get<QWidget>('ok  ')->isEnabled());
    name("../Mine");
    command('cPsN');
    EXPECT_FALSE(Get<QWidget>('ok  ')->isEnabled());
    name("../Mine");  // its own name is no obstacle
    command('cPsR');
    // Renaming must not leave the file of the old name behind, and a name with "../" must not put
    // it outside the folder: exactly one file is there.
    JOV_PathList files;
    folder.GetChildPaths(files);
    EXPECT_EQ(std::ranges::distance(files), 1);
    Answer('ok  ');
    command('cPsD');
    EXPECT_TRUE(GetPenSets().IsSetNameFree("../Mine"));
    QTest::mouseClick(Get<QWidget>('uPtv'), Qt::LeftButton, {}, {50, 30});
    ClickOn('ok  ');
  });
  EXPECT_EQ(dialog.Run(&window).value().name, "Dark Grey");
  // The pen sets are shared by the whole program; emptied here for the tests that follow.
  GetPenSets() = {};
}

TEST_F(SideBar, ARenamedPenIsSoOnThePagesToo) {
  LoadPenSets(MakeTestFolder() + "/");
  JOV_VektPenSet& set = GetPenSets().AddSet(JOV_VektPenSet("Mine"));
  JOV_VektPen pen;
  pen.name = "Gel";
  // Takes back the pen as the set holds it, so that the one put on the object is the same as the
  // one in the set.
  pen = set.AddPen(pen);
  const auto [a, b] = SelectTwoThatDiffer();
  a->SetStrokeType(StrokeType::kPen);
  a->SetPen(&pen);
  JOV_VektPenColorDialog dialog(workspace, GetPenSets(), &pen);
  // First the pen is renamed, then its set, both to "Fine". Three dialogs' worth of waiting is
  // nested here: the outer Later acts in the pen dialog, the inner one in the dialog for the name.
  for (const long command : {'cPnR', 'cPsR'}) {
    Later([&] {
      Later([this] {
        Get<QLineEdit>('eNam')->setText("Fine");
        ClickOn('ok  ');
      });
      static_cast<JOV_Dialog&>(dialog).OnCommand(command);
      static_cast<JOV_Dialog&>(dialog).OnCommand('mShw');  // the same set again
      EXPECT_TRUE(Get<QWidget>('ok  ')->isEnabled()) << "the pen is still marked";
      ClickOn('not!');
    });
    dialog.Run(&window);
  }
  // Cancelling the pen dialog doesn't take back a rename, and the page has followed. The other
  // object had no pen and must not gain one.
  EXPECT_EQ(a->GetAppearance().pen->name, "Fine");
  EXPECT_EQ(a->GetAppearance().pen->setName, "Fine");
  EXPECT_FALSE(b->GetAppearance().pen);
  GetPenSets() = {};
}

TEST_F(SideBar, AProjectsPensCanBeChosenWhileItIsOpen) {
  const JOV_Path folder = MakeTestFolder() + "/";
  LoadPenSets(folder);
  const size_t own = GetPenSets().GetSets().size();
  JOV_VektPen pen;
  pen.name = "Gel";
  pen.setName = "A friend's";
  // Presses OK if it is enabled, which means that the dialog found and marked the pen, and cancels
  // otherwise, which gives an empty result. The set borrowed from the project must be gone from
  // the list after each run.
  const auto choose = [&] {
    JOV_VektPenColorDialog dialog(workspace, GetPenSets(), &pen);
    Later([this] { ClickOn(Get<QWidget>('ok  ')->isEnabled() ? 'ok  ' : 'not!'); });
    const auto chosen = dialog.Run(&window);
    EXPECT_EQ(GetPenSets().GetSets().size(), own);
    return chosen;
  };
  auto data = std::make_unique<JOV_VektData>();
  auto line = TestWorkspace::MakeBox(1, 1, 1, 1);
  line->SetStrokeType(StrokeType::kPen);
  line->SetPen(&pen);
  data->AppendNewPage().AddObject(std::move(line));
  const JOV_VektData& friends = workspace.AddDocument(std::move(data));
  EXPECT_EQ(choose(), pen);
  // The only object with the pen is deleted, but the project still offers the pen until it is
  // closed.
  Page().GetRoot().DeleteChild(Page().GetRoot().GetChild(0));
  EXPECT_EQ(choose(), pen) << "for what is written in place of the old lettering";
  workspace.CloseDocument(friends);
  EXPECT_FALSE(choose());

  JOV_PathList files;
  folder.GetChildPaths(files);
  // Borrowed sets are not written to the user's folder.
  EXPECT_EQ(std::ranges::distance(files), 0);
  GetPenSets() = {};
}

TEST_F(SideBar, PicturesHaveNoSayInTheLookOfShapes) {
  Object* group = Page().AddObject(std::make_unique<JOV_VektObjectGroup>());
  auto picture = std::make_unique<JOV_VektObjectImage>();
  ASSERT_TRUE(picture->LoadFromFile(InSourceTree("tests/imaging/data/plain.bmp")));
  Object* box = group->AddChild(TestWorkspace::MakeBox(1, 1, 1, 1));
  group->AddChild(std::move(picture));
  Open(kAppearance);
  Select({group});
  Choose('mFil', "Gradient");
  box->SetGradientGeometry(0, 0, 1, 1);
  // The picture has no gradient, and that must not count as one that lies apart: the box keeps its
  // end at 96, where a mixture would be laid over the selection.
  Later([this] { ClickOn('ok  '); });
  ClickOn('bFco');
  EXPECT_NEAR(box->GetAppearance().gradient->GetPoints().end.x, 96, 1e-6);

  Select({});
  JOV_VektAppearance& next = workspace.GetDefaultAppearance();
  next.strokeColor = JOV_Color(1, 2, 3);
  // Only the picture is left in the group. `shape` keeps the box alive, though nothing uses it
  // from here on.
  const std::unique_ptr<Object> shape = box->RemoveFromParent();
  Select({group});
  Settle();
  EXPECT_EQ(next.strokeColor, JOV_Color(1, 2, 3));
  // With a picture selected the opacity goes to the picture alone, and the default for new shapes
  // stays at 1.
  Enter('eFla', "30");  // to draw on it
  EXPECT_EQ(next.fillAlpha, 1);

  Object* beside = AddBox(3, 1, 1, 1);
  StrokeType stroke{};
  Select({group, beside});
  // Stroke type and width are asked of the shape only, so they come out the same for both. Opacity
  // is something that pictures have too, so there the two are mixed.
  EXPECT_EQ(workspace.GetSelection()->GetCommon(&Object::GetStrokeType, stroke), Common::kSame);
  EXPECT_EQ(stroke, beside->GetAppearance().strokeType);
  double width = 0, opacity = 0;
  beside->SetStrokeWidth(3);
  EXPECT_EQ(workspace.GetSelection()->GetCommon(&Object::GetStrokeWidth, width), Common::kSame);
  EXPECT_EQ(width, 3);
  group->SetFillAlpha(0.5);
  EXPECT_EQ(workspace.GetSelection()->GetCommon(&Object::GetFillAlpha, opacity), Common::kMixed);
}

TEST_F(SideBar, WhatIsDrawnNextHasTheWholeFillAndStrokeOfTheFirstObject) {
  Object *page = AddBox(0, 0, 9, 9), *red = AddBox(1, 1, 1, 1), *blue = AddBox(3, 1, 1, 1);
  for (Object* object : {page, red, blue}) object->SetStrokeType(StrokeType::kNone);
  page->SetCutDrawType(CutDrawType::kPrintCutPrint);
  red->SetFillColor({255, 0, 0});
  blue->SetFillColor({0, 0, 255});
  workspace.GetDefaultAppearance().fillColor = JOV_Color(JOV_Color::kWhite);
  // The big box comes first but shows nothing, so the next one, red, gives the look, and blue,
  // which comes third, is not asked.
  Select({page, red, blue});
  Settle();
  EXPECT_EQ(workspace.GetDefaultAppearance().strokeType, StrokeType::kNone);
  EXPECT_EQ(workspace.GetDefaultAppearance().fillColor, JOV_Color(255, 0, 0)) << "white is unseen";

  page->SetCutDrawType(CutDrawType::kCut);
  page->SetFillColor(JOV_Color::kWhite);
  Select({page, blue});
  EXPECT_EQ(workspace.GetDefaultAppearance().fillColor, JOV_Color(0, 0, 255));
  page->SetStrokeType(StrokeType::kColor);  // as a trace has it
  page->SetStrokeColor(JOV_Color::kWhite);
  // Selected alone, the white box still gives nothing, and the blue from before stays.
  Select({page});
  EXPECT_EQ(workspace.GetDefaultAppearance().fillColor, JOV_Color(0, 0, 255));
  ChooseTool(ToolId::kText);
  ClickAt({2, 4});
  TypeText("Hi");
  Object* text = Page().GetRoot().GetChildren().back().get();
  // White lettering is an exception: it does pass its colour on, even on a white page.
  text->SetFillColor(JOV_Color::kWhite);
  Select({blue});
  Select({text});
  EXPECT_EQ(workspace.GetDefaultAppearance().fillColor, JOV_Color(JOV_Color::kWhite));
  Select({blue});
  // On a black page white can be seen, so the same box now counts as the first object.
  Page().SetColor(JOV_Color::kBlack);
  Select({page, blue});
  EXPECT_EQ(workspace.GetDefaultAppearance().fillColor, JOV_Color(JOV_Color::kWhite));
}

TEST_F(SideBar, LinesThatOnlyLeadTheKnifeGiveWhatIsDrawnNextNoLook) {
  Object *red = AddBox(1, 1, 1, 1), *line = AddBox(3, 1, 1, 1);
  red->SetFillColor({255, 0, 0});
  line->SetFillType(FillType::kNone);
  line->SetStrokeWidth(5);
  JOV_VektStrokeDash dashes;
  dashes.m_nCount = 2;
  dashes.m_fLengths = {4, 4};
  line->SetDashSettings(&dashes);
  // Selects the red box first, so that the look before is known, then the object in question. The
  // missing fill and the width of 5 must arrive together or not at all, and the dashes in neither
  // case.
  const auto isTakenFrom = [&](Object* object) {
    Select({red});
    Select({object});
    const JOV_VektAppearance& next = workspace.GetDefaultAppearance();
    const bool isHollow = next.fillType == FillType::kNone;
    EXPECT_EQ(next.strokeWidth == 5, isHollow);
    EXPECT_EQ(GetDefaultLineStyle(workspace).m_nCount, 0) << "or all would be perforated";
    return isHollow;
  };
  EXPECT_TRUE(isTakenFrom(line));
  line->SetCutDrawType(CutDrawType::kPrintCutCut);  // as around a photo
  EXPECT_FALSE(isTakenFrom(line));
  line->SetCutDrawType(CutDrawType::kCut);
  // The line is recognised by its name even with a number behind it.
  line->SetName("<Weeding> (1)");  // as a copy's name
  EXPECT_FALSE(isTakenFrom(line));

  PasteTextAsObject(workspace, "Hi");
  Object* text = Page().GetRoot().GetChildren().back().get();
  text->SetFillType(FillType::kNone);
  text->SetStrokeWidth(5);
  text->SetDashSettings(&dashes);
  text->SetCutDrawType(CutDrawType::kPrintCutCut);
  // Text is taken even with the cut type that ruled the line out.
  EXPECT_TRUE(isTakenFrom(text)) << "or it changes when it is typed anew";
}

TEST_F(SideBar, WhiteShapesGoOnBesideEachOtherAndAreBlackWhereTheyWouldBeUnseen) {
  AddBox(0, 0, 5, 5)->SetFillColor(JOV_Color(0, 0, 200));
  // White without a stroke, so whether a new shape can be seen depends on what lies under it.
  workspace.GetDefaultAppearance() = {.fillColor = JOV_Color::kWhite,
                                      .strokeType = StrokeType::kNone};
  ChooseTool(ToolId::kShapeRect);
  const auto draw = [this](double x, double y) {
    Drag({{x, y}, {x + 2, y + 2}});
    return Page().GetRoot().GetChildren().back()->GetAppearance().fillColor;
  };
  const JOV_Color white(JOV_Color::kWhite);
  EXPECT_EQ(draw(1, 1), white);
  EXPECT_EQ(draw(1.5, 1.5), white) << "as in a cloud";
  // Clear of the blue box, on the bare mat, where white would vanish.
  EXPECT_EQ(draw(6, 6), JOV_Color(JOV_Color::kBlack));

  // Marking the look as newly chosen makes white hold even on the bare mat, and for more than the
  // first shape.
  workspace.GetDefaultAppearance().fillColor = white;
  IsNewLookChosen(workspace) = true;
  EXPECT_EQ(draw(8, 6), white);
  EXPECT_EQ(draw(8, 6), white);

  // Almost white and nearly transparent. A line drawn with that look must turn black and fully
  // opaque.
  Object* faint = AddBox(1, 7, 1, 1);
  faint->SetFillColor(JOV_Color(255, 240, 232));
  faint->SetStrokeColor(JOV_Color(255, 240, 232));
  faint->SetStrokeAlpha(0.05);
  Select({faint});
  ChooseTool(ToolId::kDrawFreehand);
  Drag({{3, 7}, {4, 8}, {5, 7}});
  const Object& line = *Page().GetRoot().GetChildren().back();
  EXPECT_EQ(line.GetAppearance().strokeColor, JOV_Color(JOV_Color::kBlack));
  EXPECT_EQ(line.GetAppearance().strokeAlpha, 1);
  Drag({{1, 1}, {2, 1.5}, {3, 1}});
  EXPECT_EQ(Page().GetRoot().GetChildren().back()->GetAppearance().strokeColor,
            JOV_Color(JOV_Color::kBlack));
  // With a black sheet on top the same stroke turns white, so the colour is decided by what lies
  // there at the time of drawing.
  AddBox(0, 0, 12, 12)->SetFillColor(JOV_Color::kBlack);
  Drag({{1, 1}, {2, 1.5}, {3, 1}});
  EXPECT_EQ(Page().GetRoot().GetChildren().back()->GetAppearance().strokeColor, white);
}

TEST_F(SideBar, WhatIsDrawnNextHasTheLineStyleThatWasChosenOrSelectedLast) {
  Object* solid = AddBox(1, 1, 1, 1);
  Open(kAppearance);
  const auto drawDashes = [this] {
    ChooseTool(ToolId::kDrawFreehand);
    Drag({{3, 3}, {4, 5}, {6, 4}});
    return Page().GetRoot().GetChildren().back()->GetDashSettings();
  };
  ASSERT_TRUE(Find('mLns')->isEnabled());
  // With nothing selected the choice is for what comes next, so it takes no undo step. Two lines
  // are drawn to see that it lasts beyond the first.
  Choose('mLns', "6, 3");
  EXPECT_EQ(ChoiceOf('mLns'), "6, 3");
  EXPECT_EQ(History().GetStepCount(), 0);
  drawDashes();
  const JOV_VektStrokeDash* dashes = drawDashes();
  ASSERT_TRUE(dashes);
  EXPECT_EQ(dashes->m_fLengths[1], 3);
  Select({solid});
  // Child 1 is the first of the dashed lines. Selecting it after the solid box doesn't bring the
  // dashes back for new lines.
  Select({Page().GetRoot().GetChild(1)});
  EXPECT_FALSE(drawDashes());
  Choose('mLns', "6, 3");
  EXPECT_FALSE(drawDashes()) << "that was for the one selected";
  EXPECT_EQ(Page().GetRoot().GetChildren().size(), 5);

  Select({});
  Choose('mLns', "6, 3");
  // A shape with a fill and no stroke doesn't get the chosen dashes.
  workspace.GetDefaultAppearance().strokeType = StrokeType::kNone;
  workspace.GetDefaultAppearance().fillType = FillType::kColor;
  ChooseTool(ToolId::kShapeRect);
  Drag({{7, 7}, {9, 9}});
  EXPECT_FALSE(Page().GetRoot().GetChild(5)->GetDashSettings()) << "they would be cut unseen";
}

// The text section is not opened here. The default is set to three times the size, and selecting
// the text once must bring it back to the text's own.
TEST_F(SideBar, NewTextIsLikeTheTextThatWasSelectedLastWhicheverSectionIsOpen) {
  TextDefaults& defaults = GetTextDefaults(workspace);
  const double size = defaults.GetStyle().size;
  PasteTextAsObject(workspace, "Hi");
  Select({});
  defaults.SetStyle({.size = 3 * size}, JOV_VektTextStyle::kSize, 0);
  Select({Page().GetRoot().GetChild(0)});
  Select({});
  EXPECT_NEAR(defaults.GetStyle().size, size, 1e-9);
}

TEST_F(SideBar, ASliderFollowsTheMouseFromWhereItIsPressedInOneStep) {
  const Object* box = AddBox(1, 1, 1, 1);
  Select({Page().GetRoot().GetChild(0)});
  Open(kAppearance);
  auto* slider = Get<QSlider>('slFa');
  ASSERT_EQ(slider->value(), 100);
  const auto at = [slider](double part) {
    return QPoint(int(part * slider->width()), slider->height() / 2);
  };
  // Pressing beside the knob moves it there at once, to about 50, and the same press can be
  // dragged on to 25. Both together are one step.
  QTest::mousePress(slider, Qt::LeftButton, {}, at(0.5));
  EXPECT_NEAR(slider->value(), 50, 2);
  QTest::mouseMove(slider, at(0.25));
  QTest::mouseRelease(slider, Qt::LeftButton, {}, at(0.25));
  EXPECT_NEAR(box->GetAppearance().fillAlpha, 0.25, 0.07);
  EXPECT_EQ(History().GetStepCount(), 1);
  const int value = slider->value();
  // Three pixels off the middle is still on the knob, so the value must not jump.
  QTest::mouseClick(slider, Qt::LeftButton, {}, at(0.25) + QPoint(3, 0));
  EXPECT_EQ(slider->value(), value) << "on the knob";
}

// The label of the first angle has to change with the choice in the list, as the same field then
// means something else.
TEST_F(SideBar, LettersThatAreSkewedTooAreSlantedByTheFirstAngle) {
  Open(kText);
  EXPECT_EQ(Get<QLabel>('sTra')->text(), "Rotation (°)");
  Choose('eTro', "Rotate and skew");
  EXPECT_EQ(Get<QLabel>('sTra')->text(), "Slant (°)");
}

TEST_F(SideBar, SavesLineStylesWhenAddedAndReplaced) {
  Object* box = AddBox(1, 1, 1, 1);
  Select({box});
  Open(kAppearance);
  // The first round adds a style with 9, the second puts 11 in the first field and replaces that
  // style. The 9 in "11, 9" is what the first round left in the second place.
  for (const auto& [dash, button] : {std::pair("9", 'bAdd'), {"11", 'bRep'}}) {
    Later([&, dash = dash, button = button] {
      QApplication::setActiveWindow(QApplication::activeModalWidget());
      TypeInto('eDa1', dash);
      ClickOn(button);
    });
    ClickOn('bLns');
  }
  EXPECT_EQ(ChoiceOf('mLns'), "11, 9");
  JOV_VektLineStyleSet saved;
  saved.Load(JOV_VektAppFolders::Get(JOV_VektAppFolders::kLineStyles));
  // Read back from the folder into a fresh set: one style more than the built-in ones, so
  // replacing has not added a second.
  EXPECT_EQ(saved.GetStyles().size(), JOV_VektLineStyleSet().GetStyles().size() + 1);
  EXPECT_TRUE(saved.GetStyles().back().Equals(*box->GetDashSettings()));
  GetLineStyles().ResetDefaults();

  JOV_GfxContext2d context;
  context.Create(100, 20);
  JOV_VektStrokeDash tiny;
  // Drawn dash by dash, these lengths would take some 5e13 rounds for 100 pixels.
  tiny.Set({1e-12, 1e-12});
  DrawLineStyle(context, tiny, context.GetRect());  // it ends
}

TEST_F(SideBar, ListsWhatTheCutterCanAndWhatTheObjectsBring) {
  const auto [a, b] = SelectTwoThatDiffer();
  b->SetCutDrawType(CutDrawType::kCreasing);
  Open(kStyle);
  // Without a cutter there is no list of materials.
  EXPECT_FALSE(Find('mPrs'));
  Choose('mSty', "Shadow, pointed");
  // Typed in millimetres, stored in inches: 5 / 25.4.
  Enter('eStz', "5mm");
  Enter('eStm', "3");
  EXPECT_NEAR(b->GetAppearance().shadowSize, 5 / 25.4, 1e-9);
  EXPECT_EQ(a->GetAppearance().shadowMiterLimit, 3);
  ClickOn('cWld');
  EXPECT_TRUE(a->GetAppearance().weld && b->GetAppearance().weld);
  Select({b});
  EXPECT_EQ(ChoiceOf('mEcd'), "Crease");

  StartCutters(0);
  AddUserCutter(*GetCutterCatalogue().GetAt(0));
  workspace.Notify(Workspace::kCutter);
  Settle();
  const auto& presets = GetUserCutters().GetCurrent()->GetSettings().GetMaterialPresets(0);
  QComboBox* list = Get<QComboBox>('mPrs');
  list->setCurrentIndex(int(list->count() - 1));  // the custom entry for drawing
  Q_EMIT list->activated(list->currentIndex());
  // Picking a material meant for drawing also switches the object to "Draw". Going back to "Cut"
  // must drop the material, since it belongs to the other kind of work.
  EXPECT_TRUE(b->GetCutMaterialPreset()->IsSameNameAndKind(presets.GetCustomEntry(kDrawTool)));
  EXPECT_EQ(ChoiceOf('mEcd'), "Draw");
  Choose('mEcd', "Cut");
  EXPECT_FALSE(b->GetCutMaterialPreset());
  StartCutters(0);
}

TEST_F(SideBar, AMaterialForACardLeavesTheLetteringOnItToItsPen) {
  StartCutters(0);
  AddUserCutter(*GetCutterCatalogue().GetAt(0));
  workspace.Notify(Workspace::kCutter);
  Object *card = AddBox(1, 1, 4, 3), *other = AddBox(6, 1, 1, 1);
  PasteTextAsObject(workspace, "a b");
  Object* text = Selection().GetAt(0);
  text->SetCutDrawType(CutDrawType::kDraw);
  Open(kStyle);
  // Selects the objects and picks the custom material for one kind of tool. The entry is looked up
  // by its translated name, as the list shows it.
  const auto choose = [&](const std::vector<Object*>& objects, ToolKind kind) {
    Select(objects);
    const auto& presets = GetUserCutters().GetCurrent()->GetSettings().GetMaterialPresets(0);
    QComboBox* list = Get<QComboBox>('mPrs');
    const auto name = QString::fromStdString(TranslateName(presets.GetCustomEntry(kind).m_sName));
    list->setCurrentIndex(list->findText(name));
    Q_EMIT list->activated(list->currentIndex());
  };
  // True when every leaf has the given type and a material that fits it: one for drawing exactly
  // when the type is kDraw. For a text the leaves are its letters.
  const auto isWorked = [](const Object* object, CutDrawType type) {
    bool all = true;
    object->VisitLeaves([&](const Object& leaf) {
      all &= leaf.GetAppearance().cutDrawType == type && leaf.GetCutMaterialPreset() &&
             (leaf.GetCutMaterialPreset()->m_nKind == kDrawTool) == (type == CutDrawType::kDraw);
    });
    return all;
  };
  // Card and lettering are worked differently, so a material goes only to those it fits: a cutting
  // one to the card, a drawing one to the text.
  choose({card, text}, kCutTool);
  EXPECT_TRUE(isWorked(card, CutDrawType::kCut));
  EXPECT_FALSE(text->GetChild(0)->GetCutMaterialPreset());
  choose({card, text}, kDrawTool);
  EXPECT_TRUE(isWorked(card, CutDrawType::kCut) && isWorked(text, CutDrawType::kDraw));
  // No object here is drawn yet, so there is nothing to single out and both change over. The same
  // holds for the text when it is selected alone.
  choose({card, other}, kDrawTool);
  EXPECT_TRUE(isWorked(card, CutDrawType::kDraw) && isWorked(other, CutDrawType::kDraw));
  choose({text}, kCutTool);
  EXPECT_TRUE(isWorked(text, CutDrawType::kCut));
  StartCutters(0);
}

TEST_F(SideBar, AStrokeThatRepeatsAFillIsNotCutTooWhenBothAreSetToCut) {
  Object *fill = AddBox(1, 1, 2, 1), *stroke = AddBox(1, 1, 2, 1), *other = AddBox(5, 5, 1, 1);
  fill->SetFillType(FillType::kColor);
  for (Object* object : {stroke, other}) object->SetFillType(FillType::kNone);
  for (Object* object : {stroke, other}) object->SetCutDrawType(CutDrawType::kPrintCutPrint);
  Select({fill, stroke, other});
  // Scales all three together, so that the stroke must still be found to repeat the fill after its
  // numbers have been recalculated.
  Selection().SetSize(false, false, 3, 9);
  Open(kStyle);
  // Of two equal outlines one is worked: for drawing it is the stroke, for cutting the fill. The
  // third box repeats nothing and is worked in both cases.
  Choose('mEcd', "Draw");
  EXPECT_TRUE(stroke->CanBeCut() && other->CanBeCut()) << "with the pen of the stroke";
  EXPECT_FALSE(fill->CanBeCut());
  Choose('mEcd', "Cut");
  EXPECT_TRUE(fill->CanBeCut() && other->CanBeCut());
  EXPECT_FALSE(stroke->CanBeCut());
  Select({stroke});
  // Selected alone, the stroke is set to cut as asked, though the fill beneath it still has the
  // same outline.
  Choose('mEcd', "Cut");
  EXPECT_TRUE(stroke->CanBeCut());
}

TEST_F(SideBar, AlignsEvenOneObjectToTheMat) {
  Data().SetMatSize(24, 12);
  const Object* box = AddBox(1, 1, 2, 1);
  ChooseMenuItem('sall');
  Open(kPosition);
  ClickOn('sHCn');
  ClickOn('sVBt');
  const JOV_Rect<double> area = Data().GetCutAreaOriented();
  // The box is 2 wide and 1 high, so its middle is at x + 1 and its bottom at y + 1.
  EXPECT_NEAR(box->GetPosition().x + 1, area.Center().x, 1e-9);
  EXPECT_NEAR(box->GetPosition().y + 1, area.bottom, 1e-9);
  EXPECT_EQ(History().GetStepCount(), 2);
}

// The boxes start 2 inches apart. Aligned to the mat, the layer moves as a whole and the distance
// stays; aligned to the selection, its contents are lined up with each other and the distance
// becomes 0.
TEST_F(SideBar, AlignsALayerToTheMatAndWhatIsInItToTheSelection) {
  auto folder = std::make_unique<JOV_VektObjectGroupFolder>();
  for (const double x : {1, 3}) folder->AddChild(TestWorkspace::MakeBox(x, x, 1, 1));
  const Object& layer = *Page().AddObject(std::move(folder));
  ChooseMenuItem('sall');
  Open(kPosition);
  ClickOn('sHLf');
  EXPECT_NEAR(layer.GetChild(1)->GetPosition().x, layer.GetChild(0)->GetPosition().x + 2, 1e-9);
  Choose('mAlp', "The selection");
  ClickOn('sHLf');
  EXPECT_NEAR(layer.GetChild(1)->GetPosition().x, layer.GetChild(0)->GetPosition().x, 1e-9);
  EXPECT_EQ(History().GetStepCount(), 2);
}

TEST_F(SideBar, AlignsToTheSelectionAndClips) {
  const Object* a = SelectTwoThatDiffer().first;
  Open(kPosition);
  Choose('mAlp', "The selection");
  ClickOn('sHRt');
  // The selection ends at 6, the right side of b, so a with its width of 2 starts at 4.
  EXPECT_NEAR(a->GetPosition().x, 4, 1e-9);

  Open(kStyle);
  // The count starts at 1 for the alignment above; each choice, "None" included, adds one step.
  for (size_t steps = 1; const char* clip : {"Path", "Mask", "None"}) {
    Choose('mClp', clip);
    EXPECT_EQ(ChoiceOf('mClp'), clip);
    EXPECT_EQ(History().GetStepCount(), ++steps) << clip;
  }
}

// The object added last is on top, so a is row 0 and b is row 1. A second click with Shift takes a
// out of the selection again.
TEST_F(SideBar, RowsSelectHideAndLock) {
  Object* b = AddNamed("b");
  Object* a = AddNamed("a");
  ClickRow(0);
  ClickRow(1, 200, Qt::ShiftModifier);
  EXPECT_EQ(Selection().GetCount(), 2);
  ClickRow(0, 200, Qt::ShiftModifier);
  EXPECT_EQ(Selection().GetObjects(), JOV_VektSelection::Objects{b});
  History().SetSaved();
  // Hiding and locking also deselect. They mark the document as changed but can't be undone: the
  // history stays empty.
  ClickRow(0, 12);
  ClickRow(1, 34);
  EXPECT_TRUE(!a->IsVisible() && b->IsLocked() && Selection().IsEmpty());
  EXPECT_TRUE(History().IsModified());
  ChooseMenuItem('mLun');
  EXPECT_EQ(History().GetStepCount(), 0);

  ClickRow(0);
  ClickRow(1, 200, Qt::ShiftModifier);
  Later([this] {
    // The names differ, and so does the visibility. Only the lock is touched in the dialog, so
    // names and visibility must stay as they were for each object.
    EXPECT_EQ(TextOf('eLpn'), "<Mixed>");
    ClickOn('cLpl');
    ClickOn('ok  ');
  });
  workspace.Run('mLyp');
  EXPECT_TRUE(a->IsLocked() && b->IsLocked() && !a->IsVisible() && b->IsVisible());
  EXPECT_EQ(Tree(Page().GetRoot()), "ab");
  EXPECT_EQ(History().GetStepCount(), 1);
}

// The list may show another name than the one stored. Pressing OK on the unchanged text must not
// overwrite the stored one, while a new text is taken as it is.
TEST_F(SideBar, LayerPropertiesShowTheNameOfTheListAndStoreItOnlyWhenChanged) {
  workspace.Run('mLyf');
  Object& layer = *Page().GetRoot().GetChild(0);
  const JOV_String stored = layer.GetName();
  Select({&layer});
  const auto run = [&](const char* shown, const char* typed) {
    Later([&] {
      EXPECT_EQ(TextOf('eLpn'), shown);
      TypeInto('eLpn', typed);
      ClickOn('ok  ');
    });
    workspace.Run('mLyp');
  };
  run("Layer", "Layer");
  EXPECT_EQ(layer.GetName(), stored);
  run("Layer", "Red vinyl");
  EXPECT_EQ(layer.GetName(), "Red vinyl");
}

TEST_F(SideBar, NamesOfTheProgramAreShownInTheUsersLanguageWithTheirNumbers) {
  // A shared_ptr runs its deleter even when it holds null, so the language is unloaded at the end
  // of the test, also if an ASSERT leaves it early.
  const std::shared_ptr<void> english(nullptr, [](void*) { UnloadLanguageModule(); });
  ASSERT_TRUE(LoadLanguageModule(InSourceTree("resources/de.lproj")));
  const struct {
    const char *stored, *shown;
  } names[] = {{"Shadow Layer", "Schattenebene"},
               {"Shadow Layer (1)", "Schattenebene (1)"},
               {"Shadow Layer (12) (2)", "Schattenebene (12) (2)"},
               {"Tag (2) for Ann", "Tag (2) for Ann"},
               {"Heart 2)", "Heart 2)"},
               {"My Fox (3)", "My Fox (3)"}};
  // Numbers in brackets at the end are set aside, however many there are, and the rest is
  // translated if the program knows it. A number in the middle, a lone bracket or a name of the
  // user's own stays as it is. After OK the stored name must still be the English one.
  for (const auto& name : names) {
    Object* object = AddNamed(name.stored);
    EXPECT_EQ(GetShownName(*object), name.shown);
    Select({object});
    Later([&] {
      EXPECT_EQ(TextOf('eLpn'), name.shown);
      ClickOn('ok  ');
    });
    workspace.Run('mLyp');
    EXPECT_EQ(object->GetName(), name.stored);
  }
}

TEST_F(SideBar, DeselectingInTheListLeavesTheOpenSection) {
  workspace.GetSettings().auto_prop_tabs = true;
  AddNamed("a");
  // Below the rows, and on the eye.
  for (const auto& [row, x] : {std::pair(1, 200), std::pair(0, 12)}) {
    ClickRow(0);
    Open(kAppearance);
    ASSERT_FALSE(workspace.GetSelection()->IsEmpty());
    ClickRow(row, x);
    EXPECT_TRUE(workspace.GetSelection()->IsEmpty());
    EXPECT_TRUE(Bar().GetGroupList().IsOpen(kAppearance));
  }
}

TEST_F(SideBar, SelectingATextOpensItsSectionButEditingItLeavesTheOpenOne) {
  workspace.GetSettings().auto_prop_tabs = true;
  ChooseTool(ToolId::kText);
  ClickAt({1, 2});
  TypeText("Hi");
  // Typing hides the mouse cursor, and the first move brings it back.
  EXPECT_EQ(CanvasView()->cursor().shape(), Qt::BlankCursor);
  MoveTo({2, 2});
  EXPECT_EQ(CanvasView()->cursor().shape(), Qt::IBeamCursor);
  ChooseTool(ToolId::kArrow);
  Select({});
  ChooseMenuItem('sall');
  EXPECT_TRUE(Bar().GetGroupList().IsOpen(kText));
  Open(kAppearance);
  ChooseMenuItem('mOth');
  EXPECT_TRUE(Bar().GetGroupList().IsOpen(kAppearance));
}

// From the top the rows are a, L, M, b, c, numbered 0 to 4. Gap n is the upper edge of row n, and
// the depth is how far in the marker stands.
TEST_F(SideBar, DraggedRowsGoWhereTheMarkerIs) {
  AddNamed("c");
  AddNamed("b", AddNamed("M", AddNamed("L", nullptr, true), true));
  AddNamed("a");
  const struct {
    int row, gap, depth;
    const char* tree;
  } kDrags[] = {{0, 5, 0, "L(M(b))ca"}, {0, 4, 2, "L(M(ba))c"}, {0, 4, 1, "L(M(b)a)c"},
                {0, 4, 0, "L(M(b))ac"}, {4, 2, 0, "aL(cM(b))"}, {3, 0, 3, "baL(M())c"},
                {1, 3, 2, "aL(M(b))c"}};
  for (const auto& drag : kDrags) {
    ClickRow(drag.row);
    // Sideways movement counts from the row's own depth, 1 for M and 2 for b, at 16 pixels a
    // level. Dragging a to gap 4 puts it behind b: with depth 2 into M, with 1 into L and with 0
    // beside L.
    const int way = drag.depth - (drag.row == 2 ? 1 : drag.row == 3 ? 2 : 0);
    DragIn('uLyv', {230, drag.row * 32 + 16}, {230 + 16 * way, drag.gap * 32});
    EXPECT_EQ(Tree(Page().GetRoot()), drag.tree);
    EXPECT_EQ(Selection().GetCount(), 1);
    // Each drag starts from the same tree again. The last one drops L inside itself, which must
    // change nothing.
    workspace.Run('undV');
    Settle();
    ASSERT_EQ(Tree(Page().GetRoot()), "aL(M(b))c");
  }
}

TEST_F(SideBar, FoldingALayerIsNoReasonToAskAtClosing) {
  Object* layer = AddNamed("L", nullptr, true);
  AddNamed("a", layer);
  History().SetSaved();
  ClickRow(0, 66);
  // Folding changes the layer but leaves the document as saved.
  EXPECT_FALSE(layer->IsExpanded() || History().IsModified());
}

TEST_F(SideBar, ALayerStaysBesideClosedOnesAndAnOpenOneIsFilled) {
  for (const char* name : {"C", "B", "A"}) {
    Object* layer = AddNamed(name, nullptr, true);
    AddNamed("x", layer);
    layer->SetExpanded(false);
  }
  AddNamed("N", nullptr, true);
  // From the top: N, A, B, C. C is dropped below A and more than a level to the right, but A is
  // closed, so C stays beside it. Then B is dropped just under the open N and goes into it, even
  // though the mouse moved to the left.
  DragIn('uLyv', {230, 3 * 32 + 16}, {252, 2 * 32});
  EXPECT_EQ(Tree(Page().GetRoot()), "N()A(x)C(x)B(x)");
  DragIn('uLyv', {230, 3 * 32 + 16}, {222, 32 - 4});
  EXPECT_EQ(Tree(Page().GetRoot()), "N(B(x))A(x)C(x)");
}

TEST_F(SideBar, WhatIsDraggedOutOfAGroupDoesNotDisappearInAClosedOne) {
  for (const char* name : {"closed", "open"})
    AddNamed(name, Page().AddObject(std::make_unique<JOV_VektObjectGroup>()));
  Page().GetRoot().GetChild(0)->SetExpanded(false);
  Page().GetRoot().GetChild(1)->SetExpanded(true);
  workspace.Notify(Workspace::kObjects);
  Settle();
  // Row 1 is the box in the open group and row 2 the closed group. Dropped at the very bottom, the
  // box must become the lowest object of the page and not slip into the closed group.
  DragIn('uLyv', {230, 32 + 16}, {230, 3 * 32});
  EXPECT_EQ(Page().GetRoot().GetChild(0)->GetName().Std(), "open");
}

TEST_F(SideBar, TheLayersGoToWhatIsSelectedOnTheMatAndNameItByWhatItIs) {
  Object* group = AddNamed("L", nullptr, true);
  Object* inner = AddNamed("b", group);
  group->SetExpanded(false);
  PasteTextAsObject(workspace, "Happy Birthday");
  Object* text = Selection().GetAt(0);
  // Enough rows to need scrolling: the new shape is row 0, the Foxes are 1 to 40, the text is 41
  // and the closed layer 42.
  for (int i = 0; i < 40; ++i) AddNamed("Fox <dup>");
  AddNamed("<path> (2)");
  Select({});
  QAccessibleInterface* list = QAccessible::queryAccessibleInterface(Find('uLyv'));
  // Names and visibility are asked through the accessibility interface, which treats each row as a
  // child of the list.
  const auto getName = [list](int row) {
    return list->child(row)->text(QAccessible::Name).toStdString();
  };
  EXPECT_EQ(getName(0), "Shape");
  EXPECT_EQ(getName(1), "Fox");
  EXPECT_EQ(getName(41), "Happy Birthday");
  text->SetName("Title");
  EXPECT_EQ(getName(41), "Title");
  Page().GetRoot().GetChildren().back()->SetName("<Weeding> (2)");
  EXPECT_EQ(getName(0), "Weeding");

  const auto isInSight = [list](int row) { return !list->child(row)->state().offscreen; };
  EXPECT_FALSE(isInSight(42));
  // The object sits in a closed layer and has no row of its own, so the list scrolls to the layer.
  Select({inner});
  EXPECT_TRUE(isInSight(42));
  // Child 0 is the layer, child 1 the text, and child 41 the last Fox, which is row 1.
  Select({Page().GetRoot().GetChild(41)});
  EXPECT_TRUE(isInSight(1));

  // And where commands take it.
  ChooseMenuItem('mLy3');
  EXPECT_TRUE(isInSight(42) && !isInSight(1));
  ClickOn('bLfl');
  EXPECT_TRUE(isInSight(0)) << "a new layer comes on top";
}

TEST_F(SideBar, EscapeEndsTheDragOfALayer) {
  for (const char* name : {"B", "A"}) AddNamed(name);
  QWidget* list = Find('uLyv');
  // Done by hand and not with DragIn, because Escape has to come between the move and the release.
  // The release that follows must not drop the row after all.
  QTest::mousePress(list, Qt::LeftButton, {}, {230, 16});
  QMouseEvent move(QEvent::MouseMove, {230, 60}, list->mapToGlobal(QPoint(230, 60)), Qt::NoButton,
                   Qt::LeftButton, {});
  QApplication::sendEvent(list, &move);
  Press(Qt::Key_Escape);
  QTest::mouseRelease(list, Qt::LeftButton, {}, {230, 60});
  Settle();
  EXPECT_EQ(Tree(Page().GetRoot()), "AB");
}

// The end of the drag is far to the left of the list, at a height where a drop inside would be
// possible.
TEST_F(SideBar, ALayerThatIsDroppedBesideTheListStays) {
  for (const char* name : {"B", "A"}) AddNamed(name);
  DragIn('uLyv', {230, 16}, {-300, 60});
  EXPECT_EQ(Tree(Page().GetRoot()), "AB");
}

TEST_F(SideBar, LayersComeAndGoInSteps) {
  ClickOn('bLfl');
  AddNamed("M", Page().GetRoot().GetChild(0), true);
  ClickRow(1);
  ChooseMenuItem('mLyc');
  EXPECT_EQ(Tree(Page().GetRoot()), "<Folder>(M()M())");
  // Removes layers that hold nothing but empty ones too, so the outer one goes with its two. One
  // undo brings all three back.
  ChooseMenuItem('mLxE');
  EXPECT_TRUE(Page().IsEmpty());
  ChooseMenuItem('undV');
  EXPECT_EQ(Tree(Page().GetRoot()), "<Folder>(M()M())");
}

TEST_F(SideBar, SectionsFloatAndFollowTheSelectionAndTheTool) {
  workspace.GetSettings().auto_prop_tabs = true;
  Select({AddBox(1, 1, 1, 1)});
  ASSERT_TRUE(Find('ePsx'));
  // The pointer is kept through floating and docking: the same field moves to another window and
  // back, it isn't built anew.
  QWidget* field = Find('ePsx');
  ClickOn('bUdk');
  EXPECT_TRUE(field->isVisible() && field->window() != Native() && Find('mDsz'));
  QApplication::setActiveWindow(field->window());
  Press(Qt::Key_A, Qt::ControlModifier | Qt::ShiftModifier);
  EXPECT_TRUE(Selection().IsEmpty()) << "the menus' keys work in it";
  const size_t objects = Page().GetRoot().GetChildren().size();
  // A file dropped on the floating window lands on the page just as it would in the main one.
  DropFiles(field, {5, 5},
            {QUrl::fromLocalFile(InSourceTree("resources/Library/Hearts/Heart.svg").c_str())});
  Settle();
  EXPECT_EQ(Page().GetRoot().GetChildren().size(), objects + 1);
  ChooseMenuItem('sall');
  field->window()->close();
  // After its window was closed the section is opened again, and its own button then puts it back
  // in the bar.
  Open(kPosition);
  QTest::mouseClick(Find('bDck', field->window()), Qt::LeftButton);
  EXPECT_TRUE(field->isVisible() && field->window() == Native());
  Select({});
  EXPECT_TRUE(Find('mDsz'));

  workspace.GetWindow().ShowHint(9);
  Open(kHints);
  const auto page = [this] { return Get<QTextBrowser>('uHlp')->source().fileName().toStdString(); };
  EXPECT_EQ(page(), "weld.html");
  std::set<std::string> pages;
  // Fourteen numbers for twelve different pages, so numbers beyond the ends have to fall back on a
  // page that exists.
  for (int index = -1; index <= 12; ++index) {
    workspace.GetWindow().ShowHint(index);
    pages.insert(page());
  }
  EXPECT_EQ(pages.size(), 12);
}

TEST_F(SideBar, EachOtherSelectionOpensItsSection) {
  workspace.GetSettings().auto_prop_tabs = true;
  Object *a = AddBox(1, 1, 1, 1), *b = AddBox(3, 1, 1, 1);
  const GroupList& groups = Bar().GetGroupList();
  Select({a});
  Open(kDocument);
  // Selecting the same object again is no new selection, so the section that the user opened
  // stays. Another object opens the position section, and a text its own.
  Select({a});
  EXPECT_TRUE(groups.IsOpen(kDocument));
  Select({b});
  EXPECT_TRUE(groups.IsOpen(kPosition));
  PasteTextAsObject(workspace, "Joy");
  Settle();
  EXPECT_TRUE(groups.IsOpen(kText));

  // With the setting off, even an emptied selection leaves the open section alone.
  workspace.GetSettings().auto_prop_tabs = false;
  Select({});
  EXPECT_TRUE(groups.IsOpen(kText));
}

TEST_F(SideBar, LayoutsAreSavedAndLeaveTheDocumentAlone) {
  // A click followed by a double click on the section's button leaves the bar in three groups, a
  // layout that differs from the single group set below.
  QTest::mouseClick(Find('bSb0' + long(kStyle)), Qt::LeftButton);
  QTest::mouseDClick(Find('bSb0' + long(kStyle)), Qt::LeftButton);
  const GroupList::Splits three = Bar().GetGroupList().GetLayout();
  ASSERT_EQ(three.size(), 3);
  Answer('ok  ');
  workspace.Run('mWks');
  const JOV_VektData::Mat mat = Data().GetMat();
  // Changing the layout rearranges the bar and must not touch the mat, which belongs to the
  // document.
  workspace.Run('mWkb');
  EXPECT_EQ(Bar().GetGroupList().GetGroups().size(), 1);
  EXPECT_EQ(Data().GetMat(), mat);

  // Forgets everything in memory and reads it from disk, so the layout found in the menu's list is
  // the one that was really saved.
  workspace.GetSettings().SetDefaults();
  workspace.GetSettings().LoadAll();
  ASSERT_TRUE(ChooseFromMenuList(workspace, 'lLay', 0));
  EXPECT_EQ(Bar().GetGroupList().GetLayout().at(1).section, three[1].section);
  workspace.GetSettings().SetDefaults();
  // Writes the defaults back, so that the saved layout doesn't reach the tests that follow.
  workspace.GetSettings().SaveAll();
}

}  // namespace
