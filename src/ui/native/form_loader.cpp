#include "ui/native/form_loader.h"

#include <QAbstractButton>
#include <QCheckBox>
#include <QComboBox>
#include <QDialog>
#include <QEvent>
#include <QFile>
#include <QLabel>
#include <QMouseEvent>
#include <QScrollArea>
#include <QScrollBar>
#include <QSlider>
#include <QStyleOptionSlider>
#include <QTabWidget>
#include <QUiLoader>
#include <algorithm>
#include <filesystem>
#include <map>
#include <string>

#include "foundation/files/path.h"
#include "foundation/localized_text.h"
#include "platform/folders.h"
#include "ui/native/form_body.h"
#include "ui/native/pictures.h"
#include "ui/native/plain_views.h"

namespace fs = std::filesystem;

namespace {

constexpr char kIdProperty[] = "tag";
constexpr char kPictureProperty[] = "picture";

const FormView<JOVNS_NSWindowTransparent> s_transparentWindow;
const FormView<JOVNS_DisabledOverlayNSView> s_overlay;

/// Where it can't scroll sideways, it is as wide as its content and the bar beside that, however
/// large the desktop's letters are.
class FormScrollArea : public QScrollArea {
 public:
  using QScrollArea::QScrollArea;

  QSize minimumSizeHint() const override {
    QSize size = QScrollArea::minimumSizeHint();
    if (widget() && horizontalScrollBarPolicy() == Qt::ScrollBarAlwaysOff)
      size.setWidth(widget()->minimumSizeHint().width() + verticalScrollBar()->sizeHint().width());
    return size;
  }

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override {
    if (event->type() == QEvent::LayoutRequest) updateGeometry();
    return QScrollArea::eventFilter(watched, event);
  }
};

/// It goes to where it is pressed and follows the mouse from there, as Qt's does for the middle
/// button. A press on the knob leaves the value.
class FormSlider : public QSlider {
 public:
  using QSlider::QSlider;

 protected:
  void mousePressEvent(QMouseEvent* event) override {
    QStyleOptionSlider option;
    initStyleOption(&option);
    const bool isOnKnob =
        style()
            ->subControlRect(QStyle::CC_Slider, &option, QStyle::SC_SliderHandle, this)
            .contains(event->position().toPoint());
    if (isOnKnob || event->buttons() != Qt::LeftButton || minimum() == maximum())
      return QSlider::mousePressEvent(event);
    setSliderDown(true);  // before it moves, so that all is one change
    QMouseEvent middle(event->type(), event->position(), event->scenePosition(),
                       event->globalPosition(), Qt::MiddleButton, Qt::MiddleButton,
                       event->modifiers(), event->pointingDevice());
    QSlider::mousePressEvent(&middle);
  }
};

class FormLoader : public QUiLoader {
 public:
  using QUiLoader::QUiLoader;

