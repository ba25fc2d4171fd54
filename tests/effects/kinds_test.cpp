// Every kind of object (kinds.h) under every command, effect and tool that changes objects, alone
// and in a group. The command may refuse; otherwise what is seen is what is cut, what it isn't
// about is still there, nothing is left in halves, and Undo and saving lose nothing.

#include "effects/kinds.h"

#include <QPointer>
#include <QTimer>
#include <set>

#include "app/tools/page_state.h"
#include "document/drawing/draw_flags.h"
#include "document/objects/artwork.h"
#include "document/output/cut_job_objects.h"
#include "foundation/random.h"
#include "graphics/gfx_context2d.h"
#include "support/test_window.h"

namespace {

using namespace kinds;
using Rect = JOV_Rect<double>;
using Traits = std::set<std::string>;

/// What a command may do to the cut.
enum Outcome {
  // The cut keeps its length and its box, within the tolerances of Facts.
  kSame,     // nothing
  kMoves,    // it stays as long
  kDoubles,  // it is there twice
  kAdds,     // it stays, and there is more
  kTrims,    // nothing reaches further than before
  // Any cut will do. The traits, the canvas, saving and Undo are still checked.
  kReshapes,
  // Checked like a trim, which an empty cut passes, but every trait may go.
  kDeletes,
};

// One command with what is expected of it. The test suite runs once for each column, and each run
// goes through all kinds.
struct Column {
  const char* name;
  Outcome outcome;
  std::function<void(TestWindow&)> use;
  /// The traits that it is about, and the kinds whose cut is meant to change otherwise.
  Traits exceptions = {};
  // Pairs of a control's tag and the text to type into it. They are filled in by ServeWindow
  // before it presses OK.
  std::vector<std::pair<long, const char*>> fields = {};  // of its window; no text for a tick
};
// GoogleTest finds this function by the type of its argument and prints the name with it, in place
// of the raw bytes of the struct.
void PrintTo(const Column& column, std::ostream* out) { *out << column.name; }

// The cut, and what else can be told of a page.

struct Cut {
  // Gathers what would be cut below the root, leaving out images and what is only printed. The job
  // is kept next to its output because GetSource is asked of it later, to get from an output
  // object back to the one on the page.
  explicit Cut(Object& root) {
    objects.AddCuttableObjects(root);
    objects.SetUp({.bClipToArea = false});
    output = objects.FilterObjects(objects.kSkipImages | objects.kSkipPrintOnly);
  }
  JOV_VektCutJobObjects objects;
  std::vector<Object*> output;
};

// Empty for an object without a preset, which matches none of the roles. Its paths still count for
// the length and the box.
std::string GetRole(const Object& leaf) {
  return leaf.GetCutMaterialPreset() ? leaf.GetCutMaterialPreset()->m_sName.Std() : "";
}

// Sums up one page or several: Add may be called repeatedly, and then adds to the length, widens
// the box and collects the traits. Two of these, from before and after a command, are what
// CheckOutcome compares.
struct Facts {
  double length = 0;  // of the cut
  Rect box;
  Traits traits;

  // Goes over the objects twice: once as the cut sees them, where effects have become paths, and
  // once as the leaves that stand on the page. A trait can come from either side.
  void Add(Object& root) {
    const Cut cut(root);
    for (const Object* object : cut.output) AddOutput(*object);
    root.VisitLeaves([this](const Object& leaf) { AddLeaf(leaf); });
  }
  // The boxes have to hold each other, which makes them equal but for the tolerance. The length is
  // measured against the other one's.
  bool IsCutLike(const Facts& other) const {
    return HasLength(other.length) && Holds(other) && other.Holds(*this);
  }
  // Allows a fiftieth of the wanted length: 1000 may become anything from 980 to 1020. Where 0 is
  // wanted, only 0 will do.
  bool HasLength(double wanted) const { return std::abs(length - wanted) <= wanted / 50; }
  // Without any cut the other has no box to compare, and so fits into everything. Otherwise one
  // unit of slack is given on each side: a box from 96 to 288 holds one that reaches 288.5, but
  // not one that reaches 290.
  bool Holds(const Facts& other) const {
    return other.length == 0 ||
           Rect(box.left - 1, box.top - 1, box.right + 1, box.bottom + 1).Contains(other.box);
  }

