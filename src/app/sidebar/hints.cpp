#include "app/sidebar/hints.h"

#include "app/main/edition.h"
#include "foundation/localized_text.h"
#include "ui/controls/static_text.h"
#include "workspace/settings/app_settings.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kHintsTitle = 1256, kProgramName = 1373, kEditionTitle = 112010 };

using HintsSection = JOV_VektPropertiesSectionUI4Hints;

constexpr char kHintsForm[] = "JOVNS_VektPropHintsViewController";
constexpr const char* kTopics[] = {
    "index",    "select_objects", "edit_shapes",       "drawing", "add_text", "zoom_in",
    "zoom_out", "hand_tool",      "transform_objects", "weld",    "import",   "trace_image"};

void ShowTopic(JOV_WebBrowserControl& browser, const char* topic) {
  const JOV_Path page = GetLocalizedResource("Hints/Hints/" + std::string(topic) + ".html");
  browser.NavigateToFile(JOV_VektAppSettings::Get().GetHelpFilePath(topic, page.GetDirectory()));
}

bool Browse(JOV_WebBrowserControl& browser, long id, const char* home) {
  if (id == 'bHom') ShowTopic(browser, home);
  if (id == 'bBak') browser.GoBack();
  if (id == 'bFor') browser.GoForward();
  return true;
}

/// What this edition is. Nothing is fetched for it: the maker's site opens in the user's browser.
class JOV_VektPropertiesSectionUI4MarluneInfo : public WorkspacePane {
 public:
  explicit JOV_VektPropertiesSectionUI4MarluneInfo(Workspace& workspace)
      : WorkspacePane(workspace, 0) {}

 private:
  void InitControls() override {
    m_Version.FormatText("%s %d.%03d", JOV_String(kProgramName).GetString(), kVersionMajor,
                         kVersionMinor);
    m_Site.SetText(GetEdition().sSite);
    m_Site.SetUrl(GetEdition().sSite.GetString());
    m_Site.Show(!GetEdition().sSite.IsEmpty());
    ShowTopic(m_Browser, "edition");
  }
  bool OnCommand(long id) override { return Browse(m_Browser, id, "edition"); }

  JOV_WebBrowserControl m_Browser{this, 'uHlp'};
  JOV_ControlStaticText m_Version{this, 'sVer'};
  JOV_ControlStaticLink m_Site{this, 'sSit'};
};

const SectionRow kHints({.type = SectionType::kHints,
                         .icon = "prop_help",
                         .title = kHintsTitle,
                         .form = kHintsForm,
                         .make = Make<HintsSection>});
const SectionRow kEdition({.type = SectionType::kEdition,
                           .icon = "prop_marluneinfo",
                           .title = kEditionTitle,
                           .form = "JOVNS_VektPropMarluneInfoViewController",
                           .make = Make<JOV_VektPropertiesSectionUI4MarluneInfo>});

}  // namespace

bool HintsSection::HasPage(int index) { return index >= 0 && index < int(std::size(kTopics)); }

bool HintsSection::ShowPage(int index) {
  if (HasPage(index)) ShowTopic(m_Browser, kTopics[index]);
  return HasPage(index);
}

bool HintsSection::OnCommand(long id) { return Browse(m_Browser, id, kTopics[0]); }

JOV_VektHintsDialog::JOV_VektHintsDialog(Workspace& workspace, JOV_Dialog* owner)
    : m_Pane(workspace) {
  CreateWindow({120, 120, 480, 520}, kCloseBox | kResizable, owner);
  SetTitleById(kHintsTitle);
  m_Pane.CreateChild(kHintsForm, this);
}

bool JOV_VektHintsDialog::ShowPage(int index) {
  if (!HintsSection::HasPage(index)) return false;
  m_nPage = index;
  return !IsVisible() || m_Pane.ShowPage(index);
}

void JOV_VektHintsDialog::ShowHints(bool show) {
  Show(show);
  ShowPage(m_nPage);
}
