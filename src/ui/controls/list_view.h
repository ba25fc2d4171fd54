#pragma once

#include <memory>
#include <vector>

#include "foundation/event.h"
#include "foundation/string.h"
#include "imaging/icon.h"
#include "ui/control.h"

/// One cell of a list.
struct QV_LVITEM {
  JOV_String strText;
  void* pData = nullptr;  // the owner's, kept in a row's first cell
  long nImage = -1;       // of the list's icons; -1 for none
  bool bChecked = false;  // a row's check mark is its first cell's
  long nProgress = 0;     // 0 to 100
};

struct QV_LVCOLUMN {
  enum Kind { kText, kCheckBox, kProgress };

  JOV_String strTitle;
  long nWidth = 100;
  Kind nKind = kText;
};

/// A list of rows with one or more columns, on a JOVNS_NSListView. The object keeps the content and
/// the view shows what is in sight of it, so a hundred thousand rows are no burden. Every change
/// shows by itself.
///
///     m_Fonts.AppendColumn({.strTitle = "Font", .nWidth = 300});
///     for (Font& font : fonts) m_Fonts.AppendItem({.strText = font.name, .pData = &font});
///     ...
///     if (auto* font = m_Fonts.GetItemData<Font>(m_Fonts.GetSelectedItem())) Use(*font);
///
/// The events tell what the user did; selecting from code is silent.
class JOV_ControlListView : public JOV_Control {
 public:
  JOV_ControlListView();
  JOV_ControlListView(JOV_Dialog* dialog, long id);
  ~JOV_ControlListView() override;
  const char* GetViewClass() const override { return "JOVNS_NSListView"; }

  /// With the selected row, or -1 when none is any more.
  JOT_Event<long> m_EventSelChanged;
  /// With the row, or -1 for the empty space below the last one.
  JOT_Event<long> m_EventClicked;
  /// How the selection was changed, for a handler of these events.
  enum class Source { kProgram, kMouse, kKeyboard };
  Source GetSelectionSource() const { return m_nSource; }

  /// In front of that column, or at the end. The column's place.
  long InsertColumn(long index, QV_LVCOLUMN column);
  long AppendColumn(QV_LVCOLUMN column);
  long GetColumnCount() const;
  /// Widens columns, and the list with them, that are too narrow for their texts in large letters.
  void FitColumns();

  /// Puts a row with this first cell in front of another, or at the end. Its place.
  long InsertItem(long row, QV_LVITEM item);
  long AppendItem(QV_LVITEM item);
  void DeleteAllItems();
  long GetItemCount() const;

  /// Null outside the list.
  const QV_LVITEM* GetItem(long row, long column = 0) const;
  /// Empty outside the list.
  JOV_String GetItemText(long row, long column = 0) const;
  template <class T = void>
  T* GetItemData(long row) const {
    const QV_LVITEM* item = GetItem(row);
    return item ? static_cast<T*>(item->pData) : nullptr;
  }
  /// These answer false outside the list.
  bool SetItem(long row, long column, QV_LVITEM item);
  bool SetItemText(long row, long column, const JOV_String& text);
  bool SetItemProgress(long row, long column, long percent);
  bool SetItemChecked(long row, bool bChecked);

  /// The pictures that `nImage` counts.
  long AddIcon(const JOV_Icon& icon);
  void ClearIcons();

  /// -1 when nothing is selected.
  long GetSelectedItem() const;
  /// From top to bottom.
  std::vector<long> GetSelectedItems() const;
  /// Makes the row the only selected one, or takes only this one out.
  bool SelectItem(long row, bool bSelect = true);
  void DeselectAll();
  /// Scrolls so that the row is the second one in sight.
  void EnsureVisible(long row);

 protected:
  void OnCreate() override;

 private:
  class Model;
  void ShowColumn(long index);
  template <class Change>
  bool ChangeItem(long row, long column, Change change);

  std::unique_ptr<Model> m_pModel;
  Source m_nSource = Source::kProgram;
};
