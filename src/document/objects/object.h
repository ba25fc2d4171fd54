#pragma once

#include <array>
#include <climits>
#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "document/appearance/appearance.h"
#include "document/paths/path_list.h"
#include "foundation/files/path.h"
#include "foundation/point.h"
#include "foundation/rect.h"
#include "foundation/string.h"
#include "foundation/stroke_dash.h"
#include "geometry/matrix.h"

class JOV_GfxContext2d;
class JOV_VektObjectRoot;
struct JOV_VektAttachment;
struct JOV_VektLatticeSettings;
struct JOV_VektLineFillSettings;
struct JOV_VektPierceData;
struct JOV_VektRhinestoneSettings;

/// An answer about several objects at once.
enum class Common : int {
  kSame = 0,   // all have the value that was written out
  kNone = 1,   // there is no object to ask
  kMixed = 2,  // they differ; the value written out is the first one's
};

/// Everything in a design is one of these: shapes, groups, layers, later texts and pictures.
///
/// **The tree.** A parent owns its children; the first child is drawn first and lies at the bottom.
/// An object is made on its own, put into a parent, and taken out again; it stays at its place on
/// the page all the while. Links to other objects are found through the tree, never stored.
///
/// **Geometry.** An object has outlines (its path list) and a transform. Each node is drawn at
/// (untransformed position) x (own transform) x (the parents' transforms, nearest first), always
/// computed from the untransformed position, so that nothing drifts. Row vectors, y down. Nodes,
/// boxes and matrices are in document units, positions and sizes in inches, angles in degrees.
///
/// **Appearance.** A leaf has a look of its own. A container has none: its getters tell what its
/// children have in common, and its setters reach them but for what is locked or hidden.
///
/// **Threads.** Boxes and the like are worked out when they are asked for, so a tree belongs to one
/// thread, even for reading. A worker gets a clone.
class JOV_VektObject : public JOV_VektPathListOwner {
 public:
  /// The kinds as project files and other code number them.
  enum Kind : int {
    kGroup = 1,
    kShape = 2,
    kGlyph = 5,
    kHiliteBox = 6,
    kText = 8,
    kPathObject = 10,
    kAttachment = 11,
    kImage = 13,
    kFolder = 16,  // a layer of a page
    kGroupPath = 17,
    kRoot = 18,
    kClipping = 19,  // only in earlier files: it clips the siblings after it
    kPierce = 20,
    kDash = 21,
    kCanvas = 22,
  };
  /// The topmost child of a clipping group cuts out what is seen of the others.
  enum ClipType : int { kNoClip = 0, kClipPath = 1, kClipMask = 2 };
  enum RotateType : int { kAngle = 0, kSkew = 1 };

  virtual ~JOV_VektObject();
  JOV_VektObject(const JOV_VektObject&) = delete;
  JOV_VektObject& operator=(const JOV_VektObject&) = delete;

  Kind GetKind() const { return m_nKind; }
  /// Holds children: groups, layers, texts, the root.
  bool IsContainer() const;
  /// Groups and layers: containers without a meaning of their own.
  bool IsGroupKind() const;
  bool IsLayer() const { return m_nKind == kFolder; }
  bool IsTextGroup() const { return m_nKind == kText; }

  /// Unique in its tree, and never used again; 0 for the root of a page.
  int64_t GetObjectId() const { return m_nObjectId; }
  /// Gives an object that is in no tree the id it had before, as when it is read from a file. A
  /// number that can't have been an id is ignored.
  void SetObjectId(int64_t id);

  // The tree.

  JOV_VektObject* GetParent() const { return m_pParent; }
  const std::vector<std::unique_ptr<JOV_VektObject>>& GetChildren() const { return m_vChildren; }
  JOV_VektObject* GetChild(size_t index) const;  // null when out of range
  /// The position among the siblings, or -1 for a stranger.
  int IndexOfChild(const JOV_VektObject* child) const;
  /// The object is a child or lies below one.
  bool IsAncestorOf(const JOV_VektObject* object) const;
  /// Null for an object that lies in no page.
  JOV_VektObjectRoot* GetRoot() const;
  /// The nearest layer around the object.
  JOV_VektObject* GetLayer() const;
  /// The outermost layer or group that the object is in, or itself.
  JOV_VektObject* GetTopAncestor();
  /// How many layers and groups lie around the object.
  int GetDepth() const;

