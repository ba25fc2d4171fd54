#include "ui/controls/edit_box.h"

#include <QApplication>
#include <QComboBox>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLineEdit>
#include <QTimer>
#include <QToolTip>
#include <QValidator>

#include "foundation/number_text.h"
#include "ui/dialog.h"
#include "ui/native/composed_text.h"
#include "ui/native/control_impl.h"
#include "ui/native/stepper.h"
#include "ui/refused_edit.h"

namespace {

enum Texts : unsigned { kUnread = 132700 };

void ShowUnread(QLineEdit* field, const QString& told) {
  // A button that goes up takes a tip away.
  if (QApplication::mouseButtons())
    return QTimer::singleShot(20, field, [field, told] { ShowUnread(field, told); });
  if (!field->isVisible()) return;
  // So does the pointer when the tip comes up under it, as on the next field that was clicked.
  const bool bAbove = field->mapFromGlobal(QCursor::pos()).y() > field->height();
  const int y = bAbove ? -field->height() * 3 / 2 : field->height() / 2;
  QToolTip::showText(field->mapToGlobal(QPoint(0, y)), told, field);
}

void TellUnread(QLineEdit* field, const QString& typed) {
  const auto show = [field, told = FormatString(kUnread, typed.toUtf8().constData())] {
    ShowUnread(field, ToQString(told));
  };
  // With the next change of focus a tip would be gone.
  QMetaObject::invokeMethod(field, show, Qt::QueuedConnection);
}

/// Japanese and Chinese keyboards type digits as wide as their other signs, and others for the
/// point and the minus.
QChar Narrow(QChar c) {
  constexpr char16_t kFirst = 0xFF01, kLast = 0xFF5E;
  constexpr std::pair<char16_t, char> kOthers[] = {{0x3002, '.'}, {0xFF61, '.'}, {0x30FC, '-'},
                                                   {0xFF70, '-'}, {0x2212, '-'}, {0x3000, ' '}};
  for (const auto& [wide, narrow] : kOthers)
    if (c == wide) return QLatin1Char(narrow);
  return c >= kFirst && c <= kLast ? QChar(char16_t(c.unicode() - kFirst + '!')) : c;
}

QString Narrow(QString text) {
  for (QChar& c : text) c = Narrow(c);
  return text;
}

/// Refuses what the control doesn't take, typed or pasted. Only what is new counts: what the
/// program has shown stays whatever it is.
class TypingFilter : public QValidator {
 public:
  TypingFilter(const JOV_ControlEditBox& box, QLineEdit* field, QObject* parent)
      : QValidator(parent), m_Box(box), m_pField(field) {
    const auto follow = [this] {
      m_sKept = m_pField->text();
      m_sKept.remove(m_pField->selectionStart(), m_pField->selectionLength());
    };
    follow();
    connect(field, &QLineEdit::textChanged, this, follow);
    connect(field, &QLineEdit::selectionChanged, this, follow);
  }

  State validate(QString& text, int&) const override {
    const auto begin = std::mismatch(text.begin(), text.end(), m_sKept.begin(), m_sKept.end());
    const auto end = std::mismatch(
        std::make_reverse_iterator(text.end()), std::make_reverse_iterator(begin.first),
        std::make_reverse_iterator(m_sKept.end()), std::make_reverse_iterator(begin.second));
    const bool valid = std::all_of(begin.first, end.first.base(), [this](QChar c) {
      return m_Box.IsValidChar((m_Box.TakesNumbers() ? Narrow(c) : c).unicode());
    });
    const QString typed(begin.first, end.first.base() - begin.first);
    if (!valid && m_Box.TakesNumbers()) {
      TellUnread(m_pField, typed);
      if (text != typed) m_sRefused = typed;
    } else if (!typed.isEmpty()) {
      if (text == typed) m_sRefused.clear();
      m_bWentOn = !m_sRefused.isEmpty();
    }
    return valid ? Acceptable : Invalid;
  }

  /// What was refused behind a part of the number, when more was typed: 20+5 has become 205 then.
  QString TakeMisread() {
    const QString refused = std::exchange(m_sRefused, {});
    return std::exchange(m_bWentOn, false) ? refused : QString();
  }

