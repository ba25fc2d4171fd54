#pragma once

#include "document/text/guide_path.h"
#include "document/text/text_object.h"

/// One line that runs along the shape with which it shares a JOV_VektObjectGroupPath.
class JOV_VektObjectGroupTextPath : public JOV_VektObjectGroupText {
 public:
  JOV_VektObjectGroupTextPath() : JOV_VektObjectGroupText(TextKind::kOnPath) {}

  /// How far along the path the text starts, in document units.
  double GetStartOffset() const { return m_dStartOffset; }
  /// False for a negative one.
  bool SetStartOffset(double offset);
  /// In the text's coordinates; nothing outside such a group.
  std::optional<JOV_VektObjectPath> GetGuide() const;

  std::unique_ptr<JOV_VektObject> CreateInstance() const override {
    return std::make_unique<JOV_VektObjectGroupTextPath>();
  }

 protected:
  std::vector<Matrix3x3> GetPens(const Glyphs& glyphs) const override;
  void CopyMembersFrom(const JOV_VektObject& source) override;

 private:
  friend class JOV_VektObjectGroupPath;
  double m_dStartOffset = 0;
};

/// A shape and the text along it. The shape is shown as a line, and neither cut nor printed.
class JOV_VektObjectGroupPath : public JOV_VektObjectGroup {
 public:
  JOV_VektObjectGroupPath() : JOV_VektObjectGroup(kGroupPath) {}

  /// Puts such a group in the place of a shape of one path, with an empty text that starts where
  /// the outline passes within reach of a point of the page, else at its start. Null for other
  /// objects.
  static JOV_VektObjectGroupPath* CreateAround(JOV_VektObject& shape, JOV_Point<double> point,
                                               double reach = 4);

  /// Both are null unless the children are a text on a path and one other object.
  JOV_VektObjectGroupTextPath* GetTextChild() const;
  JOV_VektObject* GetPathChild() const;
  /// For readers, once both children are in: no glyph moves. False for other children.
  bool AttachTextToPath(double startLength);

  bool Draw(JOV_GfxContext2d& context, unsigned flags, const JOV_Color* fill = nullptr,
            const JOV_Color* stroke = nullptr) const override;
  std::unique_ptr<JOV_VektObject> CreateInstance() const override {
    return std::make_unique<JOV_VektObjectGroupPath>();
  }
};

/// The object is the shape that a text runs along. Before the first letter it is a shape like any
/// other, and is cut.
bool IsTextGuide(const JOV_VektObject& object);

/// Lets the texts in a tree follow their shapes, wherever something has changed since the tree had
/// that change number.
void FollowTextGuides(JOV_VektObject& tree, int64_t since = -1);
