/*
 * Shows the fill and the stroke of the selection in a sidebar section and applies what the user
 * changes there. Without a selection, the same controls show and edit the defaults for new
 * objects. UpdateControls reads through Get, where an empty optional means that the objects
 * differ, and OnUse takes the id of a control to the code that writes. Objects are written inside
 * Change, directly or by way of Set, with the text of the step; the defaults are written
 * separately, and not in every case.
 */
#include <QSlider>
#include <algorithm>
#include <cmath>

#include "app/sidebar/appearance/gradient_dialog.h"
#include "app/sidebar/appearance/line_style_dialog.h"
#include "app/sidebar/appearance/pen_dialog.h"
#include "app/sidebar/appearance/swatches.h"
#include "app/sidebar/section.h"
#include "document/appearance/line_styles.h"
#include "document/objects/looks_in_reach.h"
#include "document/pictures/pattern_fill.h"
#include "editing/text/ground.h"
#include "editing/tools/drawing/new_shape.h"
#include "foundation/number_text.h"
#include "geometry/plane.h"
#include "ui/controls/measure_edit_box.h"
#include "ui/controls/value_controls.h"
#include "ui/dialogs/file_dialog.h"
#include "ui/dialogs/filter_sets.h"
#include "ui/native/control_impl.h"
#include "workspace/tables/command_table.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace_window.h"

namespace {

enum Texts : unsigned {
  kTitle = 1254,
  kStrokeColorStep = 4027,
  kFillColorStep = 4028,
  kFillStep = 4029,
  kStrokeStep = 4030,
  kGradientStep = 4068,
  kLineStyleStep = 4079,
  kPenStep = 4095,
  kSolidLine = 112022,
};

using Look = JOV_VektAppearance;
using Object = JOV_VektObject;

constexpr long kChoosePattern = 'mFPt';
constexpr double kMaxStrokeWidth = 1000;
constexpr double kMaxMiterLimit = 1000;
constexpr double kShownParts = 100;  // of a unit, in a line style

/// A slider and a field for the same percentage.
struct Opacity {
  JOV_ControlSlider slider;
  JOV_ControlEditBoxMeasure field;

  void Show(std::optional<double> alpha) {
    // Objects that differ put the slider at 100, while the field gets no number.
    slider.SetPos(std::lround(alpha.value_or(1) * 100));
    ShowNumber(field, alpha ? std::optional(*alpha * 100) : std::nullopt, 0);
  }

  std::optional<double> Read(long id) const {
    // The slider's position counts unless the field was used. Text that isn't a number then gives
    // nullopt, and OnUse changes nothing. A typed 150 is cut to 100 and returned as 1.
    double percent = double(slider.GetPos());
    if (id == field.GetId() && !field.GetDoubleChecked(percent)) return std::nullopt;
    return std::clamp(percent, 0.0, 100.0) / 100;
  }
};

template <class Kind>
std::optional<long> ToChoice(std::optional<Kind> kind) {
  return kind ? std::optional(long(*kind)) : std::nullopt;
}

JOV_String Describe(const JOV_VektStrokeDash& style) {
  if (style.m_nCount == 0) return JOV_String(kSolidLine);
  std::string text;
  // Lengths are rounded to hundredths of their unit: 0.333 * 100 = 33.3 becomes 33 and is shown as
  // 0.33.
  for (int i = 0; i < style.m_nCount; ++i)
    text += (i ? ", " : "") +
            NumberToText(std::round(style.m_fLengths[size_t(i)] * kShownParts) / kShownParts);
  return text;
}

/// Or a little beyond, where a drag across a shape begins and ends. Of one that spans other shapes,
/// too, some colours wouldn't be seen.
bool LiesWithin(const JOV_VektGradient& gradient, const JOV_Rect<double>& box) {
  const JOV_VektGradient::Points& points = gradient.GetPoints();
  // The margin is a fifth of the longer side, so for a box of 10 by 5 it is 2. A gradient that
  // isn't linear is tested by its radius point instead of its end.
  const JOV_Rect<double> near = Grown(box, std::max(box.Width(), box.Height()) / 5);
  return near.Contains(points.start) &&
         near.Contains(gradient.GetKind() == JOV_VektGradient::kLinear ? points.end
                                                                       : points.endRadius);
}

/// The fill and the stroke of the selected objects; without any, of those that are drawn next.
class JOV_VektPropertiesSectionUI4Appearance : public JOV_VektPropertiesSectionUI4 {
 public:
  explicit JOV_VektPropertiesSectionUI4Appearance(Workspace& workspace)
      : JOV_VektPropertiesSectionUI4(
            workspace, Workspace::kObjects | Workspace::kSelection | Workspace::kSettings) {}