 private:
  const JOV_ControlEditBox& m_Box;
  QLineEdit* m_pField;
  QString m_sKept;  // what typing doesn't replace
  mutable QString m_sRefused;
  mutable bool m_bWentOn = false;
};

/// Turns a typed comma into the decimal point and the keys Up and Down into steps. A double click
/// takes the whole number or choice, of which Qt would take the part on one side of the point or
/// "%".
class FieldKeys : public QObject {
 public:
  FieldKeys(JOV_ControlEditBox& box, QLineEdit* field, QObject* parent)
      : QObject(parent), m_Box(box), m_pField(field) {
    field->installEventFilter(this);
  }

  bool eventFilter(QObject*, QEvent* event) override {
    if (event->type() == QEvent::MouseButtonDblClick)
      m_bWhole = m_Box.TakesNumbers() || qobject_cast<QComboBox*>(m_pField->parent());
    // Not earlier: the hand may still move.
    if (event->type() == QEvent::MouseButtonRelease && std::exchange(m_bWhole, false))
      m_pField->selectAll();
    if (event->type() != QEvent::KeyPress) return false;
    const auto* key = static_cast<QKeyEvent*>(event);
    if (key->text() == QLatin1String(",") && !m_Box.IsValidChar(',') && m_Box.IsValidChar('.')) {
      m_pField->insert(QStringLiteral("."));
      return true;
    }
    if (key->key() != Qt::Key_Up && key->key() != Qt::Key_Down) return false;
    if (!m_pField->findChild<JOVNS_EditNSStepper*>()) return false;
    m_Box.OnSpin(key->key() == Qt::Key_Up ? +1 : -1);
    return true;
  }

 private:
  JOV_ControlEditBox& m_Box;
  QLineEdit* m_pField;
  bool m_bWhole = false;
};

}  // namespace

void JOV_ControlEditBox::OnCreate() {
  auto* field = NativeView<QLineEdit>(*this);
  if (!field) return;
  auto* filter = new TypingFilter(*this, field, GetImpl());
  field->setValidator(filter);
  new FieldKeys(*this, field, GetImpl());
  QObject::connect(field, &QLineEdit::textEdited, GetImpl(), [this] {
    m_bShowsNumber = false;
    m_EventTyped.Fire(this);
  });
  QObject::connect(field, &QLineEdit::editingFinished, GetImpl(), [this, field, filter] {
    const QString misread = filter->TakeMisread();
    if (!field->isModified()) return;
    field->setModified(false);
    double read = 0;
    const bool unread = !misread.isEmpty() ||
                        (TakesNumbers() && !field->text().isEmpty() && !GetDoubleChecked(read));
    if (unread) {
      RefuseEdit(*GetParentDialog(), GetId());
      TellUnread(field, misread.isEmpty() ? field->text() : misread);
      while (field->isUndoAvailable()) field->undo();
      field->setModified(false);  // else as many letters typed next would count as none
      Redisplay();
    }
    if (const QString narrow = Narrow(field->text()); TakesNumbers() && narrow != field->text())
      field->setText(narrow);
    if (field->hasFocus()) field->selectAll();
    if (GetParentDialog()) GetParentDialog()->OnEditEnd(GetId());
  });
}

void JOV_ControlEditBox::SetText(const JOV_String& text) {
  m_bShowsNumber = false;
  m_fNumber = NAN;
  auto* field = NativeView<QLineEdit>(*this);
  if (!field) return;
  const QValidator* filter = field->validator();
  field->setValidator(nullptr);
  field->setText(ToQString(text));
  field->setValidator(filter);
  field->home(false);  // a long text shows its start
  // What is typed next takes its place.
  if (field->hasFocus()) field->selectAll();
}

JOV_String JOV_ControlEditBox::GetText() const {
  const auto* field = NativeView<QLineEdit>(*this);
  if (TakesNumbers()) return GetNumberText();
  return field ? ToText(field->text()) : JOV_String();
}

JOV_String JOV_ControlEditBox::GetNumberText() const {
  const auto* field = NativeView<QLineEdit>(*this);
  return field ? ToText(Narrow(field->text())) : JOV_String();
}

