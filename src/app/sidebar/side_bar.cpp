/*
 * Builds the column of icons and the section panes beside it, and keeps these views in line with a
 * list of groups that knows which section is open and where each group lies. Clicks, keys, drags
 * and menu choices change that list first and then call Arrange, which adds group views where
 * there are too few, places them and has ArrangeEntry show or hide each pane. A changed selection
 * takes the same path through UpdateControls. To float a section, its scroll area moves into a
 * window, while its entry, icon and pane stay the same. The entries must exist before Arrange
 * runs, since it looks them up by type.
 */
#include "app/sidebar/side_bar.h"

#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPainter>
#include <QScrollArea>
#include <QStyle>
#include <QTimer>
#include <QToolButton>
#include <algorithm>

#include "app/sidebar/hints.h"
#include "app/sidebar/section.h"
#include "document/data.h"
#include "document/pages/selection.h"
#include "ui/menu.h"
#include "ui/native/dialog_impl.h"
#include "ui/native/form_loader.h"
#include "ui/native/pictures.h"
#include "ui/theme.h"
#include "workspace/canvas/clear_view.h"
#include "workspace/selection_summary.h"

namespace {

enum Texts : unsigned {
  kUndock = 112000,
  kDock = 112001,
  kSplitHere = 112002,
  kMergeNext = 112003,
};

using Group = JOV_VektPropSideBarUI_EntryGroup;

constexpr int kSplitterWidth = 5;
constexpr int kStripWidth = 40;
constexpr int kSectionWidth = 280;
// The sum is 5 + 280 + 40 = 325, so the bar can be dragged to between 325 and 625 wide.
constexpr int kMinWidth = kSplitterWidth + kSectionWidth + kStripWidth;
constexpr int kMaxWidth = kMinWidth + 300;
constexpr long kFloatingHeight = 420;

/// The bar's place in its workspace.
struct SideBarLink {
  // Set by the bar's constructor and cleared by its destructor, so Find gives null once the bar is
  // gone.
  JOV_VektPropSideBarUI* pBar = nullptr;
};

// Red is in the lowest byte: 0x00332211 gives red 0x11, green 0x22 and blue 0x33. The shifts bind
// tighter than the masks, so no brackets are needed.
QColor GetDividerColor() {
  const uint32_t packed = GetThemeColors().divider;
  return {int(packed & 0xFF), int(packed >> 8 & 0xFF), int(packed >> 16 & 0xFF)};
}

/// Takes one kind of event away from a view.
class EventTaker : public QObject {
 public:
  // It becomes a child of the view and is deleted with it, which is why callers use a bare new and
  // keep no pointer.
  EventTaker(QWidget* view, QEvent::Type type, std::function<void()> take)
      : QObject(view), m_nType(type), m_Take(std::move(take)) {
    view->installEventFilter(this);
  }

  bool eventFilter(QObject*, QEvent* event) override {
    if (event->type() != m_nType) return false;
    m_Take();
    // True ends the event here, so the view does not handle it as well.
    return true;
  }

 private:
  QEvent::Type m_nType;
  std::function<void()> m_Take;
};

/// A section's icon. Up and Down go to its neighbours, as between tabs.
class SectionButton : public QToolButton {
 public:
  SectionButton(QWidget* parent, std::function<void(int)> step)
      : QToolButton(parent), m_Step(std::move(step)) {}

 private:
  void keyPressEvent(QKeyEvent* event) override {
    // Down gives 1, Up gives -1 and other keys 0. Those at 0 go on to the tool button, which still
    // needs them, for instance to be pressed with Space.
    const int step = (event->key() == Qt::Key_Down) - (event->key() == Qt::Key_Up);
    step ? m_Step(step) : QToolButton::keyPressEvent(event);
  }

