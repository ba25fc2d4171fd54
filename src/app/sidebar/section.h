#pragma once

#include <functional>
#include <optional>

#include "document/pages/selection.h"
#include "workspace/tables/section_table.h"
#include "workspace/workspace.h"

class JOV_ControlCheckBox;
class JOV_ControlDropList;
class JOV_ControlEditBox;

/// What the sections have in common that show the document or the selection. They are shown anew
/// after every edit, so a value that was refused gives way to the old one.
class JOV_VektPropertiesSectionUI4 : public WorkspacePane {
 public:
  /// It follows these changes, and those of the current page and the units.
  JOV_VektPropertiesSectionUI4(Workspace& workspace, unsigned changes);

 protected:
  /// What the user has done with a control; there is a document.
  virtual void OnUse(long id) = 0;

  /// Null when nothing is selected.
  JOV_VektSelection* GetSelected() const;
  /// One undo step of this name; nothing without a selection.
  void Change(unsigned textId, const std::function<void(JOV_VektSelection&)>& change) const;

  /// What the selected objects have in common; none when they differ, or there are none.
  template <class T>
  std::optional<T> GetCommon(Common (JOV_VektObject::*get)(T&) const) const {
    T value{};
    const JOV_VektSelection* selection = GetSelected();
    if (selection && selection->GetCommon(get, value) == Common::kSame) return value;
    return std::nullopt;
  }

 private:
  bool OnCommand(long id) final;
  void OnEditEnd(long id) final { OnCommand(id); }
};

// Showing values, where none stands for objects that differ.
/// The list has `count` choices; a line is added to them for as long as it is needed.
void ShowChoice(JOV_ControlDropList& list, long count, std::optional<long> choice);
void ShowNumber(JOV_ControlEditBox& field, std::optional<double> value, int decimals);
void ShowCheck(JOV_ControlCheckBox& box, std::optional<bool> value);

/// What is drawn next looks like what was selected last, as far as those objects agree.
void TakeLookOfSelection(Workspace& workspace);
