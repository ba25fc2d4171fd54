#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "document/appearance/appearance.h"
#include "document/paths/path_list.h"
#include "foundation/path.h"
#include "foundation/point.h"
#include "foundation/rect.h"
#include "foundation/string.h"
#include "geometry/matrix.h"

class JOV_GfxContext2d;
class JOV_VektObjectRoot;
class JOV_VektStrokeDash;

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
/// the page all the while.
///
/// **Geometry.** An object has outlines (its path list) and a transform. Each node is drawn at
/// (untransformed position) x (own transform) x (the parents' transforms, nearest first), always
/// computed from the untransformed position, so that nothing drifts. Row vectors, y down. Nodes,
/// boxes and matrices are in document units, positions and sizes in inches, angles in degrees.
///
/// **Appearance.** A leaf has a look of its own. A group has none: its getters tell what its
/// children have in common and its setters reach every one of them.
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
    kClipping = 19,
    kPierce = 20,
    kDash = 21,
    kCanvas = 22,
  };
  enum ClipType : int { kNoClip = 0, kClipPath = 1, kClipMask = 2 };
  enum RotateType : int { kAngle = 0, kSkew = 1 };

  virtual ~JOV_VektObject();
  JOV_VektObject(const JOV_VektObject&) = delete;
  JOV_VektObject& operator=(const JOV_VektObject&) = delete;

  Kind GetKind() const { return m_nKind; }
  /// Unique in this run of the program and never used again; 0 for the root of a page.
  int64_t GetObjectId() const { return m_nObjectId; }
  /// Holds children: groups, layers, texts, the root.
  virtual bool IsContainer() const { return false; }
  /// Groups, layers and clipping groups: containers without a meaning of their own.
  bool IsGroupKind() const;
  bool IsLayer() const { return m_nKind == kFolder; }

  // --- The tree
  // -----------------------------------------------------------------------------------

  JOV_VektObject* GetParent() const { return m_pParent; }
  const std::vector<std::unique_ptr<JOV_VektObject>>& GetChildren() const { return m_vChildren; }
  JOV_VektObject* GetChild(size_t index) const;  // null when out of range
  /// The position among the siblings, or -1 for a stranger.
  int IndexOfChild(const JOV_VektObject* child) const;
  bool IsAncestorOf(const JOV_VektObject* object) const;
  JOV_VektObjectRoot* GetRoot() const;
  JOV_VektObject* GetLayer() const;
  /// The outermost group or object below the layer's parent that this one is in, or itself.
  JOV_VektObject* GetTopAncestorOrSelf();

  /// Puts an object among the children; a negative index means the bottom, one past the end the
  /// top. Refused, with the object left in `child`, when this is no container or lies inside the
  /// child.
  bool InsertChild(std::unique_ptr<JOV_VektObject>&& child, int index);
  bool AddChild(std::unique_ptr<JOV_VektObject>&& child);
  /// Takes a child out at its place on the page: it now has its parents' transforms in its own.
  /// Null for a stranger.
  std::unique_ptr<JOV_VektObject> TakeChild(JOV_VektObject* child);
  std::unique_ptr<JOV_VektObject> TakeFromParent();
  /// Takes out or deletes many children in one pass over the siblings.
  std::vector<std::unique_ptr<JOV_VektObject>> TakeChildren(
      const std::vector<JOV_VektObject*>& children);
  bool DeleteChild(JOV_VektObject* child) { return TakeChild(child) != nullptr; }
  void DeleteAllChildren();
  void RemoveEmptyGroups();

  void BringToFront();
  void BringForward();
  void SendBackward();
  void SendToBack();

  // --- Outlines and boxes
  // -------------------------------------------------------------------------

  JOV_VektPathList& GetOwnPaths() { return m_PathList; }
  const JOV_VektPathList& GetOwnPaths() const { return m_PathList; }
  /// What is drawn, measured and picked: the shadow's outline for the shadow styles, else the own.
  const JOV_VektPathList& GetDisplayPaths() const;

  /// The box of the outline, and the one of all nodes, control points included; for a container
  /// around all children. All zeros for an empty object.
  const JOV_Rect<double>& GetBoundsBox() const;
  const JOV_Rect<double>& GetControlBox() const;

  // --- Geometry, in inches and degrees
  // ------------------------------------------------------------

  JOV_Point<double> GetPosition() const;
  JOV_Point<double> GetSize() const;
  JOV_Point<double> GetCenter() const;
  void SetPosition(double x, double y);
  /// A negative size mirrors. With "keep aspect ratio" the other side follows the one that changed.
  /// A side that is or becomes 0 is left as it was.
  void SetSize(double width, double height);
  void Move(double dx, double dy);
  /// About the page's origin.
  void ScaleBy(double sx, double sy);
  /// Turns about a point; different angles for the two axes skew.
  void Rotate(double angleX, double angleY, JOV_Point<double> pivot);
  void RotateAboutCenter(double angle);
  void FlipHorizontal();
  void FlipVertical();

  /// Applies a transform in page coordinates on top of the present one. False, changing nothing,
  /// for one that could not be undone: not finite, or flattening to nothing.
  virtual bool Transform(const Matrix3x3& matrix);
  const Matrix3x3& GetMatrix() const { return m_mTransform; }
  bool SetMatrix(const Matrix3x3& matrix);
  /// The product of the parents' transforms.
  Matrix3x3 GetParentTransform() const;
  /// Makes the current positions the untransformed ones; nothing moves.
  void BakeTransform();
  /// Hands a group's transform down to its children; nothing moves.
  void BakeTransformIntoChildren();

  /// For dragging: remembers transform, stroke width and gradient of the whole subtree, and goes
  /// back to them as often as wanted.
  void SaveTransformState();
  void RestoreTransformState();

  // --- Appearance
  // ---------------------------------------------------------------------------------

  Common GetFillType(FillType& value) const;
  Common GetFillColor(JOV_Color& value) const;
  Common GetFillAlpha(double& value) const;
  Common GetFillRule(FillRule& value) const;
  Common GetGradient(Boxed<JOV_VektGradient>& value) const;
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

  // False where the value is refused: mixed, negative, or a stroke without width.
  bool SetFillType(FillType value);
  bool SetFillColor(const JOV_Color& value);
  bool SetFillAlpha(double value);
  bool SetFillRule(FillRule value);
  /// Without a gradient the object's own goes. With a box it is laid across it.
  bool SetGradient(const JOV_VektGradient* gradient, const JOV_Rect<double>* box = nullptr);
  bool SetStrokeType(StrokeType value);
  bool SetStrokeColor(const JOV_Color& value);
  bool SetStrokeAlpha(double value);
  bool SetStrokeWidth(double value);
  void ScaleStrokeWidth(double factor);
  bool SetStrokeCap(StrokeCap value);
  bool SetStrokeJoin(StrokeJoin value);
  bool SetMiterLimit(double value);
  bool SetPen(const JOV_VektPen* pen);
  bool SetCutDrawType(CutDrawType value);
  bool SetBlendMode(BlendMode value);
  bool SetStyle(ObjectStyle value);
  bool SetShadowType(ShadowType value);
  bool SetShadowSize(double inches);
  bool SetShadowMiterLimit(double value);
  bool SetWeld(bool value);
  bool SetTool(int value);
  /// Makes the shadow or blackout the object's own outline.
  void ApplyStyle();

  /// The dashes of the stroke; null for a solid one. The pattern belongs to the program's line
  /// styles.
  const JOV_VektStrokeDash* GetDashSettings() const { return m_pDash; }
  bool SetDashSettings(const JOV_VektStrokeDash* dash);

  // --- State
  // --------------------------------------------------------------------------------------

  bool IsSelected() const { return m_bSelected; }
  void SetSelected(bool value, bool recursive = false);
  bool IsVisible() const { return m_bVisible; }
  bool IsLocked() const { return m_bLocked; }
  /// Both reach the children.
  virtual void SetVisible(bool value);
  virtual void SetLocked(bool value);
  bool IsExpanded() const { return m_bExpanded; }
  void SetExpanded(bool value) { m_bExpanded = value; }
  bool IsPermGroup() const { return m_bPermGroup; }
  void SetPermGroup(bool value) { m_bPermGroup = value; }
  ClipType GetClipType() const { return m_nClipType; }
  void SetClipType(ClipType value);
  RotateType GetRotateType() const { return m_nRotateType; }
  void SetRotateType(RotateType value) { m_nRotateType = value; }
  bool GetKeepAspectRatio() const { return m_bKeepAspectRatio; }
  void SetKeepAspectRatio(bool value) { m_bKeepAspectRatio = value; }
  const JOV_String& GetName() const { return m_sName; }
  void SetName(const JOV_String& name) { m_sName = name; }
  const JOV_Path& GetSourcePath() const { return m_SourcePath; }
  void SetSourcePath(const JOV_Path& path) { m_SourcePath = path; }
  /// The colour of the layer the object is in.
  JOV_Color GetLayerColor() const;

  // --- Copies
  // -------------------------------------------------------------------------------------

  /// A new empty object of the same class.
  virtual std::unique_ptr<JOV_VektObject> CreateInstance() const = 0;
  /// A copy of the whole subtree. It shares nothing with this one. With `keepId` the copies carry
  /// the originals' ids: for undo, never for the same tree.
  std::unique_ptr<JOV_VektObject> Clone(bool keepId = false) const;

  // --- Drawing
  // ------------------------------------------------------------------------------------

  /// Draws into a context whose coordinates are document units. The flags are those of
  /// document/drawing/draw_flags.h; the colours stand in for the object's own where the flags say
  /// so.
  virtual bool Draw(JOV_GfxContext2d& context, unsigned flags, const JOV_Color* fill = nullptr,
                    const JOV_Color* stroke = nullptr) const;

  // --- Changes
  // ------------------------------------------------------------------------------------

  /// Counts a change and marks this object and all above it, so that previews are drawn anew.
  void MarkModified();

  // JOV_VektPathListOwner
  void BeforePathsEdited() override;
  void OnPathsChanged() override;
  bool HasFill() const override;

 protected:
  explicit JOV_VektObject(Kind kind);
  /// False where appearance is the children's matter.
  virtual bool HasOwnAppearance() const { return true; }

 private:
  Kind m_nKind;
  int64_t m_nObjectId;
  JOV_VektObject* m_pParent = nullptr;
  std::vector<std::unique_ptr<JOV_VektObject>> m_vChildren;

  JOV_VektPathList m_PathList{this};
  Matrix3x3 m_mTransform;
  JOV_VektAppearance m_Appearance;
  const JOV_VektStrokeDash* m_pDash = nullptr;

  JOV_String m_sName;
  JOV_Path m_SourcePath;
  ClipType m_nClipType = kNoClip;
  RotateType m_nRotateType = kAngle;
  int m_nTool = 0;
  bool m_bSelected = false;
  bool m_bVisible = true;
  bool m_bLocked = false;
  bool m_bWeld = false;
  bool m_bExpanded = false;
  bool m_bPermGroup = false;
  bool m_bKeepAspectRatio = false;
};
