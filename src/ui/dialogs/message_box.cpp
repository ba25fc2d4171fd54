/*
 * Builds a modal message window from a set of options and turns the button pressed into an answer
 * code. The public calls all end in ShowV, which completes the text, runs a MessageBox and copies
 * the state of the check box back into the options. A style is looked up in a table, which gives
 * the buttons, the one that Return presses and the answer for a window that is closed without one.
 */
#include "ui/dialogs/message_box.h"

#include <QLabel>
#include <QPushButton>
#include <QScrollArea>
#include <QScrollBar>
#include <QStyle>
#include <QTextBoundaryFinder>
#include <QTextLayout>

#include "ui/controls/button.h"
#include "ui/controls/static_text.h"
#include "ui/dialog.h"
#include "ui/native/control_impl.h"

namespace {

using Options = JOV_MessageBoxOptions;

struct Choice {
  long answer = 0;  // 0 for a button that isn't there
  unsigned textId = 0;
};

/// The buttons of a style, from left to right: what agrees stands last, as in every dialog.
struct Kind {
  // One bit for the buttons. Bits for the look stay out of the table, since FindKind takes any
  // common bit for a match.
  unsigned style;
  Choice choices[3];
  long byReturn;
  long byEscape;
};
// Yes and Retry share this code, so a caller compares with one value whatever the label says.
constexpr Choice kOk = {'ok  ', 10026};
constexpr Choice kYes = {'ok  ', 10024};
constexpr Choice kNo = {'No!!', 10025};
constexpr Choice kCancel = {'not!', 10027};
constexpr Choice kRetry = {'ok  ', 90010};
constexpr Kind kKinds[] = {
    {Options::kOk, {{}, {}, kOk}, 'ok  ', 'ok  '},
    {Options::kOkCancel, {{}, kCancel, kOk}, 'ok  ', 'not!'},
    {Options::kRetryCancel, {{}, kCancel, kRetry}, 'ok  ', 'not!'},
    {Options::kYesNo, {{}, kNo, kYes}, 'No!!', 'No!!'},
    {Options::kYesCancelNo, {kNo, kCancel, kYes}, 'ok  ', 'not!'},
    {Options::kSaveCancelDontSave, {{'No!!', 90012}, kCancel, {'ok  ', 90011}}, 'ok  ', 'not!'},
    {Options::kRetryIgnoreAbort, {{'No!!', 90014}, {'not!', 90013}, kRetry}, 'ok  ', 'No!!'},
};

// The first entry that shares a bit with the style wins: kYesNo | kWarning is 0x208, and only the
// entry with 0x8 matches. Without a bit for buttons, as with kError alone, it falls back to a
// single OK. The result refers to the constant table, so it may be kept.
const Kind& FindKind(unsigned style) {
  for (const Kind& kind : kKinds)
    if (kind.style & style) return kind;
  return kKinds[0];
}

// The error is tested first, so it wins over a warning that is set as well.
QStyle::StandardPixmap FindPicture(unsigned style) {
  if (style & Options::kError) return QStyle::SP_MessageBoxCritical;
  if (style & Options::kWarning) return QStyle::SP_MessageBoxWarning;
  return style & Options::kNotice ? QStyle::SP_MessageBoxInformation : QStyle::SP_MessageBoxWarning;
}

/// A label cuts off a word that is longer than its lines, as names of files are. An invisible blank
/// lets it go on in the next line.
void BreakLongWords(QLabel& label, int width) {
  QString text = label.text();
  // QTextLayout breaks at a line separator, not at a newline. One character replaces one, so
  // positions in the layout hold for `text` too.
  QTextLayout layout(QString(text).replace(u'\n', QChar::LineSeparator), label.font());
  QTextOption option;
  option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
  layout.setTextOption(option);
  layout.beginLayout();
  for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine())
    line.setLineWidth(width);
  layout.endLayout();

  QTextBoundaryFinder breaks(QTextBoundaryFinder::Line, label.text());
  // Goes backwards, so that an insertion doesn't shift the starts still to come: with three lines,
  // i is 2 and then 1. The first line needs no break before it.
  for (int i = layout.lineCount(); --i > 0;) {
    const int start = layout.lineAt(i).textStart();
    breaks.setPosition(start);
    // A line that starts at a regular break stays as it is; only a start inside a word gets the
    // blank.
    if (!breaks.isAtBoundary()) text.insert(start, QChar(0x200B));
  }
  label.setText(text);
}

class MessageBox : public JOV_Dialog {
 public:
  MessageBox(const Options& options, unsigned style, const JOV_String& title,
             const JOV_String& text)
      : kind(FindKind(style)),
        m_Options(options),
        m_nStyle(style),
        m_sTitle(title),
        m_sText(text) {}

  const Kind& kind;
  bool IsChecked() const { return m_Check.GetCheck(); }

 private:
  void InitControls() override {
    const JOV_String program(10000);
    SetTitle(program);
    m_Title.SetText(m_sTitle);
    // The window bears the program's name already, so a title that equals it is hidden.
    m_Title.Show(!m_sTitle.IsEmpty() && !(m_sTitle == program));
    m_Text.SetText(m_sText);
    // Measures the labels, so both texts must be set by now.
    FitText();
    m_Check.SetText(m_Options.sCheck);
    m_Check.SetCheck(m_Options.bChecked);
    m_Check.Show(!m_Options.sCheck.IsEmpty());
    auto* picture = NativeView<QLabel>(m_Picture);
    const QStyle* look = picture->style();
    picture->setPixmap(look->standardIcon(FindPicture(m_nStyle), nullptr, picture)
                           .pixmap(look->pixelMetric(QStyle::PM_MessageBoxIconSize)));
    for (size_t i = 0; i < std::size(m_Buttons); ++i) InitButton(m_Buttons[i], kind.choices[i]);
  }

