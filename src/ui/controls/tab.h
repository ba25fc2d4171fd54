#pragma once

#include "foundation/event.h"
#include "ui/control.h"

/// Pages behind tabs, on a QTabWidget. Each page is a dialog that was created as a pane.
class JOV_ControlTab : public JOV_Control {
 public:
  using JOV_Control::JOV_Control;
  const char* GetViewClass() const override { return "QTabWidget"; }

  /// Another page is shown. SetCurSel raises it too, so that what belongs to a page has one place.
  JOT_Event<JOV_ControlTab&> m_EventTabChanged;

  /// Adds a page at the end and shows it. The number of pages; -1, adding nothing, when the id has
  /// no text.
  long AddTab(JOV_Dialog& page, unsigned titleId);
  /// The page's dialog stays.
  bool DeleteTab(long index);
  void DeleteAllTabs();
  long GetCount() const;

  /// False, and no event, when there is no such page.
  bool SetCurSel(long index);
  /// -1 without pages.
  long GetCurSel() const;

 protected:
  void OnCreate() override;
};
