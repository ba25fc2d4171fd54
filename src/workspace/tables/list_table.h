#pragma once

#include <functional>
#include <vector>

#include "foundation/string.h"
#include "foundation/table_row.h"

class Workspace;
struct QV_DRAWITEM;

// A part of a menu that is filled while the program runs is a row in the file that knows its
// entries, and registers itself:
//
//     const MenuListRow kPages({
//         .tag = 'lPag',
//         .entries = ListPages,
//         .choose = [](Workspace& workspace, int index) { workspace.SelectPage(index); },
//     });
//
// The entries stand where the menu's form has the tag.

struct MenuListEntry {
  JOV_String title;
  bool checked = false;
  bool enabled = true;
  /// For an entry that draws itself, in place of its title.
  std::function<void(const QV_DRAWITEM&)> draw = {};
};

struct MenuList {
  long tag = 0;
  std::function<std::vector<MenuListEntry>(Workspace&)> entries;
  std::function<void(Workspace&, int index)> choose;
};

using MenuListRow = TableRow<MenuList, &MenuList::tag>;

/// Ends the tool's action and chooses. False for an entry that isn't there or isn't enabled.
bool ChooseFromMenuList(Workspace& workspace, long tag, int index);
