#pragma once

#include <cmath>

#include "document/attachments/settings.h"
#include "document/pages/selection.h"
#include "effects/window/fx_dialog.h"
#include "workspace/workspace.h"

/// Gives the shapes and letters that can be edited an attachment; they stay what they are.
OperationResult Attach(Sources sources, const JOV_VektAttachment& attachment,
                       const Cancel& cancel = {});

/// The window of one kind of attachment. It starts from that of the shape that was selected first;
/// for rhinestones from that of the first which has any.
template <class Settings>
class AttachmentDialog : public FxDialog<Settings> {
 protected:
  AttachmentDialog(Workspace& workspace, const FxWindow& window, Settings usual = {})
      : FxDialog<Settings>(
            workspace, window,
            [](Sources sources, const Settings& settings, const Cancel& cancel) {
              return Attach(sources, {settings}, cancel);
            },
            std::move(usual)) {
    for (const JOV_VektObject* leaf : GetLeaves(workspace.GetSelection()->GetObjects())) {
      const Settings* own =
          leaf->GetAttachment() ? leaf->GetAttachment()->Get<Settings>() : nullptr;
      if (own) this->m_Settings = *own;
      if (own || !std::is_same_v<Settings, JOV_VektRhinestoneSettings>) break;
    }
  }

  /// From 0 to 359 degrees, whatever is typed.
  FxField& AddDirection(long tag, double& degrees, double step) {
    return this->AddNumber(tag, degrees, {-360, 360, step})
        .Accepts(-36000, 36000)
        .OnChange([&degrees] {
          degrees = std::round(degrees);
          degrees -= 360 * std::floor(degrees / 360);
        });
  }
};