  std::function<void(int)> m_Step;
};

/// The name of a section, with the button that docks or undocks it.
class TitleBar : public QWidget {
 public:
  // One class serves both places: in the bar the button undocks, in a floating window it docks. A
  // double click on the title does the same as the button.
  TitleBar(QWidget* parent, bool floating, const std::function<void()>& toggle) : QWidget(parent) {
    setFixedHeight(Group::kTitleHeight);
    QFont bold = m_pTitle->font();
    bold.setBold(true);
    m_pTitle->setFont(bold);

    auto* button = new QToolButton(this);
    SetViewId(button, floating ? 'bDck' : 'bUdk');
    button->setIcon(GetPicture(floating ? "prop_dock" : "prop_undock"));
    button->setToolTip(ToQString(JOV_String(floating ? kDock : kUndock)));
    button->setAccessibleName(button->toolTip());
    button->setAutoRaise(true);
    button->setFixedSize(Group::kTitleHeight, Group::kTitleHeight);
    connect(button, &QToolButton::clicked, this, toggle);
    new EventTaker(this, QEvent::MouseButtonDblClick, toggle);

    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(10, 0, 4, 0);
    row->addWidget(m_pTitle, 1);
    row->addWidget(button);
  }

  void SetTitle(unsigned id) { m_pTitle->setText(ToQString(JOV_String(id))); }

 private:
  void paintEvent(QPaintEvent*) override {
    // A faint veil of the text colour, 18 of 255, stands out on a light palette as well as on a
    // dark one.
    QColor tint = palette().color(QPalette::WindowText);
    tint.setAlpha(18);
    QPainter(this).fillRect(rect(), tint);
  }

  QLabel* m_pTitle = new QLabel(this);
};

/// The lines at both sides of the sections. They hold the bar as wide as is wanted, while the
/// window has room for that.
class Dividers : public QWidget {
 public:
  explicit Dividers(QWidget* bar) : QWidget(bar) { bar->setMinimumWidth(kMinWidth); }

  // Relies on the dividers being the first item in the bar's layout. The cast is not checked, so
  // InitControls has to add them before anything else.
  static Dividers& Of(QWidget* bar) {
    return *static_cast<Dividers*>(bar->layout()->itemAt(0)->widget());
  }
  // Clamps first, so a drag to 900 ends at 625. The layout reads sizeHint again only after
  // updateGeometry; without that call the new width would have no effect.
  void SetBarWidth(int width) {
    m_nBarWidth = std::clamp(width, kMinWidth, kMaxWidth);
    updateGeometry();
  }
  QSize sizeHint() const override { return {m_nBarWidth, 0}; }

 private:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    // One line at the bar's left edge, the other where the strip of icons begins: at 285 when the
    // bar is 325 wide.
    for (const int x : {0, width() - kStripWidth})
      painter.fillRect(x, 0, 1, height(), GetDividerColor());
  }

  int m_nBarWidth = kMinWidth;
};

/// Closing it only hides it: the section's icon brings it back.
class JOV_VektPropertiesSectionWindow4 : public JOV_Dialog {
 public:
  // Must be set before the window can be closed, for OnClose calls it without a test and an empty
  // function would throw.
  std::function<void()> onClosed;

  void OnDropFile(const JOV_String& path) override { GetParent()->OnDropFile(path); }

 private:
  bool OnClose() override {
    // Hidden before onClosed is called, because that arranges the bar, and ArrangeEntry asks
    // whether the window is visible to decide if the icon stays checked.
    Hide();
    onClosed();
    return true;
  }
};

/// The words of some languages, and large ones, need more than kSectionWidth.
int GetNeededWidth(const QWidget* pane) {
  // The width of a vertical scroll bar is added because the host never scrolls sideways: what does
  // not fit would be cut off.
  return pane->minimumSizeHint().width() + pane->style()->pixelMetric(QStyle::PM_ScrollBarExtent);
}