 private:
  void Note(const std::string& trait, bool isThere = true) {
    if (isThere) traits.insert(trait);
  }
  void AddOutput(const Object& object) {
    const std::string role = GetRole(object);
    const JOV_VektAppearance& look = object.GetAppearance();
    object.VisitOutputPaths([&](const JOV_VektPath& path) {
      length += path.GetLength();
      box = Unite(box, path.GetCurveBounds());
      // One object may have both sorts of path, so this is noted for each path and not for the
      // object.
      if (role == kArt) Note(path.IsPierce() ? "pierce" : "cut");
    });
    // Tells when something other than the art gets into the cut. For a frame that is cut from the
    // start the trait is there before the command too, and is then missed if it goes.
    Note(role + " is cut", role == kServes || role == kUnseen || role == kFrame);
    if (role != kArt) return;
    Note("drawn", look.cutDrawType == CutDrawType::kDraw);
    Note("pen", bool(look.pen));
    Note("dashes", object.GetKind() == Object::kDash);
    Note("weld", look.weld);
  }
  void AddLeaf(const Object& leaf) {
    const std::string role = GetRole(leaf);
    const JOV_VektAppearance& look = leaf.GetAppearance();
    Note("picture", leaf.GetKind() == Object::kImage);
    Note("hidden", !leaf.IsVisible());
    Note("locked", leaf.IsLocked());
    // A frame that has been released from its clip but is still set to print lies on the page as a
    // white box.
    Note("frame is seen", role == kServes && look.cutDrawType == CutDrawType::kPrintCutPrint &&
                              !IsInClipFrame(leaf));
    // Another object, such as the plain shape in front, has taken over as the frame of a clip.
    Note("other frame", role != kServes && role != kFrame && IsClipFrame(leaf));
    Note("frame is filled", role == kFrame && leaf.HasFill() && !IsInClipFrame(leaf));
    if (role != kArt) return;
    Note("gradient", look.fillType == FillType::kGradient && look.gradient);
    Note("pattern", look.fillType == FillType::kPattern && look.pattern);
    // A pierce is left out here, since AddOutput already tells it by its paths.
    Note("attachment", leaf.GetAttachment() && !leaf.GetPierceSettings());
  }
};

/// Empty when all is whole.
std::string FindHalves(const Object& root) {
  // Holds one finding at a time: a later one replaces an earlier one.
  std::string found;
  root.VisitTree([&found](const Object& object) {
    const JOV_VektObjectGroupText* text = AsText(&object);
    if (text && text->GetTextKind() == TextKind::kOnPath &&
        object.GetParent()->GetKind() != Object::kGroupPath)
      found = "a text without its path";
    if (object.GetKind() == Object::kGroupPath) {
      const Object* line = static_cast<const JOV_VektObjectGroupPath&>(object).GetPathChild();
      if (!line || !HasSinglePath(*line)) found = "a broken text on a path";
    }
    // The two sides differ when just one of them is true: a glyph whose parent is no text, or
    // something else inside a text. The root has no parent and is passed over.
    if (object.GetParent() &&
        object.GetParent()->IsTextGroup() != (object.GetKind() == Object::kGlyph))
      found = "a letter without a text, or a text with something else in it";
    // A clip needs two children at least, the frame and something to be clipped by it.
    if (object.GetClipType() != Object::kNoClip && object.GetChildren().size() < 2)
      found = "a frame without content";
  });
  return found;
}

// What is seen, against what is cut.

/// A mitre would reach beyond the path's sharp corners.
constexpr StrokeJoin kJoin = StrokeJoin::kRound;

// A small picture of whatever the given function draws. Two of them can be compared pixel by pixel
// only if they were made with the same box, as that sets the scale and the offset.
class Ink {
 public:
  Ink(const Rect& box, const std::function<void(JOV_GfxContext2d&)>& draw) {
    // Leaves a margin of 4 pixels on each side. A box 384 wide is scaled by 56 / 384, about 0.15;
    // one below 192, which is 2 inches, is scaled as if it were 192, so small things aren't blown
    // up.
    const double zoom = (kSide - 8) / std::max({box.Width(), box.Height(), 192.0});
    m_Context.Create(kSide, kSide);
    // The order matters: the margin is set in pixels before the zoom, and the box is shifted in
    // its own units after it, so that its top left corner comes to lie at pixel (4, 4).
    m_Context.Translate(4, 4);
    m_Context.Zoom(zoom, zoom);
    m_Context.SetZoomFactor(zoom);
    m_Context.Translate(-box.left, -box.top);
    // One pixel wide after the zoom.
    m_Context.SetLineWidth(1 / zoom);
    m_Context.SetLineJoin(int(kJoin));
    draw(m_Context);
    m_Context.Flush();
    // Points into the context's own buffer, so it is good for as long as the context is. It is
    // taken after Flush, when the drawing has been carried out.
    m_pPixels = reinterpret_cast<const uint32_t*>(m_Context.GetData());
  }
  // Looks one way only: ink of the other picture that has no counterpart here goes unnoticed, so
  // the caller asks both ways round. A pixel counts here from an alpha above 100, but in the other
  // picture from any alpha at all, so that faint edges don't fail.
  bool LiesOn(const Ink& other) const {
    // Starting at 2 and ending at 61 keeps the window of IsNear within 0 to 63, and so within the
    // buffer.
    for (int y = kNear; y < kSide - kNear; ++y)
      for (int x = kNear; x < kSide - kNear; ++x)
        if (m_pPixels[y * kSide + x] >> 24 > 100 && !other.IsNear(x, y)) return false;
    return true;
  }

