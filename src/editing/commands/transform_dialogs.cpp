// Moving, scaling and turning the selection by numbers.

#include <cmath>

#include "document/data.h"
#include "document/pages/page.h"
#include "geometry/units.h"
#include "ui/controls/button.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/measure_edit_box.h"
#include "ui/controls/static_text.h"
#include "ui/dialog.h"
#include "ui/dialogs/message_box.h"
#include "workspace/length_fields.h"
#include "workspace/settings/app_settings.h"
#include "workspace/tables/command_table.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

using Point = JOV_Point<double>;

enum Texts : unsigned {
  kRotateChoice = 1021,
  kSkewChoice = 1022,
  kToSize = 1188,
  kByPercent = 1189,
  kToPosition = 1190,
  kByOffset = 1191,
  kMoveStep = 4057,
  kScaleStep = 4059,
  kRotateStep = 4060,
  kCheckTitle = 10001,
  kImpossible = 109010,
};

/// Apply shows the fields' values on the page, each time from where the objects were at first. OK
/// makes that one undo step, and every other end takes it back.
class TransformDialog : public JOV_Dialog {
 public:
  // The undo step is opened along with the dialog, before any field can act, so its starting state
  // is the untouched one. The units are read once and hold for as long as the dialog is open.
  TransformDialog(Workspace& workspace, unsigned undoText, long applyButton)
      : m_Workspace(workspace),
        m_Settings(workspace.GetSettings()),
        m_nUnits(workspace.GetCurrentData()->GetUnits()),
        m_nApplyButton(applyButton),
        m_Step(workspace, undoText) {}

  void Run(const char* form) {
    if (DoModal(form, m_Workspace.GetOwner()) == 'ok  ') m_Step.Commit();
  }

 protected:
  /// False for values that the objects can't follow.
  virtual bool Transform(JOV_VektSelection& selection) = 0;

  // Derived dialogs handle their own controls first and then pass the id on to here, or their
  // Apply button would do nothing.
  bool OnCommand(long id) override {
    if (id == m_nApplyButton) UpdateData();
    return id == m_nApplyButton;
  }
  void ShowLengthIn(JOV_ControlEditBoxMeasure& field, double inches, double least) const {
    // Indexed by the number of the unit, so the order has to match DocumentUnits.
    constexpr double kSteps[] = {0.25, 1, 0.5};
    field.SetSpinRange(least, 1000, kSteps[int(m_nUnits)]);
    ShowLength(field, m_nUnits, inches, 3);
  }

  Workspace& m_Workspace;
  JOV_VektAppSettings& m_Settings;
  const DocumentUnits m_nUnits;

 private:
  bool UpdateData() final {
    // Going back first keeps repeated use of Apply from adding up: a move by 1 inch applied twice
    // is still 1 inch.
    m_Step.Restore();
    m_Workspace.Notify(Workspace::kObjects);
    if (Transform(*m_Workspace.GetSelection())) return true;
    // Transform may fail after it has changed some of the objects, so these changes are taken back
    // before the message appears.
    m_Step.Restore();
    JOV_MessageBox(this, kCheckTitle, kImpossible);
    return false;
  }

  const long m_nApplyButton;
  UndoScope m_Step;
};

class JOV_VektObjectMoveDialog : public TransformDialog {
 public:
  // The position is taken at opening and not read again, since after Apply the selection lies
  // elsewhere while the fields still refer to the start.
  explicit JOV_VektObjectMoveDialog(Workspace& workspace)
      : TransformDialog(workspace, kMoveStep, 'bOma'),
        m_Start(workspace.GetSelection()->GetPosition()) {}

 private:
  void InitControls() override {
    m_Mode.AddStringById(kToPosition);
    m_Mode.AddStringById(kByOffset);
    m_Mode.SetCurSel(m_Settings.m_MoveMemory.choice);
    for (auto* field : {&m_X, &m_Y}) {
      field->SetFilter(field->kSignedDecimal);
      field->AttachSpinner(-1000, 1000);
    }
  }
  // Also runs when the mode changes: the numbers mean something else then, so both fields return
  // to the values for no move.
  void UpdateControls() override {
    ShowLengthIn(m_X, GetUnmoved().x, -1000);
    ShowLengthIn(m_Y, GetUnmoved().y, -1000);
  }
  bool OnCommand(long id) override {
    if (id == m_Mode.GetId()) UpdateControls();
    return TransformDialog::OnCommand(id);
  }