/// Not at once, for the bar is being arranged.
void WidenLater(QWidget* bar, QWidget* pane) {
  // The pane is the timer's context, so nothing runs if it is deleted first. The bar is only ever
  // widened here: a pane needing 345 asks for 5 + 345 + 40 = 390, and a bar already at 400 stays
  // as it is.
  QTimer::singleShot(0, pane, [bar, pane] {
    const int needed = kSplitterWidth + GetNeededWidth(pane) + kStripWidth;
    Dividers& dividers = Dividers::Of(bar);
    if (needed > dividers.sizeHint().width()) dividers.SetBarWidth(needed);
  });
}

std::vector<SectionType> GetSectionTypes() {
  std::vector<SectionType> types;
  for (const Section& section : SectionRow::GetAll()) types.push_back(section.type);
  return types;
}

const FramePaneRow kRow({FramePlace::kSideBar, "JOVNS_VektPropSideBarViewController",
                         Make<JOV_VektPropSideBarUI>});

}  // namespace

// Members are destroyed from the last to the first: the pane goes before the window that may hold
// it, and the subscription ends before the window it was made for. pHost is a plain pointer, owned
// by its Qt parent.
struct JOV_VektPropSideBarUI::Entry {
  const Section* pSection = nullptr;
  JOV_Control icon;
  QScrollArea* pHost = nullptr;  // of the pane: in the bar, or in the window while it floats
  std::unique_ptr<JOV_VektPropertiesSectionWindow4> pWindow;
  Subscription aside;
  std::unique_ptr<WorkspacePane> pPane;
};

// View i belongs to group i. Views are not removed when groups are joined, so the index that their
// callbacks hold stays good for the view.
struct JOV_VektPropSideBarUI::GroupView {
  TitleBar* pTitle = nullptr;
  JOV_ControlSplitBar handle;
};

JOV_VektPropSideBarUI::JOV_VektPropSideBarUI(Workspace& workspace)
    : FramePane(workspace, Workspace::kSelection | Workspace::kDocuments),
      m_Groups(GetSectionTypes()) {
  workspace.Get<SideBarLink>().pBar = this;
}

JOV_VektPropSideBarUI::~JOV_VektPropSideBarUI() {
  GetWorkspace().Get<SideBarLink>().pBar = nullptr;
}

JOV_VektPropSideBarUI* JOV_VektPropSideBarUI::Find(Workspace& workspace) {
  return workspace.Get<SideBarLink>().pBar;
}

void JOV_VektPropSideBarUI::InitControls() {
  QWidget* bar = NativeView<QWidget>(*this);
  auto* layout = new QHBoxLayout(bar);
  layout->setContentsMargins(0, 0, 0, 0);
  // Has to be the first item of the layout, for Dividers::Of takes item 0.
  layout->addWidget(new Dividers(bar));

  m_Splitter.Create(*this, 'uPsp', {0, 0, kSplitterWidth, 100});
  m_Splitter.SetLimits(-kMaxWidth, kMaxWidth);
  // The splitter stands at 0, so the position it is dragged to is also the distance. Dragging to
  // the left gives a negative number and widens the bar: at 325, a drag to -50 asks for 375.
  m_Splitter.m_EventDrag.Attach(
      [bar](long left) { Dividers::Of(bar).SetBarWidth(bar->width() - int(left)); });
  // All entries come before the layout is applied, since that ends in Arrange, which expects an
  // entry for each type in the groups.
  for (const Section& section : SectionRow::GetAll()) AddEntry(section);
  ApplyCurrentLayout();
}

