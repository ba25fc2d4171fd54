#pragma once

#include <unordered_map>

#include "workspace/undo/undo_action.h"

class JOV_VektObjectRoot;

/// A page as it was when it was last looked at. The root's journal tells where to look, so that a
/// look costs what has changed and not what is on the page.
class PageTwin {
 public:
  explicit PageTwin(std::shared_ptr<JOV_VektPage> page);

  const std::shared_ptr<JOV_VektPage>& GetPage() const { return m_pPage; }
  bool HasChanges() const;
  /// Answers what has changed, and becomes like the page again.
  PageEdit TakeChanges();

  /// Does to its page what an edit tells, or takes it back: exactly, to the last bit of a matrix.
  /// What has left the page in another way meanwhile is passed over.
  static void Apply(PageEdit& edit, bool forward);

 private:
  struct Node {
    ObjectState state;
    std::vector<int64_t> children;
    JOV_Rect<double> box;  // of its outline
  };
  struct Rebuild;

  PageEdit::Label GetLabel() const;
  bool HasOtherTemplate() const;
  /// Answers the one before.
  PageEdit::Template TakeTemplate();
  static ObjectState GetState(const JOV_VektObject& object);
  void Compare(const JOV_VektObject& object, unsigned changes, PageEdit& edit);
  void DropIfGone(int64_t id, PageEdit& edit);
  /// The line types of repeats follow from what has changed, and are part of no edit.
  void UpdateRepeats();
  static bool DiffersByMatrixAlone(const JOV_VektObject& object, const JOV_VektObject& copy);

  static void TakeOut(Rebuild& rebuild);
  static void Exchange(Rebuild& rebuild);
  static void PutIn(Rebuild& rebuild);
  static void Settle(Rebuild& rebuild);
  static void SetMatrix(JOV_VektObject& object, const Matrix3x3& matrix);

  std::shared_ptr<JOV_VektPage> m_pPage;
  PageEdit::Label m_Label;
  PageEdit::Template m_Template;
  int64_t m_nTemplateChange = 0;  // the change number of the one that was copied
  int64_t m_nPhotoChange = 0;
  std::unordered_map<int64_t, Node> m_mapNodes;
  std::vector<JOV_Rect<double>> m_vPlaces;  // where something has changed
  bool m_bHasRepeats = false;               // or had some
};

/// The same for a whole document: its pages, their order and the mat.
class DocumentTwin {
 public:
  explicit DocumentTwin(JOV_VektData& data);

  bool HasChanges() const;
  DocumentEdit TakeChanges();
  /// The twin follows.
  void Apply(DocumentEdit& edit, bool forward);

 private:
  JOV_VektData::Pages GetPages() const;

  JOV_VektData& m_Data;
  JOV_VektData::Mat m_Mat;
  std::vector<PageTwin> m_vPages;
};
