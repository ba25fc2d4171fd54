// Shows the windows and controls of the kit in all their states, for developers:
//
//   ui_gallery                      a window with a button for each page
//   ui_gallery --pictures <folder>  saves a picture of each page, light and dark, at double density
//   ui_gallery --pictures <folder> <page> ...
//   ui_gallery --language DE ...    the same in another language
#include <QApplication>
#include <QTimer>
#include <QWidget>
#include <filesystem>
#include <iostream>
#include <map>
#include <set>

#include "app/main/languages.h"
#include "foundation/localized_text.h"
#include "gallery.h"
#include "platform/application.h"
#include "platform/folders.h"
#include "platform/main_queue.h"
#include "platform/system.h"
#include "ui/controls/button.h"
#include "ui/dialog.h"

namespace {

std::map<std::string, std::function<void()>>& Pages() {
  static std::map<std::string, std::function<void()>> pages;
  return pages;
}

/// Saves what the page shows once it has settled, and closes it.
void SavePicture(const std::string& name, const std::filesystem::path& file) {
  constexpr int kSettling = 500;  // milliseconds
  QTimer timer;
  timer.callOnTimeout([&] {
    QWidget* window = QApplication::activeModalWidget();
    if (!window) return;
    window->grab().save(QString::fromStdString(file.string()));
    window->close();
  });
  // Again and again: the page's window may come late, or after one that asks to wait.
  timer.start(kSettling);
  Pages()[name]();
  std::cout << file.string() << std::endl;
}

class GalleryWindow : public JOV_Dialog {
 public:
  void Run() {
    CreateWindow({0, 0, 240, 40 * long(Pages().size() + 1)}, kCloseBox);
    SetTitle("Gallery");
    for (const auto& [name, show] : Pages()) Add(name);
    Add("Light or dark");
    RunModal();
  }

  bool OnCommand(long id) override {
    if (id <= long(Pages().size())) {
      std::next(Pages().begin(), id - 1)->second();
    } else {
      platform::SetDarkMode(!platform::IsDarkMode());
    }
    return true;
  }

 private:
  void Add(const std::string& title) {
    m_Buttons.push_back(std::make_unique<JOV_ControlButton>());
    m_Buttons.back()->Create(*this, long(m_Buttons.size()), {}, title);
  }

  std::vector<std::unique_ptr<JOV_ControlButton>> m_Buttons;
};

}  // namespace

std::string GetGalleryFolder() {
  return platform::GetFolder(platform::Folder::kResources) + "/../tools/ui_gallery/";
}

GalleryPage::GalleryPage(const char* name, std::function<void()> show) {
  Pages()[name] = std::move(show);
}

int main(int argc, char** argv) {
  std::vector<std::string> arguments(argv + 1, argv + argc);
  std::string language = "EN";
  if (arguments.size() >= 2 && arguments[0] == "--language") {
    language = arguments[1];
    arguments.erase(arguments.begin(), arguments.begin() + 2);
  }
  const bool pictures = arguments.size() >= 2 && arguments[0] == "--pictures";
  if (pictures) {
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    setenv("QT_SCALE_FACTOR", "2", 0);
  }
  platform::Application application(argc, argv);
  LoadEnglishBundle();
  if (!SelectLanguageFolder(language)) {
    std::cerr << "There are no texts for " << language << std::endl;
    return 1;
  }
  if (!pictures) {
    GalleryWindow().Run();
    return 0;
  }
  const std::filesystem::path folder = arguments[1];
  std::filesystem::create_directories(folder);
  const std::set<std::string> wanted(arguments.begin() + 2, arguments.end());
  for (const bool dark : {false, true}) {
    platform::SetDarkMode(dark);
    for (const auto& [name, show] : Pages())
      if (wanted.empty() || wanted.contains(name))
        SavePicture(name, folder / (name + (dark ? "-dark.png" : "-light.png")));
  }
}
