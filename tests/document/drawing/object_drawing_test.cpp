/*
 * Draws objects through Cairo and checks the result in two ways. Broad cases are laid out on a
 * sheet of cells, drawn with a set of flags and compared with a stored picture; there the state of
 * the context must also come out of the drawing unchanged. Narrow cases draw into a small bitmap
 * and read single pixels, mostly the alpha, which stays 0 where nothing was drawn. The remaining
 * tests feed in extreme outlines, dashes and sizes, and expect drawing to return and Cairo to
 * report no error.
 */
#include <algorithm>
#include <cmath>

#include <cairo.h>
#include <gtest/gtest.h>

#include "document/drawing/draw_flags.h"
#include "document/drawing/drawn_box.h"
#include "document/drawing/reference_picture.h"
#include "document/objects/folder.h"
#include "document/objects/group.h"
#include "document/objects/root.h"
#include "document/objects/shape.h"

namespace {

using Object = JOV_VektObject;

// Side of a square cell, in pixels at a zoom of 1. The shapes below are centred near (30, 30), the
// middle of the first cell.
constexpr double kCell = 60;

/// What drawing has to leave as it found it.
using State = std::array<double, 12>;
// Packs what can be compared into twelve numbers: the matrix, the clip box, the line width and, in
// the last, four small values kept apart by powers of ten. Two dash lengths, a current point and
// the even-odd rule give 2 + 10 + 100 = 112, and an error of Cairo adds thousands.
State GetState(const JOV_GfxContext2d& context) {
  cairo_t* cairo = context.GetCairo();
  cairo_matrix_t m;
  cairo_get_matrix(cairo, &m);
  State s{m.xx, m.xy, m.yx, m.yy, m.x0, m.y0};
  cairo_clip_extents(cairo, &s[6], &s[7], &s[8], &s[9]);
  s[10] = cairo_get_line_width(cairo);
  s[11] = cairo_get_dash_count(cairo) + 10 * cairo_has_current_point(cairo) +
          100 * cairo_get_fill_rule(cairo) + 1000 * cairo_status(cairo);
  return s;
}

/// A page of objects, each in a cell of its own.
struct Sheet {
  JOV_VektObjectRoot root;
  JOV_VektObjectGroupFolder* layer = root.AddChild(std::make_unique<JOV_VektObjectGroupFolder>());
  int columns = 6;
  int cells = 0;

  // The tree takes over the shape, so the plain pointer is fetched before the move and is good as
  // long as the object stays in the sheet. Without a parent the shape goes straight into the
  // layer.
  Object* Add(Object* parent = nullptr) {
    auto shape = std::make_unique<JOV_VektObjectShape>();
    Object* object = shape.get();
    object->SetFillColor({255, 200, 0});
    object->SetStrokeColor({30, 60, 120});
    object->SetStrokeWidth(2);
    (parent ? parent : layer)->AddChild(std::move(shape));
    object->SetLayerColorRecursive({200, 0, 200});
    return object;
  }
  Object* AddGroup() { return layer->AddChild(std::make_unique<JOV_VektObjectGroup>()); }
  /// Puts an object, drawn around (30, 30), into the next cell.
  Object* Place(Object* object) {
    // Cells fill row by row: with six columns, the eighth object finds cells at 7 and moves by
    // (60, 60). Groups are placed once their children are in them, so that the contents move
    // together; the children aren't placed themselves.
    object->TransformPaths(
        Matrix3x3::Translation(cells % columns * kCell, cells / columns * kCell));
    ++cells;
    return object;
  }

