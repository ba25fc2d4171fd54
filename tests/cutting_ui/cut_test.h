/*
 * Gives tests of a cutting run a main window, a cutter that writes to a file, and a scripted user.
 * The windows of a run are modal and block the call that opened them, so the script has to be
 * queued before the run starts. A timer then looks at the front window, compares its title with
 * the next step and posts that step's action. A window without a fitting step fails the test after
 * a while, and so does a step whose window never came.
 */
#pragma once

#include <QComboBox>
#include <QElapsedTimer>
#include <QLabel>
#include <QPointer>
#include <QTabWidget>
#include <QTimer>
#include <deque>
#include <map>

#include "cutting/models/user_cutters.h"
#include "cutting/road/stand_ins.h"
#include "cutting/ui/run/cut_session.h"
#include "cutting/ui/run/cut_ui.h"
#include "support/test_home.h"
#include "support/test_window.h"

/// The main window, and a user who answers the windows of a run one after the other:
///
///     Expect("Cut", [&] { ClickOn('bCut'); });
///     Run('mCut');
class CutTest : public testing::Test, public TestWindow {
 protected:
  /// The title of any message box.
  static constexpr char kMessage[] = "";

  CutTest() {
    StartCutters(0);
    SetCutterFolders({m_Folder, m_Folder});
    workspace.GetSettings().show_cut_data_sent_window = false;
    m_Timer.callOnTimeout([this] { Answer(); });
    m_Timer.start(2);
  }
  ~CutTest() override {
    ExpectAllAnswered();
    StartCutters(0);
    SetCutterFolders({});
  }

  /// Makes it the current cutter, without a blade offset and with a file for a machine.
  JOV_VektCutter& Use(Driver driver) {
    // Takes the first cutter with this driver. There must be one in the catalogue, since the
    // result is dereferenced unchecked.
    const auto& all = GetCutterCatalogue().GetCutters();
    JOV_VektCutter& cutter =
        **std::ranges::find(all, driver, [](auto* cutter) { return cutter->GetProfile().driver; });
    AddUserCutter(cutter);
    TakeOutKnife(cutter);
    PlugIn(cutter, ConnectionType::kFile, InFolder("machine"));
    return cutter;
  }
  static void PlugIn(JOV_VektCutter& cutter, ConnectionType type, const JOV_Path& path) {
    const JOV_VektDevicePort port{type, 0, path.GetPathText()};
    cutter.GetSettings().m_nConnectionType = type;
    cutter.GetSettings().SetConnectionPort(&port);
  }
  JOV_Path InFolder(const std::string& name) const { return m_Folder.GetPathText() + "/" + name; }
  // Empties the file as well, so each call gives only what was sent since the last one, or an
  // empty string if nothing was.
  std::string TakeSent() const {
    const std::string bytes = InFolder("machine").ReadFile().value_or("");
    InFolder("machine").DeleteFile();
    return bytes;
  }
  JOV_VektObject* AddColored(double x, double y, uint32_t color) {
    JOV_VektObject* box = AddBox(x, y, 1, 1);
    box->SetFillType(FillType::kColor);
    box->SetFillColor(JOV_Color(color));
    return box;
  }

  /// What is done when the next window of this title is in front. A button that opens another
  /// window returns when that has been answered.
  void Expect(std::string title, std::function<void()> action) {
    m_Steps.emplace_back(std::move(title), std::move(action));
  }
  void Expect(std::string title, long button) {
    Expect(std::move(title), [this, button] { ClickOn(button); });
  }
  /// For windows that come as often as they like.
  void Whenever(const std::string& title, std::function<void()> action) {
    // Asked only when no step is queued, so a habit never overtakes the script.
    m_Habits[title] = std::move(action);
  }
  void ExpectMessage(const char* words, long button = 'ok  ') {
    Expect(kMessage, [=, this] {
      const QString text = ReadFront();
      EXPECT_TRUE(text.contains(QString::fromUtf8(words))) << text.toStdString();
      ClickOn(button);
    });
  }
  void Run(long code) {
    // Returns when the windows of the run are closed, so a step still queued afterwards is one
    // whose window didn't come.
    EXPECT_TRUE(workspace.Run(code));
    ExpectAllAnswered();
    EXPECT_FALSE(workspace.Get<JOV_VektCutUI>().IsRunning());
  }