  QWidget* createWidget(const QString& className, QWidget* parent, const QString& name) override {
    const auto* own = ViewClassRow::Find(className.toStdString());
    QWidget* view = className == QLatin1String("QScrollArea") ? new FormScrollArea(parent)
                    : className == QLatin1String("QSlider")   ? new FormSlider(parent)
                    : own                                     ? own->make(parent)
                                                              : nullptr;
    if (!view) return QUiLoader::createWidget(className, parent, name);
    view->setObjectName(name);
    return view;
  }
};

QString Translate(const QString& english) {
  return QString::fromStdString(TranslateFormWords(english.toStdString()));
}

// Qt's own translation would take tags and the names of pictures for words too.
void TranslateWords(QWidget* form) {
  QList<QObject*> objects = form->findChildren<QObject*>();
  objects.append(form);
  for (QObject* object : objects) {
    for (const char* name :
         {"text", "title", "windowTitle", "toolTip", "placeholderText", "accessibleName"})
      if (const QString words = object->property(name).toString(); Translate(words) != words)
        object->setProperty(name, Translate(words));
    if (auto* list = qobject_cast<QComboBox*>(object))
      for (int i = 0; i < list->count(); ++i) list->setItemText(i, Translate(list->itemText(i)));
    if (auto* tabs = qobject_cast<QTabWidget*>(object))
      for (int i = 0; i < tabs->count(); ++i) tabs->setTabText(i, Translate(tabs->tabText(i)));
  }
}

bool HasWords(const QWidget* view) {
  const auto areWords = [](const QString& text) {  // not "+" or "B"
    return std::ranges::count_if(text, [](QChar c) { return c.isLetter(); }) > 1;
  };
  if (const auto* button = qobject_cast<const QAbstractButton*>(view))
    return areWords(button->text());
  return std::ranges::any_of(view->parentWidget()->findChildren<QLabel*>(), [&](QLabel* label) {
    return label->buddy() == view && areWords(label->text());
  });
}

bool IsLabel(const QWidget* view) {
  const auto* label = qobject_cast<const QLabel*>(view);
  return qobject_cast<const QCheckBox*>(view) ||
         (label && label->buddy() && label->sizePolicy().horizontalPolicy() == QSizePolicy::Fixed);
}

// Labels and boxes to which a window's form gives the same least width stand in a column. It is as
// wide as the longest of them, in any language.
void AlignLabels(QWidget* form) {
  std::map<int, QList<QWidget*>> columns;
  for (QWidget* view : form->findChildren<QWidget*>())
    if (view->minimumWidth() > 0 && IsLabel(view)) columns[view->minimumWidth()].append(view);
  for (const auto& [least, labels] : columns) {
    int width = least;
    for (const QWidget* label : labels) width = std::max(width, label->sizeHint().width());
    for (QWidget* label : labels) label->setMinimumWidth(width);
  }
}

// What forms say of the views of any class.
void Complete(QWidget* view) {
  if (auto* button = qobject_cast<QAbstractButton*>(view))
    if (const QByteArray name = view->property(kPictureProperty).toByteArray(); !name.isEmpty())
      button->setIcon(GetPicture(name.toStdString()));
  // A number's place is as wide as the longest one, which the form has, in any letters.
  if (const auto* label = qobject_cast<QLabel*>(view);
      label && label->minimumWidth() > 0 && !label->wordWrap())
    view->setMinimumWidth(std::max(label->minimumWidth(), label->sizeHint().width()));
  // A screen reader reads this in place of a control's text or its label's.
  if (view->accessibleName().isEmpty() && !HasWords(view)) view->setAccessibleName(view->toolTip());
}

}  // namespace

QWidget* LoadForm(const char* name) {
  const auto in = [name](const fs::path& folder) {
    return folder / "forms" / (std::string(name) + ".ui");
  };
  fs::path path = in(platform::GetFolder(platform::Folder::kResources));
  std::error_code error;
  if (const JOV_Path* language = GetLanguageFolder())
    if (const fs::path own = in(language->GetPathText()); fs::exists(own, error)) path = own;

  QFile file(path);
  if (!file.open(QIODevice::ReadOnly)) return nullptr;
  QWidget* form = FormLoader().load(&file);
  if (!form) return nullptr;
  if (GetLanguageFolder()) TranslateWords(form);
  if (qobject_cast<QDialog*>(form)) {
    AlignLabels(form);
    FormBody::AddTo(form);
  }
  for (QWidget* view : form->findChildren<QWidget*>()) Complete(view);
  return form;
}

QWidget* MakeView(const char* className) {
  QWidget* view = FormLoader().createWidget(QString::fromLatin1(className), nullptr, {});
  if (auto* label = qobject_cast<QLabel*>(view)) label->setWordWrap(true);
  if (auto* slider = qobject_cast<QSlider*>(view)) slider->setOrientation(Qt::Horizontal);
  return view;
}

long GetViewId(const QObject* view) {
  const QByteArray tag = view->property(kIdProperty).toString().toLatin1();
  if (tag.size() != 4) return 0;
  long id = 0;
  for (const char c : tag) id = id << 8 | static_cast<unsigned char>(c);
  return id;
}

void SetViewId(QObject* view, long id) {
  const char tag[] = {char(id >> 24), char(id >> 16), char(id >> 8), char(id)};
  view->setProperty(kIdProperty, QString::fromLatin1(tag, sizeof tag));
}