  /// Calls `visit` with this object and all below it: parents first, siblings from the bottom up.
  template <class Visit>
  void VisitTree(Visit&& visit) {
    visit(*this);
    for (const auto& child : m_vChildren) child->VisitTree(visit);
  }
  template <class Visit>
  void VisitTree(Visit&& visit) const {
    visit(*this);
    for (const auto& child : m_vChildren) std::as_const(*child).VisitTree(visit);
  }
  /// The same for those alone that have an outline and a look of their own: all but containers.
  template <class Visit>
  void VisitLeaves(Visit&& visit) {
    VisitTree([&](JOV_VektObject& object) {
      if (!object.IsContainer()) visit(object);
    });
  }
  template <class Visit>
  void VisitLeaves(Visit&& visit) const {
    VisitTree([&](const JOV_VektObject& object) {
      if (!object.IsContainer()) visit(object);
    });
  }

  /// Only a container takes children, and never one that it lies in itself.
  bool CanTakeChild(const JOV_VektObject* child) const;
  /// Puts an object among the children and answers it; a negative index means the bottom, one past
  /// the end the top. Null, with the object left in `child`, when it can't be taken.
  template <class T>
  T* InsertChild(std::unique_ptr<T>&& child, int index) {
    if (!CanTakeChild(child.get())) return nullptr;
    T* inserted = child.get();
    Insert(std::move(child), index);
    return inserted;
  }
  template <class T>
  T* AddChild(std::unique_ptr<T>&& child) {
    return InsertChild(std::move(child), INT_MAX);
  }
  /// These two hand the object over, which lives on as long as somebody keeps it. Null for a
  /// stranger, or without a parent.
  [[nodiscard]] std::unique_ptr<JOV_VektObject> RemoveChild(const JOV_VektObject* child);
  [[nodiscard]] std::unique_ptr<JOV_VektObject> RemoveFromParent();
  bool DeleteChild(const JOV_VektObject* child) { return RemoveChild(child) != nullptr; }
  /// Takes objects out of wherever they are, in one pass over each parent's children. Answers them
  /// in the order given; those without a parent are left out.
  static std::vector<std::unique_ptr<JOV_VektObject>> RemoveFromParents(
      const std::vector<JOV_VektObject*>& objects);
  /// Answers the old child. Null for a stranger or when the new one can't be taken.
  std::unique_ptr<JOV_VektObject> ReplaceChild(const JOV_VektObject* child,
                                               std::unique_ptr<JOV_VektObject>&& replacement);
  void DeleteAllChildren();
  /// Moves all children of another object here, in their order.
  void TakeChildrenOf(JOV_VektObject& other, int index = INT_MAX);

  /// The position among the siblings, or -1 without a parent.
  int GetIndexInParent() const { return m_pParent ? m_pParent->IndexOfChild(this) : -1; }
  void MoveToIndex(int index);
  void BringToFront() { MoveToIndex(INT_MAX); }
  void BringForward() { MoveToIndex(GetIndexInParent() + 1); }
  void SendBackward() { MoveToIndex(GetIndexInParent() - 1); }
  void SendToBack() { MoveToIndex(0); }
  /// Sorts objects of one page as they are drawn.
  static void SortObjects(std::vector<JOV_VektObject*>& objects);

  // Outlines and boxes.

  /// The outline that the object is made of: for building and editing it.
  JOV_VektPathList& GetOwnPaths() { return m_PathList; }
  const JOV_VektPathList& GetOwnPaths() const { return m_PathList; }
  /// Replaces it by copies of another outline's paths as they are seen there.
  void SetPathsFrom(const JOV_VektPathList& source);
  /// What is drawn, measured and picked: the shadow's outline for the shadow styles, else the own.
  const JOV_VektPathList& GetPathList() const;
  /// Calls `visit` with those of them that are seen: blackout styles leave out inner ones.
  template <class Visit>
  void VisitShownPaths(Visit&& visit) const {
    const JOV_VektPathList& paths = GetPathList();
    const bool outerOnly = m_Properties.appearance.LeavesOutHoles();
    if (outerOnly) paths.ClassifyPaths();
    for (const auto& path : paths.GetPaths())
      if (!outerOnly || path->GetPlace() != JOV_VektPath::kInner) visit(*path);
  }
  /// Paths and nodes of the whole subtree.
  size_t GetPathCount() const;
  size_t GetNodeCount() const;

