/*
 * Finds what a document uses that an earlier project version can't hold, and returns the numbers
 * of the texts that tell the user. FindLosses passes the project's notes and then each page
 * through one Losses object, whose checks pair a condition with the version that brought the
 * feature. The texts gather in a set, so a loss is reported once however many objects share it.
 */
#include "project/earlier/losses.h"

#include "document/attachments/settings.h"
#include "document/data.h"
#include "document/pages/page.h"
#include "document/text/text_object.h"
#include "project/dravo.h"

namespace {

using Object = JOV_VektObject;

enum LossTexts : unsigned {
  kGuidesText = 120110,
  kCanvasText = 120111,
  kMarksText = 120112,
  kTilesText = 120113,
  kNotesText = 120114,
  kMaterialsText = 120115,
  kClipsText = 120116,
  kScoresText = 120117,
  kCutTypesText = 120118,
  kToolsText = 132406,
  kStrokesText = 120120,
  kGradientsText = 120121,
  kLineFillsText = 120122,
  kStoneSpacingText = 120123,
  kTextLayoutText = 120124,
  kLetterFitText = 120125,
};

class Losses {
 public:
  explicit Losses(int version) : m_nVersion(version) {}
  // In ascending order of the text numbers, not in the order of the checks.
  std::vector<unsigned> Get() const { return {m_texts.begin(), m_texts.end()}; }

  void Check(const JOV_VektProjectInfo& info) {
    Note(Since::kHelp, kNotesText,
         info.helpType != info.kNoHelp || !info.category.IsEmpty() || !info.description.IsEmpty() ||
             !std::ranges::all_of(info.keywords, &JOV_String::IsEmpty));
  }

  void Check(const JOV_VektPage& page) {
    Note(Since::kGuides, kGuidesText, !page.GetGuides().IsEmpty());
    Note(Since::kCanvas, kCanvasText, page.GetCanvasObject());
    Note(Since::kMarks, kMarksText, page.GetRegistration().mode != JOV_VektRegistrationArea::kNone);
    // A single tile doesn't count as tiling.
    Note(Since::kTiles, kTilesText, page.GetTilingData().GetTiles().size() > 1);
    // Clips and texts are checked on groups too, but the look only on objects that hold no others.
    page.GetRoot().VisitTree([this](const Object& object) {
      Note(Since::kClips, kClipsText, object.GetClipType() != Object::kNoClip);
      CheckText(object);
      if (!object.IsContainer()) CheckLook(object);
    });
  }

 private:
  // Guides came with version 5, so version 4 reports them. Gradients came with 3, so version 3
  // doesn't.
  void Note(Since feature, LossTexts text, bool bUsed) {
    if (bUsed && m_nVersion < int(feature)) m_texts.insert(text);
  }

  void CheckText(const Object& object) {
    if (const JOV_VektObjectGroupText* text = AsText(&object))
      Note(Since::kTextLayout, kTextLayoutText,
           text->GetTextKind() == TextKind::kArch || text->GetJustify() != TextJustify::kLeft ||
               text->GetLineSpacing() != 0);
    if (const JOV_VektObjectGlyph* glyph = AsGlyph(&object))
      Note(Since::kLetterFit, kLetterFitText, glyph->GetRecord().fixsm != GlyphFixMode::kNone);
  }

  // Tool and stroke are compared with a default appearance, so only what differs from it is
  // reported.
  void CheckLook(const Object& leaf) {
    const JOV_VektAppearance usual, &look = leaf.GetAppearance();
    const int cutType = int(look.cutDrawType);
    // Goes round Note, which can only say "before version so-and-so": this text is for versions 2
    // and 4, but not for 3.
    if (look.cutDrawType == CutDrawType::kScore && (m_nVersion == 2 || m_nVersion == 4))
      m_texts.insert(kScoresText);
    // The type picks the version it needs: 5 needs version 3, 6 needs version 4, and 7 or more
    // needs version 5. Saving as version 3 thus reports type 6 but not type 5, and types below 5
    // are not reported here.
    Note(cutType > 6    ? Since::kCreasing
         : cutType == 6 ? Since::kFlexCut
                        : Since::kColorKeyCut,
         kCutTypesText, cutType >= 5);
    Note(Since::kMaterials, kMaterialsText, leaf.GetCutMaterialPreset());
    Note(Since::kToolNumbers, kToolsText, look.tool != usual.tool);
    // The fill's opacity counts for any leaf, the stroke's details only where there is a stroke: a
    // changed width on an object without one is no loss.
    Note(Since::kStrokeDetails, kStrokesText,
         look.fillAlpha != 1 ||
             (leaf.HasStroke() &&
              (look.strokeAlpha != 1 || look.strokeWidth != usual.strokeWidth ||
               look.strokeCap != usual.strokeCap || look.strokeJoin != usual.strokeJoin)));
    Note(Since::kGradients, kGradientsText, look.fillType == FillType::kGradient);
    Note(Since::kLineFills, kLineFillsText, leaf.GetLineFillSettings() || leaf.GetPierceSettings());
    if (const JOV_VektRhinestoneSettings* stones = leaf.GetRhinestoneSettings())
      Note(Since::kStoneSpacing, kStoneSpacingText, stones->bAutoAdjustSpacing);
  }

  int m_nVersion;
  std::set<unsigned> m_texts;
};

}  // namespace

std::vector<unsigned> FindLosses(const JOV_VektData& data, int version) {
  // No feature in Since is newer than version 5, so there is nothing to look for.
  if (version >= JOV_VektDravoV5().GetVersion()) return {};
  Losses losses(version);
  losses.Check(data.GetProjectInfo());
  for (const auto& page : data.GetPages()) losses.Check(*page);
  return losses.Get();
}
