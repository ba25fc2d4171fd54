#pragma once

#include <memory>
#include <vector>

#include "foundation/event.h"
#include "foundation/string.h"
#include "imaging/icon.h"
#include "ui/control.h"

/// An item of a tree, valid until it is deleted. It is changed through the tree, which shows the
/// change.
struct QV_TVITEM {
  JOV_String strText;
  void* pData = nullptr;     // the owner's
  long nImage = -1;          // of the tree's icons; -1 for none
  long nSelectedImage = -1;  // while the item is selected; -1 for the same

  long nId = 0;  // from 1, not used again before DeleteAllItems
  QV_TVITEM* pParent = nullptr;
  long nIndex = 0;  // among its parent's children
  std::vector<std::unique_ptr<QV_TVITEM>> vChildren;
};

/// What SetItems needs of an item.
struct JOV_TreeRow {
  JOV_String strText;
  long nParent = -1;  // its place among the rows; -1 for the top level
  long nImage = -1;
};

/// Where the user asked for an item's menu, in the tree's coordinates.
struct JOV_TreeMenuPoint {
  QV_TVITEM* pItem;
  long x;
  long y;
};

/// A tree of folders and the like, on a JOVNS_NSTreeView.
///
/// The events tell what the user did; selecting from code is silent.
class JOV_ControlTree : public JOV_Control {
 public:
  JOV_ControlTree();
  JOV_ControlTree(JOV_Dialog* dialog, long id);
  ~JOV_ControlTree() override;
  const char* GetViewClass() const override { return "JOVNS_NSTreeView"; }

  /// With the selected item, or null when none is any more.
  JOT_Event<QV_TVITEM*> m_EventSelChanged;
  /// Also with the item that is selected already.
  JOT_Event<QV_TVITEM*> m_EventClicked;
  /// The place to call JOV_Menu::TrackPopupMenu.
  JOT_Event<const JOV_TreeMenuPoint&> m_EventContextMenu;

  /// At the end of the parent's children, or of the top level.
  QV_TVITEM* AddItem(const JOV_String& text, QV_TVITEM* parent = nullptr, void* data = nullptr,
                     long image = -1, long selectedImage = -1);
  /// Makes these the items, parents before their children, and answers them. Those that are there
  /// already, by text, picture and parent, stay as they are, open or closed. An item of the top
  /// level opens with its first child.
  std::vector<QV_TVITEM*> SetItems(const std::vector<JOV_TreeRow>& rows);
  void SetItemText(QV_TVITEM& item, const JOV_String& text);
  void SetItemData(QV_TVITEM& item, void* data) { item.pData = data; }
  /// With everything below it.
  void DeleteItem(QV_TVITEM& item);
  void DeleteAllItems();

  /// The first child; without an item the first one of the top level. Null when there is none, as
  /// for the next two.
  QV_TVITEM* GetChildItem(const QV_TVITEM* item = nullptr) const;
  QV_TVITEM* GetNextSiblingItem(const QV_TVITEM& item) const;
  QV_TVITEM* GetPrevSiblingItem(const QV_TVITEM& item) const;
  long GetTopLevelCount() const;

  /// Adds a picture for `nImage` to count. Its place.
  long AddIcon(const JOV_Icon& icon);

  /// Opens whatever hides the item and makes it the selected one, without scrolling; null selects
  /// nothing.
  void SelectItem(QV_TVITEM* item);
  QV_TVITEM* GetSelectedItem() const;

 protected:
  void OnCreate() override;

 private:
  class Model;
  std::unique_ptr<Model> m_pModel;
};
