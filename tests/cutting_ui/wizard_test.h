#pragma once

#include <QTextBrowser>

#include "cutting/ui/run/machine_windows.h"
#include "cutting_ui/cut_test.h"

/// A user in front of a wizard, whose machine works on another thread.
class WizardTest : public CutTest {
 protected:
  static void WaitFor(const std::function<bool()>& holds) {
    QElapsedTimer time;
    for (time.start(); !holds() && time.elapsed() < 60'000;) QTest::qWait(1);
    ASSERT_TRUE(holds());
  }
  /// Until the wizard takes the next press, or is gone.
  void WaitForMachine() {
    const QPointer<QWidget> next = Shown('bNxt');
    WaitFor([&] { return !next || !next->isVisible() || next->isEnabled(); });
  }
  void Next() {
    WaitForMachine();
    ClickOn('bNxt');
    WaitForMachine();
  }
  std::string GetPage() const {
    const auto* help = Shown<QTextBrowser>('uHlp');
    return help ? help->source().fileName().chopped(5).toStdString() : "";
  }
  void PressOnPad(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
    WaitForMachine();
    QTest::keyClick(Shown('uDir'), key, modifiers);
  }

  /// Shows one window, with the scripted machine at the end of the line.
  long Show(long window, JOV_VektCutter& cutter) {
    m_pSession.reset();
    m_pSession = std::make_unique<CutSession>(workspace, cutter);
    m_Machine.sReceived = m_Machine.sOutgoing = "";
    if (m_bPluggedIn) m_Machine.PlugInto(m_pSession->GetDevice());
    const MachineWindow* row = FindMachineWindow(window, cutter);
    EXPECT_TRUE(row);
    return row ? row->show(*m_pSession, nullptr) : -1;
  }

  ScriptedMachine m_Machine;
  bool m_bPluggedIn = true;
  std::unique_ptr<CutSession> m_pSession;
};