  /// The box of the outline, and the one of all nodes, control points included; for a container
  /// around all children. All zeros for an empty object.
  JOV_Rect<double> GetBounds() const { return GetBoxes().outline; }
  JOV_Rect<double> GetControlBox() const { return GetBoxes().nodes; }
  /// The box around several objects, all zeros when there is nothing to see.
  static JOV_Rect<double> GetBoundsOfObjects(const std::vector<JOV_VektObject*>& objects);

  // Searches, in document units. They ask neither for visibility nor for locks.

  /// The point lies in the box around all nodes, or beside it within the tolerance. Lines, whose
  /// box is thin, are hit from a unit away at least.
  bool HitTestControlBox(JOV_Point<double> point, double tolerance) const;
  /// The point lies in the filled area or near an open outline (JOV_VektPathList::HitTest).
  bool HitTestPaths(JOV_Point<double> point, double tolerance,
                    unsigned search = JOV_VektPathList::kEverything) const;
  /// The whole object lies inside.
  bool IsInRect(const JOV_Rect<double>& rect) const;
  bool IsInLasso(const JOV_VektPath& lasso) const;  // a closed path
  /// Some outline, holes aside, lies inside or crosses the edge. A lasso also meets the object that
  /// it is drawn upon.
  bool IntersectsRect(const JOV_Rect<double>& rect) const;
  bool IntersectsLasso(const JOV_VektPath& lasso) const;

  // Geometry, in inches and degrees.

  JOV_Point<double> GetPosition() const;
  JOV_Point<double> GetSize() const;
  JOV_Point<double> GetCenter() const;
  // These answer false, changing nothing, where TransformPaths would.
  bool SetPosition(double x, double y);
  /// Scales about the page's origin. A negative size mirrors. With "keep aspect ratio" the other
  /// side follows the one that changed. A side that is or becomes 0 is left as it was.
  bool SetSize(double width, double height);
  bool Move(double dx, double dy);
  /// About the page's origin.
  bool ScaleBy(double sx, double sy);
  /// Turns about a point, to the left for positive angles; different angles for the two axes skew.
  bool Rotate(double angleX, double angleY, JOV_Point<double> pivot);
  /// Skews instead when that is the object's rotate type.
  bool RotateAboutCenter(double angle);
  /// In place.
  void FlipHorizontal();
  void FlipVertical();

  /// Applies a transform in page coordinates on top of the present one. False, changing nothing,
  /// for one that could not be undone: no plain numbers, flattening to nothing, leading out of
  /// reach, or with perspective.
  bool TransformPaths(const Matrix3x3& matrix);
  /// Moves nodes and gradients for good, with perspective if wanted. False, changing nothing, where
  /// a node would get out of reach. A preview distorts a clone.
  bool TransformPathsInPlace(const Matrix3x3& mapping);
  /// The own transform. Layers and the root keep the identity.
  const Matrix3x3& GetMatrix() const { return m_mTransform; }
  /// For readers and undo steps. The outline and the children move along: a reader makes them
  /// first. The gradient stays where it is and is set on its own.
  bool SetMatrix(const Matrix3x3& matrix);
  /// The product of the parents' transforms, and the same with the own one first.
  Matrix3x3 GetParentTransform() const;
  Matrix3x3 GetFullTransform() const { return m_mTransform * GetParentTransform(); }

  /// For dragging: remembers transform, stroke width, gradient and pattern of the whole subtree,
  /// and goes back to them as often as wanted.
  void SaveTransformState();
  void RestoreTransformState();

  // Appearance.

