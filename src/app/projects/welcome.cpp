/*
 * Draws projects as a grid of pictures and opens the one that is clicked, both on the welcome
 * screen and in the dialog of recovered projects. The grid itself opens nothing: it fires events
 * with a path or a name, and its two hosts attach handlers to them. At start-up OfferRecovery
 * deals with what crashed runs have left and may go on to the dialog, which a button of the
 * welcome screen opens, too.
 */
#include "app/projects/welcome.h"

#include "app/projects/project_files.h"
#include "graphics/picture_renderer.h"
#include "graphics/shortened_text.h"
#include "platform/system.h"
#include "ui/dialogs/message_box.h"
#include "workspace/recovery/auto_save.h"
#include "workspace/recovery/recovery.h"
#include "workspace/start_up_steps.h"
#include "workspace/workspace.h"

namespace {

using Box = JOV_MessageBoxOptions;
using platform::GetSystemColor;
using platform::SystemColor;

enum Texts : unsigned {
  kRecoverText = 107021,
  kLaterText = 107022,
  kDiscardText = 107023,
  kNoneRecoveredText = 107026,
  kNoneRecentText = 107027,
};

constexpr long kPicture = 124, kGap = 14, kCaption = 20;

const FramePaneRow kWelcome({FramePlace::kWelcome, "JOVNS_VektWelcomeWindowController",
                             Make<JOV_VektWelcomeUI>});
const StartUpStepRow kAutoSave({StartUpPhase::kWindowMade, "Auto Save",
                                [](Workspace& workspace) { workspace.Get<JOV_VektAutoSave>(); }});
const StartUpStepRow kRecovery({StartUpPhase::kWindowShown, "Check Recov", OfferRecovery});

}  // namespace

// The grid

void ProjectThumbnails::SetFiles(const std::vector<JOV_Path>& files, unsigned emptyTextId) {
  // Ends the hover while m_nHovered still belongs to the old entries. This also fires an empty
  // name, so the hosts clear their label.
  Hover(-1);
  m_vEntries = std::vector<JOV_VektFileEntryDravo>(files.begin(), files.end());
  m_sAdvice = JOV_String(emptyTextId);
  SelectItem(-1);
  ItemsChanged();
}

JOV_String ProjectThumbnails::GetItemName(long item) const {
  const JOV_VektFileEntryDravo& entry = m_vEntries[size_t(item)];
  const auto recovered = DescribeRecoveredProject(entry.GetPath());
  return recovered ? recovered->title : entry.GetTitle().Std();
}
// 124 + 2 * 14 = 152 wide. The height is 14 + 124 + 20 + 14 = 172, with the caption between the
// picture and the lower gap.
long ProjectThumbnails::GetItemWidth() const { return kPicture + 2 * kGap; }
long ProjectThumbnails::GetItemHeight() const { return kGap + kPicture + kCaption + kGap; }

void ProjectThumbnails::DrawItem(const QV_DRAWITEM& item) {
  JOV_GfxContext2d& context = item.context;
  const JOV_Rect<long> picture(kGap, kGap, kGap + kPicture, kGap + kPicture);
  context.SetFont({.dSize = 12});
  context.DrawText(Shorten(context, GetItemName(item.nItem).Std(), kPicture + kGap),
                   JOV_Rect<long>(0, 0, item.rcItem.right, picture.bottom + kCaption - 3), 1);
  if (const auto recovered = DescribeRecoveredProject(m_vEntries[size_t(item.nItem)].GetPath()))
    context.DrawText(recovered->time, item.rcItem.Moved(0, -3), 1);
  context.FillRect(picture, 0xFFFFFFu);
  m_vEntries[size_t(item.nItem)].DrawPreview(context, picture);
  const bool hovered = item.nItem == m_nHovered;
  // Half the line's width. The frame is moved outward by as much, so the thicker line of a hovered
  // item doesn't cover its picture.
  const double edge = hovered ? 1 : 0.5;
  context.SetLineWidth(2 * edge);
  context.FrameRect({kGap - edge, kGap - edge, kGap + kPicture + edge, kGap + kPicture + edge},
                    hovered ? GetSystemColor(SystemColor::kSelectedTextBackground) : 0xB4B4B4u);
}

bool ProjectThumbnails::UseItem(long item) {
  m_EventChosen.Fire(m_vEntries[size_t(item)].GetPath());
  return true;
}

