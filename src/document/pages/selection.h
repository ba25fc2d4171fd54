#pragma once

#include <functional>
#include <unordered_set>

#include "document/appearance/same_look.h"
#include "document/objects/artwork.h"

class JOV_VektPage;

/// The objects that are selected on a page, in the order in which they were chosen.
///
///     JOV_Color color;
///     if (selection.GetCommon(&JOV_VektObject::GetFillColor, color) == Common::kSame) Show(color);
///
///     UndoScope step(workspace, kTextFill);
///     selection.Set(&JOV_VektObject::SetFillColor, color);
///     step.Commit();
///
/// It follows the page: an object that is deleted drops out, and one that takes its id takes its
/// place. No listed object lies in another one. Whoever changes only the selection tells the others
/// with `workspace.Notify(Workspace::kSelection)`.
///
/// Without a page it is just a list to work on: it marks no object as selected, and its objects
/// have to outlive it.
class JOV_VektSelection {
 public:
  using Objects = std::vector<JOV_VektObject*>;

  explicit JOV_VektSelection(JOV_VektPage* page = nullptr) : m_pPage(page) {}
  JOV_VektSelection(const JOV_VektSelection&) = delete;
  JOV_VektSelection& operator=(const JOV_VektSelection&) = delete;

  /// Holds until the selection changes or objects enter or leave the page: copy it for such work.
  const Objects& GetObjects() const;
  /// Back to front.
  Objects GetObjectsInTreeOrder() const;
  size_t GetCount() const { return GetObjects().size(); }
  bool IsEmpty() const { return GetObjects().empty(); }
  JOV_VektObject* GetAt(int index) const;  // null when out of range
  bool Contains(const JOV_VektObject* object) const;
  std::vector<int64_t> GetIds() const;

  /// Refuses locked objects, and hidden ones unless they are asked for. With `toggle` a selected
  /// one is removed instead.
  void Add(JOV_VektObject* object, bool toggle = false, bool includeHidden = false);
  /// A member of a selected group leaves the others selected one by one.
  bool Remove(JOV_VektObject* object);
  void Clear();
  /// These select just the given objects, as far as Add takes them.
  void Select(Objects objects);
  void SelectIds(const std::vector<int64_t>& ids);
  void SortByTreeOrder();

  /// Keeps the objects that pass a test.
  void Keep(const std::function<bool(const JOV_VektObject&)>& test);
  /// Keeps those that have one value throughout, such as a fill type or colour.
  template <class T>
  void KeepSame(Common (JOV_VektObject::*get)(T&) const, const std::type_identity_t<T>& wanted) {
    Keep([&](const JOV_VektObject& object) {
      T value{};
      return (object.*get)(value) == Common::kSame && IsSameLook(value, wanted);
    });
  }
  void KeepWithoutImages();

  /// A text is being edited and shows its caret.
  bool HasTextCursor() const { return m_bTextCursor; }
  void SetTextCursor(bool shown) { m_bTextCursor = shown; }
  /// Deletes the selected texts that have no letters, and then selects nothing.
  bool RemoveEmptyTextGroups();

  // What is selected.

  /// A layer counts as its members. `last` receives the last of those counted.
  size_t CountObjects(JOV_VektObject** last = nullptr) const;
  /// Two objects or more, or one with as many children: any container, or a plain group.
  bool HasMultiple() const;
  bool IsMultiple() const;
  bool HasMoreThanOnePath() const;
  /// One group or text.
  bool IsUngroupable() const;
  /// False without a selection.
  bool AllImages() const;
  // These answer null when there is none.
  JOV_VektObject* GetFirstImage() const;
  /// The only selected text, on a path too.
  JOV_VektObject* GetSingleTextObject() const;
  JOV_VektObject* GetSingleObjectWithOnePath() const;
  /// The layer that is or holds the object selected last.
  JOV_VektObject* GetTargetLayer() const;
  /// The outermost group or layer of the object that lies furthest back.
  JOV_VektObject* GetEarliestTopObject() const;
  /// An import is one layer, and so are the letters of a text. When it is all there is, the several
  /// things in it are meant. Beside other things, in a layer too, it stays whole, or the parts of a
  /// drawing would be piled up.
  Objects GetThings() const;

  // Looks: any getter or setter of an object serves.

