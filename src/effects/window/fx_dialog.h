#pragma once

#include "document/operations/sources.h"
#include "effects/window/preview_runner.h"
#include "ui/controls/button.h"
#include "ui/controls/static_text.h"
#include "ui/dialog.h"
#include "workspace/fx_fields.h"
#include "workspace/preview/object_preview.h"
#include "workspace/tables/command_table.h"

// The window of every effect and generator: fields on the left, a large preview on the right. An
// effect is its settings, a function that makes a change of them, a form with nothing but its
// fields (a QWidget), and this:
//
//     class JOV_VektFxDialog_Wave : public FxDialog<JOV_VektFxWaveSettings> {
//      public:
//       explicit JOV_VektFxDialog_Wave(Workspace& workspace)
//           : FxDialog(workspace, {"JOVNS_VektFxWaveWindowController", kWave}, RunWave) {
//         AddNumber('eCyc', m_Settings.fFrequency, {0.01, 100, 0.1}, 2);
//         AddLength('eAmp', m_Settings.fAmplitude, {-100, 100, 0.1});
//       }
//     };
//     const CommandRows kCommands{{'mOWv', ShowFx<JOV_VektFxDialog_Wave>, HasShapesSelected}};
//
// The page changes only after OK, in one undo step, to what the fields say.

enum FxTexts { kFxUndoName = 114000 };

struct FxWindow {
  enum Preview {
    kAsRemembered,  // by itself or on demand, as the user has last chosen in any of these windows
    kAutomatic,     // by itself until he says otherwise
    kAlways,        // there is no choice
    kOnDemand,      // when the window opens, and then only on demand
  };

  const char* form = nullptr;  // of the fields; none when they are in the frame
  unsigned title = 0;
  unsigned undoName = kFxUndoName;
  Preview preview = kAsRemembered;
  bool bOnSelection = true;  // a generator has no sources
  /// A window that needs another layout brings its own, with those of this one's tags that it has
  /// use for.
  const char* frame = "JOVNS_VektFxWindowController";
  bool bOnPage = false;  // the sources are all objects of the page
};

class JOV_VektFxDialog : public JOV_Dialog, protected FxFields {
 public:
  using Preview = JOV_VektControlObjectPreview;

  ~JOV_VektFxDialog() override;
  /// Runs the window and applies its result. True when the page has changed.
  bool Run();

 protected:
  JOV_VektFxDialog(Workspace& workspace, const FxWindow& window);

  virtual PreviewJob MakeJob() const = 0;
  /// A run has ended. This shows the scene; what is to be said of it goes to SetNote.
  virtual void ShowResult(ObjectChange::Objects scene, const OperationResult& result);
  /// OK has ended the window. This makes the undo step; the place to remember settings, too.
  virtual bool Commit(ObjectChange change);

  /// For settings that were changed past the fields: shows them, and previews if that is automatic.
  void OnSettingsChanged();
  void UpdatePreview();
  /// Stands under the preview while nothing is refused.
  void SetNote(const JOV_String& note);

  /// On the page, for the constructor and InitControls.
  const std::vector<JOV_VektObject*>& GetSources() const { return m_vSources; }
  /// Around what can be edited of them, in inches.
  JOV_Rect<double> GetSourceBounds() const;
  Preview& GetOutputPreview() const { return *m_pOutput; }
  /// Constructors call these, once: for another class of preview than the plain one, and for a
  /// second one with the sources as they are. A preview that changes settings says so by
  /// ReportCommand.
  template <class View>
  View& UseOutputPreview() {
    return static_cast<View&>(*(m_pOutput = std::make_unique<View>(this, 'uSon')));
  }
  template <class View = Preview>
  View& UseInputPreview() {
    return static_cast<View&>(*(m_pInput = std::make_unique<View>(this, 'uSin')));
  }

  // Who overrides one of these calls it too.
  void AttachControls() override;
  void InitControls() override;
  void UpdateControls() override;
  bool UpdateData() override;
  bool OnCommand(long id) override;
  void OnEditEnd(long id) override;

  Workspace& m_Workspace;
  /// The form of the fields. Controls in it that are no fields are declared `{&m_Pane, 'abcd'}`;
  /// what the user does with them comes to this window.
  class Pane : public JOV_Dialog {
    bool OnCommand(long id) override { return GetParent()->OnCommand(id); }
    void OnEditEnd(long id) override { GetParent()->OnEditEnd(id); }
  } m_Pane;
  JOV_ControlStaticText m_InputTitle{this, 'sSin'};
  JOV_ControlStaticText m_OutputTitle{this, 'sSon'};

 private:
  bool OnZoom(long id);
  void ShowStatus();
  void OnTimer(long id) override;
  /// False when the user would rather not.
  bool WaitForResult();

  const FxWindow m_Window;
  const std::vector<JOV_VektObject*> m_vSources;
  PreviewRunner m_Runner;
  ObjectChange m_Accepted;
  JOV_String m_sNote;
  bool m_bAutoPreview = true;
  bool m_bSlow = false;  // the run takes long enough to say so
  JOV_Dialog* m_pWait = nullptr;

  std::unique_ptr<Preview> m_pOutput;
  std::unique_ptr<Preview> m_pInput;
  JOV_Control m_InputSide{this, 'xSin'};
  JOV_ControlStaticText m_Status{this, 'sMsg'};
  JOV_ControlCheckBox m_checkAutoPreview{this, 'cUpd'};
  JOV_ControlButton m_buttonUpdatePreview{this, 'bUpd'};
};

/// The window over one record of settings, which can be compared.
template <class Settings>
class FxDialog : public JOV_VektFxDialog {
 protected:
  /// Runs on the worker, perhaps after the window has gone: it must not know it.
  using Compute = std::function<OperationResult(Sources, const Settings&, const Cancel&)>;

  FxDialog(Workspace& workspace, const FxWindow& window, Compute compute, Settings settings = {})
      : JOV_VektFxDialog(workspace, window),
        m_Settings(std::move(settings)),
        m_Compute(std::move(compute)) {}

  Settings m_Settings;

 private:
  PreviewJob MakeJob() const final {
    return {[compute = m_Compute, settings = m_Settings](Sources sources, const Cancel& cancel) {
              return compute(sources, settings, cancel);
            },
            [this, settings = m_Settings] { return settings == m_Settings; }};
  }

  const Compute m_Compute;
};

/// For a command's row.
template <class Dialog>
void ShowFx(Workspace& workspace) {
  Dialog(workspace).Run();
}