  /// A leaf's look at one glance.
  const JOV_VektAppearance& GetAppearance() const { return m_Properties.appearance; }
  Common GetFillType(FillType& value) const;
  Common GetFillColor(JOV_Color& value) const;
  Common GetFillAlpha(double& value) const;
  Common GetFillRule(ObjectFillRule& value) const;
  Common GetGradient(Boxed<JOV_VektGradient>& value) const;
  Common GetPatternFill(std::shared_ptr<const JOV_VektPatternFill>& value) const;
  Common GetStrokeType(StrokeType& value) const;
  Common GetStrokeColor(JOV_Color& value) const;  // the pen's for StrokeType::kPen
  Common GetStrokeAlpha(double& value) const;
  Common GetStrokeWidth(double& value) const;
  Common GetStrokeCap(StrokeCap& value) const;
  Common GetStrokeJoin(StrokeJoin& value) const;
  Common GetMiterLimit(double& value) const;
  Common GetPen(Boxed<JOV_VektPen>& value) const;
  Common GetCutDrawType(CutDrawType& value) const;
  Common GetBlendMode(BlendMode& value) const;
  Common GetStyle(ObjectStyle& value) const;
  Common GetShadowType(ShadowType& value) const;
  Common GetShadowSize(double& value) const;
  Common GetShadowMiterLimit(double& value) const;
  Common GetWeld(bool& value) const;
  Common GetTool(int& value) const;
  /// Presets of one name and kind count as the same; objects without one give an empty name.
  Common GetMaterialPresetCopy(JOV_VektCutMaterialPreset& value) const;
  /// Null for a container, and for an object that is cut with the tool's values.
  const JOV_VektCutMaterialPreset* GetCutMaterialPreset() const {
    return m_Properties.appearance.materialPreset.Get();
  }

  // False where the value is refused: mixed, negative, or a stroke without width.
  bool SetFillType(FillType value);
  bool SetFillColor(const JOV_Color& value);
  bool SetFillAlpha(double value);
  bool SetFillRule(ObjectFillRule value);
  /// Without a gradient the object's own goes. With a box it is laid across it.
  bool SetGradient(const JOV_VektGradient* gradient, const JOV_Rect<double>* box = nullptr);
  /// Lays the gradients that there are along a line, or around its start, in inches.
  void SetGradientGeometry(double x1, double y1, double x2, double y2);
  /// The object keeps a copy, and the pattern's ids in its z lists. Without one its own goes.
  bool SetPatternFill(const JOV_VektPatternFill* pattern);
  bool SetStrokeType(StrokeType value);
  bool SetStrokeColor(const JOV_Color& value);
  bool SetStrokeAlpha(double value);
  bool SetStrokeWidth(double value);
  void ScaleStrokeWidth(double factor);
  bool SetStrokeCap(StrokeCap value);
  bool SetStrokeJoin(StrokeJoin value);
  bool SetMiterLimit(double value);
  bool SetPen(const JOV_VektPen* pen);
  /// Whoever chooses a line type means it to stay: the objects repeat nothing any more.
  bool SetCutDrawType(CutDrawType value);
  /// Makes shapes repeats or ends that, and leaves them the line type that they have now.
  bool SetTypeAlone(std::optional<CutDrawType> value);
  bool SetBlendMode(BlendMode value);
  bool SetStyle(ObjectStyle value);
  bool SetShadowType(ShadowType value);
  bool SetShadowSize(double inches);
  bool SetShadowMiterLimit(double value);
  bool SetWeld(bool value);
  bool SetTool(int value);
  /// The object keeps a copy. A preset for drawing makes it drawn, one for cutting ends that.
  bool SetCutMaterialPreset(const JOV_VektCutMaterialPreset* preset);
  /// Makes the shadow or blackout the object's own outline.
  void ApplyStyle();

  /// The dashes of the stroke; null for a solid one. The object keeps a copy.
  const JOV_VektStrokeDash* GetDashSettings() const { return m_Properties.dash.Get(); }
  bool SetDashSettings(const JOV_VektStrokeDash* dash);

  // Attachments (document/attachments/settings.h): one at most, whose paths are drawn and cut in
  // the place of the outline. Boxes and searches go on telling of the outline.

