/*
 * Two arrow buttons and the keys Up and Down report steps of +1 or -1 through Stepped; no value is
 * kept here. The buttons go through Step, which refuses a step while another is still being
 * handled; the keys don't.
 */
#include "ui/native/stepper.h"

#include <QKeyEvent>
#include <QPointer>
#include <QToolButton>
#include <QVBoxLayout>

#include "foundation/string.h"
#include "ui/native/control_impl.h"
#include "ui/native/form_loader.h"

namespace {
const FormView<JOVNS_EditNSStepper> s_formView;
}

JOVNS_EditNSStepper::JOVNS_EditNSStepper(QWidget* parent) : QWidget(parent) {
  setFocusPolicy(Qt::TabFocus);
  setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
  auto* layout = new QVBoxLayout(this);
  layout->setContentsMargins(0, 0, 0, 0);
  layout->setSpacing(0);
  const auto add = [&](Qt::ArrowType arrow, int direction, unsigned nameId) {
    auto* button = new QToolButton;
    button->setArrowType(arrow);
    button->setAutoRaise(true);
    button->setAutoRepeat(true);
    // The focus stays with the stepper, whose keyPressEvent handles the keys.
    button->setFocusPolicy(Qt::NoFocus);
    // With their size hints ignored the two share the height evenly, 12 each of the hint's 24.
    button->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    button->setAccessibleName(ToQString(JOV_String(nameId)));
    connect(button, &QToolButton::clicked, this, [=, this] { Step(*button, direction); });
    layout->addWidget(button);
  };
  add(Qt::UpArrow, +1, 90001);
  add(Qt::DownArrow, -1, 90002);
}

void JOVNS_EditNSStepper::Step(QToolButton& button, int direction) {
  // A window that a step has opened keeps the release of a held button from coming here.
  if (m_bStepping) return button.setDown(false);
  // A slot may delete this view, and m_bStepping must not be written then.
  const QPointer<JOVNS_EditNSStepper> alive = this;
  m_bStepping = true;
  Q_EMIT Stepped(direction);
  if (alive) m_bStepping = false;
}

QSize JOVNS_EditNSStepper::sizeHint() const { return {17, 24}; }

void JOVNS_EditNSStepper::keyPressEvent(QKeyEvent* event) {
  if (event->key() != Qt::Key_Up && event->key() != Qt::Key_Down)
    return QWidget::keyPressEvent(event);
  Q_EMIT Stepped(event->key() == Qt::Key_Up ? +1 : -1);
}
