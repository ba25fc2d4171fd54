// The commands that speak to an edition's servers, from the menu to the request.

#include <QLabel>

#include <gmock/gmock.h>

#include "app/main/edition.h"
#include "app/online/store.h"
#include "support/test_server.h"
#include "support/waiting_user.h"
#include "workspace/settings/app_folders.h"

namespace {

using testing::HasSubstr;
using testing::StartsWith;

/// With the public half of a key that nobody has.
constexpr char kSignedIn[] =
    "<account userid='7' token='t0ken' key='"
    "MIGfMA0GCSqGSIb3DQEBAQUAA4GNADCBiQKBgQCVh6JK/Cglyk0YrLtz8R6HAZ1MIRHOijaVlpEntzJg"
    "ovjblwHwXqNV40J9wRyy0eyCyykbxG1WGg2KG6ZVUeDVFA0Z4JbX8/vyUXrA9erM+wrIPHXe4Rux/6In"
    "R3Ut7ySkbw39rOPYKooEJFCmgKbxmUw3Qv40hQRmoM1vm5/9bQIDAQAB'/>";

// The edition is shared by the whole program. It is reset after each test, or it would keep the
// address of a server that has ended, and the account is forgotten so that the next test begins
// signed out.
struct StoreWindows : WaitingUser {
  StoreWindows() { JOV_VektAppFolders::CreateFolders(); }
  ~StoreWindows() override {
    ForgetStoreAccount();
    GetEdition() = {};
  }
};

TEST_F(StoreWindows, ADesignAndAProjectArePublishedAfterOneSigningIn) {
  TestServer server([](const std::string& request) {
    return TestServer::Reply(request.starts_with("POST /account/login") ? kSignedIn
                                                                        : "<accepted/>");
  });
  GetEdition().sStore = server.GetUrl();
  Select({AddBox(1, 1, 1, 1)});
  // Armed once, before the loop: the first command has to sign in, the second must get by with
  // that account. The list of requests below therefore holds one login.
  When('eUsr', [&] {
    TypeInto('eUsr', "ada");
    TypeInto('ePwd', "secret");
    ClickOn('ok  ');
  });
  for (const long command : {'mPub', 'mShP'}) {
    When('eTit', [&] {
      TypeInto('eTit', "Box");
      // The End key picks the last entry of the list.
      QTest::keyClick(Find('mCat', Modal()), Qt::Key_End);
      ClickOn('ok  ');
    });
    ASSERT_TRUE(workspace.Run(command));
  }
  EXPECT_THAT(server.GetRequests(),
              testing::ElementsAre(StartsWith("POST /account/login.php"),
                                   StartsWith("POST /account/share/share_upload3.php"),
                                   StartsWith("POST /account/share/share_uploadproj.php")));
  // The title typed for the upload stays with the project.
  EXPECT_EQ(Data().GetProjectInfo().title, "Box");
}

TEST_F(StoreWindows, TheCheckForUpdatesNamesTheNewerVersionOrOurOwn) {
  // The part behind the point counts as a whole number: 42 is more than our 8, so 5.042 is named,
  // while 1 is less and our own 5.008 is shown.
  for (const auto& [latest, told] : {std::pair("5.42", "5.042"), {"5.1", "5.008"}}) {
    TestServer server([reply = TestServer::Reply(latest)](const std::string&) { return reply; });
    GetEdition().sUpdates = server.GetUrl();
    std::string shown;
    When('btn3', [&] {
      for (const QLabel* label : Modal()->findChildren<QLabel*>())
        shown += label->text().toStdString();
      ClickOn('ok  ');
    });
    ASSERT_TRUE(ChooseMenuItem('mUpd'));
    EXPECT_THAT(shown, HasSubstr(told));
  }
}

}  // namespace
