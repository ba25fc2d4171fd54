#pragma once

#include "ui/controls/edit_box.h"

/// A field whose text is wanted after every key.
class JOV_ControlSearchBox : public JOV_ControlEditBox {
 public:
  using JOV_ControlEditBox::JOV_ControlEditBox;

  JOT_Event<JOV_ControlSearchBox*> m_EventTyped;

 protected:
  void OnCreate() override;
};