void JOV_VektPropSideBarUI::AddEntry(const Section& section) {
  const SectionType type = section.type;
  // The entry lives on the heap, so this reference stays valid while the map grows.
  Entry& entry = *(m_Entries[type] = std::make_unique<Entry>());
  entry.pSection = &section;

  auto* icon = new SectionButton(NativeView<QWidget>(*this), [this, type](int step) {
    // The neighbour is found by the number of the type, not by its place in a group: Down on type
    // 3 looks for type 4. At either end, or at a gap in the numbers, nothing happens.
    const auto next = m_Entries.find(SectionType(int(type) + step));
    if (next == m_Entries.end()) return;
    OpenEntry(next->first);
    next->second->icon.SetFocus();
  });
  const long id = 'bSb0' + long(type);
  SetViewId(icon, id);
  icon->setIcon(GetPicture(section.icon));
  icon->setIconSize({22, 22});
  icon->setToolTip(ToQString(JOV_String(section.title)));
  icon->setAccessibleName(icon->toolTip());
  icon->setAutoRaise(true);
  // A click flips the check by itself. Arrange then sets it from the state of the section, so that
  // state has the last word.
  icon->setCheckable(true);
  entry.icon.Attach(this, id, std::make_unique<JOVNS_Control_Impl>(icon));
  QObject::connect(icon, &QToolButton::clicked, GetImpl(), [this, type] { OpenEntry(type); });
  new EventTaker(icon, QEvent::ContextMenu, [this, type] { ShowEntryMenu(type); });
  // The first click of the two has already opened the section by the time its group is split here.
  new EventTaker(icon, QEvent::MouseButtonDblClick, [this, type] {
    m_Groups.SplitAt(type);
    Arrange();
  });

  entry.pHost = new QScrollArea(NativeView<QWidget>(*this));
  entry.pHost->setFrameShape(QFrame::NoFrame);
  entry.pHost->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
}

// The callbacks hold the index rather than a group, and look the group up when they are called,
// because the list of groups changes under them.
void JOV_VektPropSideBarUI::AddGroupView() {
  const size_t index = m_vGroupViews.size();
  GroupView& view = *m_vGroupViews.emplace_back(std::make_unique<GroupView>());
  view.pTitle = new TitleBar(NativeView<QWidget>(*this), false, [this, index] {
    // A group may have no open section; then there is nothing to float.
    if (const auto open = m_Groups.GetGroups()[index].open) SetFloating(*open, true);
  });
  // Both reach the left edge of the bar. The title lies below the splitter, or it would cover the
  // part that the user drags.
  view.pTitle->stackUnder(NativeView<QWidget>(m_Splitter));
  view.handle.Create(*this, 'uGr0' + long(index), {0, 0, kMinWidth, Group::kHandleHeight});
  view.handle.m_EventDrag.Attach([this, index](long top) {
    // The group reaches down to the lower edge of its handle. With the group at 100 and the handle
    // dragged to 300, the new height is 200 plus the height of the handle.
    m_Groups.SetGroupHeight(index, top + Group::kHandleHeight - m_Groups.GetGroups()[index].top);
    Arrange();
  });
  new EventTaker(NativeView<QWidget>(view.handle), QEvent::MouseButtonDblClick, [this, index] {
    m_Groups.MergeNext(index);
    Arrange();
  });
}

void JOV_VektPropSideBarUI::ShowEntryMenu(SectionType type) {
  const size_t group = m_Groups.FindEntry(type);
  JOV_Menu menu;
  menu.Create();
  menu.AppendItem('mSpl', JOV_String(kSplitHere));
  menu.AppendItem('mMrg', JOV_String(kMergeNext));
  // The first section of a group already begins one, so there is nothing to split.
  menu.EnableItem('mSpl', m_Groups.GetGroups()[group].entries.front() != type);
  // The last group has no next one: with three groups, index 2 fails the test, as 3 is not below
  // 3.
  menu.EnableItem('mMrg', group + 1 < m_Groups.GetGroups().size());
  // The callback refers to local variables, so it has to run before this call returns.
  menu.TrackPopupMenu(m_Entries[type]->icon, 0, Group::kEntryHeight, [&](long id) {
    id == 'mSpl' ? m_Groups.SplitAt(type) : m_Groups.MergeNext(group);
    Arrange();
  });
}

void JOV_VektPropSideBarUI::OnSize(long, long height) {
  // The height is noted even before the entries exist, so that the first Arrange finds it in the
  // list.
  m_Groups.SetBarHeight(height);
  if (!m_Entries.empty()) Arrange();
}

