#include "ui/dialogs/file_dialog.h"

#include <QApplication>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QFileDialog>
#include <QFileSystemModel>
#include <QHeaderView>
#include <QImageReader>
#include <QLabel>
#include <QLineEdit>
#include <QPainter>
#include <QPointer>
#include <QPushButton>
#include <QScreen>
#include <QSettings>
#include <QSplitter>
#include <QStandardPaths>
#include <QTimer>
#include <QTreeView>
#include <algorithm>
#include <chrono>
#include <climits>
#include <future>
#include <optional>
#include <thread>

#include "foundation/settings.h"
#include "graphics/gfx_context2d.h"
#include "imaging/media_importer.h"
#include "platform/folders.h"
#include "ui/dialog.h"
#include "ui/dialogs/message_box.h"
#include "ui/native/control_impl.h"
#include "ui/native/dialog_impl.h"
#include "ui/native/icon_image.h"

namespace {

enum Texts : unsigned {
  kFormat = 90040,
  kAllFormats = 90041,
  kNoPreview = 90042,
  kReplaceTitle = 90043,
  kReplaceText = 90044,
  kReplace = 90045,
  kChooseFile = 90047,
  kBadNameTitle = 90048,
  kBadNameText = 90049,
};

QString Text(unsigned id) { return ToQString(JOV_String(id)); }

/// Shows the picture of the file under the choice, a moment after the choice has come to rest.
class PreviewPane : public QWidget {
 public:
  explicit PreviewPane(const JOV_FileDialog& dialog) : m_Dialog(dialog) {
    setMinimumWidth(180);
    m_Delay.setSingleShot(true);
    m_Delay.setInterval(80);
    QObject::connect(&m_Delay, &QTimer::timeout, this, [this] { Draw(); });
  }

  void ShowFile(const QString& path) {
    m_Path = QFileInfo(path).isFile() ? JOV_Path(path.toStdString()) : JOV_Path();
    m_Delay.start();
  }

 protected:
  void resizeEvent(QResizeEvent*) override { m_Delay.start(); }

  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    const QRect area = Area();
    QColor frame = palette().color(QPalette::Text);
    frame.setAlphaF(0.12f);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(frame);
    painter.setBrush(palette().base());
    painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), 4, 4);
    if (!m_Picture.isNull()) {
      painter.drawImage(area.topLeft(), m_Picture);
    } else {
      painter.setPen(palette().color(QPalette::PlaceholderText));
      painter.drawText(area, Qt::AlignCenter | Qt::TextWordWrap,
                       Text(m_Path.IsEmpty() ? kChooseFile : kNoPreview));
    }
  }

 private:
  QRect Area() const { return rect().adjusted(10, 10, -10, -10); }

  void Draw() {
    m_Picture = {};
    const QRect area = Area();
    JOV_GfxContext2d context;
    if (!m_Path.IsEmpty() && !area.isEmpty() &&
        context.Create(area.width(), area.height(), JOV_GfxContext2d::kArgb32,
                       devicePixelRatioF()) &&
        m_Dialog.DrawPreview(m_Path, context))
      m_Picture = ShareQImage(context).copy();
    update();
  }

  const JOV_FileDialog& m_Dialog;
  JOV_Path m_Path;
  QImage m_Picture;
  QTimer m_Delay;
};

QList<QUrl> Places() {
  QList<QUrl> places;
  for (const auto place : {QStandardPaths::HomeLocation, QStandardPaths::DesktopLocation,
                           QStandardPaths::DocumentsLocation, QStandardPaths::PicturesLocation,
                           QStandardPaths::DownloadLocation}) {
    const QUrl url = QUrl::fromLocalFile(QStandardPaths::writableLocation(place));
    if (QFileInfo::exists(url.toLocalFile()) && !places.contains(url)) places.append(url);
  }
  places.append(QUrl(u"file:"_qs));  // all disks
  return places;
}

