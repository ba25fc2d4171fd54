// Pictures as the user meets them: placed, pasted, turned, cropped, changed and traced.

#include <QAccessible>
#include <QClipboard>
#include <QComboBox>
#include <QLabel>
#include <QPainter>

#include "app/files/import_files.h"
#include "app/projects/project_files.h"
#include "cutting/ui/scan/photo_file.h"
#include "document/objects/trace_mark.h"
#include "document/operations/results.h"
#include "document/pictures/image_object.h"
#include "document/pictures/pattern_fill.h"
#include "document/text/text_object.h"
#include "formats/format_table.h"
#include "imaging/codecs/tiff_image.h"
#include "imaging/image.h"
#include "platform/clipboard.h"
#include "support/test_home.h"
#include "support/waiting_user.h"
#include "workspace/file_openers.h"

using namespace std::string_literals;

namespace {

using Box = JOV_Rect<double>;

/// 200 x 100 pixels at 100 to the inch: a square on the left and a red one on the right.
QImage DrawSquares(QColor paper = Qt::white, QColor left = Qt::black) {
  QImage image(200, 100, QImage::Format_ARGB32);
  image.fill(paper);
  // 3937 dots to the metre are 100 to the inch, so 100 pixels of these squares measure one inch.
  image.setDotsPerMeterX(3937);
  image.setDotsPerMeterY(3937);
  QPainter painter(&image);
  painter.fillRect(20, 20, 60, 60, left);
  // On fully clear paper the red square is left out, which leaves a single shape 0.6 inches wide.
  if (paper.alpha()) painter.fillRect(120, 20, 60, 60, Qt::red);
  return image;
}

struct Pictures : WaitingUser {
  std::string Save(const QImage& image) {
    const std::string path = MakeTestFolder() + "/squares.png";
    EXPECT_TRUE(image.save(QString::fromStdString(path)));
    return path;
  }
  /// With its corner at (1, 1), and selected.
  JOV_VektObject& Place(const std::string& path) {
    AnswerFile(path);
    EXPECT_TRUE(ChooseMenuItem('mImg'));
    Top().SetPosition(1, 1);
    // SetPosition changes the object directly, so the workspace is told before anybody looks at
    // the canvas.
    workspace.Notify(Workspace::kObjects);
    return Top();
  }
  // The last child lies on top, and new objects normally arrive there. Ask again after each
  // change, as the answer may then be another object.
  JOV_VektObject& Top() { return *Page().GetRoot().GetChildren().back(); }
  // White has as much green as red and black has neither, so a lead of 150 leaves both out.
  bool IsRedAt(Point point) { return ColorAt(point).red() > ColorAt(point).green() + 150; }
  size_t CountObjects() { return Page().GetRoot().GetChildren().size(); }
  static void ExpectInches(const JOV_VektObject& object, const Box& box) {
    const Box found = object.GetBounds();
    // Objects are measured in 96ths of an inch and the expected box in inches. The tolerance is
    // two and a half pixels of the drawn squares.
    for (const auto side : {&Box::left, &Box::top, &Box::right, &Box::bottom})
      EXPECT_NEAR(found.*side / 96, box.*side, 0.025);
  }

  // The trace window