void JOV_VektPropSideBarUI::Arrange() {
  const long width = GetWidth();
  const std::vector<Group>& groups = m_Groups.GetGroups();
  m_Splitter.SetRect({0, 0, kSplitterWidth, GetHeight()});
  while (m_vGroupViews.size() < groups.size()) AddGroupView();

  // Runs over the views, not the groups, so that those left over after a merge are hidden. With
  // three views and two groups, view 2 is hidden and skipped before groups[2] would be read.
  for (size_t i = 0; i < m_vGroupViews.size(); ++i) {
    GroupView& view = *m_vGroupViews[i];
    view.pTitle->setVisible(i < groups.size() && groups[i].open);
    // The last group has no handle, since no group below it could take or give height.
    view.handle.Show(i + 1 < groups.size());
    if (i >= groups.size()) continue;

    const Group& group = groups[i];
    const long bottom = group.top + group.height;
    // Leaves both divider lines free: in a bar 325 wide the title covers 1 to 284, between the
    // lines at 0 and 285.
    view.pTitle->setGeometry(1, int(group.top), int(width) - kStripWidth - 1, Group::kTitleHeight);
    if (group.open) view.pTitle->SetTitle(m_Entries[*group.open]->pSection->title);
    view.handle.SetRect({kSplitterWidth, bottom - Group::kHandleHeight, width, bottom});
    for (size_t place = 0; place < group.entries.size(); ++place)
      ArrangeEntry(*m_Entries[group.entries[place]], group, place);
  }
  // The hints pane may have been made or shown just now, so a waiting page can be delivered.
  DeliverHint();
}

void JOV_VektPropSideBarUI::ArrangeEntry(Entry& entry, const Group& group, size_t place) {
  const Section& section = *entry.pSection;
  // A floating section counts as shown while its window is visible, a docked one while it is the
  // open one of its group.
  const bool shown = entry.pWindow && m_Groups.IsFloating(section.type)
                         ? entry.pWindow->IsVisible()
                         : group.open == section.type;
  const long left = GetWidth() - kStripWidth + 4;
  const long top = group.top + 4 + long(place) * (Group::kEntryHeight + Group::kEntryGap);
  entry.icon.SetRect({left, top, left + Group::kEntryHeight + 1, top + Group::kEntryHeight});
  NativeView<QToolButton>(entry.icon)->setChecked(shown);

  // While the section floats, its host lies in the window's layout and must not be placed by the
  // bar's measures.
  if (!m_Groups.IsFloating(section.type)) {
    // Compares addresses, so the group passed in must be the element of the list itself; a copy
    // would never be taken for the last one. The last group has no handle and gives that height to
    // the pane.
    const long handle = &group == &m_Groups.GetGroups().back() ? 0 : Group::kHandleHeight;
    entry.pHost->setGeometry(kSplitterWidth, int(group.top + Group::kTitleHeight),
                             int(GetWidth()) - kSplitterWidth - kStripWidth,
                             int(group.height - Group::kTitleHeight - handle));
  }
  entry.pHost->setVisible(shown);
  // Made on first showing, so a section that is never opened costs no pane.
  if (shown && !entry.pPane) {
    entry.pPane = section.make(GetWorkspace());
    entry.pPane->CreateChild(section.form);
    entry.pPane->SetParent(this);
    JOVNS_Control_Impl(entry.pHost).Add(NativeView<QWidget>(*entry.pPane), nullptr);
    WidenLater(NativeView<QWidget>(*this), NativeView<QWidget>(*entry.pPane));
  }
  if (!entry.pPane) return;
  // The pane itself is hidden, for that is what tells it to spare its work.
  entry.pPane->Show(shown);
  // Comes after Show: a pane that let changes pass while hidden catches up now.
  if (shown) entry.pPane->UpdateIfStale();
}