  void OnEditEnd(long id) override {
    JOV_ControlEditBoxMeasure& field = id == m_X.GetId() ? m_X : m_Y;
    // Writes the length back in its usual form. Text that can't be read is left as it stands.
    if (double inches = 0; ReadLength(field, m_nUnits, inches)) ShowLengthIn(field, inches, -1000);
  }

  /// What the fields hold for no move at all.
  Point GetUnmoved() const { return m_Mode.GetCurSel() == 0 ? m_Start : Point(); }

  // Both modes come down to one difference from GetUnmoved. With the start at x = 2, a 5 in the
  // field moves by 3 as a position and by 5 as an offset. Starting from the unmoved point, a
  // coordinate that ReadLength leaves untouched gives a difference of zero.
  bool Transform(JOV_VektSelection& selection) override {
    m_Settings.m_MoveMemory.choice = int(m_Mode.GetCurSel());
    Point value = GetUnmoved();
    ReadLength(m_X, m_nUnits, value.x);
    ReadLength(m_Y, m_nUnits, value.y);
    return selection.Move(value.x - GetUnmoved().x, value.y - GetUnmoved().y);
  }

  const Point m_Start;
  JOV_ControlDropList m_Mode{this, 'mOmt'};
  JOV_ControlEditBoxMeasure m_X{this, 'eOmx'};
  JOV_ControlEditBoxMeasure m_Y{this, 'eOmy'};
};

class JOV_VektObjectRotateDialog : public TransformDialog {
 public:
  explicit JOV_VektObjectRotateDialog(Workspace& workspace)
      : TransformDialog(workspace, kRotateStep, 'bOra') {}

 private:
  void InitControls() override {
    m_Mode.AddStringById(kRotateChoice);
    m_Mode.AddStringById(kSkewChoice);
    m_Mode.SetCurSel(m_Settings.m_RotateMemory.choice);
    for (auto* field : {&m_Angle, &m_Skew}) {
      field->SetFilter(field->kSignedDecimal);
      field->AttachSpinner(-360, 360, 5);
    }
    // The memory's x and y hold angles here, in the order in which Transform stores them; the
    // scaling dialog keeps inches in its own.
    m_Angle.SetDouble(m_Settings.m_RotateMemory.x, 2);
    m_Skew.SetDouble(m_Settings.m_RotateMemory.y, 2);
  }
  // Plain turning has one angle, so the second field and its label are shown for skewing only.
  void UpdateControls() override {
    m_Skew.Show(IsSkew());
    m_SkewLabel.Show(IsSkew());
  }
  bool OnCommand(long id) override {
    if (id == m_Mode.GetId()) UpdateControls();
    return TransformDialog::OnCommand(id);
  }

  bool IsSkew() const { return m_Mode.GetCurSel() == 1; }

  bool Transform(JOV_VektSelection& selection) override {
    // Without skew both axes turn by the same angle, the difference is 0 and its cosine 1, so
    // plain turning passes the check below. An angle of 90 with a skew of 0 has a cosine of 0 and
    // is refused.
    const double angle = m_Angle.GetDouble(), skew = IsSkew() ? m_Skew.GetDouble() : angle;
    // With the two axes on one line the objects would be flat for good.
    if (std::abs(std::cos((angle - skew) * kDegree)) < 1e-3) return false;
    // Keeps the hidden field in step, so that a change to skewing starts from the angle last
    // applied.
    m_Skew.SetDouble(skew, 2);
    m_Settings.m_RotateMemory = {IsSkew(), angle, skew};
    // Must come before the rotate type is set: turning by nothing shouldn't change the objects'
    // type either.
    if (angle == 0 && skew == 0) return true;
    selection.Set(&JOV_VektObject::SetRotateType,
                  IsSkew() ? JOV_VektObject::kSkew : JOV_VektObject::kAngle);
    // The fields count the other way round from Rotate, hence the minus signs: 30 in the field
    // becomes -30 for both axes.
    return selection.Rotate(-angle, -skew, selection.GetCenter());
  }