  /// Null without one, and for a container.
  const JOV_VektAttachment* GetAttachment() const { return m_Properties.attachment.get(); }
  /// Reaches all below but pictures; null removes. False for settings that aren't valid.
  bool SetAttachment(const JOV_VektAttachment* attachment);
  // The same by kind, where null removes only that kind.
  const JOV_VektRhinestoneSettings* GetRhinestoneSettings() const;
  bool SetRhinestoneSettings(const JOV_VektRhinestoneSettings* settings);
  const JOV_VektLatticeSettings* GetLatticeSettings() const;
  bool SetLatticeSettings(const JOV_VektLatticeSettings* settings);
  const JOV_VektLineFillSettings* GetLineFillSettings() const;
  bool SetLineFillSettings(const JOV_VektLineFillSettings* settings);
  const JOV_VektPierceData* GetPierceSettings() const;
  bool SetPierceSettings(const JOV_VektPierceData* settings);
  /// This object or one below it has one.
  bool HasAttachments() const;
  /// The bits are 1 rhinestones, 2 lattice, 4 line fill and 8 pierce.
  void RemoveAttachments(unsigned kinds = 0xffff);
  /// Makes stones, a lattice or else the style the object's own outline.
  void ExpandAttachments();
  /// What is cut: the attachment's paths, made when they are asked for, or else GetPathList.
  const JOV_VektPathList& GetOutputPathList() const;
  template <class Visit>
  void VisitOutputPaths(Visit&& visit) const {
    if (!GetAttachment()) return VisitShownPaths(visit);
    for (const auto& path : GetOutputPathList().GetPaths()) visit(*path);
  }
  /// Around what is cut of the whole subtree: stones reach beyond the outline.
  JOV_Rect<double> GetOutputBounds() const;

  // State.

  bool IsSelected() const { return m_bSelected; }
  void SetSelected(bool value, bool recursive = false);
  bool IsVisible() const { return m_Properties.visible; }
  bool IsLocked() const { return m_Properties.locked; }
  /// Both reach everything below; the root itself is always visible and never locked.
  void SetVisible(bool value);
  void SetLocked(bool value);
  /// Nothing of the object is seen, nor cut or printed. In a hidden layer objects can be shown one
  /// by one, in a hidden group they can't.
  bool IsHiddenWithChildren() const { return !IsVisible() && !IsLayer(); }
  /// These turn the state of every object round by itself: what was hidden is seen, and the
  /// reverse.
  void ToggleVisible();
  void ToggleLocked();
  /// Hides the children called "Pieces" or "Embellishments", which some library designs bring
  /// along.
  void HideNamedParts();
  bool IsExpanded() const { return m_Properties.expanded; }
  void SetExpanded(bool value) { SetProperty(m_Properties.expanded, value); }
  /// Ungrouping leaves it alone.
  bool IsPermGroup() const { return m_Properties.permGroup; }
  void SetPermGroup(bool value) { SetProperty(m_Properties.permGroup, value); }
  ClipType GetClipType() const { return m_Properties.clipType; }
  void SetClipType(ClipType value);
  RotateType GetRotateType() const { return m_Properties.rotateType; }
  void SetRotateType(RotateType value) { SetProperty(m_Properties.rotateType, value); }
  bool GetKeepAspectRatio() const { return m_Properties.keepAspectRatio; }
  void SetKeepAspectRatio(bool value) { SetProperty(m_Properties.keepAspectRatio, value); }
  const JOV_String& GetName() const { return m_Properties.name; }
  void SetName(const JOV_String& name);
  const JOV_String& GetLabel() const { return m_Properties.label; }
  void SetLabel(const JOV_String& label) { SetProperty(m_Properties.label, label); }
  /// The file that the object was made from.
  const JOV_Path& GetSourcePath() const { return m_Properties.sourcePath; }
  void SetSourcePath(const JOV_Path& path);
  /// The colour that marks the object in the layers panel and where only outlines are drawn. A
  /// group's is set for all that is in it; a layer's objects have their own. An object keeps its
  /// colour when its parent changes: commands that group objects give them the group's.
  const JOV_Color& GetLayerColor() const { return m_Properties.layerColor; }
  void SetLayerColorRecursive(const JOV_Color& color);

  /// Which designs of the library an object comes from ("z") and which patterns ("z2"). The ids
  /// stay with whatever is made of the object. Containers have none: they go to the children.
  enum ZList : int { kZ = 0, kZ2 = 1 };
  const std::vector<uint32_t>& GetZList(ZList list = kZ) const { return m_Properties.zIds[list]; }
  /// An id is listed once; 0 is none.
  void AddZ(uint32_t id, ZList list = kZ);
  void RemoveZ(uint32_t id, ZList list = kZ);
  /// True when this object or one below it has an id.
  bool HasZList(ZList list = kZ) const;
  /// Takes in the ids of both lists that the other object and those below it have.
  void MergeZList(const JOV_VektObject& source);

  // Output.

