/*
 * Carries text, picture and check state between the button controls and their Qt widgets. Each
 * method looks the widget up anew; without one, setters do nothing and getters answer unchecked.
 */
#include "ui/controls/button.h"

#include <QAbstractButton>
#include <QCheckBox>

#include "ui/native/control_impl.h"
#include "ui/native/pictures.h"

void JOV_ControlButton::SetText(const JOV_String& text) {
  if (auto* button = NativeView<QAbstractButton>(*this)) button->setText(WithoutShortcut(text));
}

void JOV_ControlButton::SetImage(const char* name) {
  if (auto* button = NativeView<QAbstractButton>(*this)) button->setIcon(GetPicture(name));
}

void JOV_ControlButtonSticky::OnCreate() {
  if (auto* button = NativeView<QAbstractButton>(*this)) button->setCheckable(true);
}

void JOV_ControlButtonSticky::SetCheck(bool check) {
  if (auto* button = NativeView<QAbstractButton>(*this)) button->setChecked(check);
}

bool JOV_ControlButtonSticky::GetCheck() const {
  const auto* button = NativeView<QAbstractButton>(*this);
  return button && button->isChecked();
}

void JOV_ControlCheckBox::OnCreate() {
  auto* box = NativeView<QCheckBox>(*this);
  if (!box) return;
  // Qt sends clicked for the user's click but not for setCheckState, so a mixed state set by the
  // program lasts until then. That click turns mixed into checked; later ones only switch between
  // on and off.
  QObject::connect(box, &QCheckBox::clicked, GetImpl(), [box] { box->setTristate(false); });
}

void JOV_ControlCheckBox::SetCheckState(int state) {
  auto* box = NativeView<QCheckBox>(*this);
  if (!box || state < kOff || state > kMixed) return;
  // Indexed by State, whose order isn't Qt's: there partially checked is 1 and checked 2.
  constexpr Qt::CheckState kStates[] = {Qt::Unchecked, Qt::Checked, Qt::PartiallyChecked};
  box->setCheckState(kStates[state]);
  box->setTristate(state == kMixed);
}

int JOV_ControlCheckBox::GetCheckState() const {
  const auto* box = NativeView<QCheckBox>(*this);
  if (!box || box->checkState() == Qt::Unchecked) return kOff;
  return box->checkState() == Qt::Checked ? kOn : kMixed;
}
