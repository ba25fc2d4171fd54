#pragma once

#include "foundation/localized_text.h"
#include "library/data/manager.h"
#include "ui/controls/item_view.h"

/// Entries of a library as pictures with their titles, in a grid or a list. One is used with a
/// click, or dragged away as its file where the window lets that lead somewhere.
class JOV_VektControlMyLibraryThumbView : public JOV_ControlItemView {
 public:
  using Entry = JOV_VektFileEntry::Ptr;

  JOV_VektControlMyLibraryThumbView(JOV_Dialog* dialog, long id, JOV_VektMyLibraryManager& library,
                                    bool bDrags)
      : JOV_ControlItemView(dialog, id), m_Library(library), m_bDrags(bDrags) {}

  JOT_Event<Entry> m_EventUse;
  /// With the place for the selected entry's menu.
  JOT_Event<JOV_Point<long>> m_EventMenu;

  /// The selected one stays so. The advice is shown when there are none.
  void SetEntries(JOV_VektMyLibraryManager::Entries entries, const JOV_String& advice);
  const JOV_VektMyLibraryManager::Entries& GetEntries() const { return m_vEntries; }
  /// Null without one.
  Entry GetSelectedEntry() const;
  void SelectFile(const JOV_Path& file);
  void ShowAsList(bool bList);

  void Render(JOV_GfxContext2d& context) override;
  void OnMouseDown(const JOV_MouseEvent& event) override;
  void OnMouseMove(const JOV_MouseEvent& event) override;
  void OnMouseUp(const JOV_MouseEvent& event) override;
  void OnContextMenu(long x, long y) override;

 private:
  long GetItemCount() const override { return std::ssize(m_vEntries); }
  JOV_String GetItemName(long item) const override {
    return TranslateName(m_vEntries[size_t(item)]->title);
  }
  long GetItemHeight() const override;
  long GetItemWidth() const override;
  void DrawItem(const QV_DRAWITEM& item) override;
  bool UseItem(long item) override { return m_EventUse.Fire(m_vEntries[size_t(item)]); }
  void DrawPicture(JOV_GfxContext2d& context, const Entry& entry, const JOV_Rect<double>& tile);

  JOV_VektMyLibraryManager& m_Library;
  const bool m_bDrags;
  JOV_VektMyLibraryManager::Entries m_vEntries;
  bool m_bList = false;
  std::optional<JOV_Point<long>> m_Press;  // until it has become a click or a drag
};