  JOV_ControlDropList m_Mode{this, 'mOrt'};
  JOV_ControlEditBox m_Angle{this, 'eOra'};
  JOV_ControlEditBox m_Skew{this, 'eOrs'};
  JOV_ControlStaticText m_SkewLabel{this, 'sOrs'};
};

// Scales by two factors relative to the size at opening. The factors are the real state and the
// fields only show them, as lengths or percentages, so a change of mode loses nothing. An edit
// runs through ReadSide into a factor, then KeepRatio, then back into both fields.
class JOV_VektObjectScaleDialog : public TransformDialog {
 public:
  explicit JOV_VektObjectScaleDialog(Workspace& workspace)
      : TransformDialog(workspace, kScaleStep, 'bOsa'),
        m_StartSize(workspace.GetSelection()->GetSize()) {}

 private:
  void InitControls() override {
    m_Mode.AddStringById(kToSize);
    m_Mode.AddStringById(kByPercent);
    m_Mode.SetCurSel(m_Settings.m_ScaleMemory.choice);
    m_KeepProportions.SetCheck(m_Settings.m_ScaleMemory.checked);
    for (auto* field : {&m_Width, &m_Height}) field->AttachSpinner(0.1, 1000);
  }
  void UpdateControls() override {
    ShowSide(m_Width, m_Factors.x, m_StartSize.x);
    ShowSide(m_Height, m_Factors.y, m_StartSize.y);
  }
  // The side edited last leads. If the selection was 4 by 2 and the width is set to 6, the factor
  // is 1.5; with proportions kept the height takes it over and shows 3.
  void OnEditEnd(long id) override {
    m_bHeightLeads = id == m_Height.GetId();
    if (m_bHeightLeads)
      ReadSide(m_Height, m_Factors.y, m_StartSize.y);
    else
      ReadSide(m_Width, m_Factors.x, m_StartSize.x);
    FollowLeadingSide();
  }
  bool OnCommand(long id) override {
    // Ticking the box applies the leading factor to both sides at once; a new mode only needs the
    // fields rewritten, and this does that too.
    if (id == m_Mode.GetId() || id == m_KeepProportions.GetId()) FollowLeadingSide();
    return TransformDialog::OnCommand(id);
  }

  bool IsPercent() const { return m_Mode.GetCurSel() == 1; }
  Point KeepRatio(Point factors) const {
    const double leading = m_bHeightLeads ? factors.y : factors.x;
    return m_KeepProportions.GetCheck() ? Point(leading, leading) : factors;
  }
  void FollowLeadingSide() {
    m_Factors = KeepRatio(m_Factors);
    UpdateControls();
  }
  void ShowSide(JOV_ControlEditBoxMeasure& field, double factor, double start) const;
  /// What is no size above nothing leaves the factor.
  void ReadSide(const JOV_ControlEditBoxMeasure& field, double& factor, double start) const;
  bool Scale(JOV_VektSelection& objects, Point factors) const;
  bool ScaleAsAsked(JOV_VektSelection& objects) const;
  bool Transform(JOV_VektSelection& selection) override;

  const Point m_StartSize;
  // Relative to m_StartSize, with 1 for unchanged, whichever mode the fields are in.
  Point m_Factors{1, 1};
  bool m_bHeightLeads = false;
  JOV_ControlDropList m_Mode{this, 'mOst'};
  JOV_ControlEditBoxMeasure m_Width{this, 'eOsw'};
  JOV_ControlEditBoxMeasure m_Height{this, 'eOsh'};
  JOV_ControlCheckBox m_KeepProportions{this, 'cOsp'};
  JOV_ControlCheckBox m_AllPages{this, 'cAll'};
  JOV_ControlCheckBox m_Individually{this, 'cInd'};
};

// A factor of 1.5 on a start of 4 inches shows as 150 percent or as 6 inches in the document's
// unit. Unit and spin range are set each time because the same field serves both modes.
void JOV_VektObjectScaleDialog::ShowSide(JOV_ControlEditBoxMeasure& field, double factor,
                                         double start) const {
  if (!IsPercent()) return ShowLengthIn(field, start * factor, 0.1);
  field.SetUnit(field.kPercent, false);
  field.SetSpinRange(1, 1000, 5);
  field.SetDouble(factor * 100, 2);
}