  void Trace(std::function<void()> script) {
    // The script starts only when the first tracing is over, and has to close the window itself,
    // or the menu call below would not return. The closure holds its own copy of the script.
    When('bAus', [=, this] { WaitForWork(), script(); });
    ASSERT_TRUE(ChooseMenuItem('mTbm'));
  }
  // Reads the Qt property by name, so one helper serves labels and input fields alike.
  QString TextOf(long tag) { return Find(tag, Modal())->property("text").toString(); }
  void WaitForWork() {
    EXPECT_TRUE(QTest::qWaitFor([this] { return !TextOf('sAup').startsWith("Tracing"); }, 60'000));
  }
  void Pick(long list, int index) {
    auto* box = qobject_cast<QComboBox*>(Find(list, Modal()));
    box->setCurrentIndex(index);
    // Qt emits activated only when a user chooses an entry, not for setCurrentIndex, so it is
    // emitted by hand.
    Q_EMIT box->activated(index);
    Settle();
  }
  /// From one pixel of the squares to another, as they are fitted into the preview.
  void DragInPreview(QPointF from, QPointF to) {
    QWidget* view = Find('uPrv', Modal());
    // The picture of 200 x 100 is fitted with 5 pixels to spare on every side, and its pixel (100,
    // 50) lies at the centre of the view. In a view of 420 x 300 the scale is 2, so pixel (0, 50)
    // is 200 to the left of the centre. With equal ends the drag is a click.
    const double scale = std::min(view->width() / 210., view->height() / 110.);
    const auto at = [&](QPointF pixel) {
      return (QRectF(view->rect()).center() + (pixel - QPointF(100, 50)) * scale).toPoint();
    };
    QTest::mousePress(view, Qt::LeftButton, {}, at(from));
    // Built by hand because the move must carry the held left button, which QTest::mouseMove
    // cannot be given.
    QMouseEvent move(QEvent::MouseMove, at(to), view->mapToGlobal(at(to)), {}, Qt::LeftButton, {});
    QApplication::sendEvent(view, &move);
    QTest::mouseRelease(view, Qt::LeftButton, {}, at(to));
  }
};

TEST_F(Pictures, ArePlacedTurnedAndCroppedAndNeverCut) {
  JOV_VektObject& picture = Place(Save(DrawSquares()));
  ExpectInches(picture, {1, 1, 3, 2});
  EXPECT_TRUE(IsRedAt({2.5, 1.5}));
  picture.RotateAboutCenter(90);
  workspace.Notify(Workspace::kObjects);
  // Turned about (2, 1.5), the picture spans 1.5 to 2.5 across and 0.5 to 2.5 down, with the red
  // square on top from 0.7 to 1.3.
  EXPECT_TRUE(IsRedAt({2, 0.9}));

  ChooseTool(ToolId::kCrop);
  Drag({1, 1}, {3, 3});
  Press(Qt::Key_Return);
  // The crop begins at 1 and so cuts through the red square: 0.9 is hidden while 1.1 is still red.
  EXPECT_FALSE(IsRedAt({2, 0.9}));
  EXPECT_TRUE(IsRedAt({2, 1.1}));
  std::vector<JOV_VektObject*> cut;
  Page().GetRoot().CollectCuttable(cut);
  EXPECT_TRUE(cut.empty());
  Select({&Top()});
  ExpectInches(Top(), {1.5, 1, 2.5, 2.5});
  // What the crop hides must not count towards the bounds of the page's contents either.
  ExpectInches(Page().GetRoot(), {1.5, 1, 2.5, 2.5});

  Trace([this] { ClickOn('ok  '); });
  // The trace starts at the crop's edge, where the rest of the red square begins, and ends with
  // the black square at 2.3.
  ExpectInches(Top(), {1.7, 1, 2.3, 2.3});
  workspace.Run('undV');
  // The first undo takes back the trace and the second one the crop, which brings the hidden part
  // of the red square back.
  workspace.Run('undV');
  EXPECT_TRUE(IsRedAt({2, 0.9}));
}

TEST_F(Pictures, OnlyWhatIsSeenThroughAFrameIsTraced) {
  for (const QColor paper : {Qt::white, Qt::transparent}) {
    JOV_VektObject& picture = Place(Save(DrawSquares(paper)));
    JOV_VektObject* frame = AddBox(1.3, 1.3, 0.4, 0.4);
    // Turned by 45 degrees about (1.5, 1.5), the frame reaches 0.283 each way and still lies
    // inside the black square. Only its own outline can be found, so the length is four sides of
    // 0.4, or 1.6.
    frame->RotateAboutCenter(45);
    Select({&picture, frame});
    ASSERT_TRUE(workspace.Run('mCPm'));
    Trace([this] { ClickOn('ok  '); });
    ASSERT_EQ(Top().GetPathCount(), 1);
    EXPECT_NEAR(Top().GetOwnPaths().GetPath(0)->GetLength() / 96, 1.6, 0.05);
  }
}

TEST_F(Pictures, WhatACropHidesOfATurnedOneIsNoColour) {
  Place(Save(DrawSquares(Qt::darkBlue, Qt::white))).RotateAboutCenter(30);
  workspace.Notify(Workspace::kObjects);
  ChooseTool(ToolId::kCrop);
  // The white square fits wholly into this crop, while the red one is cut off.
  Drag({0.5, 0.3}, {2, 2.7});
  Press(Qt::Key_Return);  // it stays selected
  Trace([this] {
    Pick('mMod', 1);
    WaitForWork();
    ClickOn('ok  ');
  });
  // A square of 0.6 turned by 30 degrees is 0.6 x (0.866 + 0.5) = 0.82 wide. Were the clear or
  // hidden parts taken for a colour, the trace would be wider.
  EXPECT_NEAR(Top().GetSize().x, 0.82, 0.02);
}

TEST_F(Pictures, WhatLiesBesideACropIsNoColour) {
  Place(Save(DrawSquares()));
  ChooseTool(ToolId::kCrop);
  // Starts 0.1 before the picture's edge and ends ahead of the red square. White and black are
  // left, and the empty strip must not become a third colour.
  Drag({0.9, 0.9}, {2, 2.1});
  Press(Qt::Key_Return);
  Trace([this] {
    Pick('mMod', 1);
    WaitForWork();
    EXPECT_EQ(QAccessible::queryAccessibleInterface(Find('uPlv', Modal()))->childCount(), 2);
    ClickOn('not!');
  });
}

TEST_F(Pictures, ATracedImportIsClippedByItsOutline) {
  for (const QColor paper : {Qt::transparent, Qt::white}) {
    workspace.NewDocument();
    ASSERT_TRUE(ImportChosenFile(workspace, Save(DrawSquares(paper))));
    Select({&Top()});
    Trace([this] {
      // The click is a toggle, so the state is looked at first; the box ends up ticked whatever it
      // was before.
      if (!Find('cImg', Modal())->property("checked").toBool()) ClickOn('cImg');
      ClickOn('ok  ');
    });
    ASSERT_TRUE(workspace.Run('mCPm'));
    // On white paper both squares are traced, from 0.2 to 1.8, which makes 1.6. On clear paper
    // there is only the left one of 0.6.
    EXPECT_NEAR(Top().GetSize().x, paper == Qt::white ? 1.6 : 0.6, 0.03);
    EXPECT_EQ(CountObjects(), 1);
  }
}

TEST_F(Pictures, APastedOneKeepsItsSizeAndWhatIsClear) {
  QApplication::clipboard()->setImage(DrawSquares(Qt::transparent, Qt::white));
  ASSERT_TRUE(ChooseMenuItem('past'));
  Top().SetPosition(1, 1);
  ExpectInches(Top(), {1, 1, 3, 2});
  Trace([this] { ClickOn('ok  '); });
  // A white square can be told from its surroundings only if the clipboard kept the clear ones
  // clear.
  ExpectInches(Top(), {1.2, 1.2, 1.8, 1.8});
  // The clipboard is shared beyond this test, so the picture is not left there.
  QApplication::clipboard()->clear();
}

TEST_F(Pictures, OneThatDoesNotSayItsSizeFitsOntoTheMat) {
  QImage photo = DrawSquares().scaled(2000, 1000);
  const auto isOnMat = [this] {
    const Point mat = Data().GetMatSizeOriented();
    return Box(0, 0, mat.x, mat.y).Contains(Top().GetBounds() / 96);
  };
  // 2835 and 3780 dots to the metre are 72 and 96 to the inch, which count as saying nothing about
  // size. At 3937, or 100 to the inch, the 2000 pixels are taken as a real 20 inches and overhang
  // the mat. Opening, importing and tracing must agree on this.
  for (const auto& [dotsPerMeter, fits] : {std::pair(2835, true), {3780, true}, {3937, false}}) {
    photo.setDotsPerMeterX(dotsPerMeter);
    photo.setDotsPerMeterY(dotsPerMeter);
    const std::string file = Save(photo);
    workspace.NewDocument();
    OpenFiles(workspace, {file}, Point(6, 6));
    EXPECT_EQ(isOnMat(), fits);
    ASSERT_TRUE(ImportChosenFile(workspace, file));
    EXPECT_EQ(isOnMat(), fits);
    EXPECT_NEAR(Top().GetSize().x, 2 * Top().GetSize().y, 1e-6);

    Select({});
    When('bAui', [&] {
      AnswerFile(file);
      ClickOn('bAui');
      ClickOn('ok  ');
    });
    ASSERT_TRUE(ChooseMenuItem('mTbm'));
    EXPECT_EQ(isOnMat(), fits);
  }
  // Pasting follows the same rule: 2000 dots to the metre are about 51 to the inch, so that
  // picture keeps its 39 inches.
  for (const int dotsPerMeter : {3780, 2835, 2000}) {
    photo.setDotsPerMeterX(dotsPerMeter);
    photo.setDotsPerMeterY(dotsPerMeter);
    QApplication::clipboard()->setImage(photo);
    ASSERT_TRUE(ChooseMenuItem('past'));
    EXPECT_EQ(isOnMat(), dotsPerMeter != 2000);
  }
  QApplication::clipboard()->clear();
}

TEST_F(Pictures, ADamagedFileLeavesTheTraceWindowOpen) {
  const std::string good = Save(DrawSquares()), bad = MakeTestFolder() + "/bad.png";
  // The first 100 bytes of a good PNG start like a picture but cannot be read to the end.
  JOV_Path(bad).WriteFile(JOV_Path(good).ReadFile()->substr(0, 100), true);
  When('bAui', [&] {
    AnswerFile(bad);
    AnswerBox('ok  ');
    ClickOn('bAui');
    // Without a picture there is nothing to accept, yet the window is still there to take another
    // file.
    EXPECT_FALSE(Find('ok  ', Modal())->isEnabled());
    AnswerFile(good);
    ClickOn('bAui');
    EXPECT_EQ(TextOf('sSiz'), "(200 x 100)");

    AnswerFile(good + ".svg");
    ClickOn('bAus');
    ClickOn('ok  ');
  });
  ASSERT_TRUE(ChooseMenuItem('mTbm'));
  Top().SetPosition(1, 1);
  // Both squares together are 1.6 wide and 0.6 high; the paper around them adds nothing.
  ExpectInches(Top(), {1, 1, 2.6, 1.6});
  EXPECT_EQ(Top().GetName(), "squares.png");
  EXPECT_NE(JOV_Path(good + ".svg").ReadFile().value_or("").find("<path"), std::string::npos);
}

TEST_F(Pictures, AFileThatIsTracedAgainStepsAsideButNotOfItsOtherColours) {
  QImage image = DrawSquares();
  // The blue square starts 4 pixels inside the black one, so its trace belongs 0.04 further in.
  QPainter(&image).fillRect(24, 24, 50, 50, Qt::blue);
  const std::string file = Save(image);
  std::optional<Point> first;
  // A repeated trace moves by 0.25: the second of mode 0 from 0 to 0.25, the second blue one from
  // 0.04 to 0.29. The first blue one is another colour of the same file and keeps its true place.
  for (const auto& [mode, aside] : {std::pair(0, 0.), {0, 0.25}, {2, 0.04}, {2, 0.29}}) {
    Select({});
    When('bAui', [&] {
      AnswerFile(file);
      ClickOn('bAui');
      Pick('mMod', mode);
      if (mode == 2) ClickOn('bCol'), DragInPreview({50, 50}, {50, 50});
      ClickOn('ok  ');
    });
    ASSERT_TRUE(ChooseMenuItem('mTbm'));
    if (!first) first = Top().GetPosition();
    EXPECT_NEAR(Top().GetPosition().x, first->x + aside, 0.015);
    EXPECT_NEAR(Top().GetPosition().y, first->y + aside, 0.015);
    // Moves the view between the rounds, so a place reckoned from what is on the screen would come
    // out differently.
    Canvas().ZoomAt(4, {9, 9});
  }
}

TEST_F(Pictures, TheColoursOfAFileFitTogetherAlthoughTheMatWasChanged) {
  QImage image = DrawSquares().scaled(2000, 1000);
  // At 72 to the inch the file does not say its size, so it is fitted to the mat. That is what
  // makes the change of mat below matter.
  image.setDotsPerMeterX(2835);
  image.setDotsPerMeterY(2835);
  const std::string file = Save(image);
  std::vector<Box> squares;
  for (const double x : {50, 150}) {
    Select({});
    When('bAui', [&] {
      AnswerFile(file);
      ClickOn('bAui');
      Pick('mMod', 2);
      // The enlarged picture has the same proportions, so points in the preview still count as 200
      // x 100.
      ClickOn('bCol'), DragInPreview({x, 50}, {x, 50});
      ClickOn('ok  ');
    });
    ASSERT_TRUE(ChooseMenuItem('mTbm'));
    squares.push_back(Top().GetBounds());
    Data().SetMatSize(24, 24);
  }
  const double side = squares[0].Width();
  EXPECT_NEAR(squares[1].Width(), side, 0.01 * side);
  // The squares start 100 pixels apart and are 60 wide, so the distance is side / 0.6. A second
  // trace fitted to the new mat would miss both this and the width.
  EXPECT_NEAR(squares[1].left - squares[0].left, side / 0.6, 0.01 * side);
}

TEST_F(Pictures, OnlyWhatIsTracedFromTheScannedMatIsMarked) {
  Page().SetScanImage(Place(Save(DrawSquares())).Clone());
  Trace([this] { ClickOn('ok  '); });
  EXPECT_FALSE(HasTraceMark(Top()));
  When('bBkg', [this] {
    ClickOn('bBkg');
    ClickOn('ok  ');
  });
  ASSERT_TRUE(ChooseMenuItem('mTbm'));
  // The placed picture and the two traces; the scanned image is not among the page's objects.
  ASSERT_EQ(CountObjects(), 3);
  EXPECT_TRUE(HasTraceMark(Top()));
  EXPECT_TRUE(HasTraceMark(*MakeHolder(Top(), false)));
}

TEST_F(Pictures, ThePhotoOfASheetIsTracedThoughItIsLocked) {
  JOV_VektObject& photo = Place(Save(DrawSquares()));
  Page().GetRegistration() = {.mode = JOV_VektRegistrationArea::kCorners,
                              .photo = photo.GetBounds() / 96};
  photo.SetLocked(true);
  // Traces once with nothing selected and once with a box selected that is no picture. The box is
  // made before the first round, so the count at the end is photo, box and two traces.
  for (JOV_VektObject* other : {(JOV_VektObject*)nullptr, AddBox(5, 5, 1, 1)}) {
    Select({other});
    Trace([this] { ClickOn('ok  '); });
    EXPECT_TRUE(photo.GetBounds().Contains(Top().GetBounds()));
  }
  EXPECT_EQ(CountObjects(), 4);
}

TEST_F(Pictures, TheTraceIsCroppedPaintedAndEnlargedInPlace) {
  Place(Save(DrawSquares()));
  Trace([this] {
    EXPECT_NE(TextOf('sNod').toInt(), 0);
    Pick('mEdt', 1);
    // Dragging the left edge to the middle leaves the right half, which is why the picture is
    // expected from 2 to 3.
    DragInPreview({0, 50}, {100, 50});
    Pick('mEdt', 2);
    // The stroke ends at pixel 90, and the width of the brush carries the outline on to about 95,
    // hence 1.95 below.
    DragInPreview({150, 50}, {150, 90});
    Pick('mSmp', 1);  // what was painted stays
    EXPECT_EQ(TextOf('sNod'), "");
    ClickOn('cImg');
    ClickOn('ok  ');
  });
  ASSERT_EQ(Top().GetChildren().size(), 2);
  ExpectInches(*Top().GetChild(0), {2, 1, 3, 2});
  ExpectInches(*Top().GetChild(1), {2.2, 1.2, 2.8, 1.95});
  EXPECT_EQ(Top().GetChild(1)->GetAppearance().cutDrawType, CutDrawType::kPrintCutCut);
  workspace.Run('undV');
  // One undo takes back the picture and its outline together.
  EXPECT_EQ(CountObjects(), 1);
}

TEST_F(Pictures, ColoursAreLeftOutOrPickedAndTracesCollected) {
  JOV_VektObject& picture = Place(Save(DrawSquares()));
  Trace([this] {
    Pick('mMod', 1);
    WaitForWork();
    QWidget* palette = Find('uPlv', Modal());
    QTest::mouseClick(palette, Qt::LeftButton, {}, {16, 16});
    QAccessibleInterface* colors = QAccessible::queryAccessibleInterface(palette);
    ASSERT_GT(colors->childCount(), 1);
    EXPECT_FALSE(colors->child(0)->state().checked);
    EXPECT_TRUE(colors->child(1)->state().checked);
    // The colour stays left out when cDsp is switched, bDef brings it back, and switching cDsp
    // once more must not leave it out again.
    for (const auto& [control, stays] :
         {std::pair('cDsp', true), {'bDef', false}, {'cDsp', false}}) {
      ClickOn(control);
      WaitForWork();
      EXPECT_EQ(!colors->child(0)->state().checked, stays);
    }
    // The loop ended with the first colour ticked, so it is clicked away again before accepting.
    QTest::mouseClick(palette, Qt::LeftButton, {}, {16, 16});
    ClickOn('ok  ');
  });
  ASSERT_EQ(Top().GetChildren().size(), 1);
  ExpectInches(Top(), {2.2, 1.2, 2.8, 1.8});

  Select({&picture});
  Trace([this] {
    Pick('mMod', 2);
    ClickOn('cCon');
    // Each accepted colour is followed by a question: `ok  ` goes on collecting, `No!!` finishes.
    // The answer has to be queued before the click.
    for (const auto& [x, goOn] : {std::pair(50., 'ok  '), {150., 'No!!'}}) {
      ClickOn('bCol');
      DragInPreview({x, 50}, {x, 50});
      AnswerBox(goOn);
      ClickOn('ok  ');
    }
  });
  ASSERT_EQ(Top().GetChildren().size(), 2);
  // Collected traces keep the places they have in the picture, although they were made one after
  // the other.
  ExpectInches(*Top().GetChild(0), {1.2, 1.2, 1.8, 1.8});
  ExpectInches(*Top().GetChild(1), {2.2, 1.2, 2.8, 1.8});
  EXPECT_EQ(Top().GetChild(1)->GetAppearance().fillColor, JOV_Color(255, 0, 0));
}

TEST_F(Pictures, TheGroundOfACropIsLeftOutThoughAColourWasClicked) {
  Place(Save(DrawSquares()));
  Trace([this] {
    Pick('mMod', 1);
    WaitForWork();
    QWidget* palette = Find('uPlv', Modal());
    QTest::mouseClick(palette, Qt::LeftButton, {}, {16, 16});
    Pick('mEdt', 1);
    // Each drag takes the middle of an edge as the drags before it left it: once the left edge is
    // at 130, the top runs from 130 to 200 and its middle is 165. What remains, 130 to 170 by 30
    // to 70, lies wholly inside the red square, so red has become the ground.
    for (const auto& [edge, inRedSquare] : {std::pair(QPointF(0, 50), QPointF(130, 50)),
                                            {{165, 0}, {165, 30}},
                                            {{200, 65}, {170, 65}},
                                            {{150, 100}, {150, 70}}})
      DragInPreview(edge, inRedSquare);
    QAccessibleInterface* colors = QAccessible::queryAccessibleInterface(palette);
    ASSERT_EQ(colors->childCount(), 3);
    for (const int color : {0, 1, 2}) EXPECT_EQ(colors->child(color)->state().checked, color == 2);
    ClickOn('not!');
  });
}

TEST_F(Pictures, TheTraceWindowRemembersWhatTheUserTickedAndNotWhatAPictureNeeded) {
  QImage letters = DrawSquares(Qt::transparent);
  // White inside the black square, so this picture has white to show but also a dark shape.
  QPainter(&letters).fillRect(40, 40, 20, 20, Qt::white);
  const QImage white = DrawSquares(Qt::transparent, Qt::white);
  const auto isTickedFor = [this](const QImage& image) {
    AnswerFile(Save(image));
    ClickOn('bAui');
    WaitForWork();
    return Find('cAlc', Modal())->property("checked").toBool();
  };
  When('bAui', [&] {
    // Ticked for the white picture without a click. As the user did not ask for it, the next
    // picture must not inherit it.
    EXPECT_TRUE(isTickedFor(white));
    EXPECT_FALSE(isTickedFor(letters));
    ClickOn('cAlc');
    // An opaque picture shows the box unticked, but that must not overwrite the user's own tick,
    // which comes back with the next one.
    EXPECT_FALSE(isTickedFor(DrawSquares()));
    EXPECT_TRUE(isTickedFor(letters));
    ClickOn('cAlc');
    EXPECT_FALSE(isTickedFor(letters));
    ClickOn('not!');
  });
  ASSERT_TRUE(ChooseMenuItem('mTbm'));
}

TEST_F(Pictures, AWhiteLogoIsTracedWithoutItsGroundAndTheUserIsToldThatItCannotBeSeen) {
  const std::string file = Save(DrawSquares(Qt::darkBlue, Qt::white));
  const auto trace = [&](bool isTold) {
    When('bAui', [=, this] {
      AnswerFile(file);
      ClickOn('bAui');
      Pick('mMod', 1);
      WaitForWork();
      Pick('mEdt', 1);
      // Cuts the red square away, so a white square on dark blue is left. The width of 0.6 then
      // shows that the blue ground was not traced.
      DragInPreview({200, 50}, {100, 50});
      if (isTold) AnswerBox('ok  ');
      ClickOn('ok  ');
    });
    ASSERT_TRUE(ChooseMenuItem('mTbm'));
    EXPECT_NEAR(Top().GetSize().x, 0.6, 0.025);
  };
  trace(true);
  Page().GetRoot().DeleteChild(&Top());
  // With the page colour shown, no message is expected, so the second round queues no answer.
  workspace.GetSettings().m_bShowPageColor = true;
  trace(false);
}

TEST_F(Pictures, EveryTraceThatIsCollectedOverThePictureIsACutLine) {
  Place(Save(DrawSquares()));
  Trace([this] {
    ClickOn('cImg');
    ClickOn('cCon');
    // Collecting is on when the loop starts. The first cBlk, the second cCon and the last cBlk
    // each lead to a trace; the first cCon only turns collecting off and is skipped. That makes
    // the three children below.
    for (const long change : {'cBlk', 'cCon', 'cCon', 'cBlk'}) {
      ClickOn(change);
      if (!Find('cCon', Modal())->property("checked").toBool()) continue;
      AnswerBox('ok  ');
      ClickOn('ok  ');
    }
    AnswerBox('No!!');
    // The window is left without accepting, yet the traces collected so far are placed.
    ClickOn('not!');
  });
  ASSERT_EQ(Top().GetChildren().size(), 3);
  EXPECT_EQ(Top().GetChild(2)->GetAppearance().fillType, FillType::kNone);
  EXPECT_EQ(Top().GetChild(2)->GetAppearance().cutDrawType, CutDrawType::kPrintCutCut);
}

TEST_F(Pictures, ATracedOneStaysBelowItsLetteringAndIsCutOnce) {
  for (const QColor paper : {Qt::transparent, Qt::white}) {
    workspace.NewDocument();
    ASSERT_TRUE(ImportChosenFile(workspace, Save(DrawSquares(paper))));
    JOV_VektObject& picture = Top();
    const Point middle = picture.GetBounds().Center();
    JOV_VektObject* hole = AddBox(middle.x / 96, middle.y / 96, 0.1, 0.1);
    hole->SetCutDrawType(CutDrawType::kPrintCutCut);
    // The hole becomes part of the picture, so replacing the old outline must not take it away.
    picture.AddChild(hole->RemoveFromParent());
    JOV_VektObject* lettering = AddBox(1, 1, 1, 1);
    lettering->SetCutDrawType(CutDrawType::kPrintCutPrint);
    // Both rounds start from the same page because each ends with an undo.
    for (const bool isPrinted : {false, true}) {
      Select({&picture});
      Trace([=, this] {
        if (Find('cImg', Modal())->property("checked").toBool() != isPrinted) ClickOn('cImg');
        ClickOn('ok  ');
      });
      std::vector<JOV_VektObject*> cut;
      Page().GetRoot().CollectCuttable(cut);
      ASSERT_EQ(cut.size(), 2);  // the outline and the hole
      // A trace that brings the picture along must slip in below the lettering, or the print would
      // cover it. A bare outline may lie on top.
      EXPECT_EQ(&Top() == lettering, isPrinted);
      EXPECT_EQ(picture.IsSelected(), isPrinted);
      workspace.Run('undV');
    }
  }
}

TEST_F(Pictures, EveryPartOfAFileThatIsTracedToBePrintedAndCutIsPrinted) {
  const std::string file = Save(DrawSquares());
  When('bAui', [&] {
    AnswerFile(file);
    ClickOn('bAui');
    WaitForWork();
    ClickOn('cImg');
    ClickOn('cCon');
    Pick('mEdt', 1);
    DragInPreview({200, 50}, {100, 50});
    AnswerBox('ok  ');
    ClickOn('ok  ');
    // The right edge goes back out before the left one comes in, so the second trace takes exactly
    // the half that the first one left.
    DragInPreview({100, 50}, {200, 50});
    DragInPreview({0, 50}, {100, 50});
    AnswerBox('No!!');
    ClickOn('ok  ');
  });
  ASSERT_TRUE(ChooseMenuItem('mTbm'));
  std::vector<JOV_VektObject*> pictures;
  Top().CollectVisibleImages(pictures);
  ASSERT_EQ(pictures.size(), 2);
  // The halves start 100 pixels apart, which is one inch; two pictures show that each trace
  // brought its own.
  EXPECT_NEAR(pictures[1]->GetPosition().x - pictures[0]->GetPosition().x, 1, 0.03);
}

TEST_F(Pictures, AreLinkedOrKeptInTheProjectAsThePreferenceSays) {
  Place(Save(DrawSquares()));
  const JOV_Path project = MakeTestFolder() + "/sign.mlu5";
  // The same project file is saved twice, and each time exactly one of the two attributes may be
  // there: the data or the link.
  for (const bool isKept : {true, false}) {
    workspace.GetSettings().embed_image_dravo = isKept;
    ASSERT_TRUE(SaveDocument(workspace, project));
    const std::string saved = *project.ReadFile();
    EXPECT_EQ(saved.find(" img_data=") != saved.npos, isKept);
    EXPECT_EQ(saved.find(" rel=") == saved.npos, isKept);
  }
}

TEST_F(Pictures, OneThatIsImportedToBeCutAndHasNoOutlineIsRefused) {
  AnswerBox('ok  ');
  // An alpha of 30 out of 255 is too faint to give an outline, and clear paper leaves out the red
  // square that would.
  EXPECT_FALSE(ImportChosenFile(workspace, Save(DrawSquares(Qt::transparent, {0, 0, 0, 30}))));
  EXPECT_EQ(CountObjects(), 0);
}

TEST_F(Pictures, APhotoOfTheMatIsReadOrTheUserIsTold) {
  const std::string good = Save(DrawSquares()), bad = MakeTestFolder() + "/bad.png";
  JOV_Path(bad).WriteFile("no picture", true);
  JOV_Path chosen;
  JOV_Image photo;
  AnswerFile(good);
  ASSERT_TRUE(ChoosePhoto(&window, chosen, photo));
  AnswerFile(bad);
  AnswerBox('ok  ');
  EXPECT_FALSE(ChoosePhoto(&window, chosen, photo));
  // A failed choice leaves the path and the photo of the last good one untouched.
  EXPECT_EQ(chosen.GetPathText(), good);
  EXPECT_EQ(photo.GetWidth(), 200);
}

TEST_F(Pictures, OneThatIsNotReadIsCalledByItsFormatWhateverItsName) {
  // The s suffix keeps the zero bytes; a plain literal would end at the first one. The third case
  // is known only by the heic that follows mif1, while the same heic after isom must not turn a
  // video into a picture.
  const std::pair<std::string, QString> cases[] = {
      {"RIFF\x20\0\0\0WEBPVP8X"s, "format WebP"},
      {"\0\0\0\24ftypavis\0\0\0\0msf1"s, "format AVIF"},
      {"\0\0\0\30ftypmif1\0\0\0\0mif1heic"s, "format HEIC"},
      {"\0\0\0\24ftypisom\0\0\0\0avc1heic"s, ""}};  // a video
  const std::string file = MakeTestFolder() + "/saved.JPG";
  for (const auto& [start, format] : cases) {
    JOV_Path(file).WriteFile(start, true);
    // Queues a look at the next message box. A known format has to be named there, and for the
    // last case the word must not appear at all. Importing, choosing a photo and the trace window
    // are each put to this test.
    const auto expectBox = [&, this] {
      When('btn3', [&, this] {
        QString shown;
        for (const QLabel* label : Modal()->findChildren<QLabel*>()) shown += label->text();
        EXPECT_TRUE(shown.contains(format) && shown.contains("format") != format.isEmpty())
            << shown.toStdString();
        ClickOn('ok  ');
      });
    };
    expectBox();
    EXPECT_FALSE(ImportChosenFile(workspace, file));
    JOV_Path chosen;
    JOV_Image photo;
    AnswerFile(file);
    expectBox();
    EXPECT_FALSE(ChoosePhoto(&window, chosen, photo));
    When('bAui', [&, this] {
      AnswerFile(file);
      expectBox();
      ClickOn('bAui');
      ClickOn('not!');
    });
    EXPECT_TRUE(ChooseMenuItem('mTbm'));
  }
}

TEST_F(Pictures, APatternFillIsExportedAsItIsSeen) {
  JOV_VektPatternFill pattern;
  ASSERT_TRUE(pattern.SetImageFile(Save(DrawSquares())));
  pattern.m_fWidth = 2;
  pattern.m_fHeight = 1;
  JOV_VektObject& box = *AddBox(1, 1, 2, 1);
  box.SetFillType(FillType::kPattern);
  box.SetPatternFill(&pattern);
  const auto findRed = [this] {
    std::vector<bool> isRed;
    workspace.Notify(Workspace::kObjects);
    // Looks along the middle of the box in steps of 0.1, from 0.55 so that no sample falls on an
    // edge at a whole tenth. A square of 0.6 gives about six red samples.
    for (double x = 0.55; x < 3.5; x += 0.1) isRed.push_back(IsRedAt({x, 1.5}));
    return isRed;
  };
  const std::vector<bool> seen = findRed();
  // Without this, two rows with no red at all would count as equal.
  ASSERT_GT(std::ranges::count(seen, true), 3);
  const JOV_Path file = MakeTestFolder() + "/filled.svg";
  ASSERT_TRUE(ExportByExtension(Page().GetRoot(), file, {.fPageWidth = 4, .fPageHeight = 4}));
  // Takes the original off the page, so that the second look sees only what was imported.
  const ObjectPointer exported = box.RemoveFromParent();
  Page().AddObject(ImportFile(file, {.flags = kKeepCoordinates}).object);
  EXPECT_EQ(findRed(), seen);
}

TEST_F(Pictures, ATiffIsPastedUnlessItShowsTheTextBesideIt) {
  JOV_Image pixels;
  pixels.Create(30, 20, 24);
  const std::string tiff = JOV_ImageTiff::WriteTiffMemory(pixels);
  // Offers the picture together with the given texts, and returns "picture" or the text that was
  // pasted instead.
  const auto paste = [&](const char* text, const char* address = "") {
    std::vector<platform::ClipboardItem> items{{"image/tiff", tiff}};
    if (*text) items.push_back({"text/plain", text});
    if (*address) items.push_back({"text/uri-list", address});
    platform::SetClipboard(items);
    EXPECT_TRUE(ChooseMenuItem('past'));
    return AsImage(Top()) ? std::string("picture") : AsText(&Top())->GetText().Std();
  };
  EXPECT_EQ(paste(""), "picture");
  const JOV_Point<double> first = Top().GetPosition();
  EXPECT_EQ(AsImage(Top())->GetPicture()->GetWidth(), 30);
  // Blank text, a link, a path or SVG markup says nothing that is meant to be read, so the picture
  // wins.
  for (const char* text : {" \n", "https://example.org/a.png", "/home/ann/My Pictures/a.png",
                           "<?xml version=\"1.0\"?>\n<svg/>", "<svg\n  id=\"a\"/>"})
    EXPECT_EQ(paste(text), "picture") << text;
  EXPECT_EQ(paste("a.png", "file:///a.png"), "picture");
  EXPECT_GT(Top().GetPosition().x, first.x) << "it would hide the one before";
  EXPECT_EQ(paste("Ann\nBen"), "Ann\nBen");
  QApplication::clipboard()->clear();
}

TEST_F(Pictures, BadNumbersAndEmptyTracesPlaceNothing) {
  Place(Save(DrawSquares(Qt::transparent, Qt::transparent)));
  Trace([this] {
    TypeInto('eAuc', "101");
    AnswerBox('ok  ');
    ClickOn('ok  ');
    // The number out of range is refused and the field goes back to 75, so the second click meets
    // a valid one.
    EXPECT_EQ(TextOf('eAuc'), "75");
    // This message is for the trace itself: both squares and paper are clear, so nothing is found.
    AnswerBox('ok  ');
    ClickOn('ok  ');
    ClickOn('not!');
  });
  EXPECT_EQ(CountObjects(), 1);
}

TEST_F(Pictures, EffectsChangeThePixelsAndNothingElse) {
  JOV_VektObject& picture = Place(Save(DrawSquares(Qt::transparent, Qt::red)));
  picture.RotateAboutCenter(30);
  const Box box = picture.GetBounds();
  struct Case {
    long command, field;
    const char* value;
    double meanRed;
  };
  for (const Case& effect : {Case{'mIbw', 'eThr', "80", 255},
                             {'mIbr', 'eBri', "-100", 128},
                             {'mIgr', 'eMax', "3", 127},
                             {'mIhf', 0, "", 85}}) {
    // Top is asked anew in each round, so the test does not depend on the effect keeping the same
    // object.
    Select({&Top()});
    When('ok  ', [&] {
      if (effect.field) TypeInto(effect.field, effect.value);
      ClickOn('ok  ');
    });
    ASSERT_TRUE(ChooseMenuItem(effect.command));
    EXPECT_EQ(Top().GetBounds(), box);
    const JOV_Image image = AsImage(Top())->GetPicture()->Decode();
    double sum = 0;
    // Averages the first byte of the pixels 24 to 71 each way, which lie well inside the square at
    // 20 to 80, so its edges do not count.
    for (long i = 0; i < 48 * 48; ++i) sum += *image.GetPixelPtr(24 + i % 48, 24 + i / 48);
    EXPECT_NEAR(sum / (48 * 48), effect.meanRed, 5);
    // The corner was clear before, and no effect may fill it.
    EXPECT_EQ(image.GetPixelPtr(0, 0)[3], 0);
    ASSERT_TRUE(workspace.Run('undV'));
  }
}

}  // namespace