void JOV_ControlEditBox::SetDouble(double value, int decimals, int width) {
  ShowNumber(value, decimals, width, "");
}

void JOV_ControlEditBox::ShowNumber(double value, int decimals, int width,
                                    std::string_view suffix) {
  // A hair below 0 isn't "-0.00".
  const double shown = std::nearbyint(value * std::pow(10, decimals)) == 0 ? 0 : value;
  JOV_ControlEditBox::SetText(
      FormatString("%*.*f%.*s", width, decimals, shown, int(suffix.size()), suffix.data()));
  m_bShowsNumber = true;
  m_fNumber = value;
}

bool JOV_ControlEditBox::GetShownNumber(double& value) const {
  if (m_bShowsNumber) value = m_fNumber;
  return m_bShowsNumber;
}

long JOV_ControlEditBox::GetInt() const {
  long value = 0;
  GetIntChecked(value);
  return value;
}

double JOV_ControlEditBox::GetDouble() const {
  double value = 0;
  GetDoubleChecked(value);
  return value;
}

bool JOV_ControlEditBox::GetIntChecked(long& value) const {
  double number = 0;
  // What is shown counts for whole numbers: 2.7 without decimals is a 3.
  if (!(m_bShowsNumber ? TextToDoubleC(GetNumberText(), number) : GetDoubleChecked(number)))
    return false;
  constexpr double kMost = 1e15;  // far beyond any number of the program and exact in both types
  value = static_cast<long>(std::clamp(number, -kMost, kMost));
  return true;
}

bool JOV_ControlEditBox::GetDoubleChecked(double& value) const {
  return GetShownNumber(value) || TextToDoubleC(GetNumberText(), value);
}

bool JOV_ControlEditBox::IsValidChar(char16_t c) const {
  const bool digit = c >= '0' && c <= '9';
  switch (m_nFilter) {
    case kLetters:
      return QChar(c).isLetter();
    case kSignedInteger:
      return digit || c == '-';
    case kInteger:
      return digit;
    case kSignedDecimal:
      return digit || c == '-' || c == '.';
    case kDecimal:
      return digit || c == '.';
    case kName:
      return digit || c == '_' || QChar(c).isLetter();
    default:
      return true;
  }
}

void JOV_ControlEditBox::AttachSpinner(double min, double max, double step) {
  SetSpinRange(min, max, step);
  auto* field = NativeView<QLineEdit>(*this);
  if (!field || field->findChild<JOVNS_EditNSStepper*>()) return;
  auto* arrows = new JOVNS_EditNSStepper;
  arrows->setFocusPolicy(Qt::NoFocus);
  auto* layout = new QHBoxLayout(field);
  layout->setContentsMargins(0, 1, 1, 1);
  layout->addStretch();
  layout->addWidget(arrows);
  arrows->show();
  field->setTextMargins(0, 0, arrows->sizeHint().width(), 0);
  QObject::connect(arrows, &JOVNS_EditNSStepper::Stepped, GetImpl(),
                   [this](int direction) { OnSpin(direction); });
}

void JOV_ControlEditBox::SetSpinRange(double min, double max, double step) {
  m_fMin = min;
  m_fMax = max;
  if (step != 0) m_fStep = step;
}

void JOV_ControlEditBox::OnSpin(int direction) {
  AskForComposedText();
  const bool whole = m_nFilter == kSignedInteger || m_nFilter == kInteger;
  if (TakesNumbers() && !GetText().IsEmpty()) {
    const double from = whole ? double(GetInt()) : GetDouble();
    const double step = whole ? std::max(1.0, std::trunc(m_fStep)) : m_fStep;
    // Only the limit ahead counts, so that a number from outside the range comes back in steps, and
    // one that is beyond it already stays.
    const double value = direction > 0 ? std::max(from, std::min(from + step, m_fMax))
                                       : std::min(from, std::max(from - step, m_fMin));
    whole ? SetInt(static_cast<long>(value)) : SetDouble(value, m_nDecimals);
  }
  if (!m_EventChange.IsEmpty()) {
    m_EventChange.Raise(this);
  } else if (GetParentDialog()) {
    GetParentDialog()->OnEditEnd(GetId());
  }
}
