#pragma once

#include <QWidget>
#include <string>

#include "foundation/table_row.h"

/// Builds the widgets of a form, resources/forms/<name>.ui, or of the chosen language's own version
/// of it; the name can be a whole path. Null when there is none or it can't be read. The caller
/// owns the result.
///
/// The outermost widget is a QDialog for windows and a QWidget for panes. Forms say two things in
/// dynamic properties: `tag`, the id by which a control is bound, and `picture`, the name of the
/// program's picture that a button shows. A button without a text needs a tool tip, which screen
/// readers read too.
QWidget* LoadForm(const char* name);

/// A single view of a class that forms can name; null when there is none of this name.
QWidget* MakeView(const char* className);

/// The id that a form gives to a view or a menu item: its dynamic property `tag`, a text of four
/// characters. 0 when it has none.
long GetViewId(const QObject* view);
void SetViewId(QObject* view, long id);

struct ViewClass {
  std::string name;
  QWidget* (*make)(QWidget* parent);
};
using ViewClassRow = TableRow<ViewClass, &ViewClass::name>;

/// Lets forms name a view class of the program's own as a custom widget. It stands in the source
/// file of the control that uses the class:
///
///     const FormView<JOVNS_NSScrollView> s_formView;
template <class View>
struct FormView : ViewClassRow {
  FormView()
      : ViewClassRow({View::staticMetaObject.className(),
                      [](QWidget* parent) -> QWidget* { return new View(parent); }}) {}
};
