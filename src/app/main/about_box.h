#pragma once

#include "ui/dialog.h"

/// Tells what the program is and which version runs.
class JOV_XAppAboutBox : public JOV_Dialog {
 public:
  void OnInitDialog() override;
};