  bool CanBeCut() const;
  bool IsPrinted() const;
  bool HasStroke() const;
  bool HasFill() const override;
  // These append the leaves of the subtree for which the question is true.
  void CollectCuttable(std::vector<JOV_VektObject*>& objects);
  void CollectVisibleImages(std::vector<JOV_VektObject*>& objects);

  // Copies.

  /// A new empty object of the same class.
  virtual std::unique_ptr<JOV_VektObject> CreateInstance() const = 0;
  /// A shape with the outline as it is seen, and nothing else; for a container a group of such
  /// shapes.
  std::unique_ptr<JOV_VektObject> CreateOutlineCopy() const;
  /// A copy of the whole subtree, at the same place on the page and in no parent. It shares nothing
  /// with this one. With `keepId` the copies carry the originals' ids: for undo, in place of them.
  std::unique_ptr<JOV_VektObject> Clone(bool keepId = false) const;

  /// Parts of what CopyAppearanceTo copies.
  enum CopyFlags : unsigned {
    kCopyStroke = 0x1,  // with the dashes
    kCopyFill = 0x2,
    kCopyAttachment = 0xc,
    kCopyNames = 0x10,
    kCopyShadow = 0x20,
    kCopyStyle = 0x40,
    kCopyState = 0x100,  // visible, locked, proportions, layer colour; for containers, expanded
    kCopyMaterialPreset = 0x1000,
    kCopyAll = 0xffff,
  };
  /// Makes another object look like this one. Source path, cut type, tool, clipping and the like
  /// always go along. From a container the target gets what the children have in common, or the
  /// first one's.
  void CopyAppearanceTo(JOV_VektObject& target, unsigned flags = kCopyAll) const;

  // Drawing.

  /// Draws into a context whose coordinates are document units. The flags are those of
  /// document/drawing/draw_flags.h; the colours stand in for the object's own where the flags say
  /// so.
  virtual bool Draw(JOV_GfxContext2d& context, unsigned flags, const JOV_Color* fill = nullptr,
                    const JOV_Color* stroke = nullptr) const;
  /// The same, centred in a rectangle of the context and as large as it has room for.
  bool DrawScaled(JOV_GfxContext2d& context, const JOV_Rect<double>& rect, unsigned flags,
                  const JOV_Color* fill = nullptr, const JOV_Color* stroke = nullptr) const;

  // Changes. Commands clear the count, do their work, and record an undo step only when something
  // was counted. Each thread has its own count.

  static void ClearModifiedCount() { s_nModifiedCount = 0; }
  static int64_t GetModifiedCount(bool clear = false) {
    return clear ? std::exchange(s_nModifiedCount, 0) : s_nModifiedCount;
  }
  static void AddModifiedCount(int64_t count = 1) { s_nModifiedCount += count; }
  /// What has changed, as the root's journal tells it.
  enum ChangeKind : unsigned {
    kChangedItself = 1,
    kChangedPlace = 2,     // no more than the transforms of the subtree and what follows them
    kChangedChildren = 4,  // which they are, or their order
    kChangedAll = 8,       // the subtree has entered the page
  };
  /// Counts a change to this object, and so to all that it is in. Every setter of something that is
  /// saved calls it: what doesn't is neither undone nor asked about at closing.
  void MarkModified(ChangeKind kind = kChangedItself);
  /// Rises with every change: previews compare it to know when to draw anew.
  int64_t GetChangeNumber() const { return m_nChangeNumber; }

  // JOV_VektPathListOwner
  void BeforePathsEdited() override;
  void OnPathsChanged() override;

 protected:
  explicit JOV_VektObject(Kind kind);
  /// Takes over what is special to the class; called for a new object of the source's class.
  virtual void CopyMembersFrom(const JOV_VektObject& source) {}
  /// Before another attachment, or none, is taken; false refuses it.
  virtual bool OnAttach(const JOV_VektAttachment* attachment) { return true; }
  /// Sets something that is saved, and counts the change if it is one.
  template <class T>
  void SetProperty(T& member, const T& value) {
    if (member == value) return;
    member = value;
    MarkModified();
  }

 private:
  friend class JOV_VektObjectRoot;  // renews an id that is taken
  friend class PageTwin;            // puts former states back exactly