 private:
  static constexpr int kSide = 64, kNear = 2;
  // Searches 5 by 5 pixels. At the largest zoom, 56 / 192, the reach of 2 pixels is about 7 units
  // on the page.
  bool IsNear(int x, int y) const {
    for (int row = y - kNear; row <= y + kNear; ++row)
      for (int column = x - kNear; column <= x + kNear; ++column)
        if (m_pPixels[row * kSide + column] >> 24) return true;
    return false;
  }
  JOV_GfxContext2d m_Context;
  const uint32_t* m_pPixels;
};

/// Empty when there is none. Masks are cut whole, a frame that is set to cut isn't drawn, and the
/// lines within a weld are.
std::string FindDifferenceToCanvas(Object& root) {
  if (HasMaskedOutlines(root)) return "";
  // Visibility and joins are changed for the drawing, so it is done on a copy and the page stays
  // as the command has left it.
  const ObjectPointer shown = root.Clone();
  shown->VisitLeaves([](Object& leaf) {
    // What can't be cut has no counterpart in the cut. Parts of a clip frame stay, as the clip of
    // the other leaves depends on them.
    if (!leaf.CanBeCut() && !IsInClipFrame(leaf)) leaf.SetVisible(false);
    leaf.SetStrokeJoin(kJoin);
  });
  const Cut cut(root);
  // Draws the cut either as bare lines or with its areas filled, for the two directions of the
  // comparison below.
  const auto drawCut = [&cut](bool bFilled) {
    return [&cut, bFilled](JOV_GfxContext2d& context) {
      for (Object* object : cut.output) {
        // The question has to go to the source, since the output object isn't the one that stands
        // in the clip on the page.
        if (!bFilled && IsInClipFrame(*cut.objects.GetSource(object))) continue;
        object->VisitOutputPaths([&](const JOV_VektPath& path) {
          path.AddTo(context);
          context.Stroke();
          if (!bFilled) return;
          // The path is const, so the pierce is taken off a copy, which is then filled.
          JOV_VektPath area = path;
          area.SetPierce(false);
          area.AddTo(context);
          context.Fill();
        });
      }
    };
  };
  const auto drawPage = [&shown](unsigned flags) {
    return [&shown, flags](JOV_GfxContext2d& context) { shown->Draw(context, flags); };
  };
  // Covers the page and the cut alike, so that all four pictures share one scale.
  const Rect box = Unite(root.GetBounds(), root.GetOutputBounds());
  constexpr unsigned kLines = kDrawStroke | kDrawHairline;
  // The page is drawn with its fills here, because a cut line may be seen merely as the edge of a
  // fill.
  if (!Ink(box, drawCut(false)).LiesOn(Ink(box, drawPage(kLines | kDrawFill))))
    return "something is cut that isn't shown";
  // The cut is filled here, so that lines within a weld, which are drawn but not cut, fall on its
  // area and pass.
  if (!Ink(box, drawPage(kLines | kDrawUnstroked)).LiesOn(Ink(box, drawCut(true))))
    return "something is shown that isn't cut";
  return "";
}

// The columns.

auto Run(long code) {
  // Makes the function of a column from a menu command's code. Nothing runs until the test calls
  // it.
  return [code](TestWindow& user) { user.workspace.Run(code); };
}

auto Drag(ToolId tool, JOV_Point<double> from, JOV_Point<double> to) {
  return [=](TestWindow& user) {
    user.ChooseTool(tool);
    user.Drag(from, to);
    // A crop isn't carried out by the drag alone. Return confirms it.
    if (tool == ToolId::kCrop) user.Press(Qt::Key_Return);
  };
}

auto DragCorner(ToolId tool) {
  return [=](TestWindow& user) {
    // Asked for when the column is used, since the corner depends on the kind that is selected
    // then. From (1, 1) the drag ends at (0.7, 0.8).
    const JOV_Point<double> corner = user.Selection().GetPosition();
    Drag(tool, corner, corner - JOV_Point(0.3, 0.2))(user);
  };
}

void CutAndPaste(TestWindow& user) {
  user.workspace.Run('cut ');
  user.workspace.Run('mPst');
}

void TypeOnPath(TestWindow& user) {
  // A drag that ends where it began is a click. Changing the tool afterwards leaves the text with
  // nothing typed.
  Drag(ToolId::kTextPath, {2, 1.13}, {2, 1.13})(user);
  user.ChooseTool(ToolId::kArrow);
}

void SplitAtCorner(TestWindow& user) {
  // The corner at the bottom right: for the shape at (1, 1) with a size of 2 by 2 that is (3, 3).
  // The click picks the node that the command then splits.
  const JOV_Point<double> corner = user.Selection().GetPosition() + user.Selection().GetSize();
  Drag(ToolId::kArrowNode, corner, corner)(user);
  user.workspace.Run('mNsp');
}

void EraseInverted(TestWindow& user) {
  user.workspace.GetSettings().m_bEraseInverse = true;
  Drag(ToolId::kErase, {1.6, 0.2}, {1.6, 4})(user);
}

/// As a control of the side bar does it.
template <class Setter, class Value>
auto Set(Setter set, Value value) {
  return [=](TestWindow& user) {
    // Puts the change into one step of the history, which Try later takes back by Undo.
    UndoScope step(user.workspace, "Set");
    user.Selection().Set(set, value);
    step.Commit();
  };
}

void TypeSize(TestWindow& user) {
  UndoScope step(user.workspace, "Size");
  user.Selection().SetSize(false, false, 3, 2.5);
  step.Commit();
}

void UnjoinAndJoin(TestWindow& user) {
  // Joining needs loose ends, and this makes them.
  user.workspace.Run('mNuj');
  user.workspace.Run('mNjn');
}

// Exceptions that are no traits.
constexpr char kWithOther[] = "with a plain shape in front, which is selected too";
// Has to read exactly like the trait that AddLeaf notes, since exceptions are matched as text.
constexpr char kBaked[] = "attachment";  // its paths become the outline
const Traits kAttachments{"attachment", "pierce", "cut", "dashes"};
// Equal to what AddOutput puts together from kServes and " is cut". CheckOutcome accepts it only
// for kinds that are picked by a child other than the first.
constexpr char kOfLine[] = "serves is cut";  // a line that is picked alone gives a shape of its own
// Lets all traits go but those of pictures, hidden objects and locked ones.
constexpr char kLookOfOther[] = "what is left looks like the other shape";

// The exceptions mix three sorts of text: traits, names of kinds from kAll, and the constants
// above that aren't traits. The names of the columns become names of tests, so they have to be
// unique and consist of letters and digits.
const Column kColumns[] = {
    {"Delete", kDeletes, Run('mOxx')},
    {"CutAndPaste", kSame, CutAndPaste},
    {"SendToPage", kSame, Run('mLyv')},
    {"DuplicateLayer", kDoubles, Run('mLyc')},
    {"Group", kSame, Run('mObg'), {kWithOther}},
    {"Ungroup", kSame, Run('mObu')},
    {"MakeClippingPath", kTrims, Run('mCPm'), {kWithOther, "other frame", "dashes"}},
    {"MakeMask", kSame, Run('mCMm'), {kWithOther, "other frame"}},
    {"ReleaseClippingPath",
     kReshapes,
     Run('mCPr'),
     {"frame is seen", "frame is filled", "unseen is cut"}},
    {"ReleaseMask", kSame, Run('mCMr'), {"frame is seen"}},
    {"BringToFront", kSame, Run('mOaF')},
    {"SendToBack", kSame, Run('mOaB'), {kWithOther}},
    {"Flip", kMoves, Run('mOth')},
    {"Align", kMoves, Run('mOlL'), {kWithOther}},

    {"Weld", kTrims, Run('mNun'), {kWithOther, kBaked, "cut"}},  // a line looks like the other
    {"Intersect", kTrims, Run('mNin'), {kWithOther, kBaked}},
    {"Exclude", kTrims, Run('mNex'), {kWithOther, kLookOfOther}},
    {"FrontMinusBack", kTrims, Run('mNab'), {kWithOther, kLookOfOther}},
    {"BackMinusFront", kTrims, Run('mNba'), {kWithOther, kBaked}},
    {"Merge", kTrims, Run('mOmg'), {kWithOther, kBaked}},
    {"BreakApart", kSame, Run('mObb'), {kBaked, "welded group"}},
    {"ConvertToPath", kSame, Run('mO2P'), {kBaked, "dashes"}},
    {"Reverse", kSame, Run('mNrv'), {"text on a path", "text on a path by its line"}},
    {"Close", kTrims, Run('mNcl')},
    {"Unjoin", kTrims, Run('mNuj'), {kBaked}},
    {"Join", kTrims, UnjoinAndJoin, {kBaked}},
    {"StrokeToPath", kReshapes, Run('mN2p'), {"pen", "dashes", kOfLine, kBaked}},
    {"RemoveEffects", kReshapes, Run('mOrx'), kAttachments},
    {"Offset", kReshapes, Run('mNof')},
    {"Simplify", kReshapes, Run('mNsm'), {}, {{'eSth', "40"}}},

    {"Knockout", kTrims, Run('mOKn'), {kWithOther, kBaked}},
    {"ShadowLayer", kAdds, Run('mOsh')},
    {"DropShadow", kAdds, Run('mOds')},
    {"CastShadow", kAdds, Run('mOcs')},
    {"Extrude", kAdds, Run('mO3d')},
    {"Weeding", kAdds, Run('mOWd'), {kOfLine, "cut"}},
    {"Duplicate", kAdds, Run('mOdu'), {}, {{'eCol', "2"}}},
    {"RotatedDuplicate", kAdds, Run('mOdr'), {}, {{'eDup', "3"}}},
    {"ObjectOnPath", kReshapes, Run('mOOp'), {kWithOther}},
    {"ObjectOnPathBent", kReshapes, Run('mOOp'), {kWithOther, kBaked}, {{'cWrp', nullptr}}},
    {"Mirror", kReshapes, Run('mOSy')},
    {"Nesting", kMoves, Run('mONs')},
    {"NestingSplit", kMoves, Run('mONs'), {"welded group"}, {{'cUgr', nullptr}}},
    {"Wave", kReshapes, Run('mOWv'), {kBaked}},
    {"Arch", kReshapes, Run('mOAr'), {kBaked, kOfLine}},
    {"TunaCan", kReshapes, Run('mOTu'), {kBaked}},
    {"Rotate3d", kReshapes, Run('mO3r'), {kBaked}, {{'eOfx', "20"}}},
    {"Perspective", kReshapes, Run('mOPr'), {kBaked}, {{'eOfx', "20"}}},
    {"Bulge", kReshapes, Run('mOBl'), {kBaked}, {{'eTof', "0.3"}}},
    {"Wrapper", kReshapes, Run('mOWr'), {kBaked, kOfLine}},
    {"TitleCrawl", kReshapes, Run('mOTc'), {kBaked}},
    {"BridgeWarp", kReshapes, Run('mObW'), {kBaked}},
    {"Barrel", kReshapes, Run('mOBr'), {kBaked, kOfLine}},
    {"Sphere", kReshapes, Run('mOSm'), {kBaked}},
    {"RandomEdge", kReshapes, Run('mORe'), {kBaked}},
    {"Pierce", kReshapes, Run('mOpc'), kAttachments},
    {"Lattice", kReshapes, Run('mOLt'), kAttachments},
    {"Rhinestones", kReshapes, Run('mOrh'), kAttachments},
    {"LineFill",
     kReshapes,
     Run('mOlf'),
     {"attachment", "pierce", "cut", "dashes", "gradient", "pattern"}},
    {"Grayscale", kSame, Run('mIgr')},

    {"TypedSize", kReshapes, TypeSize},
    {"LineType",
     kSame,
     Set(&Object::SetCutDrawType, CutDrawType::kScore),
     {"drawn", kOfLine, "clipping group by its frame", "cropped picture by its frame",
      "fill under its stroke", "fill over its stroke"}},
    {"Shadow", kReshapes, Set(&Object::SetStyle, ObjectStyle::kShadow)},
    {"Blackout", kReshapes, Set(&Object::SetStyle, ObjectStyle::kBlackout)},
    {"MarkWeld", kTrims, Set(&Object::SetWeld, true), {"weld", "cut"}},

    {"Resize", kReshapes, DragCorner(ToolId::kArrow)},
    {"DragNode", kReshapes, DragCorner(ToolId::kArrowNode)},
    {"Distort", kReshapes, DragCorner(ToolId::kDistort), {kBaked, "dashes"}},
    {"Knife", kTrims, Drag(ToolId::kCut, {1.6, 0.2}, {1.6, 4}), {kBaked}},
    {"Eraser", kTrims, Drag(ToolId::kErase, {1.6, 0.2}, {1.6, 4}), {kBaked}},
    {"EraserInverted", kReshapes, EraseInverted, {kBaked}},
    {"SplitAtNode", kTrims, SplitAtCorner, {kBaked, kOfLine, "text on a path by its line"}},
    {"Gradient", kSame, Drag(ToolId::kGradient, {1.6, 0.2}, {1.6, 4})},
    {"StencilBridge", kTrims, Drag(ToolId::kStencilBridge, {1.6, 0.2}, {1.6, 4}), {kBaked}},
    {"Crop", kReshapes, Drag(ToolId::kCrop, {0.2, 0.2}, {2.4, 4}), {"other frame"}},
    {"TextOnPathLeftEmpty", kSame, TypeOnPath},
};

// Lays one kind after the other on the pages of a test window, applies the column's command to it
// and compares the page before and after. The window and its settings last for one column.
class KindsTest : public testing::TestWithParam<Column>, public TestWindow {
 protected:
  KindsTest() {
    SeedRandom(1);  // for random edges and puzzles
    // Otherwise a drag could end at a nearby object in place of the given point.
    workspace.GetSettings().snap_obj = false;
    Find('vSid')->hide();
    Native()->setUpdatesEnabled(false);
    // A second page gives commands that send objects elsewhere a place to send them to. That is
    // why the facts are gathered from all pages.
    Data().AppendNewPage();
    workspace.SelectPage(0);
    // A modal window keeps the command from returning, but runs an event loop of its own. The
    // timer goes on ticking in that loop and can answer the window.
    m_Timer.callOnTimeout([this] { ServeWindow(); });
    m_Timer.start(1);
  }

