/*
 * Puts text into labels, links and group boxes. A link's text is wrapped as an HTML anchor, whose
 * activation comes back to OnClick.
 */
#include "ui/controls/static_text.h"

#include <QGroupBox>
#include <QLabel>

#include "platform/system.h"
#include "ui/native/control_impl.h"

void JOV_ControlStaticText::SetText(const JOV_String& text) {
  auto* label = NativeView<QLabel>(*this);
  if (!label) return;
  label->setTextFormat(Qt::PlainText);
  // A QLabel with a buddy reads & as a shortcut mark; without one it shows it.
  label->setText(label->buddy() ? WithoutShortcut(text) : ToQString(text));
}

void JOV_ControlStaticLink::OnCreate() {
  auto* label = NativeView<QLabel>(*this);
  if (!label) return;
  label->setTextInteractionFlags(Qt::LinksAccessibleByMouse | Qt::LinksAccessibleByKeyboard);
  // The label's present text is set again so that it becomes a link.
  SetText(ToText(label->text()));
  QObject::connect(label, &QLabel::linkActivated, GetImpl(), [this] { OnClick(); });
}

void JOV_ControlStaticLink::SetText(const JOV_String& text) {
  auto* label = NativeView<QLabel>(*this);
  if (!label) return;
  label->setTextFormat(Qt::RichText);
  // The anchor's target is a dummy, the address is in m_sUrl. Escaping keeps a text such as A < B
  // from being read as markup.
  label->setText(QStringLiteral("<a href=\"#\">%1</a>").arg(ToQString(text).toHtmlEscaped()));
  label->setAccessibleName(ToQString(text));
}

void JOV_ControlStaticLink::SetUrl(const char* url) {
  if (url) m_sUrl = url;
}

void JOV_ControlStaticLink::OnClick() {
  if (m_sUrl.empty()) {
    m_EventClick.Raise(this);
  } else {
    platform::OpenWithDefaultApp(m_sUrl);
  }
}

void JOV_ControlGroupBox::SetText(const JOV_String& title) {
  if (auto* box = NativeView<QGroupBox>(*this)) box->setTitle(WithoutShortcut(title));
}