  Object* AddRect(Object* parent = nullptr, JOV_Rect<double> rect = {10, 15, 50, 45}) {
    Object* object = Add(parent);
    object->GetOwnPaths().AddRect(rect);
    return object;
  }
  Object* AddOval(Object* parent = nullptr, JOV_Rect<double> rect = {10, 10, 50, 50}) {
    Object* object = Add(parent);
    object->GetOwnPaths().AddOval(rect);
    return object;
  }
  Object* AddStar(Object* parent = nullptr) {
    Object* object = Add(parent);
    // Steps of 4/5 pi, or 144 degrees, skip a corner each time, so the outline crosses itself. The
    // middle is wound around twice and is a hole under the even-odd rule but filled under the
    // winding rule. The first corner is (30, 8).
    for (int i = 0; i < 5; ++i)
      object->GetOwnPaths().LineTo(30 + 22 * std::sin(i * 4 * M_PI / 5),
                                   30 - 22 * std::cos(i * 4 * M_PI / 5));
    object->GetOwnPaths().EndPath(JOV_VektPathList::kClosed);
    return object;
  }
  Object* AddRing(Object* parent = nullptr) {
    Object* object = AddOval(parent);
    // Lies within the first oval, so under the even-odd rule it cuts a hole 16 wide.
    object->GetOwnPaths().AddOval({22, 22, 38, 38});
    return object;
  }
  Object* AddOpenCurve(Object* parent = nullptr) {
    Object* object = Add(parent);
    object->GetOwnPaths().MoveTo(10, 45);
    // The curve ends at (30, 30) and the line turns sharply away from there, which gives one
    // corner to show joins and two loose ends to show caps.
    object->GetOwnPaths().CurveTo(15, 0, 30, 0, 30, 30);
    object->GetOwnPaths().LineTo(50, 15);
    object->GetOwnPaths().EndPath();
    return object;
  }