  bool Excepts(const std::string& what) const { return GetParam().exceptions.contains(what); }

  // Clears all pages and lays the kind on the current one, alone or within a group, in a single
  // step of the history. Try takes the step's name as the mark at which to stop undoing.
  void Lay(const Kind& kind, bool bInGroup) {
    UndoScope step(workspace, "Lay");
    for (const auto& page : Data().GetPages()) page->GetRoot().DeleteAllChildren();
    ObjectPointer object = kind.make();
    // Taken while the object is still at hand. The pointer stays good afterwards, as only the
    // ownership moves and not the object.
    Object* picked = kind.picked < 0 ? nullptr : object->GetChild(size_t(kind.picked));
    if (bInGroup) {
      ObjectPointer group = Gather(std::move(object));
      // A small shift, so that the group isn't at the very place where the object was made.
      group->Move(0.02, 0.03);
      object = std::move(group);
    }
    Object* added = Page().AddObject(std::move(object));
    Page().AddObject(std::make_unique<JOV_VektObjectGroupFolder>());  // something to pass
    Selection().Select({picked ? picked : added});
    // Added to the selection after the kind itself. From (2, 2) it overlaps the lower right part
    // of the shape, which ends at 3.
    if (Excepts(kWithOther)) Selection().Add(AddBox(2, 2, 1.5, 1.2));
    step.Commit();
  }

