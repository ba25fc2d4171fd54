#pragma once

#include <deque>

#include "imaging/filters/image_filter.h"
#include "ui/controls/edit_box.h"
#include "ui/controls/static_text.h"
#include "ui/controls/value_controls.h"

/// A label, a field and a slider for each parameter of a picture filter, as a member of the dialog
/// that shows them. Changes reach that dialog through the filter's event.
class JOV_ImageFilterPanel {
 public:
  /// The ids of the first parameter's controls; each further one has the next three.
  enum Id : long { kLabel = 1000, kSlider, kField };

  /// The filter has to outlive the panel.
  explicit JOV_ImageFilterPanel(JOV_ImageFilter& filter) : m_Filter(filter) {}

  /// At the end of the dialog's layout.
  void CreateControls(JOV_Dialog& dialog);
  void DestroyControls();
  /// For the dialog's OnCommand and OnEditEnd. False for an id that is no slider or field of it.
  bool OnCommand(long id);

 private:
  struct Row {
    JOV_ControlStaticText label;
    JOV_ControlEditBox field;
    JOV_ControlSlider slider;
  };

  void UpdateControls();

  JOV_ImageFilter& m_Filter;
  std::deque<Row> m_Rows;
};