  static QWidget* Front() { return QApplication::activeModalWidget(); }
  static QString ReadFront() {
    QString text;
    for (const QLabel* label : Front()->findChildren<QLabel*>()) text += label->text();
    return text;
  }
  template <class Dialog>
  static Dialog& FrontDialog() {
    // The cast is to a reference, so a front window of another class throws instead of giving
    // null.
    return dynamic_cast<Dialog&>(JOVNS_Dialog_Impl::Around(Front())->Dialog());
  }
  template <class View = QWidget>
  View* Shown(long tag) const {
    return qobject_cast<View*>(Find(tag, Front()));
  }
  void Choose(long tag, int index) {
    auto* list = Shown<QComboBox>(tag);
    ASSERT_TRUE(list && index >= 0 && index < list->count());
    list->setCurrentIndex(index);
    // Qt emits activated for a user's choice but not for setCurrentIndex, so handlers tied to it
    // need this.
    Q_EMIT list->activated(index);
  }
  void Choose(long tag, const char* text) {
    // A text that isn't in the list gives -1, which the other overload reports as a failure.
    Choose(tag, Shown<QComboBox>(tag)->findText(QString::fromUtf8(text)));
  }
  void OpenTab(int tab) { Shown<QTabWidget>('tbCt')->setCurrentIndex(tab); }

  SkippingClock m_Clock;
  const JOV_Path m_Folder = std::string(MakeTestFolder());

 private:
  void ExpectAllAnswered() {
    // The message is put together only on failure, when there is a front step to name.
    EXPECT_TRUE(m_Steps.empty()) << "no window \"" << m_Steps.front().first << "\" came";
    m_Steps.clear();
  }
  void Answer() {
    QWidget* front = Front();
    if (front != m_pFront) m_Waiting.start();
    m_pFront = front;
    // The timer goes on ticking while an action waits or has opened another window, so a window
    // whose action is still running must not be answered twice.
    if (!front || m_Busy.contains(front)) return;
    // A window that contains 'btn3' counts as a message box, whatever its title is.
    const std::string title = Find('btn3', front) ? kMessage : front->windowTitle().toStdString();
    if (m_Steps.empty() && m_Habits.contains(title)) Expect(title, m_Habits[title]);
    if (m_Steps.empty() || m_Steps.front().first != title) {
      // Another window may just be on its way, so a wrong title is given 20 seconds. After that
      // the script is dropped and the window closed, which lets the blocked call return.
      if (m_Waiting.elapsed() < 20'000) return;
      ADD_FAILURE() << "nobody answers \"" << title << "\": " << ReadFront().toStdString();
      m_Steps.clear();
      front->close();
      return;
    }
    const auto action = std::move(m_Steps.front().second);
    m_Steps.pop_front();
    m_Busy.append(front);
    // A timer doesn't fire again within its own call.
    platform::PostToMain([this, action, front, bThere = QPointer(front)] {
      // The window may be gone by the time this runs. The plain pointer is used only to find its
      // entry in m_Busy.
      if (bThere) QApplication::setActiveWindow(front);
      action();
      m_Busy.removeOne(front);
    });
  }

  std::deque<std::pair<std::string, std::function<void()>>> m_Steps;
  std::map<std::string, std::function<void()>> m_Habits;
  QTimer m_Timer;
  QElapsedTimer m_Waiting;
  // Only compared with the present front window, to notice a change, and never dereferenced.
  QWidget* m_pFront = nullptr;
  QList<QWidget*> m_Busy;
};