  Facts GetFacts() {
    Facts facts;
    for (const auto& page : Data().GetPages()) facts.Add(page->GetRoot());
    return facts;
  }
  // Writes each page as XML and reads it into a folder of its own, without touching the document.
  // The roles have to come through as well, or the traits would differ.
  Facts GetFactsAfterSaving() {
    Facts facts;
    for (const auto& page : Data().GetPages()) {
      JOV_VektObjectGroupFolder read;
      for (ObjectPointer& object : ReadObjectsFromXml(DescribePage(*page)))
        read.AddChild(std::move(object));
      facts.Add(read);
    }
    return facts;
  }

  void CheckOutcome(const Kind& kind, const Facts& before, const Facts& after,
                    std::vector<std::string>& faults) {
    const Outcome outcome = GetParam().outcome;
    // A doubled cut is held to its box alone. Added cuts may not get shorter. The last line takes
    // trims and deletions too, where the length is left open: a knife may well add to it with new
    // edges, as long as nothing reaches further out.
    const bool fits = outcome == kSame      ? after.IsCutLike(before)
                      : outcome == kMoves   ? after.HasLength(before.length)
                      : outcome == kDoubles ? after.Holds(before) && before.Holds(after)
                      : outcome == kAdds    ? after.Holds(before) && after.length >= before.length
                                            : outcome == kReshapes || before.Holds(after);
    // A member that is picked alone may leave its clip, and is then seen whole.
    if (!fits && !Excepts(kind.name) && kind.picked != 0)
      faults.push_back("a cut of " + std::to_string(int(before.length)) + " has become one of " +
                       std::to_string(int(after.length)));
    for (const std::string& trait : before.traits) {
      // These three belong to objects of every role, so taking on another shape's look is no
      // excuse for losing them.
      const bool isOfArt = trait != "picture" && trait != "hidden" && trait != "locked";
      const bool mayGo = outcome == kDeletes || (isOfArt && Excepts(kLookOfOther));
      if (!after.traits.contains(trait) && !Excepts(trait) && !mayGo)
        faults.push_back("lost: " + trait);
    }
    for (const std::string& trait : after.traits)
      if (!before.traits.contains(trait) &&
          !(Excepts(trait) && (trait != kOfLine || kind.picked > 0)))
        faults.push_back("new: " + trait);
  }