void ProjectThumbnails::Hover(long item) {
  // Mouse moves within one item end here, without an event or a redraw.
  if (std::exchange(m_nHovered, item) == item) return;
  m_EventHover.Fire(item < 0 ? "" : m_vEntries[size_t(item)].GetPath().GetFileName());
  Redraw();
}

// Recovered projects

void JOV_VektRecoveredDocsUI::Run(Workspace& workspace) {
  do {
    // A new dialog for each round, since opening a project changes the list that InitControls
    // reads.
    JOV_VektRecoveredDocsUI dialog;
    if (dialog.DoModal("JOVNS_VektRecoveredDocsWindowController", workspace.GetOwner()) != 'ok  ')
      return;
    OpenDocument(workspace, dialog.m_Chosen, kOpenRecovered);
    workspace.Get<JOV_VektAutoSave>().Flush();  // what is open leaves the list
  } while (!ListRecoveredProjects().empty());
}

void JOV_VektRecoveredDocsUI::InitControls() {
  m_vFiles = ListRecoveredProjects();
  m_Thumbnails.SetScrollView(&m_Scroll);
  m_Thumbnails.SetFiles(m_vFiles, kNoneRecoveredText);
  m_Thumbnails.m_EventHover.Attach([this](const JOV_String& name) { m_FileName.SetText(name); });
  m_Thumbnails.m_EventChosen.Attach([this](const JOV_Path& file) {
    // Stored before the dialog ends, as Run reads it afterwards.
    m_Chosen = file;
    EndModal('ok  ');
  });
  m_RemoveAll.Enable(!m_vFiles.empty());
}

bool JOV_VektRecoveredDocsUI::OnCommand(long id) {
  if (id != 'bRem') return false;
  if (!Ask(this, 107028, 107029)) return true;
  for (const JOV_Path& file : m_vFiles) file.DeleteFile();
  // An end other than 'ok  ' makes Run return, so it doesn't go on to open m_Chosen, which is
  // still empty.
  EndModal('not!');
  return true;
}

void OfferRecovery(Workspace& workspace) {
  LeftDocuments left;
  if (left.IsEmpty()) return;
  Box question(workspace.GetOwner(), Box::kYesCancelNo | Box::kNotice);
  question.sAgree = JOV_String(kRecoverText);
  question.sCancel = JOV_String(kLaterText);
  question.sDecline = JOV_String(kDiscardText);
  const long answer = question.ShowById(3098, 3099);
  if (answer == 'No!!') return left.DiscardAll();
  // Reached for "later" as well: the projects are brought back either way, and the answer decides
  // only whether their list is shown at once.
  const size_t count = left.RecoverAll();
  workspace.Notify(Workspace::kDocuments);
  // What RecoverAll has left behind is reported, even when other projects came back.
  if (!left.IsEmpty()) JOV_MessageBox(workspace.GetOwner(), 107024, 107025);
  if (answer == 'ok  ' && count > 0) JOV_VektRecoveredDocsUI::Run(workspace);
}

// The welcome screen

JOV_VektWelcomeUI::JOV_VektWelcomeUI(Workspace& workspace)
    : FramePane(workspace, Workspace::kDocuments) {}

void JOV_VektWelcomeUI::InitControls() {
  constexpr long kSharpLogo = 192;
  m_Logo.SetImage(RenderPicture("marlune", kSharpLogo, kSharpLogo, 1));
  m_Thumbnails.SetScrollView(&m_Scroll);
  m_Thumbnails.m_EventHover.Attach([this](const JOV_String& name) { m_FileName.SetText(name); });
  m_Thumbnails.m_EventChosen.Attach([this](const JOV_Path& file) {
    // When opening fails, the list of recent projects is read again.
    if (!OpenDocument(GetWorkspace(), file)) UpdateControls();
  });
}

void JOV_VektWelcomeUI::UpdateControls() {
  const std::vector<JOV_Path> recent = GetRecentProjects();
  m_Thumbnails.SetFiles(recent, kNoneRecentText);
  m_Clear.Enable(!recent.empty());
  m_Recovered.Enable(!ListRecoveredProjects().empty());
}

bool JOV_VektWelcomeUI::OnCommand(long id) {
  switch (id) {
    case 'bNew':
      return GetWorkspace().Run('new ');
    case 'bOpn':
      return GetWorkspace().Run('open');
    case 'bRec':
      JOV_VektRecoveredDocsUI::Run(GetWorkspace());
      break;
    case 'bClr':
      ClearRecentProjects();
      break;
    default:
      return false;
  }
  // Reached after the two commands that can change the lists; 'bNew' and 'bOpn' have returned
  // already.
  UpdateControls();
  return true;
}