void JOV_VektPropSideBarUI::OpenEntry(SectionType type) {
  // Without this test, the lookup by [] below would put an empty entry into the map for an unknown
  // type.
  if (!m_Entries.contains(type)) return;
  if (m_Groups.IsFloating(type)) {
    // Shown before Arrange, which takes the state of the icon and the pane from the window's
    // visibility.
    m_Entries[type]->pWindow->Show(true);
    NativeView<QWidget>(*m_Entries[type]->pWindow)->raise();
  }
  m_Groups.Open(type);
  Arrange();
}

// The window is made on first use and kept afterwards, so docking merely hides it. The scroll area
// moves between window and bar, and the pane in it keeps its state.
void JOV_VektPropSideBarUI::SetFloating(SectionType type, bool floating) {
  if (!m_Entries.contains(type) || floating == m_Groups.IsFloating(type)) return;
  Entry& entry = *m_Entries[type];
  if (!entry.pWindow) {
    JOV_Rect<long> bar;
    GetScreenRect(bar);
    // Each window that exists moves the new one 30 to the left and 30 down, so the third starts 60
    // away from the first in both directions.
    for (const auto& [otherType, other] : m_Entries)  // none hides another
      if (other->pWindow) bar = bar.Moved(-30, 30);
    entry.pWindow = std::make_unique<JOV_VektPropertiesSectionWindow4>();
    entry.pWindow->onClosed = [this] { Arrange(); };
    // The right edge lands 30 to the left of the bar: with the bar at 1000, 100 the window goes to
    // 690, 160 and ends at 970.
    entry.pWindow->CreateWindow(JOV_Rect<long>(0, 0, kSectionWidth, kFloatingHeight)
                                    .Moved(bar.left - kSectionWidth - 30, bar.top + 60),
                                kCloseBox | kResizable, GetWorkspace().GetOwner());
    entry.pWindow->SetTitleById(entry.pSection->title);
    entry.pWindow->AcceptDroppedFiles();
    auto* title = new TitleBar(nullptr, true, [this, type] { SetFloating(type, false); });
    title->SetTitle(entry.pSection->title);
    entry.pWindow->GetImpl()->Add(title, nullptr);
    NativeView<QWidget>(*entry.pWindow)->layout()->setSpacing(0);
    // Showing the window leaves the keyboard focus where the user is working.
    NativeView<QWidget>(*entry.pWindow)->setAttribute(Qt::WA_ShowWithoutActivating);
    entry.aside = StepAsideForClearView(GetWorkspace(), *entry.pWindow);
  }
  if (floating) {
    entry.pWindow->GetImpl()->Add(entry.pHost, nullptr);
  } else {
    entry.pWindow->Hide();
    // Qt hides a widget when its parent changes; ArrangeEntry makes it visible again.
    entry.pHost->setParent(NativeView<QWidget>(*this));
  }
  // Must precede OpenEntry, which asks the list whether to show the window or to open the section
  // in the bar.
  m_Groups.SetFloating(type, floating);
  OpenEntry(type);
  if (!floating) return;
  QWidget* window = NativeView<QWidget>(*entry.pWindow);
  // By now OpenEntry has made the pane, so its width can be asked. If the window grows from 280 to
  // 340, it moves 60 to the left and its right edge stays in place.
  const int before = window->width();
  window->setMinimumWidth(
      std::max(GetNeededWidth(NativeView<QWidget>(*entry.pPane)), kSectionWidth));
  window->move(window->x() + before - window->width(), window->y());  // off the bar
}

void JOV_VektPropSideBarUI::ApplyCurrentLayout() {
  const JOV_VektAppSettings& settings = GetWorkspace().GetSettings();
  // Counted from the first saved layout and kept signed, so built-in choices come out negative.
  // With two saved layouts, 0 and 1 are taken; 2 is past the end and falls through to the last
  // branch, as do other numbers except 0.
  const long saved = long(settings.current_workspace) - JOV_VektAppSettings::kFirstSavedLayout;
  if (saved >= 0 && saved < long(settings.layouts.size()))
    m_Groups.ApplyLayout(settings.layouts[size_t(saved)].splits);
  else if (settings.current_workspace == 0)
    m_Groups.ResetLayout();
  else
    m_Groups.ResetLayoutLayersBelow();
  Arrange();
}

