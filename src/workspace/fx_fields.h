#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "foundation/string.h"

class JOV_Color;
class JOV_Control;
class JOV_Dialog;
enum class DocumentUnits : int;

/// What a field shows and changes: a setting, or what two functions make of one.
template <class Value>
struct FxValue {
  template <std::convertible_to<Value> Setting>
  FxValue(Setting& setting)
      : get([&setting] { return Value(setting); }),
        set([&setting](const Value& value) { setting = Setting(value); }) {}
  FxValue(std::function<Value()> getter, std::function<void(const Value&)> setter)
      : get(std::move(getter)), set(std::move(setter)) {}

  std::function<Value()> get;
  std::function<void(const Value&)> set;
};

/// One control of a form and the setting that it stands for. FxFields makes them; what is
/// special about one is said in a row:
///
///     AddLength('eSiz', m_Settings.fSize, {0.001, 10, 0.1}).WithSlider('slSz', 3).Needed();
class FxField {
 public:
  /// What the arrows step through, in inches for a length. Nothing else may be typed, unless
  /// Accepts says so.
  struct Range {
    double min = 0;
    double max = 100;
    double step = 1;
    /// Of a length, in these units. Without them the step is the round number nearest to the
    /// inch's.
    double millimetreStep = 0;
    double centimetreStep = 0;
  };

  virtual ~FxField();

  FxField& Accepts(double lowest, double highest);
  /// What is typed beyond the range becomes its limit.
  FxField& Clamped();
  /// A slider beside it, over the range or a part of it.
  FxField& WithSlider(long tag, std::optional<double> max = {}, std::optional<double> min = {});
  /// Left empty it is refused; other fields go back to their setting.
  FxField& Needed();
  /// Tells what is wrong in place of the text that names the range.
  FxField& RefusedWith(unsigned textId);
  /// Called when the user has changed the setting: the place to let others follow. All fields are
  /// shown anew after it.
  FxField& OnChange(std::function<void()> follow);
  FxField& EnabledIf(std::function<bool()> condition);
  FxField& ShownIf(std::function<bool()> condition);
  /// Its label, which is greyed and hidden along with it.
  FxField& WithLabel(long tag);

 protected:
  enum Reading { kSame, kChanged, kRefused };

  FxField(long tag, Range range);
  virtual JOV_Control& GetControl() = 0;
  virtual void Init() {}
  virtual void Show() = 0;
  virtual Reading Read(bool bFromSlider) = 0;
  virtual JOV_String Explain() const { return {}; }

  const long m_nTag;
  const Range m_Range;
  double m_fLowest;
  double m_fHighest;
  Range m_SliderRange;
  bool m_bClamped = false;
  bool m_bNeeded = false;
  DocumentUnits m_nUnits{};
  std::unique_ptr<class JOV_ControlSlider> m_pSlider;

 private:
  friend class FxFields;
  bool IsInUse() const;

  long m_nSliderTag = 0;
  long m_nLabelTag = 0;
  unsigned m_nRefusal = 0;
  bool m_bRefused = false;
  std::function<void()> m_Follow;
  std::function<bool()> m_IsEnabled;
  std::function<bool()> m_IsShown;
  std::unique_ptr<JOV_Control> m_pLabel;
};

/// The table of a window's fields. The settings that they name outlast it.
class FxFields {
 public:
  FxField& AddLength(long tag, FxValue<double> inches, FxField::Range range, int decimals = 3);
  FxField& AddNumber(long tag, FxValue<double> value, FxField::Range range, int decimals = 0);
  FxField& AddCount(long tag, FxValue<double> value, FxField::Range range);
  /// A fraction, shown with the sign; the range is in percent too.
  FxField& AddPercent(long tag, double& fraction, FxField::Range range);
  /// In degrees. Whole turns are taken off what is typed.
  FxField& AddAngle(long tag, double& degrees, double step = 1, int decimals = 0);
  /// Over the range that the form gives it.
  FxField& AddSlider(long tag, FxValue<long> value);
  FxField& AddFlag(long tag, FxValue<bool> value);
  /// The ids of the items' texts; without any the list has those of its form.
  FxField& AddChoice(long tag, FxValue<int> index, std::vector<unsigned> items = {});
  FxField& AddColor(long tag, JOV_Color& color);
  /// The setting follows every key.
  FxField& AddText(long tag, JOV_String& text);

 protected:
  /// Each is looked for in the pane first, if there is one, and then in the window.
  void AttachFields(JOV_Dialog& window, JOV_Dialog* pane = nullptr);
  /// Of the lengths. Inches at first.
  void SetFieldUnits(DocumentUnits units);
  /// A text that was refused stays for the user to mend.
  void ShowFields();
  /// False when the tag is neither a field's nor its slider's.
  bool ReadField(long tag);
  void ReadFields();
  /// What is wrong with the first field that is refused; empty when none is.
  JOV_String GetFieldRefusal(bool bFocus = false) const;
  /// The same, for a window that shows the settings again in place of what it refuses.
  JOV_String TakeFieldRefusal();

 private:
  template <class Field, class... Arguments>
  FxField& Add(Arguments... arguments);
  /// True when the setting has changed.
  static bool Read(FxField& field, bool bFromSlider);

  std::vector<std::unique_ptr<FxField>> m_vFields;
};