 private:
  void InitControls() override;
  void UpdateControls() override;
  void OnUse(long id) override;

  Look& GetDefaults() const { return GetWorkspace().GetDefaultAppearance(); }
  /// None when the objects differ.
  template <class T>
  std::optional<T> Get(Common (Object::*get)(T&) const, T Look::*member) const {
    return GetSelected() ? GetCommon(get) : GetDefaults().*member;
  }
  /// Of the first of them, then.
  template <class T>
  T GetFirst(Common (Object::*get)(T&) const, T Look::*member) const {
    // Starts with the default, so there is a value even if GetCommon writes none. Its result is
    // ignored, as objects that differ are no obstacle here.
    T value = GetDefaults().*member;
    if (GetSelected()) GetSelected()->GetCommon(get, value);
    return value;
  }
  /// For the selection and for new objects.
  template <class Setter, class T>
  void Set(unsigned textId, Setter set, T Look::*member, const T& value) {
    Change(textId, [&](JOV_VektSelection& all) { all.Set(set, value); });
    GetDefaults().*member = value;
    // Picking a colour without a selection marks the look of new objects as chosen; picking one
    // for selected objects takes the mark away. Other properties leave it as it is.
    if constexpr (std::same_as<T, JOV_Color>) IsNewLookChosen(GetWorkspace()) = !GetSelected();
    // This section listens to kObjects, so its controls also follow when nothing but the defaults
    // has changed.
    GetWorkspace().Notify(Workspace::kObjects);
  }
  /// Without pictures, which have neither fill nor stroke.
  template <class Visit>
  void VisitSelected(Visit visit) const {
    if (!GetSelected()) return;
    // Goes down to the objects that carry a look, so the visitor sees the leaves and not the
    // selected objects that hold them. Without a selection it is never called, and flags that
    // callers set beforehand keep their first value.
    for (Object* object : GetSelected()->GetObjects())
      VisitLooksInReach(*object, [&visit](Object& leaf) {
        if (leaf.GetKind() != Object::kImage) visit(leaf);
      });
  }

  void InitOpacity(Opacity& opacity, unsigned textId);
  void ShowFill();
  void ShowStroke();
  void ShowLineStyle();
  void SetFillAlpha(double alpha);
  void OnFillTypeChanged();
  void OnStrokeTypeChanged();
  void EditFill();
  void EditStroke();
  void ChoosePattern();
  void EditGradient();
  void ChoosePen();
  void EditLineStyles();
  void ApplyLineStyle(const JOV_VektStrokeDash& style);

  JOV_ControlDropList m_FillType{this, 'mFil'};
  JOV_VektControlFillButton4 m_Fill{this, 'bFco'};
  Opacity m_FillOpacity{{this, 'slFa'}, {this, 'eFla'}};
  JOV_ControlDropList m_StrokeType{this, 'mSil'};
  JOV_VektControlStrokeButton4 m_Stroke{this, 'bSco'};
  Opacity m_StrokeOpacity{{this, 'slSa'}, {this, 'eSta'}};
  JOV_ControlEditBox m_Width{this, 'eStw'};
  // The position in the array is the value of the enum, both when showing and when setting, so the
  // buttons must stay in the order of StrokeCap and StrokeJoin.
  JOV_ControlButtonSticky m_Caps[3] = {{this, 'bEnb'}, {this, 'bEnr'}, {this, 'bEns'}};
  JOV_ControlButtonSticky m_Joins[3] = {{this, 'bJnm'}, {this, 'bJnr'}, {this, 'bJnb'}};
  JOV_ControlEditBox m_Miter{this, 'eJmt'};
  JOV_ControlDropList m_LineStyle{this, 'mLns'};
  JOV_VektControlLineStylePreview m_LinePreview{this, 'uLns'};

