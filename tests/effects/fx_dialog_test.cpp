/*
 * Drives the windows of the effects through their fields and buttons and checks the objects that
 * they leave on the page, the texts and previews that they show, and the settings that they keep.
 * Most tests draw boxes, select them and pass Open a function that fills in fields and ends with
 * OK or Cancel. Where a window works in the background, the tests wait for its note to appear. The
 * last test uses a dialog of its own, whose worker is held back until it is let go.
 */
#include "effects/window/fx_dialog.h"

#include <QSlider>
#include <thread>

#include "document/objects/folder.h"
#include "document/objects/shown_name.h"
#include "editing/text/text_defaults.h"
#include "effects/effect_window.h"
#include "support/test_shapes.h"

namespace {

using FxDialogTest = EffectWindowTest;

TEST_F(FxDialogTest, OkIsOneStepAndCancelIsNone) {
  const struct {
    long command;
    long field = 0;
    const char* text = "";
  } cases[] = {{'mOsh'},
               {'mNof'},
               {'mOds'},
               {'mO3d'},
               {'mOKn'},
               {'mOBr'},
               {'mOSm'},
               {'mObW'},
               {'mOTc'},
               {'mOTu'},
               {'mOWv'},
               {'mOAr'},
               {'mORe'},
               {'mOcs'},
               {'mOSy'},
               {'mOOp'},
               {'mOWr'},
               {'mNsm', 'eSth', "100"},
               {'mO3r', 'eOfy', "30"},
               {'mOPr', 'eOfx', "30"},
               {'mOBl', 'eTof', "0.5"},
               {'mOdu', 'eCol', "3"},
               {'mOdr', 'eDup', "5"},
               {'mONs'},
               {'mOrh'},
               {'mOLt'},
               {'mOlf'},
               {'mOpc'},
               {'mOWd'},
               {'mOPz'},
               {'mOQR', 'eVl1', "shop.example"},
               {'mOBc', 'eVl1', "A1"}};
  // The text comes first and stands at index 0, so its centre is at hand for the box, which is
  // then laid behind it. Effects that need overlapping shapes find them.
  PasteTextAsObject(workspace, "Joy");
  const JOV_Point<double> middle = At(0).GetCenter();
  AddBox(middle.x - 0.5, middle.y - 0.5, 1, 1)->SendToBack();
  const std::string before = GetPageXml();
  for (const auto& test : cases) {
    SCOPED_TRACE(&test - cases);
    // Cancel comes first, as OK changes the page that both are compared with.
    for (const long button : {'not!', 'ok  '}) {
      SelectAll();
      Open(test.command, [&] {
        // Set for effects whose first values may change nothing: duplicating, for one, starts with
        // a single column, so it is given 3.
        if (test.field) TypeInto(test.field, test.text);
        ClickOn(button);
      });
      EXPECT_EQ(GetPageXml() == before, button == 'not!');
    }
    // A single undo has to restore the page, which shows that OK made one step. The next case
    // starts from this state, hence the assertion.
    workspace.Run('undV');
    ASSERT_TRUE(GetPageXml() == before);
  }
}

TEST_F(FxDialogTest, OkGivesWhatTheFieldsSayInTheDocumentsUnits) {
  Data().SetUnits(DocumentUnits::kMillimeter);
  Select({AddBox(1, 1, 1, 1)});
  Open('mNof', [&] {
    // The usual distance is 0.1 inch outwards and 0.05 inwards. Each click on the box switches
    // between them as long as the user has entered nothing.
    for (const char* usual : {"2.540 mm", "1.270 mm", "2.540 mm", "1.270 mm"}) {
      EXPECT_EQ(TextOf('eSiz'), usual);
      ClickOn('cIns');
    }
    TypeInto('eSiz', "1.27");
    In('eSiz')->setFocus();
    // The arrow key adds 0.5 to the 1.270 typed before.
    Press(Qt::Key_Up);
    for (int i = 0; i < 3; ++i) {
      EXPECT_EQ(TextOf('eSiz'), "1.770 mm") << "what the user has chosen stays";
      ClickOn('cIns');
    }
    In<QSlider>('slSz')->triggerAction(QSlider::SliderToMaximum);
    EXPECT_EQ(TextOf('eSiz'), "76.200 mm");
    TypeInto('eSiz', "6.35");
    Press(Qt::Key_Return);
  });
  // Four clicks and then three leave the box ticked, so the offset goes inwards. 6.35 mm are 0.25
  // inches, taken off on both sides: 1 - 2 × 0.25 = 0.5. The setting is kept in inches although
  // the fields show millimetres.
  EXPECT_NEAR(At(0).GetSize().x, 0.5, 1e-3);
  EXPECT_DOUBLE_EQ(workspace.GetSettings().path_offset_inch, 0.25);
}

TEST_F(FxDialogTest, SimplifyCountsNodesWithoutTheirHandles) {
  ChooseTool(ToolId::kShapeCircle);
  Drag({1, 1}, {2, 2});
  SelectAll();
  Open('mNsm', [&] {
    EXPECT_EQ(TextOf('sSin'), "Before: 4 nodes");
    ClickOn('not!');
  });
}

TEST_F(FxDialogTest, TypingBeginsInTheFirstField) {
  Select({AddBox(1, 1, 1, 1)});
  for (const auto& [command, field] : {std::pair('mOBc', 'eVl1'), {'mOsh', 'eSiz'}})
    Open(command, [&, field = field] {
      EXPECT_EQ(In(field)->window()->focusWidget(), In(field));
      ClickOn('not!');
    });
}

TEST_F(FxDialogTest, ABarcodeIsSeenWhileItIsTyped) {
  Open('mOBc', [&] {
    for (const auto& [text, isCode] : {std::pair("A", true), {"é", false}, {"B7", true}}) {
      TypeInto('eVl1', text);
      // The message may change some time after typing, so it is waited for. It is empty exactly
      // when the text can be encoded; the last entry shows that it also goes away again.
      EXPECT_TRUE(QTest::qWaitFor([&, isCode = isCode] {
        return TextOf('sMsg').empty() == isCode;
      })) << text;
    }
    ClickOn('not!');
  });
}

TEST_F(FxDialogTest, AnOffsetComesOntoThePageInFewCurves) {
  Select({AddBox(1, 1, 1, 1)});
  Open('mNof', [&] {
    Choose('mTyp', 1);
    ClickOn('ok  ');
  });
  // The offset of 0.1 widens the box on both sides, 1 + 2 × 0.1. Some room is left for the nodes,
  // but a corner made of many short lines would exceed it.
  EXPECT_NEAR(At(0).GetSize().x, 1.2, 1e-3);
  EXPECT_LT(At(0).GetNodeCount(), 40);
}

TEST_F(FxDialogTest, RefusalsAreToldAndKeepTheWindowOpen) {
  Select({AddBox(1, 1, 1, 1)});
  const std::string before = GetPageXml();
  // Empty, zero and far too large values are refused alike. The windows are cancelled afterwards,
  // so the page has to stay as it was.
  for (const auto& [command, field, text] : {std::tuple('mOdu', 'eCol', "0"),
                                             {'mOdu', 'eRow', "900000"},
                                             {'mNof', 'eSiz', "500"},
                                             {'mOsh', 'eSiz', ""},
                                             {'mOds', 'eOfx', "99999 in"},
                                             {'mOTc', 'eAng', "0"},
                                             {'mOWr', 'eDit', "30"},
                                             {'mNsm', 'eSth', "101"},
                                             {'mOBc', 'eVl1', "é"},
                                             {'mOPz', 'eRow', "9999"},
                                             {'mOlf', 'eSpc', "0"},
                                             {'mOrh', 'eSiz', ""},
                                             {'mONs', 'eSpc', "500"}})
    Open(command, [&, field = field, text = text] {
      TypeInto(field, text);
      ExpectRefusal();
    });
  EXPECT_EQ(GetPageXml(), before);
}

TEST_F(FxDialogTest, NoShadowVanishesBehindWhatLiesBetweenItsSources) {
  JOV_VektSelection::Objects names;
  // Captures the list by reference, so it follows when new pointers are put into it below.
  const auto isNameAt = [&](size_t i) { return std::ranges::find(names, &At(i)) != names.end(); };
  for (const double y : {1, 3}) {
    AddBox(1, y, 3, 1)->SetFillType(FillType::kColor);  // a tag
    names.push_back(AddBox(1.5, y + 0.2, 1, 0.5));
  }
  for (const long command : {'mOds', 'mOsh', 'mO3d', 'mOcs'}) {
    Select(names);
    Open(command, [&] { ClickOn('ok  '); });
    ASSERT_EQ(Page().GetRoot().GetChildren().size(), 6);
    // Tag, shadow, name, and the same again: each shadow lies directly beneath its name. A single
    // one below both would be hidden by the second tag.
    EXPECT_TRUE(isNameAt(2) && isNameAt(5));
    workspace.Run('undV');
    // Undo may put other objects in place of the names, so they are fetched again from their
    // places.
    names = {&At(1), &At(3)};
  }
  // Without a fill the second tag hides nothing, so one shadow beneath both names is seen: four
  // objects and one more.
  At(2).SetFillType(FillType::kNone);
  Select(names);
  Open('mOds', [&] { ClickOn('ok  '); });
  EXPECT_EQ(Page().GetRoot().GetChildren().size(), 5) << "one shadow for both";
}

TEST_F(FxDialogTest, AShadowLeavesTheEdgesOfANeighbourInSight) {
  for (const double x : {1, 2, 3}) {
    JOV_VektObject* tile = AddBox(x, 1, 1, 1);
    tile->SetFillType(FillType::kColor);
    tile->SetStrokeType(StrokeType::kColor);
  }
  // The outer two of three adjoining tiles. A shadow directly beneath the third would lie above
  // the middle one and cover its edge, so both sources share one behind all three.
  Select({&At(0), &At(2)});
  Open('mOsh', [&] { ClickOn('ok  '); });
  EXPECT_EQ(Page().GetRoot().GetChildren().size(), 4) << "one shadow behind all";
}

TEST_F(FxDialogTest, UndoMakesPrintedArtworkCuttableAgain) {
  Select({AddBox(1, 1, 1, 1)});
  Open('mOsh', [&] {
    ClickOn('cPnc');
    ClickOn('ok  ');
  });
  EXPECT_FALSE(At(0).CanBeCut());
  // The contour takes over the cutting: it is cut, but neither printed nor filled, while the
  // artwork below it is no longer cut.
  EXPECT_TRUE(At(1).CanBeCut() && !At(1).IsPrinted() && !At(1).HasFill());
  workspace.Run('undV');
  // Changing how the artwork is treated belongs to the same step as adding the contour.
  EXPECT_TRUE(At(0).CanBeCut() && At(0).IsPrinted());
}

TEST_F(FxDialogTest, ACutLineMovesWithTheLayerOfWhatItGoesAround) {
  JOV_VektObject* layer = Page().AddObject(std::make_unique<JOV_VektObjectGroupFolder>());
  Select({layer->AddChild(TestWorkspace::MakeBox(1, 1, 1, 1))});
  Open('mOsh', [&] {
    ClickOn('cPnc');
    ClickOn('ok  ');
  });
  // The contour becomes a child of the layer, so moving or hiding the layer takes it along.
  ASSERT_EQ(layer->GetChildren().size(), 2);
  EXPECT_TRUE(layer->GetChild(1)->CanBeCut());
}

TEST_F(FxDialogTest, ACutLineThatANewContourReplacesIsNeitherCutNorPrinted) {
  Select({AddBox(1, 1, 1, 1)});
  At(0).SetCutDrawType(CutDrawType::kPrintCutCut);
  Open('mOsh', [&] {
    ClickOn('cPnc');
    ClickOn('ok  ');
  });
  // The box was a cut line and was not printed. Losing the cut to the contour must not turn it
  // into something printed.
  EXPECT_FALSE(At(0).CanBeCut() || At(0).IsPrinted());
  EXPECT_TRUE(At(1).CanBeCut());
}

TEST_F(FxDialogTest, CoupledFieldsFollowEachOther) {
  Select({AddBox(1, 1, 1, 1)});
  Open('mOBl', [&] {
    Enter('eTof', "0.25");
    Choose('mTop', 1);
    // Once tied, the lower field takes the upper value with its sign reversed and can't be edited.
    EXPECT_EQ(TextOf('eBof'), "-0.25 in");
    EXPECT_FALSE(In('eBof')->isEnabled());
    ClickOn('not!');
  });
  Open('mOWr', [&] {
    Choose('mDit', 2);
    // A diameter of 2.250 shown as a circumference: 2.25 × 3.1416 = 7.069. Opened again, the
    // window shows the diameter.
    EXPECT_EQ(TextOf('eDit'), "7.069 in");
    Enter('eScx', "50");
    EXPECT_EQ(TextOf('eScy'), "50");
    ClickOn('cRat');
    Enter('eScx', "80");
    EXPECT_EQ(TextOf('eScy'), "50");
    // Tying the scales again makes the first follow the second, so 80 falls back to 50.
    ClickOn('cRat');
    EXPECT_EQ(TextOf('eScx'), "50");
    ClickOn('cUpd');
    ClickOn('ok  ');
  });
  EXPECT_EQ(workspace.GetSettings().fx_wrapper_h, 0.5) << "kept for the next start";
  Open('mOWr', [&] {
    EXPECT_EQ(TextOf('eDit') + TextOf('eScy'), "2.250 in50");
    EXPECT_TRUE(In<QAbstractButton>('cUpd')->isChecked());
    ClickOn('not!');
  });
}

TEST_F(FxDialogTest, SlidersStepThroughBothSidesOfZero) {
  Select({AddBox(1, 1, 1, 1)});
  Open('mO3r', [&] {
    for (int i = 0; i < 3; ++i) {
      // Three single steps down and three up have to end at -3 and 3, without sticking at zero or
      // skipping a value.
      In<QSlider>('sOfx')->triggerAction(QSlider::SliderSingleStepSub);
      In<QSlider>('sOfy')->triggerAction(QSlider::SliderSingleStepAdd);
    }
    EXPECT_EQ(TextOf('eOfx') + " " + TextOf('eOfy'), "-3 3");
    ClickOn('not!');
  });
}

TEST_F(FxDialogTest, WhiteCopiesAreSeen) {
  // The preview's ground depends on the fill: a darker grey behind white copies, a lighter one
  // behind black. A pixel near the corner shows it.
  for (const auto& [color, ground] : {std::pair(0xFFFFFFu, 0xCCu), {0u, 0xEEu}}) {
    JOV_VektObject* box = AddBox(1, 1, 1, 1);
    box->SetFillColor(JOV_Color(color));
    box->SetStrokeType(StrokeType::kNone);
    Select({box});
    for (const long command : {'mOdu', 'mOdr'})
      Open(command, [&, ground = ground] {
        EXPECT_EQ(unsigned(qRed(In('uSon')->grab().toImage().pixel(9, 9))), ground);
        ClickOn('not!');
      });
  }
}

TEST_F(FxDialogTest, CutLinesWithoutPaintAreSeenBesideFillsAtFullStrength) {
  // Fills are half transparent in the workspace. The search for the exact shade below fails if the
  // preview takes that over.
  GetObjectDefaults().workspaceFillAlpha = 0.5;
  JOV_VektObject* card = AddBox(1, 1, 3, 3);
  card->SetFillType(FillType::kNone);
  JOV_VektObject* disc = AddBox(2, 2, 1, 1);
  // The card has neither fill nor stroke now, so only its cut line can show where it is.
  for (JOV_VektObject* object : {card, disc}) object->SetStrokeType(StrokeType::kNone);
  Select({card, disc});
  for (const int shade : {0, 255}) {  // on either ground
    disc->SetFillColor(JOV_Color(shade, shade, shade));
    Open('mOdu', [&] {
      const QImage view = In('uSon')->grab().toImage();
      // The width stands for not found. The line is the leftmost pixel that differs from the
      // ground, the fill the leftmost of the disc's exact shade. The card begins an inch further
      // left than the disc, so its line has to be well ahead.
      int line = view.width(), fill = view.width();  // how far to the left each reaches
      for (int y = 1; y < view.height() - 1; ++y)
        for (int x = view.width() - 2; x > 0; --x) {
          if (view.pixel(x, y) != view.pixel(1, 1)) line = std::min(line, x);
          if (qRed(view.pixel(x, y)) == shade) fill = std::min(fill, x);
        }
      EXPECT_LT(line + 20, fill);
      EXPECT_LT(fill, view.width());
      ClickOn('not!');
    });
  }
}

TEST_F(FxDialogTest, NestingTellsWhatTheShapesTakeAndShowsWhatFindsNoRoom) {
  AddBox(1, 1, 3, 2);
  auto photo = std::make_unique<TestShapes::Picture>();
  photo->GetOwnPaths().AddRect({0, 0, 960, 960});
  // A locked picture of ten inches, which must not enter the size that the shapes take.
  photo->SetLocked(true);
  Page().AddObject(std::move(photo));
  const auto waitForNote = [this](const char* note) {
    EXPECT_TRUE(QTest::qWaitFor([&] { return TextOf('sMsg').starts_with(note); }))
        << TextOf('sMsg');
  };
  Open('mONs', [&] {
    waitForNote("The shapes take 3.0 × 2.0 in");
    ClickOn('not!');
  });
  // Forty inches are too long for the sheet, so this box is the one without room.
  AddBox(1, 1, 5, 40);
  Open('mONs', [&] {
    waitForNote("Shapes without room on the sheet: 1.");
    // The blue frame is cut off above and below, and has two sides.
    const QImage view = In('uSon')->grab().toImage();
    int sides = 0;
    for (int x = 1; x < view.width(); ++x) {
      const auto isBlue = [&view](int x) {
        const QRgb pixel = view.pixel(x, view.height() / 2);
        return qBlue(pixel) > qRed(pixel) + 60;
      };
      // Counts where blue begins along the middle row, so a side several pixels wide counts once.
      // The loop starts at 1 because it looks at the pixel before.
      sides += isBlue(x) && !isBlue(x - 1);
    }
    EXPECT_EQ(sides, 2);
    ClickOn('not!');
  });
}

TEST_F(FxDialogTest, NestingShowsAWhiteWeedingFrameInRed) {
  // Blue, so that the box adds nothing to the red pixels counted below.
  AddBox(1, 1, 3, 2)->SetFillColor(JOV_Color::kBlue);
  JOV_VektObject* frame = AddBox(0.8, 0.8, 3.4, 2.4);
  frame->SetName(kWeedingName);
  frame->SetFillType(FillType::kNone);
  frame->SetStrokeColor(JOV_Color(0xFFFFFFu));
  Open('mONs', [&] {
    const QImage view = In('uSon')->grab().toImage();
    int red = 0;
    for (int y = 0; y < view.height(); ++y)
      for (int x = 0; x < view.width(); ++x) {
        const QRgb pixel = view.pixel(x, y);
        // Red has to exceed both other channels clearly, which leaves out white, grey and the blue
        // box.
        red += qRed(pixel) > qGreen(pixel) + 60 && qRed(pixel) > qBlue(pixel) + 60;
      }
    EXPECT_GT(red, 100);
    ClickOn('not!');
  });
}

TEST_F(FxDialogTest, DuplicatingBeginsWithWhatWasLastConfirmed) {
  Select({AddBox(1, 1, 1, 1)});
  // The 3 confirmed in the first round is shown in the second. The third still shows it, as the 5
  // typed before was cancelled.
  for (const auto& [shown, typed, button] :
       {std::tuple("1", "3", 'ok  '), {"3", "5", 'not!'}, {"3", "5", 'not!'}})
    Open('mOdu', [&, shown = shown, typed = typed, button = button] {
      EXPECT_EQ(TextOf('eCol'), shown);
      Enter('eCol', typed);
      ClickOn(button);
    });
}

TEST_F(FxDialogTest, CopiesByAngleDoNotStartOnTopOfEachOther) {
  Select({AddBox(1, 1, 1, 1)});
  Open('mOdr', [&] {
    Choose('mRot', 1);
    Enter('eDup', "10");
    // In this mode the step stays at 10 degrees whatever the number of copies; in the other a full
    // turn is shared out, 360 / 10 = 36.
    EXPECT_EQ(TextOf('eDeg'), "10.00");
    Choose('mRot', 0);
    EXPECT_EQ(TextOf('eDeg'), "36.00");
    ClickOn('ok  ');
  });
  EXPECT_GT(At(1).GetCenter().x, At(0).GetCenter().x) << "clockwise, about a centre below";
}

TEST_F(FxDialogTest, CopiesLieOnTheSideOfThePathThatIsNamed) {
  JOV_VektObject* path = AddBox(1, 4, 6, 1);
  JOV_VektObject* model = AddBox(1, 1, 1, 1);
  Select({model, path});
  Open('mOOp', [&] {
    Choose('mAln', 2);
    EXPECT_EQ(In('mAln')->property("currentText").toString(), "Above the path");
    ClickOn('ok  ');
  });
  // The path's upper edge is at 4 inches; a copy one inch high that stands on it has its centre at
  // 3.5.
  EXPECT_NEAR(At(1).GetCenter().y, 3.5, 1e-3);
}

TEST_F(FxDialogTest, TheMirrorsAxisIsDraggedAsFarAsTheArtworkGoes) {
  Select({AddBox(1, 1, 2, 1)});
  Open('mOSy', [&] {
    QWidget* view = In('uSin');
    QTest::mousePress(view, Qt::LeftButton, {}, {10, 50});
    QTest::mouseMove(view, {12, 50});
    EXPECT_EQ(TextOf('eCtx'), "2.000 in");
    // Far right of the artwork, but the axis stops at its edge, 3 inches.
    QTest::mouseMove(view, {view->width() - 2, 50});
    QTest::mouseRelease(view, Qt::LeftButton);
    EXPECT_EQ(TextOf('eCtx'), "3.000 in");
    ClickOn('ok  ');
  });
  // Mirrored about 3, the box from 1 to 3 reaches to 5 and is 4 inches wide.
  EXPECT_NEAR(At(0).GetSize().x, 4, 1e-6);
}

/// Its work takes until it is let go, and doesn't look whether it is still wanted.
class SlowDialog : public FxDialog<double> {
 public:
  // Shared by the test and the worker's thread, hence the atomics. The worker's function holds it
  // by a shared pointer, so it lives on if the dialog goes first.
  struct Work {
    std::atomic<bool> mayEnd = false;
    std::atomic<int> runs = 0;
  };
  SlowDialog(Workspace& workspace, const std::shared_ptr<Work>& work)
      : FxDialog(
            workspace,
            {"JOVNS_VektKnockoutWindowController", kFxUndoName, kFxUndoName, FxWindow::kAlways},
            [work](Sources sources, double inches, const Cancel&) {
              ++work->runs;
              // Blocks while the flag is false and returns at once when it is already true, so
              // later runs pass straight through.
              work->mayEnd.wait(false);
              ObjectChange change;
              change.Transform(*sources[0], Matrix3x3::Translation(96 * inches, 0));
              return OperationResult(std::move(change));
            }) {
    AddLength('eSpc', m_Settings, {0, 9});
  }
};

TEST_F(FxDialogTest, NothingWaitsForTheWorkerAndTheNewestSettingsWin) {
  Select({AddBox(1, 1, 1, 1)});
  for (const bool cancels : {true, false}) {
    const auto work = std::make_shared<SlowDialog::Work>();
    const auto letGo = [&] {
      // The flag is set before the notification: a waiting thread looks at it again when woken and
      // would go back to sleep if it were still false.
      work->mayEnd = true;
      work->mayEnd.notify_all();
    };
    Later([&] {
      // The worker is held in its first run meanwhile, so typing has to go on without it.
      for (const char* text : {"1", "2", "3"}) Enter('eSpc', text);
      QWidget* dialog = QApplication::activeModalWidget();
      QTimer user;
      QObject::connect(&user, &QTimer::timeout, [&] {
        // OK brings up a second modal window while the result is outstanding. It is recognised by
        // differing from the dialog, and is either cancelled or ended by letting the worker
        // finish.
        if (QWidget* wait = QApplication::activeModalWidget(); wait && wait != dialog)
          cancels ? ClickOn('not!') : letGo();
      });
      user.start(10);
      ClickOn('ok  ');
      // Cancelling the wait leads back to the dialog, which has to be closed as well.
      if (cancels) ClickOn('not!');
    });
    EXPECT_NE(SlowDialog(workspace, work).Run(), cancels);
    // The newest value, 3, moves the box from 1 to 4 inches; after cancelling it stays.
    EXPECT_EQ(At(0).GetPosition().x, cancels ? 1 : 4);
    // Three values are typed, but at most two runs start: the one that was held and one with the
    // newest value.
    EXPECT_LE(work->runs, 2);
    // When cancelled, the dialog is gone while its worker still waits; this lets the thread end.
    letGo();
  }
}

}  // namespace
