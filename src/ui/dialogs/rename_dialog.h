#pragma once

#include <functional>

#include "ui/controls/edit_box.h"
#include "ui/controls/static_text.h"
#include "ui/dialog.h"

struct JOV_VektRenameRequest {
  unsigned nTitleId = 0;
  unsigned nLabelId = 0;
  JOV_String sName;  // before, and after OK
  /// False keeps the window open; it gets that as the owner for saying why.
  std::function<bool(const JOV_String& name, JOV_Dialog* owner)> validator;
};

/// Asks for the name of something:
///
///     JOV_VektRenameRequest request{kTextRenamePen, kTextName, pen.name};
///     if (JOV_VektRenameDialog(request).Run(this)) pen.name = request.sName;
class JOV_VektRenameDialog : public JOV_Dialog {
 public:
  explicit JOV_VektRenameDialog(JOV_VektRenameRequest& request) : m_Request(request) {}
  bool Run(JOV_Dialog* owner) {
    return DoModal("JOVNS_VektRenameWindowController", owner) == 'ok  ';
  }

 private:
  void UpdateControls() override;
  bool UpdateData() override;

  JOV_VektRenameRequest& m_Request;
  JOV_ControlStaticText m_Label{this, 'sNam'};
  JOV_ControlEditBox m_Name{this, 'eNam'};
};

/// What the window of AskForName says.
struct NameTexts {
  unsigned nTitleId, nLabelId, nEmptyId, nTakenId;
};

/// Changes a name into another that isn't empty and that `isFree` accepts. False when the user has
/// called it off.
bool AskForName(JOV_Dialog* owner, const NameTexts& texts, JOV_String& name,
                const std::function<bool(const JOV_String&)>& isFree);
