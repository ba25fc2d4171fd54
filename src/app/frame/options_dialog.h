#pragma once

#include <list>

#include "document/data.h"
#include "ui/controls/button.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/measure_edit_box.h"
#include "ui/controls/tab.h"
#include "ui/dialog.h"

class JOV_VektAppSettings;
class Workspace;
struct Language;

/// A page of the options window. It shows those check boxes of options_dialog.cpp that its form
/// has.
class JOV_VektOptionsPane : public JOV_Dialog {
 public:
  virtual void LoadFromSettings(const JOV_VektAppSettings& settings);
  virtual void StoreInSettings(JOV_VektAppSettings& settings) const;

 protected:
  void InitControls() override;

 private:
  std::list<JOV_ControlCheckBox> m_Checks;
};

class JOV_VektOptionsGeneralPane : public JOV_VektOptionsPane {
 public:
  void LoadFromSettings(const JOV_VektAppSettings& settings) override;
  void StoreInSettings(JOV_VektAppSettings& settings) const override;
  /// The language is no preference that has a default: it is shown and taken by itself.
  void ShowLanguage(const Language& language);
  const Language& GetChosenLanguage() const;

 private:
  void InitControls() override;
  bool OnCommand(long id) override;

  JOV_ControlDropList m_SvgDpi{this, 'mDpi'}, m_Language{this, 'mLng'};
  JOV_ControlEditBox m_Library{this, 'eLib'}, m_Artwork{this, 'eArt'};  // empty for the usual ones
};

class JOV_VektOptionsEditPane : public JOV_VektOptionsPane {
 public:
  explicit JOV_VektOptionsEditPane(DocumentUnits units) : m_nUnits(units) {}

  void LoadFromSettings(const JOV_VektAppSettings& settings) override;
  void StoreInSettings(JOV_VektAppSettings& settings) const override;

 private:
  void InitControls() override;
  void OnEditEnd(long id) override;

  DocumentUnits m_nUnits;
  JOV_ControlEditBoxMeasure m_ShadowSize{this, 'eShz'};
  JOV_ControlEditBoxMeasure m_Nudge{this, 'eNud'};
  JOV_ControlEditBoxMeasure m_ArrowKeys{this, 'eArr'};
  JOV_ControlEditBox m_Angle{this, 'eAng'};
  JOV_ControlEditBox m_Simplify{this, 'eSmp'};
};

/// The choice between two generations of machines, for an edition that has both:
/// "JOVNS_VektOptionsCutterViewController".
class JOV_VektOptionsCutterPane : public JOV_Dialog {
 private:
  void InitControls() override;

  JOV_ControlDropList m_Version{this, 'mCev'};
};

/// The preferences; they change only with OK.
class JOV_VektOptionsDialog : public JOV_Dialog {
 public:
  explicit JOV_VektOptionsDialog(Workspace& workspace, long initialTab = 0);

 private:
  void InitControls() override;
  bool UpdateData() override;
  bool OnCommand(long id) override;
  void LoadFromSettings(const JOV_VektAppSettings& settings);

  Workspace& m_Workspace;
  long m_nInitialTab;
  JOV_ControlTab m_Tab{this, 'tbPf'};
  JOV_VektOptionsGeneralPane m_GeneralPane;
  JOV_VektOptionsEditPane m_EditPane;
};