  /// When they differ, `value` is the first object's, or "mixed" where its type has that.
  template <class T>
  Common GetCommon(Common (JOV_VektObject::*get)(T&) const, T& value) const {
    Common common = Common::kNone;
    bool passesPictures = !AllImages();
    if constexpr (std::same_as<T, double>) passesPictures &= get != &JOV_VektObject::GetFillAlpha;
    for (const JOV_VektObject* object : GetObjects()) {
      if (passesPictures && HoldsOnlyPictures(*object)) continue;
      T own{};
      const Common answer = (object->*get)(own);
      if (answer == Common::kNone) continue;
      if (common == Common::kNone) value = own;
      common = answer == Common::kSame && (common == Common::kNone || IsSameLook(own, value))
                   ? Common::kSame
                   : Common::kMixed;
      if (common == Common::kMixed) break;
    }
    if constexpr (requires { T::kMixed; })
      if (common == Common::kMixed) value = T::kMixed;
    return common;
  }
  /// For what is the object's own, as GetKeepAspectRatio, GetRotateType and GetClipType.
  template <class T>
  Common GetCommon(T (JOV_VektObject::*get)() const, T& value) const {
    if (IsEmpty()) return Common::kNone;
    value = (GetAt(0)->*get)();
    for (const JOV_VektObject* object : GetObjects())
      if (!((object->*get)() == value)) return Common::kMixed;
    return Common::kSame;
  }
  /// The dashes that all strokes have; null for solid ones and when they differ.
  const JOV_VektStrokeDash* GetCommonDashSettings() const;
  /// Writes what the objects have in common into the look for new objects. False, leaving that,
  /// when none of them has a look for others, as pictures and the lines that only lead the knife.
  bool CopyAppearanceToDefaults(JOV_VektAppearance& defaults) const;

  template <class Setter, class... Values>
  void Set(Setter setter, const Values&... values) {
    for (JOV_VektObject* object : GetObjects()) std::invoke(setter, *object, values...);
  }
  /// With `acrossAll` one gradient spans the whole selection.
  void SetGradient(const JOV_VektGradient* gradient, bool acrossAll);

  // Geometry, in inches and degrees: the objects as one.

  /// In document units; all zeros when there is nothing.
  JOV_Rect<double> GetBounds() const { return JOV_VektObject::GetBoundsOfObjects(GetObjects()); }
  JOV_Rect<double> GetBoundsInUnits() const;
  JOV_Point<double> GetPosition() const;
  JOV_Point<double> GetSize() const;
  JOV_Point<double> GetCenter() const { return GetBoundsInUnits().Center(); }

  // These answer false, changing no object, when one of them can't follow.
  /// In document units.
  bool Transform(const Matrix3x3& matrix);
  bool Move(double dx, double dy);
  bool SetPosition(double x, double y);
  /// The top left corner stays. With `keepRatio` the other side follows the one that changed.
  bool SetSize(bool keepRatio, bool scaleStroke, double width, double height);
  /// To the left for positive angles; different angles for the two axes skew.
  bool Rotate(double angleX, double angleY, JOV_Point<double> pivot);
  bool FlipHorizontal();
  bool FlipVertical();

  /// For drags and previews: RevertTransform goes back to where BeginTransform found the objects.
  void BeginTransform() { Set(&JOV_VektObject::SaveTransformState); }
  void RevertTransform() { Set(&JOV_VektObject::RestoreTransformState); }

  enum Axis : int { kHorizontal, kVertical };
  /// Left or top, the middle, right or bottom; for distributing also the gaps between.
  enum Edge : int { kStart, kCenter, kEnd, kSpace };
  void Align(Axis axis, Edge edge, const JOV_Rect<double>& reference);
  /// Spreads three objects or more evenly over the reference; with `dropFirst` all but the first.
  void Distribute(Axis axis, Edge edge, const JOV_Rect<double>& reference, bool dropFirst = false);

  /// Draws the objects in their layer colours, with the flags of JOV_VektObject::Draw.
  void Draw(JOV_GfxContext2d& context, unsigned flags) const;

 private:
  /// Finds the objects again when the page's have changed.
  void Refresh() const;
  void Append(JOV_VektObject& object) const;
  void Unlist(const std::function<bool(const JOV_VektObject&)>& test) const;
  JOV_VektObject* FindListedAncestor(const JOV_VektObject& object) const;

  JOV_VektPage* const m_pPage;
  mutable Objects m_vObjects;
  mutable std::vector<int64_t> m_vIds;  // of the same, in the same order
  mutable std::unordered_set<const JOV_VektObject*> m_setListed;
  mutable int64_t m_nMembershipNumber = 0;  // the root's, when the pointers were found
  bool m_bTextCursor = false;
};
