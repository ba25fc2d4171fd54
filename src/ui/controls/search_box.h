#pragma once

#include "ui/controls/edit_box.h"

/// A field for what is looked for, with a button that empties it.
class JOV_ControlSearchBox : public JOV_ControlEditBox {
 public:
  using JOV_ControlEditBox::JOV_ControlEditBox;

 protected:
  void OnCreate() override;
};
