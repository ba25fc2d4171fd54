#pragma once

#include "effects/generators/generators.h"
#include "effects/window/fx_dialog.h"
#include "geometry/polygons.h"

/// The window of what needs no sources.
template <class Settings>
class GeneratorDialog : public FxDialog<Settings> {
 protected:
  GeneratorDialog(Workspace& workspace, const char* form, unsigned title,
                  OperationResult (*generate)(const Settings&))
      : FxDialog<Settings>(workspace, {form, title, title, FxWindow::kAutomatic, false},
                           [generate](Sources, const Settings& settings, const Cancel&) {
                             return generate(settings);
                           }) {}
};

/// The fields of a code's size. It goes where pasted things go, and hides no other code.
void AddCodeBoxFields(FxFields& fields, CodeBox& box, Workspace& workspace);
/// A black shape of a clean area, stretched to fill the box.
OperationResult AddCode(Polygons area, const CodeBox& box, const char* name);
