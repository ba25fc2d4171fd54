#pragma once

#include <string>

#include "foundation/event.h"
#include "ui/controls/text_control.h"

/// A label. The text is shown as it is, without any marks of its own.
class JOV_ControlStaticText : public JOV_TextControl {
 public:
  using JOV_TextControl::JOV_TextControl;
  const char* GetViewClass() const override { return "QLabel"; }

  void SetText(const JOV_String& text) override;
};

/// A label that opens its web address when it is clicked, or else raises its event. The keyboard
/// reaches it too.
class JOV_ControlStaticLink : public JOV_ControlStaticText {
 public:
  using JOV_ControlStaticText::JOV_ControlStaticText;

  void SetText(const JOV_String& text) override;
  /// A null address is ignored, an empty one leaves clicks to the event.
  void SetUrl(const char* url);
  /// Addresses can differ by language.
  void SetUrlById(unsigned id) { SetUrl(JOV_String(id).GetString()); }

  JOT_Event<JOV_ControlStaticLink*> m_EventClick;

 protected:
  void OnCreate() override;

 private:
  void OnClick();

  std::string m_sUrl;
};

/// A frame with a title around other controls.
class JOV_ControlGroupBox : public JOV_Control {
 public:
  using JOV_Control::JOV_Control;

  void SetText(const JOV_String& title) override;
};