void JOV_VektObjectScaleDialog::ReadSide(const JOV_ControlEditBoxMeasure& field, double& factor,
                                         double start) const {
  // What the field would show at factor 1. For 4 inches at 2.54 units to the inch that is 10.16,
  // so 5.08 typed in gives 0.5. A side without extent, such as the height of a level line, makes
  // it 0, and the check below then avoids dividing by it.
  const double whole = IsPercent() ? 100 : start * GetUnitsPerInch(m_nUnits);
  if (double value = 0; field.GetDoubleChecked(value) && value > 0 && whole > 0)
    factor = value / whole;
}

// Multiplies the objects' present size. As UpdateData has restored them beforehand, that is the
// size they had at the start.
bool JOV_VektObjectScaleDialog::Scale(JOV_VektSelection& objects, Point factors) const {
  const Point size = objects.GetSize();
  return objects.SetSize(false, m_Settings.scale_stroke, size.x * factors.x, size.y * factors.y);
}

bool JOV_VektObjectScaleDialog::ScaleAsAsked(JOV_VektSelection& objects) const {
  if (!m_Individually.GetCheck()) return Scale(objects, m_Factors);
  // Stops at the first object that fails, with the earlier ones already scaled; UpdateData's
  // second Restore undoes them.
  return std::ranges::all_of(objects.GetThings(), [this](JOV_VektObject* object) {
    JOV_VektSelection one;
    one.Add(object);
    if (IsPercent()) return Scale(one, m_Factors);
    // When sizes are given, each object gets its own factors to reach the same target. For a
    // target width of 4, an object of 2 by 1 gets 2; with the width leading and proportions kept
    // it ends up 4 by 2. A side without extent keeps 1.
    const auto toReach = [](double wanted, double own) { return own > 0 ? wanted / own : 1; };
    return Scale(one, KeepRatio({toReach(m_StartSize.x * m_Factors.x, object->GetSize().x),
                                 toReach(m_StartSize.y * m_Factors.y, object->GetSize().y)}));
  });
}

bool JOV_VektObjectScaleDialog::Transform(JOV_VektSelection& selection) {
  // Stored in inches even in percent mode, and before scaling, so that refused values are
  // remembered as well.
  m_Settings.m_ScaleMemory = {IsPercent(), m_StartSize.x * m_Factors.x, m_StartSize.y * m_Factors.y,
                              m_KeepProportions.GetCheck()};
  // Has to precede the scaling, which works on these same objects. Factors of 1 leave their
  // setting alone.
  if (!m_Individually.GetCheck() && m_Factors != Point(1, 1))
    selection.Set(&JOV_VektObject::SetKeepAspectRatio, m_KeepProportions.GetCheck());
  if (!ScaleAsAsked(selection)) return false;
  if (!m_AllPages.GetCheck()) return true;
  // On the other pages the top-level objects are taken whether or not they are selected. Unless
  // scaled individually, they grow together by the factors and not to the size in the fields: 10
  // inches at 1.5 become 15. The current page adds nothing, as its selection has been scaled
  // above.
  return std::ranges::all_of(m_Workspace.GetCurrentData()->GetPages(), [this](const auto& page) {
    JOV_VektSelection all;
    if (page.get() != m_Workspace.GetCurrentPage())
      for (const auto& object : page->GetRoot().GetChildren()) all.Add(object.get());
    return ScaleAsAsked(all);
  });
}

// The temporary dialog lives until Run returns, and its undo step with it. HasSelection is needed
// because the constructors dereference the document's data and the selection. The form name is
// captured as a pointer, so it has to be a literal.
template <class Dialog>
Command Opening(long code, const char* form) {
  return {code, [form](Workspace& workspace) { Dialog(workspace).Run(form); }, HasSelection};
}

const CommandRows kCommands{
    Opening<JOV_VektObjectMoveDialog>('mOtm', "JOVNS_VektObjectMoveWindowController"),
    Opening<JOV_VektObjectRotateDialog>('mOtr', "JOVNS_VektObjectRotateWindowController"),
    Opening<JOV_VektObjectScaleDialog>('mOts', "JOVNS_VektObjectScaleWindowController"),
};

}  // namespace
