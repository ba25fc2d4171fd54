/*
 * Builds the lattice window, whose fields are bound to `m_Settings`, which the base class starts
 * from the first selected shape's lattice. ShowResult hands the result to the base class, then
 * draws a second preview from the same settings. The command row at the end opens the window.
 */
#include "document/objects/shape.h"
#include "effects/fills/attachment_dialog.h"

namespace {

enum LatticeTexts { kBothWays = 1370, kHorizontal = 1371, kVertical = 1372, kLattice = 119100 };
using Settings = JOV_VektLatticeSettings;

class JOV_VektLatticeDialog : public AttachmentDialog<Settings> {
 public:
  explicit JOV_VektLatticeDialog(Workspace& workspace)
      : AttachmentDialog(workspace, {"JOVNS_VektLatticeWindowController", kLattice, kLattice,
                                     FxWindow::kAlways}) {
    // `kAll` leaves remainder 0 and so shows as the first item, while 1 and 2 stand for
    // themselves; the setter turns 0 back into `kAll`.
    AddChoice('mLin',
              {[this] { return m_Settings.nLineTypes % Settings::kAll; },
               [this](int item) { m_Settings.nLineTypes = item == 0 ? Settings::kAll : item; }},
              {kBothWays, kHorizontal, kVertical});
    AddLength('eSzw', m_Settings.fWidth, {0.01, 100, 0.2, 1, 0.5}).WithSlider('lSzw', 2);
    AddLength('eGap', m_Settings.fGap, {0.01, 100, 0.2, 1, 0.5}).WithSlider('lGap', 2);
    AddDirection('eAng', m_Settings.fAngle, 5).WithSlider('lAng', 359, 0);
    AddDirection('eRot', m_Settings.fRotate, 5).WithSlider('lRot', 359, 0);
    AddFlag('cInv', m_Settings.bInverse);
  }

 private:
  /// Beside the result a piece of the lattice in its real size, as the material that is left.
  void ShowResult(ObjectChange::Objects scene, const OperationResult& result) override {
    FxDialog::ShowResult(std::move(scene), result);
    JOV_VektObjectShape sample;
    sample.GetOwnPaths().AddRect({0, 0, 380, 200});
    // The sample is laid uninverted on a copy; the inversion goes into the preview's look instead.
    Settings bars = m_Settings;
    bars.bInverse = false;
    sample.SetLatticeSettings(&bars);
    m_Sample.SetLook(Preview::Look::Material(m_Settings.bInverse));
    m_Sample.SetObjects({&sample});
  }

  Preview m_Sample{&m_Pane, 'uPrv'};
};

const CommandRows kCommands{{'mOLt', ShowFx<JOV_VektLatticeDialog>, HasShapesSelected}};

}  // namespace