  /// Answers what is wrong; nothing at all when the command has changed nothing.
  std::optional<std::vector<std::string>> Try(const Kind& kind) {
    const std::string saved = DescribePage(Page());
    const Facts before = GetFacts();
    // Taken after the kind is laid and just before the command, so that any difference later is
    // the command's doing.
    const int64_t laid = Page().GetRoot().GetChangeNumber();
    GetParam().use(*this);
    // An empty optional, which differs from an empty list: that would mean changed and in order.
    if (Page().GetRoot().GetChangeNumber() == laid) return {};

    std::vector<std::string> faults;
    const Facts after = GetFacts();
    CheckOutcome(kind, before, after, faults);
    for (const auto& page : Data().GetPages())
      for (const std::string& fault :
           {FindHalves(page->GetRoot()), FindDifferenceToCanvas(page->GetRoot())})
        if (!fault.empty()) faults.push_back(fault);
    if (const Facts read = GetFactsAfterSaving();
        !read.IsCutLike(after) || read.traits != after.traits)
      faults.push_back("saving and opening changes it");
    // A field that still had the keys would take every Undo for itself.
    if (QWidget* focus = QApplication::focusWidget()) focus->clearFocus();
    while (History().GetUndoName() != JOV_String("Lay") && workspace.Run('undV')) continue;
    // By now Undo has run back to the step named "Lay", or until it was refused. The text compares
    // just the current page, so the facts of all pages are compared as well.
    if (DescribePage(Page()) != saved || !GetFacts().IsCutLike(before))
      faults.push_back("Undo doesn't bring it back");
    return faults;
  }

