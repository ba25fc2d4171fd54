#include <QComboBox>
#include <QLabel>
#include <QPrintDialog>
#include <QPrinter>

#include "cutting/road/real_ports.h"
#include "support/waiting_user.h"
#include "ui/dialogs/printer.h"
#include "ui/native/printer_impl.h"

namespace {

struct PrintQueue : WaitingUser {
  void PrintOn(const char* queue) {
    const auto isPrintDialog = [] { return qobject_cast<QPrintDialog*>(Modal()); };
    When(isPrintDialog, [=] {
      auto* printers = Modal()->findChild<QComboBox*>("printers");
      printers->setCurrentIndex(printers->findText(queue));
      isPrintDialog()->accept();
    });
    workspace.Run('prnt');
  }
};

TEST_F(PrintQueue, GetsTheSheetAtItsTrueSizeOrTheUserHearsWhyNot) {
  const PrintService service({{"fitting", "State Idle\nAccepting Yes\nOption print-scaling fit"},
                              {"refusing", "State Idle\nAccepting No"}});
  ASSERT_TRUE(WaitUntil([] { return EnumeratePorts(ConnectionType::kPrinter).size() == 2; }));
  QPrinter small;
  small.setPageSize(QPageSize(QPageSize::A6));
  workspace.Get<JOV_Printer>().GetImpl().TakeFrom(small);
  AddBox(1, 1, 1, 1);
  PrintOn("fitting");
  EXPECT_TRUE(WaitUntil([&] { return service.GetReceived().starts_with("%PDF"); }));
  EXPECT_NE(service.GetOptions().find("print-scaling=none"), std::string::npos);

  QString told;
  When('btn3', [&] {
    for (const QLabel* label : Modal()->findChildren<QLabel*>()) told += label->text();
    ClickOn('ok  ');
  });
  PrintOn("refusing");
  EXPECT_TRUE(told.contains("“refusing” didn't take the job")) << told.toStdString();
}

}  // namespace