// Among the user's settings.
constexpr char kLastFolder[] = "last_folder";      // where something was chosen last
constexpr char kOpenedFolder[] = "opened_folder";  // where files were opened last

/// The first that is there; an empty one if none is, and nothing while a drive doesn't answer.
std::optional<QString> FindFolder(const QStringList& folders) {
  constexpr std::chrono::seconds kWakingDisk(5);
  std::packaged_task<QString()> look([folders] {
    const auto found = std::ranges::find_if(
        folders, [](const QString& folder) { return QFileInfo(folder).isDir(); });
    return found == folders.end() ? QString() : *found;
  });
  std::future<QString> folder = look.get_future();
  std::thread(std::move(look)).detach();
  const bool isAnswered = folder.wait_for(kWakingDisk) == std::future_status::ready;
  return isAnswered ? std::optional(folder.get()) : std::nullopt;
}

}  // namespace

class JOV_FileDialog::Window : public QFileDialog {
 public:
  Window(const JOV_FileDialog& dialog, QWidget* owner) : QFileDialog(owner), m_Dialog(dialog) {
    setOptions(DontUseNativeDialog | DontConfirmOverwrite | HideNameFilterDetails);
    setOption(ReadOnly, dialog.m_nType == Type::kOpen);
    m_pName = findChild<QLineEdit*>(u"fileNameEdit"_qs);
    m_pFormats = findChild<QComboBox*>(u"fileTypeCombo"_qs);

    const JOV_FileDialogSettings& settings = dialog.settings;
    setSidebarUrls(Places());
    findChild<QSplitter*>(u"splitter"_qs)->setSizes({150, 730});
    if (!settings.strTitle.IsEmpty()) setWindowTitle(ToQString(settings.strTitle));
    if (dialog.m_nType == Type::kSave) {
      setAcceptMode(AcceptSave);
      setFileMode(AnyFile);
      findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Save)->installEventFilter(this);
    } else if (dialog.m_nType == Type::kFolder) {
      setFileMode(Directory);
      setOption(ShowDirsOnly);
    } else {
      setFileMode(settings.bMultiple ? ExistingFiles : ExistingFile);
    }
    if (!settings.strPrompt.IsEmpty()) setLabelText(Accept, ToQString(settings.strPrompt));
    const QScreen* screen = owner ? owner->screen() : this->screen();
    resize(QSize(900, 540).boundedTo(screen->availableGeometry().size() - kWindowFrame));
    SetColumns();
    ShowFormats();
    if (settings.bPreview && dialog.m_nType != Type::kFolder) AddPreview();
    setDirectory(FindStartFolder());
    GoTo(settings.initialPath);
  }

  /// Qt's next window goes to this one's last folder before it is told another, and would wait
  /// there for a network drive that has gone. The folders that were visited stay the recent ones.
  ~Window() override {
    const QString documents = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    const QString safe = QFileInfo(documents).isDir() ? documents : QDir::homePath();
    QStringList places = history();
    if (!places.contains(safe)) places.prepend(safe);  // or it would count as the latest
    setHistory(places);
    setDirectory(safe);
  }

  JOV_FileDialogResult GetResult() const {
    JOV_FileDialogResult result;
    result.bChosen = true;
    const QStringList files =
        m_Dialog.m_nType == Type::kSave ? QStringList(Target()) : selectedFiles();
    for (const QString& file : files) result.vPaths.emplace_back(file.toStdString());
    result.nFilter = std::max(FilterAt(m_pFormats->currentIndex()), 0L);
    // A typed path may lead elsewhere than the list shows.
    const bool isFile = m_Dialog.m_nType != Type::kFolder && !files.isEmpty();
    const JOV_String folder =
        ToText(isFile ? QFileInfo(files.first()).absolutePath() : directory().path());
    JOV_Settings settings;
    settings.SetString(kLastFolder, folder);
    if (m_Dialog.m_nType == Type::kOpen) settings.SetString(kOpenedFolder, folder);
    return result;
  }

 protected:
  void showEvent(QShowEvent* event) override {
    TieSuggestions(*m_pName);
    QFileDialog::showEvent(event);
  }

  void accept() override {
    if (m_Dialog.m_nType != Type::kSave || m_pName->text().isEmpty()) {
      auto* list = findChild<QTreeView*>(u"treeView"_qs);
      // An emptied field selects the folder that is listed, unseen, and Qt would enter that.
      if (auto& rows = *list->selectionModel(); rows.selectedRows().size() > 1)
        rows.select(list->rootIndex(), QItemSelectionModel::Deselect | QItemSelectionModel::Rows);
      // Typing selects rows, and Qt would take those for the choice.
      if (m_pName->hasFocus() && QFileInfo(m_pName->text()).isAbsolute()) list->clearSelection();
      return QFileDialog::accept();
    }
    if (!QFileInfo(Target()).isDir()) m_pName->setText(FinalName(m_pName->text()));
    const QFileInfo file(Target());
    if (file.isDir()) return setDirectory(file.filePath());
    if (!file.dir().exists() || QFile::encodeName(file.fileName()).size() > NAME_MAX) {
      JOV_MessageBox(nullptr, kBadNameTitle, kBadNameText);
      return;
    }
    if (!file.exists() || MayReplace(file.fileName())) QDialog::accept();
  }

  /// Keeps the button for saving, which Qt would take away from a name that ends in a quotation
  /// mark.
  bool eventFilter(QObject* watched, QEvent* event) override {
    if (event->type() == QEvent::EnabledChange && m_pName->text().contains(u'"'))
      static_cast<QWidget*>(watched)->setEnabled(true);
    return QFileDialog::eventFilter(watched, event);
  }

 private:
  const JOV_FileFilter& Filters() const { return m_Dialog.settings.filters; }
  /// The filter in a line of the format list; -1 for the line of all formats.
  long FilterAt(int line) const { return line - m_nExtraLines; }

  /// Clip art and photos seldom lie where projects are saved and files exported.
  QString FindStartFolder() {
    std::vector<const char*> keys{kLastFolder};
    if (m_Dialog.m_nType == Type::kOpen) keys = {kOpenedFolder, kLastFolder};
    JOV_Settings settings;
    QStringList folders;
    for (const char* key : keys) {
      JOV_String folder;
      settings.GetString(key, folder);
      folders += ToQString(folder);
    }
    const std::optional<QString> found = FindFolder(folders);
    if (!found) {  // nobody waits twice for a network drive that has gone
      for (const char* key : keys) settings.SetString(key, {});
      setHistory({});
    }
    return found && !found->isEmpty()
               ? *found
               : QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
  }

  void ShowFormats() {
    setLabelText(FileType, Text(kFormat));
    QStringList lines;
    QStringList all;
    for (size_t i = 0; i < Filters().GetCount(); ++i) {
      const auto& filter = *Filters().GetFilter(long(i));
      QStringList patterns;
      for (const std::string& extension : filter.vExtensions)
        patterns += extension == "*" ? u"*"_qs : u"*."_qs + ToQString(extension);
      lines += ToQString(filter.strTitle) + u" ("_qs + patterns.join(u' ') + u')';
      all += patterns;
    }
    all.removeDuplicates();
    // At first whatever has one of the formats can be opened.
    if (m_Dialog.m_nType == Type::kOpen && lines.size() > 1 && !all.contains(u"*"_qs) &&
        all.size() > int(Filters().GetFilter(0)->vExtensions.size())) {
      lines.prepend(Text(kAllFormats) + u" ("_qs + all.join(u' ') + u')');
      m_nExtraLines = 1;
    }
    if (lines.isEmpty() || m_Dialog.m_nType == Type::kFolder) {
      m_pFormats->hide();
      findChild<QLabel*>(u"fileTypeLabel"_qs)->hide();
      return;
    }
    setNameFilters(lines);
    if (m_Dialog.m_nType != Type::kSave) return;
    // Qt would exchange whatever follows the last point: "Plan 1.5" is a name too.
    QObject::disconnect(m_pFormats, &QComboBox::activated, this, nullptr);
    QObject::connect(m_pFormats, &QComboBox::activated, this, [this, lines](int line) {
      const QString name = m_pName->text();
      selectNameFilter(lines[line]);
      if (!name.isEmpty()) m_pName->setText(WithExtension(name, FilterAt(line)));
    });
  }

  /// The file to save, by the name in the field; or the folder to enter, when one is selected. Qt
  /// would take quotation marks, as in 12" sign, for those around the names of several files.
  QString Target() const {
    const auto* list = findChild<QTreeView*>(u"treeView"_qs);
    for (const QModelIndex& row : list->selectionModel()->selectedRows()) {
      const QString path = row.data(QFileSystemModel::FilePathRole).toString();
      if (row.parent() == list->rootIndex() && QFileInfo(path).isDir()) return path;
    }
    QString name = m_pName->text();
    if (name == u"~"_qs || name.startsWith(u"~/"_qs)) name.replace(0, 1, QDir::homePath());
    return QDir::cleanPath(directory().absoluteFilePath(name));
  }

  void SetColumns() {
    enum Column { kName, kSize, kType, kDate };
    auto* columns = findChild<QTreeView*>(u"treeView"_qs)->header();
    columns->setSectionResizeMode(kName, QHeaderView::Stretch);
    const auto fit = [&](Column column, int usual, const QString& longest) {
      constexpr int kPadding = 14;
      columns->resizeSection(column,
                             std::max(usual, fontMetrics().horizontalAdvance(longest) + kPadding));
    };
    fit(kSize, 80, u"888.88 MiB"_qs);
    const QDateTime date(QDate(2000, 12, 30), QTime(22, 0));
    fit(kDate, 150, QLocale::system().toString(date, QLocale::ShortFormat));
    columns->hideSection(kType);  // the names tell it
    columns->setSectionHidden(kSize, m_Dialog.m_nType == Type::kFolder);
  }

  void AddPreview() {
    m_pPreview = new PreviewPane(m_Dialog);
    auto* panes = findChild<QSplitter*>(u"splitter"_qs);
    panes->addWidget(m_pPreview);
    panes->setSizes({150, 500, 230});
    panes->setStretchFactor(1, 1);
    QObject::connect(this, &QFileDialog::currentChanged, m_pPreview, &PreviewPane::ShowFile);
  }

  void GoTo(const JOV_Path& path) {
    if (path.IsEmpty()) return;
    const QFileInfo place(ToQString(path.GetPathText()));
    if (place.isDir()) return setDirectory(place.filePath());
    if (place.isAbsolute() && place.dir().exists()) setDirectory(place.path());
    if (m_Dialog.m_nType == Type::kSave) {
      const long filter = Filters().FindFilter(place.suffix().toStdString());
      if (filter >= 0) selectNameFilter(nameFilters().value(filter));  // and lists its files
      selectFile(place.fileName());
    } else if (m_Dialog.m_nType == Type::kOpen && place.exists()) {
      selectFile(place.fileName());
      if (m_pPreview) m_pPreview->ShowFile(place.filePath());
    }
  }

  static QString WithoutKnownExtension(const JOV_FileFilter& filters, const QString& name) {
    const int dot = int(name.lastIndexOf(u'.'));
    const bool known = dot > 0 && filters.FindFilter(name.mid(dot + 1).toStdString()) >= 0;
    return known ? name.left(dot) : name;
  }

  QString WithExtension(const QString& name, long filter) const {
    const auto* format = Filters().GetFilter(filter);
    const std::string extension = format ? format->GetDefaultExtension() : std::string();
    if (extension.empty()) return name;
    return WithoutKnownExtension(Filters(), name) + u'.' + ToQString(extension);
  }

  /// The name with an extension that says what will be in the file: a typed one chooses its format.
  QString FinalName(const QString& name) {
    const std::string typed = QFileInfo(name).suffix().toStdString();
    const long chosen = FilterAt(m_pFormats->currentIndex());
    const auto* format = Filters().GetFilter(chosen);
    if (!format || (!typed.empty() && format->AcceptsExtension(typed))) return name;
    const long other = Filters().FindFilter(typed);
    if (other < 0) return WithExtension(name, chosen);
    m_pFormats->setCurrentIndex(int(other) + m_nExtraLines);
    return name;
  }

  static bool MayReplace(const QString& name) {
    JOV_MessageBoxOptions question(nullptr, JOV_MessageBoxOptions::kYesNo);
    question.sAgree = JOV_String(kReplace);
    return question.Show(FormatString(kReplaceTitle, name.toUtf8().constData()), "%s",
                         JOV_String(kReplaceText).GetString()) == 'ok  ';
  }

  const JOV_FileDialog& m_Dialog;
  QLineEdit* m_pName;
  QComboBox* m_pFormats;
  PreviewPane* m_pPreview = nullptr;
  int m_nExtraLines = 0;
};

