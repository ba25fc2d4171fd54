/*
 * Puts lettering and a shape on a page, selects them and chooses path commands from the menu. The
 * first test takes a list of commands through one round each: change the page, leave drawable
 * leaves, undo to the same XML. The second looks closely at the outcome of 'mNun'.
 */
#include "editing/text/text_defaults.h"
#include "effects/effect_window.h"

namespace {

using PathMenuTest = EffectWindowTest;

TEST_F(PathMenuTest, EachItemIsOneStepOnLetteringOverAShape) {
  PasteTextAsObject(workspace, "Bob");
  const JOV_Point<double> middle = At(0).GetCenter();
  JOV_VektObject* box = AddBox(middle.x - 2, middle.y - 0.1, 4, 0.2);
  // The first path ends at (50, 0), just where the second begins; neither is closed.
  for (const double x : {0, 50}) {
    box->GetOwnPaths().MoveTo(x, 0);
    box->GetOwnPaths().LineTo(x + 50, 9);
    box->GetOwnPaths().LineTo(x + 50, 0);
    box->GetOwnPaths().EndPath();
  }
  const std::string before = GetPageXml();
  for (const long code : {'mNun', 'mNin', 'mNex', 'mNab', 'mNba', 'mNrv', 'mNcl', 'mNjn', 'mO2P',
                          'mN2p', 'mObb', 'mOmg', 'mNuj'}) {
    SCOPED_TRACE(testing::Message() << char(code >> 16) << char(code >> 8) << char(code));
    SelectAll();
    ASSERT_TRUE(ChooseMenuItem(code));
    ASSERT_FALSE(GetPageXml() == before);
    EXPECT_FALSE(Selection().GetObjects().empty());
    Page().GetRoot().VisitLeaves(
        [](const JOV_VektObject& leaf) { EXPECT_GT(leaf.GetPathCount(), 0); });
    workspace.Run('undV');
    // Asserted, since the next command must start from the same page.
    ASSERT_TRUE(GetPageXml() == before);
  }
}

TEST_F(PathMenuTest, WeldedLettersAreOnePieceOfFewNodesWithEveryCounterOpen) {
  PasteTextAsObject(workspace, "Bob");
  const JOV_Point<double> corner = At(0).GetPosition(), size = At(0).GetSize();
  const size_t nodes = At(0).GetNodeCount();
  // The bar reaches 0.04 into the feet of the letters, which links them.
  AddBox(corner.x, corner.y + size.y - 0.04, size.x, 0.2);
  SelectAll();
  ASSERT_TRUE(ChooseMenuItem('mNun'));
  EXPECT_EQ(Page().GetRoot().GetChildren().size(), 1);
  // One outline and four counters: two in B, one each in o and b.
  EXPECT_GE(At(0).GetPathCount(), 5);
  EXPECT_LT(At(0).GetNodeCount(), nodes * 5 / 4) << "flattened curves have several times as many";
  At(0).GetOwnPaths().RemoveContainedPaths();
  EXPECT_EQ(At(0).GetPathCount(), 1);
}

}  // namespace