  // Lines of a length that reads well; a very long text scrolls.
  void FitText() {
    constexpr int kMinWidth = 220;
    constexpr int kMaxWidth = 420;
    constexpr int kMaxHeight = 320;
    auto* title = NativeView<QLabel>(m_Title);
    auto* text = NativeView<QLabel>(m_Text);
    auto* scroll = NativeView<QScrollArea>(m_Scroll);
    const auto natural = [](const QLabel* label) {
      return label->fontMetrics().size(0, label->text()).width() + 1;
    };
    // A natural width of 300 is kept, while 600 becomes 420 and the text wraps.
    const int width = std::clamp(std::max(natural(title), natural(text)), kMinWidth, kMaxWidth);
    // Must come before the height is taken, as the added breaks can make more lines.
    for (QLabel* label : {title, text}) BreakLongWords(*label, width);
    const int height = text->heightForWidth(width);
    // The scroll bar gets room of its own, so that the text keeps its width: a text 420 wide and
    // 500 high, with a bar of 15, gives an area of 435 by 320.
    const int bar = height > kMaxHeight ? scroll->verticalScrollBar()->sizeHint().width() : 0;
    title->setFixedWidth(width);
    scroll->setFixedSize(width + bar, std::min(height, kMaxHeight));
    scroll->setVisible(!m_sText.IsEmpty());
  }

  void InitButton(JOV_ControlButton& control, const Choice& choice) {
    control.Show(choice.answer != 0);
    control.SetText(GetLabel(choice));
    // kReturnIsYes overrules the table, so kYesNo goes from 'No!!' to 'ok  '. The answers of a
    // kind differ and a hidden button has 0, so no more than one button matches.
    const bool by_return =
        choice.answer == (m_nStyle & Options::kReturnIsYes ? 'ok  ' : kind.byReturn);
    auto* button = NativeView<QPushButton>(control);
    button->setDefault(by_return);
    if (by_return) button->setFocus();
  }

  // The caller's words go by the answer, not by the place: sDecline replaces the label of kNo and
  // also that of the 'No!!' button in kSaveCancelDontSave.
  JOV_String GetLabel(const Choice& choice) const {
    const JOV_String& own = choice.answer == 'ok  '   ? m_Options.sAgree
                            : choice.answer == 'not!' ? m_Options.sCancel
                                                      : m_Options.sDecline;
    return own.IsEmpty() ? JOV_String(choice.textId) : own;
  }

  bool OnCommand(long id) override {
    // The ids differ only in their last character, so 'btn3' - 'btn1' is 2, the index of the
    // rightmost choice. A click on the check box leaves the window open.
    if (id != m_Check.GetId()) EndModal(kind.choices[id - 'btn1'].answer);
    return true;
  }

  // Only a reference: the options must outlive the window.
  const Options& m_Options;
  const unsigned m_nStyle;
  const JOV_String m_sTitle;
  const JOV_String m_sText;
  JOV_Control m_Picture{this, 'icon'};
  JOV_ControlStaticText m_Title{this, 'titl'};
  JOV_ControlStaticText m_Text{this, 'text'};
  JOV_Control m_Scroll{this, 'scrl'};
  JOV_ControlCheckBox m_Check{this, 'chck'};
  JOV_ControlButton m_Buttons[3]{{this, 'btn1'}, {this, 'btn2'}, {this, 'btn3'}};
};

}  // namespace

long JOV_MessageBoxOptions::ShowV(const JOV_String& title, const char* format, va_list arguments) {
  MessageBox box(*this, m_nStyle, title, ToText(QString::vasprintf(format, arguments)));
  const long answer = box.DoModal("JOVNS_Error", m_pOwner);
  // Written back whatever the answer is, so a caller who wants to ignore the box after a cancel
  // must look at the answer too.
  bChecked = box.IsChecked();
  // The codes are positive; anything else counts as closed without a button. That gives 'No!!' for
  // kYesNo, even with kReturnIsYes, and 'ok  ' for kOk.
  return answer > 0 ? answer : box.kind.byEscape;
}

long JOV_MessageBoxOptions::ShowById(unsigned titleId, unsigned formatId, ...) {
  va_list arguments;
  va_start(arguments, formatId);
  // The temporary string lives until ShowV has returned, so the pointer to the format stays valid.
  // The arguments must fit the text behind formatId, which the compiler can't check.
  const long answer = ShowV(JOV_String(titleId), JOV_String(formatId).GetString(), arguments);
  va_end(arguments);
  return answer;
}

long JOV_MessageBoxOptions::Show(const JOV_String& title, const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  const long answer = ShowV(title, format, arguments);
  va_end(arguments);
  return answer;
}

void JOV_ReportError(JOV_Dialog* owner, const JOV_String& title, const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  JOV_MessageBoxOptions(owner, JOV_MessageBoxOptions::kOk | JOV_MessageBoxOptions::kError)
      .ShowV(title, format, arguments);
  va_end(arguments);
}

void JOV_ReportErrorCode(JOV_Dialog* owner, int error) {
  JOV_ReportError(owner, FormatString("Err: %d", error), "Type: %d", error);
}