JOV_FileDialog::~JOV_FileDialog() = default;

bool JOV_FileDialog::DoModal(JOV_Dialog* owner, JOT_Delegate1<JOV_FileDialog*> onClose) {
  m_Result = {};
  // Qt keeps the window's layout in a file of its own.
  QSettings::setPath(QSettings::NativeFormat, QSettings::UserScope,
                     ToQString(platform::GetFolder(platform::Folder::kPreferences)));
  QWidget* over = owner ? NativeView<QWidget>(*owner) : QApplication::activeWindow();
  // A message box that has just been closed is still the active window, but soon deleted.
  if (over && !over->isVisible()) over = nullptr;
  // It goes with the owner's window, should that be deleted meanwhile.
  const QPointer<Window> window = new Window(*this, over ? over->window() : nullptr);
  if (window->exec() == QDialog::Accepted && window) m_Result = window->GetResult();
  QWidget* behind = window ? window->parentWidget() : nullptr;
  delete window;
  // After "Replace?" two windows go at once, and a desktop may hand the keys from one to the other.
  GiveKeysTo(behind);
  const bool chosen = m_Result.bChosen;
  if (onClose) onClose(this);  // this may be gone now
  return chosen;
}

bool JOV_FileDialog::DrawPreview(const JOV_Path& path, JOV_GfxContext2d& context) const {
  const QSize space(int(context.GetWidth()), int(context.GetHeight()));
  QImageReader reader(ToQString(path.GetPathText()));
  reader.setAutoTransform(true);
  // Some formats can be read small right away.
  const QSize wanted = reader.size().scaled(space * context.GetScale(), Qt::KeepAspectRatio);
  if (wanted.isValid()) reader.setScaledSize(wanted.expandedTo({1, 1}));
  const QImage picture = reader.read().convertToFormat(QImage::Format_RGBA8888);
  JOV_Image image;
  // Qt knows no TIFF by itself.
  if (!(picture.isNull()
            ? LoadPictureFile(path, image)
            : image.Create(picture.width(), picture.height(), 32, picture.constBits())))
    return false;
  const QSizeF size = QSizeF(double(image.GetWidth()), double(image.GetHeight()))
                          .scaled(space, Qt::KeepAspectRatio);
  const double left = (space.width() - size.width()) / 2;
  const double top = (space.height() - size.height()) / 2;
  context.PaintImage(image, {left, top, left + size.width(), top + size.height()});
  return true;
}

void JOV_FileDialog::ShowOpenError(const JOV_Path& path) {
  if (const char* foreign = FindForeignFormat(path))
    return JOV_MessageBox(nullptr, 1088, kForeignFormatText, foreign);
  JOV_MessageBox(nullptr, 1088, 1089, path.GetFileName(JOV_Path::kCloudName).c_str());
}