 private:
  /// Presses OK, and Cancel if a message has refused that.
  void ServeWindow() {
    QWidget* front = QApplication::activeModalWidget();
    if (!front || front->property("served").toBool()) return;
    // The timer would otherwise find the same window again at its next tick and answer it twice.
    front->setProperty("served", true);
    front->setUpdatesEnabled(false);
    // Not from within the timer, which has to go on while OK opens another window.
    platform::PostToMain([this, shown = QPointer(front)] {
      // Looks the button up anew each time, because a click may close and destroy the window. The
      // result tells whether there was such a button, not what the click has done.
      const auto press = [&](long tag) {
        auto* button = shown ? qobject_cast<QAbstractButton*>(Find(tag, shown)) : nullptr;
        if (button) button->click();
        return button != nullptr;
      };
      for (const auto& [tag, text] : GetParam().fields) {
        QWidget* field = shown ? Find(tag, shown) : nullptr;
        if (field && text) TypeInto(tag, text);
        // A click would clear a box that is ticked already, so it is pressed only when it isn't.
        if (field && !text && !field->property("checked").toBool()) press(tag);
      }
      // A message has the first button and is closed by it. It may open while the click on OK
      // below is still under way: its own call sets the flag, then that click returns, finds the
      // flag set, clears it and presses Cancel in the window behind.
      if (press('btn3'))
        m_bRefused = true;
      else if (press('ok  ') && std::exchange(m_bRefused, false))
        press('not!');
    });
  }

  QTimer m_Timer;
  // Carries the news of a refusal from the call that serves the message to the one that serves the
  // window behind it.
  bool m_bRefused = false;
};

TEST_P(KindsTest, KeepsWhatIsSeenAndWhatIsCutTogether) {
  int changed = 0;
  for (const Kind& kind : kAll)
    for (const bool inGroup : {false, true}) {
      Lay(kind, inGroup);
      const auto faults = Try(kind);
      // Counts the kinds that were changed, whether or not something was wrong with them.
      changed += faults.has_value();
      for (const std::string& fault : faults.value_or(std::vector<std::string>()))
        ADD_FAILURE() << GetParam().name << " | " << kind.name << (inGroup ? " in a group" : "")
                      << " | " << fault;
    }
  // Kinds that refuse the command pass without a check, so a column that is refused by all of them
  // would otherwise succeed without having tested anything.
  EXPECT_GT(changed, 0) << "it has changed no kind at all";
}

INSTANTIATE_TEST_SUITE_P(, KindsTest, testing::ValuesIn(kColumns),
                         [](const auto& info) { return info.param.name; });

}  // namespace