  /// What a copy takes over as it is.
  struct Properties {
    JOV_VektAppearance appearance;
    Boxed<JOV_VektStrokeDash> dash;  // none for a solid stroke
    std::shared_ptr<const JOV_VektAttachment> attachment;
    JOV_String name;
    JOV_String label;
    JOV_Path sourcePath;
    JOV_Color layerColor;
    std::array<std::vector<uint32_t>, 2> zIds;
    ClipType clipType = kNoClip;
    RotateType rotateType = kAngle;
    bool visible = true;
    bool locked = false;
    bool expanded = false;
    bool permGroup = false;
    bool keepAspectRatio = false;
  };
  /// The outline of the shadow styles, or the paths of an attachment.
  struct DerivedPaths {
    Matrix3x3 undo;  // takes back the full transform that it was made under
    JOV_VektPathList paths;
  };
  struct TransformState {
    Matrix3x3 matrix;
    Matrix3x3 gradient;
    std::shared_ptr<const JOV_VektPatternFill> pattern;
    double strokeWidth = 0;
  };
  struct Boxes {
    JOV_Rect<double> outline;
    JOV_Rect<double> nodes;
    void Include(const Boxes& other);
  };

  void Insert(std::unique_ptr<JOV_VektObject> child, int index);
  /// Makes a child that is about to leave stand on its own.
  void Release(JOV_VektObject& child);
  std::unique_ptr<JOV_VektObject> CopyWithoutChildren(bool keepId) const;
  std::unique_ptr<JOV_VektObject> CopyTree(bool keepId) const;

  /// What the looks of the subtree have in common: `get` is a member of JOV_VektAppearance.
  template <class T, class Get>
  Common GetCommon(T& value, Get get, bool isOfPicturesToo = false) const;
  /// Gives every look of the subtree a value.
  template <class T>
  bool SetLook(T JOV_VektAppearance::*member, const T& value, bool bChangesShadow = false);

  bool DrawChildren(JOV_GfxContext2d& context, unsigned flags, const JOV_Color* fill,
                    const JOV_Color* stroke) const;
  void DrawOutline(JOV_GfxContext2d& context, unsigned flags, const JOV_Color* fill,
                   const JOV_Color* stroke) const;
  /// Clips what is drawn next to the outlines of this subtree, until RestoreClip.
  void ClipTo(JOV_GfxContext2d& context, unsigned flags) const;

  /// Takes the shadow along with a move, turn or flip; any other transform makes it out of date.
  void MoveShadow(const Matrix3x3& full);
  /// An attachment goes along with a move alone: its rows and angles belong to the page.
  void MoveAttachment(const Matrix3x3& full);
  /// What is shown changed its form.
  void ForgetShadow();

  /// Layers and the root hand every transform on to their children.
  bool KeepsIdentity() const { return m_nKind == kFolder || m_nKind == kRoot; }
  /// Whether it stays within reach with this after its own transform.
  bool CanTransform(const Matrix3x3& onPage) const;
  void MultiplyMatrix(const Matrix3x3& next);
  /// Puts all nodes where the transforms say; `full` is the own one with the parents'.
  void UpdateNodes(const Matrix3x3& full);

  Boxes GetBoxes() const;
  /// The outline changed in unknown ways: no box around it holds any more.
  void InvalidateBoxes();
  /// Keeps the boxes of this container and of those around it up to date with a child's.
  void FollowChildBoxes(Boxes before, Boxes after);
  /// Does something that moves the object as a whole and keeps the boxes around it up to date.
  template <class Change>
  void ChangePlace(Change&& change);

  Kind m_nKind;
  bool m_bSelected = false;
  /// Of a container: its boxes hold. Then those of all containers below it do, too.
  mutable bool m_bBoxesValid = false;
  int64_t m_nObjectId;
  int64_t m_nChangeNumber = 0;
  JOV_VektObject* m_pParent = nullptr;
  std::vector<std::unique_ptr<JOV_VektObject>> m_vChildren;
  JOV_VektPathList m_PathList{this};
  Matrix3x3 m_mTransform;
  mutable Boxes m_Boxes;  // of a container
  Properties m_Properties;
  mutable std::unique_ptr<DerivedPaths> m_pShadow;  // both made when they are asked for
  mutable std::unique_ptr<DerivedPaths> m_pAttached;
  Boxed<TransformState> m_SavedState;

  static int64_t NewChangeNumber();
  inline static constinit thread_local int64_t s_nModifiedCount = 0;
};