  // Row i of the drop list is element i here. Drawing and choosing both rely on that, so the two
  // are refilled together in ShowLineStyle.
  std::vector<JOV_VektStrokeDash> m_vLineStyles;  // of the list
  std::optional<UndoScope> m_Drag;                // while a slider is held
};

using AppearanceSection = JOV_VektPropertiesSectionUI4Appearance;

void AppearanceSection::InitControls() {
  InitOpacity(m_FillOpacity, kFillStep);
  InitOpacity(m_StrokeOpacity, kStrokeStep);
  m_Width.SetFilter(JOV_ControlEditBox::kDecimal);
  m_Width.AttachSpinner(0.1, 100);
  m_Miter.SetFilter(JOV_ControlEditBox::kDecimal);
  m_Miter.AttachSpinner(0.1, 10);
  m_LineStyle.EnableCustomDraw(
      [this](const QV_DRAWITEM& item) {
        if (size_t(item.nItem) < m_vLineStyles.size())
          DrawLineStyle(item.context, m_vLineStyles[size_t(item.nItem)], item.rcItem);
      },
      100, 20);
}

void AppearanceSection::InitOpacity(Opacity& opacity, unsigned textId) {
  opacity.slider.SetRange(0, 100);
  opacity.field.SetUnit(JOV_ControlEditBoxMeasure::kPercent, false);
  opacity.field.AttachSpinner(0, 100);
  const auto* slider = NativeView<QSlider>(opacity.slider);
  QObject::connect(slider, &QSlider::sliderPressed, opacity.slider.GetImpl(), [this, textId] {
    // A tool's unfinished action is ended first, so that it doesn't fall into the scope that the
    // next line opens.
    GetWorkspace().GetWindow().EndToolAction();
    m_Drag.emplace(GetWorkspace(), textId);
  });
  QObject::connect(slider, &QSlider::sliderReleased, opacity.slider.GetImpl(), [this] {
    // The scope lives from press to release, so the changes that a drag makes on its way fall
    // within it.
    if (m_Drag) m_Drag->Commit();
    m_Drag.reset();
  });
}

void AppearanceSection::UpdateControls() {
  Enable(GetWorkspace().GetCurrentData());
  // Without a document there is nothing to show, and the controls keep what they had.
  if (!GetWorkspace().GetCurrentData()) return;
  ShowFill();
  ShowStroke();
  ShowLineStyle();
}

void AppearanceSection::ShowFill() {
  const auto type = Get(&Object::GetFillType, &Look::fillType);
  // kMixed follows the real types, so its value is also the number of choices in the list.
  ShowChoice(m_FillType, long(FillType::kMixed), ToChoice(type));
  m_FillOpacity.Show(Get(&Object::GetFillAlpha, &Look::fillAlpha));

  // A sample for the swatch only: it gets the type, the colour and whatever that type needs
  // besides.
  Look look;
  look.fillType = type.value_or(FillType::kMixed);
  look.fillColor = GetFirst(&Object::GetFillColor, &Look::fillColor);
  // Equal types aren't enough for a swatch: two plain fills in red and blue share kColor, but have
  // no common colour, so same becomes false and the button gets no look. An empty type equals none
  // of the constants below and leaves it false.
  bool same = type.has_value();
  if (type == FillType::kColor) {
    same = Get(&Object::GetFillColor, &Look::fillColor).has_value();
  } else if (type == FillType::kPattern) {
    const auto pattern = Get(&Object::GetPatternFill, &Look::pattern);
    same = pattern.has_value();
    look.pattern = pattern.value_or(nullptr);
  } else if (type == FillType::kGradient) {
    look.gradient = GetFirst(&Object::GetGradient, &Look::gradient);
    same = Get(&Object::GetGradient, &Look::gradient).has_value();
  }
  m_Fill.SetLook(same ? std::optional(look) : std::nullopt);
  m_Fill.Enable(type.has_value());
}

void AppearanceSection::ShowStroke() {
  const auto type = Get(&Object::GetStrokeType, &Look::strokeType);
  ShowChoice(m_StrokeType, long(StrokeType::kMixed), ToChoice(type));
  const auto color =
      GetSelected() ? GetCommon(&Object::GetStrokeColor) : GetDefaults().GetStrokeColor();
  // The stroke is shown as if it were a fill. A pen appears as its plain colour, too, because the
  // swatch knows just kNone and kColor here.
  Look swatch;
  swatch.fillType = type == StrokeType::kNone ? FillType::kNone : FillType::kColor;
  swatch.fillColor = color.value_or(JOV_Color());
  // No stroke needs no common colour. Otherwise both the type and the colour have to be common, or
  // the button gets no look.
  m_Stroke.SetLook(type == StrokeType::kNone || (type && color) ? std::optional(swatch)
                                                                : std::nullopt);
  m_Stroke.Enable(type.has_value());

  m_StrokeOpacity.Show(Get(&Object::GetStrokeAlpha, &Look::strokeAlpha));
  ShowNumber(m_Width, Get(&Object::GetStrokeWidth, &Look::strokeWidth), 2);
  ShowNumber(m_Miter, Get(&Object::GetMiterLimit, &Look::miterLimit), 1);
  const auto cap = Get(&Object::GetStrokeCap, &Look::strokeCap);
  const auto join = Get(&Object::GetStrokeJoin, &Look::strokeJoin);
  for (int i = 0; i < 3; ++i) {
    // An empty optional equals no value, so objects that differ leave all three buttons unchecked.
    m_Caps[i].SetCheck(cap == StrokeCap(i));
    m_Joins[i].SetCheck(join == StrokeJoin(i));
  }
  // The limit has a meaning for mitred joins alone.
  m_Miter.Enable(join == StrokeJoin::kMiter);
}

// The list is the program's, with the objects' own style where it lacks that.
void AppearanceSection::ShowLineStyle() {
  const JOV_VektStrokeDash* common =
      GetSelected() ? GetSelected()->GetCommonDashSettings() : &GetDefaultLineStyle(GetWorkspace());
  std::vector<JOV_VektStrokeDash> styles = GetLineStyles().GetStyles();
  // Without a common style this starts at row 0, which also keeps the next block from using the
  // null pointer.
  long index = common ? GetLineStyles().FindStyle(*common) : 0;
  if (index < 0) {
    // With 8 styles in the program, the objects' own one becomes row 8 of 9. It goes into the
    // local copy and not into the program's list.
    index = long(styles.size());
    styles.push_back(*common);
  }
  // Null can mean that no object has dash settings, and then row 0 stands. A single leaf that has
  // some turns the index to -1, so no row is chosen.
  if (!common)
    VisitSelected([&index](const Object& leaf) { index = leaf.GetDashSettings() ? -1 : index; });

  // The list is rebuilt only when its styles differ, not at each update. m_vLineStyles is set
  // before the rows are added, since the drawing callback looks them up there.
  if (!std::ranges::equal(styles, m_vLineStyles, &JOV_VektStrokeDash::Equals)) {
    m_vLineStyles = styles;
    m_LineStyle.ResetContent();
    for (const JOV_VektStrokeDash& style : styles) m_LineStyle.AddString(Describe(style), true);
  }
  ShowChoice(m_LineStyle, long(styles.size()), index);
  m_LinePreview.SetStroke(common ? *common : JOV_VektStrokeDash());
  m_LinePreview.Enable(index >= 0);
}

void AppearanceSection::OnUse(long id) {
  double number = 0;
  switch (id) {
    case 'mFil':
      return OnFillTypeChanged();
    case 'mSil':
      return OnStrokeTypeChanged();
    case 'bFco':
      return EditFill();
    case 'bSco':
      return EditStroke();
    case 'slFa':
    case 'eFla':
      if (const auto alpha = m_FillOpacity.Read(id)) SetFillAlpha(*alpha);
      return;
    case 'slSa':
    case 'eSta':
      if (const auto alpha = m_StrokeOpacity.Read(id))
        Set(kStrokeStep, &Object::SetStrokeAlpha, &Look::strokeAlpha, *alpha);
      return;
    case 'eStw':
      // Numbers out of range are ignored, not cut to the limit: 0 and 1001 both leave the width as
      // it was.
      if (m_Width.GetDoubleChecked(number) && number > 0 && number <= kMaxStrokeWidth)
        Set(kStrokeStep, &Object::SetStrokeWidth, &Look::strokeWidth, number);
      return;
    case 'eJmt':
      if (m_Miter.GetDoubleChecked(number) && number > 0 && number <= kMaxMiterLimit)
        Set(kStrokeStep, &Object::SetMiterLimit, &Look::miterLimit, number);
      return;
    case 'mLns':
      // With no row chosen, a position of -1 becomes a huge size_t and fails the comparison.
      if (const size_t index = size_t(m_LineStyle.GetCurSel()); index < m_vLineStyles.size())
        ApplyLineStyle(m_vLineStyles[index]);
      return;
    case 'bLns':
      return EditLineStyles();
  }
  // The caps and joins have no case above and are found by their ids; other ids pass through
  // without effect.
  for (int i = 0; i < 3; ++i) {
    if (id == m_Caps[i].GetId())
      Set(kStrokeStep, &Object::SetStrokeCap, &Look::strokeCap, StrokeCap(i));
    if (id == m_Joins[i].GetId())
      Set(kStrokeStep, &Object::SetStrokeJoin, &Look::strokeJoin, StrokeJoin(i));
  }
}

// A photo is dimmed so that something can be drawn on it.
void AppearanceSection::SetFillAlpha(double alpha) {
  // VisitSelected skips pictures, so with nothing but photos selected this stays false. If the
  // default is 1 and a photo is dimmed to 0.4, Set writes 0.4 to both, and the last line puts the
  // 1 back for new objects.
  bool isOfNext = !GetSelected();
  VisitSelected([&isOfNext](const Object& leaf) { isOfNext |= leaf.HasFill(); });
  // Has to be read before Set, which overwrites the default.
  const double next = isOfNext ? alpha : GetDefaults().fillAlpha;
  Set(kFillStep, &Object::SetFillAlpha, &Look::fillAlpha, alpha);
  GetDefaults().fillAlpha = next;
}

void AppearanceSection::OnFillTypeChanged() {
  const auto type = FillType(m_FillType.GetCurSel());
  // Also turns away a list without a choice, whose position lies below the first type.
  if (type < FillType::kNone || type >= FillType::kMixed) return;
  if (type == FillType::kPattern) {
    // One object without a pattern is enough to ask for one, which then goes to the whole
    // selection. If each has its own, the type is switched below and the patterns stay.
    bool lacking = !GetSelected() && !GetDefaults().pattern;
    VisitSelected([&lacking](const Object& leaf) { lacking |= !leaf.GetAppearance().pattern; });
    if (lacking) return ChoosePattern();
  }
  Look& defaults = GetDefaults();
  // Objects without a gradient are given this one below, so it has to exist by then.
  if (type == FillType::kGradient && !defaults.gradient) defaults.gradient = JOV_VektGradient();
  // One runs across all, unless some have theirs already.
  bool isOneForAll = true;
  // Settled before the change, because the first SetGradient in the loop would alter the answer
  // for the leaves after it.
  VisitSelected([&](const Object& leaf) { isOneForAll &= !leaf.GetAppearance().gradient; });
  Change(kFillStep, [&](JOV_VektSelection& all) {
    const JOV_Rect<double> whole = all.GetBounds();
    VisitSelected([&](Object& leaf) {
      // A glyph is measured by its parent, so that a gradient runs across the text and doesn't
      // begin anew in each letter. A glyph must therefore have a parent.
      const Object& filled = leaf.GetKind() == Object::kGlyph ? *leaf.GetParent() : leaf;
      const JOV_Rect<double> box = isOneForAll ? whole : filled.GetBounds();
      if (type == FillType::kGradient && !leaf.GetAppearance().gradient)
        leaf.SetGradient(defaults.gradient.Get(), &box);
      leaf.SetFillType(type);
    });
  });
  defaults.fillType = type;
}

// What has no pen yet gets the one that is nearest to its colour.
void AppearanceSection::OnStrokeTypeChanged() {
  const auto type = StrokeType(m_StrokeType.GetCurSel());
  if (type < StrokeType::kNone || type >= StrokeType::kMixed) return;
  // Gives null unless the new type is kPen and the look lacks a pen, so pens that were chosen
  // earlier are kept.
  const auto findPen = [type](const Look& look) {
    return type == StrokeType::kPen && !look.pen ? GetPenSets().FindClosestPen(look.strokeColor)
                                                 : nullptr;
  };
  Change(kStrokeStep, [&](JOV_VektSelection&) {
    VisitSelected([&](Object& leaf) {
      if (const JOV_VektPen* pen = findPen(leaf.GetAppearance())) leaf.SetPen(pen);
      leaf.SetStrokeType(type);
    });
  });
  // A pen left from earlier is dropped, so that the next line looks for one by the present stroke
  // colour. Both lines must come before strokeType is set, as this one tests the old type.
  if (GetDefaults().strokeType != StrokeType::kPen) GetDefaults().pen = {};
  if (const JOV_VektPen* pen = findPen(GetDefaults())) GetDefaults().pen = *pen;
  GetDefaults().strokeType = type;
}

void AppearanceSection::EditFill() {
  const auto type = Get(&Object::GetFillType, &Look::fillType);
  if (type == FillType::kPattern) return ChoosePattern();
  if (type == FillType::kGradient) return EditGradient();
  JOV_Color color = GetFirst(&Object::GetFillColor, &Look::fillColor);
  // Objects with different fill types stop here, before the colour picker opens.
  if (!type || !PickColor(this, color)) return;
  // Picking a colour for what has no fill also gives it one, in the objects and in the defaults.
  if (type == FillType::kNone) {
    Change(kFillColorStep, [&](JOV_VektSelection& all) {
      all.Set(&Object::SetFillType, FillType::kColor);
      all.Set(&Object::SetFillColor, color);
    });
    GetDefaults().fillType = FillType::kColor;
  }
  Set(kFillColorStep, &Object::SetFillColor, &Look::fillColor, color);
}

void AppearanceSection::EditStroke() {
  const auto type = Get(&Object::GetStrokeType, &Look::strokeType);
  if (type == StrokeType::kPen) return ChoosePen();
  JOV_Color color = GetFirst(&Object::GetStrokeColor, &Look::strokeColor);
  // Without a stroke, or with different types, nothing happens: unlike EditFill, this doesn't turn
  // a stroke on.
  if (type == StrokeType::kColor && PickColor(this, color))
    Set(kStrokeColorStep, &Object::SetStrokeColor, &Look::strokeColor, color);
}

// The library's patterns where the program has them, else any picture.
void AppearanceSection::ChoosePattern() {
  if (GetWorkspace().Run(kChoosePattern)) return;
  const JOV_Path file = ChoosePictureFile(this);
  if (file.IsEmpty()) return;
  const auto pattern = std::make_shared<JOV_VektPatternFill>();
  // A picture that can't be read ends this before the selection or the defaults are touched.
  if (!pattern->SetImageFile(file)) return JOV_FileDialog::ShowOpenError(file);
  pattern->m_bTransformSync = true;
  // The pattern starts at the picture's own size in inches.
  pattern->m_fWidth = pattern->GetImageWidthInches();
  pattern->m_fHeight = pattern->GetImageHeightInches();
  Change(kFillStep, [&](JOV_VektSelection& all) {
    all.Set(&Object::SetPatternFill, pattern.get());
    all.Set(&Object::SetFillType, FillType::kPattern);
  });
  // The defaults share ownership of the pattern, which keeps it alive after this method; the
  // objects were handed a bare pointer.
  GetDefaults().pattern = pattern;
  GetDefaults().fillType = FillType::kPattern;
}

void AppearanceSection::EditGradient() {
  const Boxed<JOV_VektGradient> first = GetFirst(&Object::GetGradient, &Look::gradient);
  JOV_VektGradientDialog dialog(first.Get());
  if (!dialog.Run(this)) return;
  const JOV_VektGradient gradient = dialog.GetGradient();
  // New objects get the edited gradient even if the selection is found unchanged below.
  GetDefaults().gradient = gradient;
  // Stays true as long as each leaf has a gradient with the same points as the first one, as when
  // one gradient runs across them all.
  bool isSpread = true;
  VisitSelected([&](const Object& leaf) {
    const JOV_VektGradient* own = leaf.GetAppearance().gradient.Get();
    isSpread = isSpread && own && first && own->GetPoints() == first->GetPoints();
  });
  const auto common = GetCommon(&Object::GetGradient);
  // Confirming the dialog without a change makes no step.
  if (isSpread && common && IsSameLook(*common, Boxed(gradient))) return;
  // New colours come where the user has dragged the old ones, if that is one place for all.
  Change(kGradientStep, [&](JOV_VektSelection& all) {
    // The gradient is placed anew if the leaves have different points, if its kind has changed,
    // since the old points belong to the other kind, or if the old points lie too far outside the
    // selection.
    if (!isSpread || !first || gradient.GetKind() != first->GetKind() ||
        !LiesWithin(*first, all.GetBounds()))
      return all.SetGradient(&gradient, true);
    VisitSelected([&gradient](Object& leaf) {
      // May be dereferenced, as isSpread has shown that each visited leaf has a gradient. Its
      // points and transform are carried over, so only the rest comes from the dialog.
      const JOV_VektGradient& own = *leaf.GetAppearance().gradient;
      JOV_VektGradient next = gradient;
      next.SetPoints(own.GetPlacedPoints());
      next.SetTransform(own.GetTransform());
      leaf.SetGradient(&next);
    });
  });
}

void AppearanceSection::ChoosePen() {
  // Objects with different pens open the dialog without a current one.
  const Boxed<JOV_VektPen> current = Get(&Object::GetPen, &Look::pen).value_or(nullptr);
  const auto pen = JOV_VektPenColorDialog(GetWorkspace(), GetPenSets(), current.Get()).Run(this);
  if (!pen) return;
  // The stroke type needn't be set here, because EditStroke calls this only when it is kPen
  // already.
  Change(kPenStep, [&](JOV_VektSelection& all) { all.Set(&Object::SetPen, &*pen); });
  GetDefaults().pen = *pen;
}

void AppearanceSection::EditLineStyles() {
  // As in OnUse, no choice gives an index past the end, and the dialog starts with a default
  // style.
  const size_t index = size_t(m_LineStyle.GetCurSel());
  JOV_VektEditLineStyleDialog dialog(index < m_vLineStyles.size() ? m_vLineStyles[index]
                                                                  : JOV_VektStrokeDash());
  if (dialog.Run(this)) ApplyLineStyle(dialog.GetStyle());
}

void AppearanceSection::ApplyLineStyle(const JOV_VektStrokeDash& style) {
  Change(kLineStyleStep,
         [&](JOV_VektSelection& all) { all.Set(&Object::SetDashSettings, &style); });
  // Unlike Set, this leaves the default alone when objects are selected.
  if (!GetSelected()) GetDefaultLineStyle(GetWorkspace()) = style;
}

// Ties the section to its form, whose controls must have the ids that the members above are built
// with.
const SectionRow kRow({.type = SectionType::kAppearance,
                       .icon = "prop_appearance",
                       .title = kTitle,
                       .form = "JOVNS_VektPropAppearanceViewController",
                       .make = Make<AppearanceSection>});

}  // namespace