void JOV_VektPropSideBarUI::ShowSection(SectionType type) {
  // A text or its tool is no reason to lose sight of the layers.
  if (type == SectionType::kText &&
      (m_Groups.IsFloating(type) ||
       m_Groups.FindEntry(type) == m_Groups.FindEntry(SectionType::kLayers)))
    return;
  OpenEntry(type);
}

void JOV_VektPropSideBarUI::ShowHint(int page) {
  // The page waits until the hints pane is visible, and a later page replaces one still waiting.
  // The section is not opened for it.
  m_WaitingHint = page;
  DeliverHint();
}

void JOV_VektPropSideBarUI::DeliverHint() {
  const auto entry = m_Entries.find(SectionType::kHints);
  if (!m_WaitingHint || entry == m_Entries.end()) return;
  // The cast relies on the row for kHints making this very class.
  auto* hints = static_cast<JOV_VektPropertiesSectionUI4Hints*>(entry->second->pPane.get());
  // The waiting page is cleared before it is shown, so it is delivered once, even if showing it
  // leads back here.
  if (hints && hints->IsVisible()) hints->ShowPage(*std::exchange(m_WaitingHint, {}));
}

void JOV_VektPropSideBarUI::UpdateControls() {
  Workspace& workspace = GetWorkspace();
  const JOV_VektData* data = workspace.GetCurrentData();
  const bool notes = data && data->GetProjectInfo().HasNotes();
  // The icon is loaded again only when notes appear or disappear, not at each update.
  if (notes != std::exchange(m_bShowsNotes, notes))
    NativeView<QToolButton>(m_Entries[SectionType::kDocument]->icon)
        ->setIcon(GetPicture(notes ? "prop_docnotes" : "prop_doc"));

  if (!(GetChanges() & Workspace::kSelection)) return;
  const bool empty = !data || workspace.GetSelection()->IsEmpty();
  if (!empty) TakeLookOfSelection(workspace);
  // Only when something else is selected: an edit leaves the user in the section of it.
  const bool text = workspace.GetSelectionSummary().AllText();
  const bool wasText = std::exchange(m_bSelectionText, text);
  // Taken over before the setting is tested, so that turning the setting on later does not react
  // to an old change. An empty selection is an empty list, which is why KeepOpenSections can clear
  // it to make the next comparison find no change.
  const std::vector<int64_t> before = std::exchange(
      m_vSelected, empty ? std::vector<int64_t>() : workspace.GetSelection()->GetIds());
  if (!workspace.GetSettings().auto_prop_tabs) return;
  // Going from one text to another leaves the sections alone. When text is newly selected, its
  // section is opened after this, so it has the last word.
  if (m_vSelected != before && !(text && wasText)) OnSelectionChanged(empty);
  if (text && !wasText) ShowSection(SectionType::kText);
}

void JOV_VektPropSideBarUI::OnSelectionChanged(bool empty) {
  using enum SectionType;
  const JOV_VektData* data = GetWorkspace().GetCurrentData();
  const bool typing = data && data->GetToolData().IsTextTool();
  const bool together = m_Groups.FindEntry(kDocument) == m_Groups.FindEntry(kPosition);
  const bool hidesLayers = m_Groups.FindEntry(kDocument) == m_Groups.FindEntry(kLayers);
  // With both sections in one group, selecting an object turns Document into Position, and
  // clearing the selection turns it back. Document also opens on clearing when it is in another
  // group than the layers and no text tool is in use. In other cases the open sections stay.
  if (!empty && together && m_Groups.IsOpen(kDocument))
    m_Groups.Open(kPosition);
  else if (empty && ((together && m_Groups.IsOpen(kPosition)) || (!hidesLayers && !typing)))
    m_Groups.Open(kDocument);
  Arrange();
}
