/*
 * Runs an editable QComboBox as a text field with suggestions. The combo box holds the list, while
 * m_Edit, attached to the box's own line edit, handles the text.
 */
#include "ui/controls/combo_box.h"

#include <QComboBox>
#include <QLineEdit>

#include "ui/native/control_impl.h"

void JOV_ControlComboBox::OnCreate() {
  auto* box = NativeView<QComboBox>(*this);
  if (!box) return;
  // Must come first: until then lineEdit() is null.
  box->setEditable(true);
  // Otherwise Enter would add the typed text to the list.
  box->setInsertPolicy(QComboBox::NoInsert);
  box->setCompleter(nullptr);
  // Qt would report a typed text that is among the suggestions as picked too.
  QObject::disconnect(box->lineEdit(), &QLineEdit::editingFinished, box, nullptr);
  m_Edit.Attach(GetParentDialog(), GetId(), std::make_unique<JOVNS_Control_Impl>(box->lineEdit()));
}

void JOV_ControlComboBox::AddString(const JOV_String& text) {
  auto* box = NativeView<QComboBox>(*this);
  if (!box) return;
  const JOV_String typed = m_Edit.GetText();
  box->addItem(ToQString(text));
  if (box->count() == 1) m_Edit.SetText(typed);  // else the first one would be put into the field
}

void JOV_ControlComboBox::AddSeparator() {
  if (auto* box = NativeView<QComboBox>(*this)) box->insertSeparator(box->count());
}

void JOV_ControlComboBox::DeleteString(long index) {
  auto* box = NativeView<QComboBox>(*this);
  if (box && index >= 0) box->removeItem(int(index));
}

void JOV_ControlComboBox::ResetContent() {
  if (auto* box = NativeView<QComboBox>(*this)) box->clear();
}

long JOV_ControlComboBox::GetCount() const {
  const auto* box = NativeView<QComboBox>(*this);
  return box ? box->count() : 0;
}

void JOV_ControlComboBox::SetCurSel(long index) {
  auto* box = NativeView<QComboBox>(*this);
  if (!box || index < 0 || index >= box->count()) return;
  box->setCurrentIndex(int(index));
  // Goes through m_Edit so that it forgets a number set before: after SetDouble(2.5), picking "4"
  // would else leave GetDouble at 2.5.
  m_Edit.SetText(ToText(box->itemText(int(index))));
}

long JOV_ControlComboBox::GetCurSel() const {
  const auto* box = NativeView<QComboBox>(*this);
  // Searches for the field's text, as the current index needn't follow typing. The whole text must
  // match, but not its case.
  return box ? box->findText(box->currentText(), Qt::MatchFixedString) : -1;
}