  void Draw(const std::string& name, unsigned flags, double zoom = 1) const {
    JOV_GfxContext2d context;
    // Rounds up, so that a row that was only begun gets its full height: 13 cells in 6 columns
    // make (13 + 5) / 6 = 3 rows.
    const int rows = (cells + columns - 1) / columns;
    context.Create(long(columns * kCell * zoom), long(rows * kCell * zoom),
                   JOV_GfxContext2d::kRgb24);
    context.Erase(0xFFFFFF);
    context.Zoom(zoom, zoom);
    context.SetZoomFactor(zoom);
    // Read after the zoom is set, so that a difference can only come from the drawing. The numbers
    // are compared exactly, which means a matrix has to be restored and not merely turned back by
    // its inverse.
    const State before = GetState(context);
    EXPECT_TRUE(root.Draw(context, flags));
    EXPECT_EQ(GetState(context), before);
    ExpectLooksLike(context, name);
  }
};

TEST(ObjectDrawing, FillsAndStrokes) {
  Sheet sheet;
  sheet.Place(sheet.AddRect());
  sheet.Place(sheet.AddOval())->SetFillType(FillType::kNone);
  sheet.Place(sheet.AddStar())->SetStrokeType(StrokeType::kNone);
  sheet.Place(sheet.AddStar())->SetFillRule(ObjectFillRule::kWinding);
  sheet.Place(sheet.AddRing());
  // One object with an open and a closed path, which share a fill and a stroke.
  Object* both = sheet.AddOpenCurve();
  both->GetOwnPaths().AddOval({25, 30, 45, 50});
  sheet.Place(both);

  JOV_VektPen pen;
  pen.color = {0, 150, 80};
  Object* drawn = sheet.Place(sheet.AddOpenCurve());
  drawn->SetPen(&pen);
  drawn->SetStrokeType(StrokeType::kPen);
  drawn->SetStrokeWidth(8);
  for (const auto& [cap, join] : {std::pair{StrokeCap::kRound, StrokeJoin::kRound},
                                  std::pair{StrokeCap::kSquare, StrokeJoin::kBevel}}) {
    Object* line = sheet.Place(sheet.AddOpenCurve());
    line->SetStrokeWidth(8);
    line->SetStrokeCap(cap);
    line->SetStrokeJoin(join);
  }
  // Half of the stroke, 5 wide, lies over the fill. As both are translucent, the picture records
  // how they blend there.
  Object* pale = sheet.AddRect();
  pale->SetFillAlpha(0.5);
  pale->SetStrokeAlpha(0.3);
  pale->SetStrokeWidth(10);
  sheet.Place(pale);
  JOV_VektStrokeDash dash;
  dash.Set({8, 4, 2, 4});
  sheet.Place(sheet.AddOval())->SetDashSettings(&dash);
  // Has dashes but no stroke to use them; the last of the three pictures draws it with
  // kDrawBareCuts.
  Object* bare = sheet.Place(sheet.AddRect());
  bare->SetDashSettings(&dash);
  bare->SetStrokeType(StrokeType::kNone);

  for (const auto kind : {JOV_VektGradient::kLinear, JOV_VektGradient::kRadial}) {
    for (const double angle : {0.0, 45.0}) {
      JOV_VektGradient gradient;
      gradient.SetKind(kind);
      gradient.SetTwoStops({230, 30, 60}, {250, 230, 120}, 1, 0.5);
      gradient.SetStop({90, 20, 200}, 0.5);
      Object* object = sheet.AddRect();
      // The box is measured and the gradient set while the rectangle is upright. Turning it comes
      // afterwards, so the pictures record what a rotation does to a gradient that is already
      // there.
      const JOV_Rect<double> box = object->GetBounds();
      object->SetFillType(FillType::kGradient);
      object->SetGradient(&gradient, &box);
      object->RotateAboutCenter(angle);
      sheet.Place(object);
    }
  }
  // A hidden object still takes up a cell, so the place of the next one doesn't depend on it.
  sheet.Place(sheet.AddRect())->SetVisible(false);
  sheet.Place(sheet.AddOval())->SetStrokeWidth(0.5);

  sheet.Draw("fills", kDrawStroke | kDrawFill);
  // The eighteen cells fill three rows, 360 by 180 pixels, which shrink to 144 by 72 here. The
  // stroke of the last oval, 0.5 wide, is then a fifth of a pixel.
  sheet.Draw("fills_small", kDrawStroke | kDrawFill, 0.4);
  sheet.Draw("fills_faded",
             kDrawStroke | kDrawFill | kDrawFaded | kDrawBareCuts | kDrawHidden | kDrawHairline);
}

TEST(ObjectDrawing, ShadowsAndBlackouts) {
  Sheet sheet;
  // Four styles, three types and two shapes make 24 cells, and the open line below starts a fifth
  // row. The normal style goes through the shadow types as well, to record what these settings do
  // without a shadow style.
  for (const auto style : {ObjectStyle::kNormal, ObjectStyle::kShadow, ObjectStyle::kBlackout,
                           ObjectStyle::kShadowBlackout}) {
    for (const auto type : {ShadowType::kStraight, ShadowType::kRounded, ShadowType::kPointed}) {
      Object* ring = sheet.AddRing();
      Object* star = sheet.AddStar();
      star->SetFillRule(ObjectFillRule::kWinding);
      for (Object* object : {ring, star}) {
        // Shrinks around the middle of the cell, so that the oval runs from 14 to 46 instead of 10
        // to 50 and leaves more room for what is drawn outside the outline.
        object->TransformPaths(Matrix3x3::Scale(0.8, 0.8).About({30, 30}));
        object->SetShadowType(type);
        object->SetShadowSize(5 / 96.0);
        object->SetStyle(style);
        sheet.Place(object);
      }
    }
  }
  Object* line = sheet.AddOpenCurve();
  line->SetShadowSize(5 / 96.0);
  line->SetStyle(ObjectStyle::kShadow);
  sheet.Place(line);
  sheet.Draw("shadows", kDrawStroke | kDrawFill);
}

TEST(ObjectDrawing, ClipsAndMasks) {
  Sheet sheet;
  const auto addContent = [&](Object* group) {
    sheet.AddRect(group, {5, 5, 30, 55})->SetFillColor({0, 160, 90});
    sheet.AddRect(group, {25, 10, 55, 50});
  };
  for (const auto type : {Object::kNoClip, Object::kClipPath, Object::kClipMask}) {
    for (const auto rule : {ObjectFillRule::kEvenOdd, ObjectFillRule::kWinding}) {
      Object* group = sheet.AddGroup();
      addContent(group);
      // The child added last is the one that clips the others, so the star has to come after the
      // content. It is white because a mask shows most where it is lightest.
      Object* top = sheet.AddStar(group);
      top->SetFillRule(rule);
      top->SetFillColor({255, 255, 255});
      group->SetClipType(type);
      sheet.Place(group);
    }
  }
  // A mask that grows from black to white.
  Object* fading = sheet.AddGroup();
  addContent(fading);
  Object* mask = sheet.AddRect(fading, {5, 5, 55, 55});
  const JOV_VektGradient gradient;
  const JOV_Rect<double> box = mask->GetBounds();
  mask->SetFillType(FillType::kGradient);
  mask->SetGradient(&gradient, &box);
  fading->SetClipType(Object::kClipMask);
  sheet.Place(fading);

  // Two clips side by side, and a clip within a clip.
  Object* group = sheet.AddGroup();
  sheet.AddRect(group, {0, 0, 60, 10});
  // The ovals run from 5 to 28 and from 32 to 55 and don't touch. If the first clip were still in
  // force when the second is set, nothing of the second would be left.
  for (const double left : {5.0, 32.0}) {
    Object* clipped = group->AddChild(std::make_unique<JOV_VektObjectGroup>());
    sheet.AddRect(clipped, {0, 30, 60, 60});
    sheet.AddOval(clipped, {left, 15, left + 23, 55});
    clipped->SetClipType(Object::kClipPath);
  }
  sheet.Place(group);
  Object* outer = sheet.AddGroup();
  Object* inner = outer->AddChild(std::make_unique<JOV_VektObjectGroup>());
  addContent(inner);
  sheet.AddRing(inner);
  inner->SetClipType(Object::kClipPath);
  // Added to the outer group after the inner one, so it clips what the ring has already clipped:
  // of the ring, which starts at x = 10, only the part from x = 20 on remains.
  sheet.AddRect(outer, {20, 0, 60, 60});
  outer->SetClipType(Object::kClipPath);
  sheet.Place(outer);
  // A line has no area, but its stroke shows what it masks.
  Object* masked = sheet.AddGroup();
  addContent(masked);
  Object* line = sheet.Add(masked);
  line->GetOwnPaths().MoveTo(10, 30);
  line->GetOwnPaths().LineTo(50, 30);
  line->GetOwnPaths().EndPath();
  line->SetStrokeColor({255, 255, 255});
  line->SetStrokeWidth(20);
  masked->SetClipType(Object::kClipMask);
  sheet.Place(masked);
  sheet.Draw("clips", kDrawStroke | kDrawFill | kDrawFaded | kDrawBareCuts);
  sheet.Draw("clips_outlines", kDrawLayerColor);
}

TEST(ObjectDrawing, ClipsToAllOfAGroup) {
  Sheet sheet;
  Object* group = sheet.AddGroup();
  sheet.AddRect(group, {0, 0, 60, 60});
  Object* letters = group->AddChild(std::make_unique<JOV_VektObjectGroup>());
  // The two rectangles, 10 to 30 and 20 to 40, overlap between 20 and 30. The clip has to be their
  // union: taking both as one even-odd outline would leave a hole there, and the pixel at 25 tests
  // for it.
  for (const double left : {10.0, 20.0}) sheet.AddRect(letters, {left, 10, left + 20, 50});
  group->SetClipType(Object::kClipPath);
  JOV_GfxContext2d context;
  context.Create(60, 60);
  const State before = GetState(context);
  sheet.root.Draw(context, kDrawFill);
  EXPECT_EQ(GetState(context), before);
  context.Flush();
  // Pixels take four bytes, with the alpha at offset 3 as read here. The bitmap was never erased
  // to a colour, so an alpha of 0 means that nothing was drawn. Row 30 runs through the middle of
  // the letters.
  const uint8_t* row = context.GetData() + 30 * context.GetStride();
  for (const int x : {12, 25, 38}) EXPECT_EQ(row[x * 4 + 3], 255) << x;
  for (const int x : {8, 42}) EXPECT_EQ(row[x * 4 + 3], 0) << x;
}

TEST(ObjectDrawing, OutlinesAloneShowWhereAClipEndsAnArea) {
  Sheet sheet;
  Object* group = sheet.AddGroup();
  Object* area = sheet.AddRect(group, {0, 0, 60, 30});
  Object* frame = sheet.AddRect(group, {10, 10, 50, 50});
  frame->SetCutDrawType(CutDrawType::kPrintCutPrint);
  group->SetClipType(Object::kClipPath);
  // Draws without kDrawFill, so what shows at a point is a line and not the inside of an area.
  const auto isSeen = [&](int x, int y) {
    JOV_GfxContext2d context;
    context.Create(60, 60);
    sheet.root.Draw(context, kDrawStroke | kDrawUnstroked | kDrawHairline);
    context.Flush();
    return context.GetData()[y * context.GetStride() + x * 4 + 3] > 0;
  };
  // The area ends at y = 30 and the frame spans 10 to 50, so what remains is {10, 10, 50, 30}.
  // Three of its sides come from the frame and the lower one from the area. The points expected to
  // be empty lie on the frame below the area, or outside the frame.
  EXPECT_TRUE(isSeen(10, 20) && isSeen(30, 10) && isSeen(50, 20) && isSeen(30, 30));
  EXPECT_FALSE(isSeen(10, 40) || isSeen(30, 50) || isSeen(5, 20));
  area->SetFillType(FillType::kNone);
  EXPECT_FALSE(isSeen(10, 20)) << "a line ends there, and no more is cut";
}

TEST(ObjectDrawing, SmallPicturesShowTheColourOfLetters) {
  Sheet sheet;
  const auto getRedAtEdge = [&](JOV_Rect<double> rect, double strokeWidth) {
    Object* object = sheet.AddRect(nullptr, rect);
    object->SetFillColor({255, 0, 0});
    object->SetStrokeColor({0, 0, 0});
    object->SetStrokeWidth(strokeWidth);
    JOV_GfxContext2d context;
    context.Create(60, 60);
    object->Draw(context, kDrawFill | kDrawStroke | kDrawHairline | kDrawUnstroked);
    context.Flush();
    // The byte at offset 2 is the red of pixel (10, 30). The left edge of the shapes, at 10.5,
    // runs through the middle of that pixel, so the fill alone would cover half of it and give
    // about 128. Above 200 there must be red on the outline too; a black outline pulls the value
    // down.
    return context.GetData()[30 * context.GetStride() + 10 * 4 + 2];
  };
  EXPECT_GT(getRedAtEdge({10.5, 10, 12.5, 50}, 0.1), 200);
  EXPECT_LT(getRedAtEdge({10.5, 10, 50.5, 50}, 0.1), 50) << "a large shape has its outline";
  EXPECT_LT(getRedAtEdge({10.5, 10, 12.5, 50}, 1), 50) << "so has a stroke that is seen";
}

TEST(ObjectDrawing, WaysToLookAtAPage) {
  Sheet sheet;
  sheet.columns = 9;
  // Goes by number, so kCreasing has to stay the last type and the values must have no gaps, or
  // some types would not be drawn. Types 0, 4 and so on get no stroke, and those from 5 on are
  // selected, which is what the later pictures tell apart.
  for (int type = 0; type <= int(CutDrawType::kCreasing); ++type) {
    Object* object = type % 2 ? sheet.AddOval() : sheet.AddRect();
    object->SetCutDrawType(CutDrawType(type));
    if (type % 4 == 0) object->SetStrokeType(StrokeType::kNone);
    object->SetSelected(type >= 5);
    sheet.Place(object);
  }
  sheet.Draw("ways_cut_types", kDrawCutTypes, 0.5);
  sheet.Draw("ways_cut_types_only", kDrawCutTypes | kDrawCutTypesOnly, 0.5);
  sheet.Draw("ways_layer_color", kDrawLayerColor, 0.5);
  // In a hidden layer objects can be shown one by one.
  sheet.layer->SetVisible(false);
  for (const auto& child : sheet.layer->GetChildren()) child->SetVisible(true);
  sheet.Draw("ways_unstroked", kDrawStroke | kDrawUnstroked, 0.5);
  sheet.Draw("ways_selected", kDrawStroke | kDrawFill | kDrawSelected, 0.5);
  sheet.Draw("ways_unselected", kDrawFill | kDrawUnselected, 0.5);
}

TEST(ObjectDrawing, NodesAndTheirHandles) {
  Sheet sheet;
  sheet.columns = 3;
  Object* curve = sheet.AddOpenCurve();
  sheet.Place(curve);
  curve->GetOwnPaths().GetPath(0)->SelectNode(3, true);
  Object* oval = sheet.AddOval();
  sheet.Place(oval);
  oval->GetOwnPaths().GetPath(0)->SelectNode(0, true);
  Object* ring = sheet.AddRing();
  ring->SetStyle(ObjectStyle::kBlackout);
  // Node 4 is a handle, since a curve stores two handles and then its end: 3 and 6 lie on the
  // outline, 4 and 5 between them.
  ring->GetOwnPaths().GetPath(0)->SelectNode(4, true);
  sheet.Place(ring);
  sheet.Draw("nodes", kDrawStroke | kDrawNodes, 3);
  sheet.Draw("nodes_small", kDrawStroke | kDrawNodes | kDrawSmallNodes);

  // Only handles that are seen can be picked.
  std::vector<size_t> marked;
  const auto& nodes = oval->GetOwnPaths().GetPath(0)->GetNodes();
  for (size_t i = 0; i < nodes.size(); ++i)
    if (nodes[i].m_bMarked) marked.push_back(i);
  // Drawing leaves these marks, so they are read after it. The oval is closed and node 0 is its
  // seam: selecting it shows the handles of the first curve, 1 and 2, and those of the last, 10
  // and 11.
  EXPECT_EQ(marked, (std::vector<size_t>{1, 2, 10, 11}));
}

TEST(ObjectDrawing, FitsAnObjectIntoARectangle) {
  JOV_GfxContext2d context;
  context.Create(100, 100);
  context.SetZoomFactor(2);
  const auto isDrawn = [&context](int x, int y) {
    return context.GetData()[size_t(y) * context.GetStride() + size_t(x) * 4 + 3] > 0;
  };
  Sheet sheet;
  sheet.AddRect(nullptr, {500, 500, 900, 600})->SetStrokeType(StrokeType::kNone);
  EXPECT_TRUE(sheet.root.DrawScaled(context, {20, 0, 100, 100}, kDrawFill));
  context.Flush();
  // The object is 400 by 100 and the rectangle 80 by 100, so the smaller scale, 80 / 400 = 0.2,
  // wins. That gives 80 by 20, centred from y = 40 to 60, and the points lie two pixels inside or
  // outside these edges.
  EXPECT_TRUE(isDrawn(22, 42) && isDrawn(98, 58)) << "as wide as the rectangle, in its middle";
  EXPECT_FALSE(isDrawn(18, 50) || isDrawn(60, 38) || isDrawn(60, 62));
  // Scaling must not leave its own zoom factor behind in the context.
  EXPECT_EQ(context.GetZoomFactor(), 2);

  context.Clear();
  Sheet upright;
  // A lone starting point draws nothing and must not count for the box. If it did, the box would
  // reach from 0 to 300 and the line would land at the right edge instead of the middle.
  upright.Add()->GetOwnPaths().MoveTo(0, 0);
  JOV_VektPathList& line = upright.Add()->GetOwnPaths();
  line.MoveTo(300, 0);
  line.LineTo(300, 50);
  line.EndPath();
  upright.layer->DrawScaled(context, {0, 0, 100, 100}, kDrawStroke | kDrawHairline);
  context.Flush();
  // The box is 0 wide and 50 high, so only the height can give a scale, 100 / 50 = 2. The line
  // falls on x = 50, the border between two pixels, and either may be the one that is painted.
  EXPECT_TRUE(isDrawn(50, 30) || isDrawn(49, 30)) << "an object without a width";
  // Neither the empty group nor the empty rectangle has a size to divide by, and this still counts
  // as success.
  EXPECT_TRUE(JOV_VektObjectGroup().DrawScaled(context, {0, 0, 0, 0}, kDrawStroke));
}

TEST(ObjectDrawing, ShowsWhereThePenGoesNext) {
  JOV_GfxContext2d context;
  context.Create(50, 50);
  JOV_VektObjectShape shape;
  // The path is left unfinished on purpose: the node is at (10, 10) and the pen at (40, 10), and
  // the pixel checked at (30, 10) lies between them.
  shape.GetOwnPaths().StartDrawing(10, 10);
  shape.GetOwnPaths().AddDrawnNode(10, 10);
  shape.GetOwnPaths().MoveDrawnHandles(40, 10, false);
  shape.Draw(context, kDrawStroke);
  context.Flush();
  EXPECT_GT(context.GetData()[10 * context.GetStride() + 30 * 4 + 3], 0);
}

TEST(ObjectDrawing, ClipsToAnOutlineThatRunsFarOff) {
  Sheet sheet;
  Object* group = sheet.AddGroup();
  sheet.AddRect(group, {0, 0, 40, 40});
  Object* top = sheet.Add(group);
  JOV_VektPathList& far = top->GetOwnPaths();
  far.MoveTo(10, 10);
  // Cairo keeps device coordinates in fixed point with 24 bits before the point, which ends near
  // 8.4 million. 3e7 doesn't fit, so such an outline can't be handed over as it is.
  far.LineTo(3e7, 20);
  far.CurveTo(1, 3e7, 3e7, 2, 40, 40);
  far.LineTo(0, 30);
  far.EndPath(JOV_VektPathList::kClosed);
  top->SetStyle(ObjectStyle::kShadow);
  group->SetClipType(Object::kClipPath);
  JOV_GfxContext2d context;
  context.Create(100, 100);
  EXPECT_TRUE(sheet.root.Draw(context, kDrawStroke | kDrawFill));
  EXPECT_EQ(cairo_status(context.GetCairo()), CAIRO_STATUS_SUCCESS);
}

TEST(ObjectDrawing, ShowsTheEndOfALongRollAtTheHighestZoom) {
  Sheet sheet;
  Object* group = sheet.AddGroup();
  for (int i = 0; i < 2; ++i) sheet.AddRect(group, {0, 0, 30'000, 10});
  JOV_GfxContext2d context;
  context.Create(100, 100);
  context.Zoom(100, 100);
  // Puts the right end of the roll at (30000 - 29999.5) * 100 = 50 pixels, while its left end lies
  // almost three million pixels off. Column 45 must be painted and column 55 empty, whichever way
  // the group is clipped.
  context.Translate(-29'999.5, 0);
  for (const auto type : {Object::kNoClip, Object::kClipPath, Object::kClipMask}) {
    group->SetClipType(type);
    context.Clear();
    sheet.root.Draw(context, kDrawFill);
    context.Flush();
    const uint8_t* row = context.GetData() + 50 * context.GetStride();
    EXPECT_GT(row[45 * 4 + 3], 0) << type;
    EXPECT_EQ(row[55 * 4 + 3], 0) << type;
  }
}

TEST(ObjectDrawing, TheWorkspaceShowsWhatWouldBeCutUnseen) {
  const auto isSeen = [](const Object& object, unsigned flags) {
    JOV_GfxContext2d context;
    context.Create(60, 60);
    object.Draw(context, kDrawStroke | kDrawFill | flags);
    context.Flush();
    const auto* pixels = reinterpret_cast<const uint32_t*>(context.GetData());
    return std::any_of(pixels, pixels + 60 * 60, [](uint32_t pixel) { return pixel != 0; });
  };
  Sheet sheet;
  sheet.AddRect()->SetFillType(FillType::kNone);
  // Two points make a line without an area, closed or not, so the fill shows nothing of it.
  for (const auto end : {JOV_VektPathList::kClosed, JOV_VektPathList::kOpen}) {
    JOV_VektPathList& line = sheet.Add()->GetOwnPaths();
    line.LineTo(10, 10);
    line.LineTo(50, 40);
    line.EndPath(end);
  }
  for (const auto type : {Object::kClipPath, Object::kClipMask}) {
    Object* group = sheet.AddGroup();
    // Lies wholly outside the rectangle that clips it, so nothing of the content is left to print.
    sheet.AddRect(group, {0, 0, 5, 5});
    sheet.AddRect(group, {10, 10, 50, 50});
    group->SetClipType(type);
  }
  for (const auto& object : sheet.layer->GetChildren()) {
    object->SetStrokeType(StrokeType::kNone);
    EXPECT_TRUE(isSeen(*object, kDrawBareCuts));
    EXPECT_FALSE(isSeen(*object, 0)) << "it isn't printed";
    // With this type there is nothing to warn of, so the same object no longer shows, even with
    // kDrawBareCuts.
    object->SetCutDrawType(CutDrawType::kPrintCutPrint);
    EXPECT_FALSE(isSeen(*object, kDrawBareCuts));
  }
}

TEST(ObjectDrawing, TheWorkspaceShowsFineLinesBesideFilledAreas) {
  Sheet sheet;
  Object* shape = sheet.AddRect(nullptr, {5, 5, 25, 25});
  // At 40.5 the line runs through the middle of pixel row 40. Being 0.1 wide, it covers a tenth of
  // a pixel, an alpha of about 26; kDrawFaded has to raise that to 255. The rectangle ends at x =
  // 25, so pixel 25 lies just outside and must stay faint even then.
  shape->GetOwnPaths().MoveTo(5, 40.5);
  shape->GetOwnPaths().LineTo(55, 40.5);
  shape->GetOwnPaths().EndPath();
  shape->SetStrokeWidth(0.1);
  const auto getAlpha = [shape](long x, long y, unsigned flags) {
    JOV_GfxContext2d context;
    context.Create(60, 60);
    shape->Draw(context, kDrawStroke | kDrawFill | flags);
    context.Flush();
    return context.GetData()[y * context.GetStride() + x * 4 + 3];
  };
  EXPECT_EQ(getAlpha(30, 40, kDrawFaded), 255);
  EXPECT_LT(getAlpha(30, 40, 0), 50) << "printed as fine as it is";
  EXPECT_LT(getAlpha(25, 15, kDrawFaded), 50) << "the area is no larger";
}

TEST(ObjectDrawing, TheDrawnBoxHasTheTipsOfAStrokeAtAnySize) {
  // Handles a hair long open this corner; without them it were flat.
  const auto getLeft = [](double size) {
    JOV_VektObjectShape shape;
    JOV_VektPathList& paths = shape.GetOwnPaths();
    paths.MoveTo(0, 0);
    // The handles leave the corner at slopes of 0.4 and -0.4, about 43.6 degrees apart. With half
    // a stroke width of 5, the tip reaches 5 / sin(21.8) = 13.5 to the left, in units of size.
    // Were the corner taken as flat, the box would end at 5, so the limit of 10 tells the two
    // apart.
    paths.CurveTo(0.05 * size, 0.02 * size, 0, 20 * size, 0, 40 * size);
    paths.LineTo(0, -40 * size);
    paths.CurveTo(0, -20 * size, 0.05 * size, -0.02 * size, 0, 0);
    paths.EndPath(JOV_VektPathList::kClosed);
    shape.SetStrokeType(StrokeType::kColor);
    shape.SetStrokeWidth(10 * size);
    return GetDrawnBox(shape).left / size;
  };
  EXPECT_LT(getLeft(100), -10);
  EXPECT_NEAR(getLeft(1), getLeft(100), 1);
}

TEST(ObjectDrawing, EndsWithEveryOutline) {
  JOV_GfxContext2d context;
  context.Create(50, 50);
  JOV_VektStrokeDash dash;
  // Covers a usual length, one so short that stepping along the largest oval would hardly end, and
  // two that are no lengths. The context is shared by the whole loop, and an error in Cairo stays
  // set, so the first failure also shows in the rounds after it.
  for (const double length : {5.0, 1e-9, -1.0, std::nan("")}) {
    for (const double size : {0.0, 20.0, 1e9}) {
      JOV_VektObjectShape shape;
      shape.GetOwnPaths().AddOval({-size, -size, size, size});
      dash.Set({length, length});
      shape.SetDashSettings(&dash);
      EXPECT_TRUE(shape.Draw(context, kDrawStroke | kDrawFill));
      shape.SetDashSettings(nullptr);
      shape.SetStyle(ObjectStyle::kShadow);
      EXPECT_TRUE(shape.Draw(context, kDrawStroke | kDrawFill | kDrawNodes));
      shape.SetShadowSize(length);
      EXPECT_TRUE(shape.DrawScaled(context, {0, 0, 50, 50}, kDrawFill));
      EXPECT_EQ(cairo_status(context.GetCairo()), CAIRO_STATUS_SUCCESS);
    }
  }
}

}  // namespace
