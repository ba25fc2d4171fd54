#pragma once

#include "online/publish.h"
#include "ui/controls/button.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/edit_box.h"
#include "ui/controls/list_view.h"
#include "ui/controls/text_view_box.h"
#include "ui/dialog.h"

/// Describes designs, patterns and fonts, or one project, for the store. Of several selected items
/// the fields show what they have in common, and only what the user changes is given to all.
class JOV_VektPublishDialog : public JOV_Dialog {
 public:
  using Item = JOV_VektPublishItem;

  std::vector<Item> items;
  /// Called for Upload; false keeps the window open.
  std::function<bool(bool bReplace)> upload;

  JOV_VektPublishDialog();
  bool Run(JOV_Dialog* owner) {
    return DoModal("JOVNS_VektPublishWindowController", owner) == 'ok  ';
  }

  /// Stores the fields into the selected items. False, storing nothing, for a title that can't be.
  bool ApplyValues(bool bReport);

 private:
  struct Values {
    JOV_String title;
    long type = -1;  // -1, as for the prices, where the items differ
    std::array<JOV_String, Item::kTextCount> texts;
    int individual = 0;
    std::array<long, 4> prices = {};
  };

  void InitControls() override;
  void UpdateControls() override;
  bool UpdateData() override;
  bool OnCommand(long id) override;
  void Select(long row);
  void ChooseFiles();
  Values ReadFields() const;
  bool CheckTitle(const JOV_String& title, bool bReport);

  std::vector<long> m_vSelected{0};
  Values m_Shown;

  JOV_ControlListView m_List{this, 'uLst'};
  JOV_ControlButton m_Add{this, 'bAdd'};
  JOV_ControlEditBox m_Title{this, 'eTit'};
  JOV_ControlDropList m_Type{this, 'mTyp'};
  JOV_ControlDropList m_Category{this, 'mCat'};
  /// The article number and the keywords.
  JOV_ControlEditBox m_Lines[5]{
      {this, 'eSku'}, {this, 'eKy1'}, {this, 'eKy2'}, {this, 'eKy3'}, {this, 'eKy4'}};
  JOV_ControlTextViewBox m_Description{this, 'eDes'};
  JOV_ControlCheckBox m_Individual{this, 'cInd'};
  JOV_ControlDropList m_Prices[4]{{this, 'mPrc'}, {this, 'mPC1'}, {this, 'mPC2'}, {this, 'mPC3'}};
  JOV_ControlCheckBox m_Replace{this, 'cRep'};
};
