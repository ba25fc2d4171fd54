#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "document/cut_order_options.h"
#include "document/project_info.h"
#include "document/tool_data.h"
#include "foundation/files/path.h"
#include "foundation/point.h"
#include "foundation/rect.h"
#include "foundation/string.h"

class JOV_VektPage;

/// The units in which a document shows lengths.
enum class DocumentUnits : int { kInch = 0, kMillimeter = 1, kCentimeter = 2 };
/// How many of them make an inch.
double GetUnitsPerInch(DocumentUnits units);

/// Sizes of mats are whole thousandths of an inch. What is no number, or out of all reach, gives 0.
int64_t InchToMilliInch(double inches);
inline double MilliInchToInch(int64_t thousandths) { return double(thousandths) / 1000; }

/// One project: its pages, the mat and the material on it, and what it says about itself. It knows
/// neither undo nor canvas, and belongs to one thread at a time.
///
///     auto data = std::make_unique<JOV_VektData>();
///     data->SetMatSize(12, 24);
///     data->AppendNewPage().AddObject(std::move(shape));
///     workspace.AddDocument(std::move(data));
///
/// Lengths are in inches; those called raw in thousandths of an inch.
class JOV_VektData {
 public:
  /// The mat is shown as it is stored, or turned a quarter to the right.
  enum Orientation : int { kHorizontal = 0, kVertical = 1 };
  static constexpr int64_t kMinMatSize = 1000;
  static constexpr int64_t kMaxMatSize = 1200000;

  /// The mat and the material on it, unturned and raw.
  struct Mat {
    JOV_Point<int64_t> size{12000, 12000};
    JOV_Point<int64_t> materialOffset;
    JOV_Point<int64_t> materialSize{12000, 12000};
    Orientation orientation = kVertical;
    bool operator==(const Mat&) const = default;
  };
  /// Of a project that another program has handed over for cutting.
  struct Spool {
    JOV_String application;
    bool directCut = false;
  };

  /// Without pages: whoever makes a document adds one.
  JOV_VektData();
  ~JOV_VektData();
  JOV_VektData(const JOV_VektData&) = delete;
  JOV_VektData& operator=(const JOV_VektData&) = delete;

  /// No two documents of a run have the same.
  int64_t GetSerial() const { return m_nSerial; }
  /// Drops pages and project information; page names count from 1 again.
  void Clear();
  /// Drops the pages and takes the first mat, units, origin and tool again.
  void Reset();
  /// A copy with the same ids, for a worker; without pages where the caller picks some.
  std::unique_ptr<JOV_VektData> Clone(bool withPages = true) const;

  // Name and notes.

  const JOV_String& GetTitle() const { return m_State.title; }
  void SetTitle(const JOV_String& title) { m_State.title = title; }
  const JOV_Path& GetFilePath() const { return m_State.filePath; }
  /// The title becomes the file's name. Comes before reading the file, and after writing it.
  void SetFilePath(const JOV_Path& path);
  /// Where its file lies, or lay when the program died. Empty for a new document.
  JOV_Path GetFolder() const;
  void SetFolder(const JOV_Path& folder) { m_State.folder = folder; }
  /// Somebody else has written the file since then.
  bool HasFileChanged() const;
  /// No file, and "Untitled".
  void ResetTitle();
  JOV_VektProjectInfo& GetProjectInfo() { return m_State.info; }
  const JOV_VektProjectInfo& GetProjectInfo() const { return m_State.info; }
  JOV_VektCutOrderOptions& GetCutOrderOptions() { return m_State.cutOrder; }
  const JOV_VektCutOrderOptions& GetCutOrderOptions() const { return m_State.cutOrder; }
  Spool& GetSpool() { return m_State.spool; }
  const Spool& GetSpool() const { return m_State.spool; }

  // Mat and material. The setters answer false, changing nothing, for a size out of range.

  const Mat& GetMat() const { return m_State.mat; }
  /// Takes back what GetMat has answered.
  void SetMat(const Mat& mat) { m_State.mat = mat; }
  JOV_Point<int64_t> GetMatSizeRaw() const { return GetMat().size; }
  JOV_Point<double> GetMatSize() const;
  /// As it is shown.
  JOV_Point<double> GetMatSizeOriented() const;
  JOV_Point<double> GetMatCenter() const { return GetMatSize() * 0.5; }
  /// The material becomes as large as the mat.
  bool SetMatSizeRaw(int64_t width, int64_t height);
  bool SetMatSize(double width, double height);
  JOV_Point<int64_t> GetMaterialSizeRaw() const { return GetMat().materialSize; }
  JOV_Point<double> GetMaterialSize() const;
  JOV_Point<double> GetMaterialSizeOriented() const;
  bool SetMaterialSizeRaw(int64_t width, int64_t height);
  bool SetMaterialOffsetRaw(int64_t x, int64_t y);

  Orientation GetOrientation() const { return GetMat().orientation; }
  /// With `rotateObjects` they keep their places on the mat.
  void SetOrientation(Orientation orientation, bool rotateObjects);

  /// The mat without the current cutter's margins: unturned, and as it is shown.
  JOV_Rect<double> GetCutArea() const;
  JOV_Rect<double> GetCutAreaOriented() const;
  /// The corner of the shown mat from which the current cutter counts.
  JOV_Point<double> GetCutterOriginPoint() const;
  /// Where things are placed next: at first the top left corner of the cut area.
  JOV_Point<double> GetOrigin() const;
  void SetOrigin(double x, double y) { m_State.origin = {x, y}; }

  // How the user looks at it.

  DocumentUnits GetUnits() const { return m_State.units; }
  void SetUnits(DocumentUnits units) { m_State.units = units; }
  double GetZoom() const { return m_State.zoom; }
  /// False unless it lies between 0.01 and 100.
  bool SetZoom(double zoom);
  /// None until the document has been shown.
  const std::optional<JOV_Point<double>>& GetViewCenter() const { return m_State.viewCenter; }
  void SetViewCenter(JOV_Point<double> center) { m_State.viewCenter = center; }
  const JOV_VektToolData& GetToolData() const { return m_State.toolData; }
  void SetToolState(int tool) { m_State.toolData.tool = tool; }

  // Pages. They are shared with the undo history alone, which keeps deleted ones.

  using Pages = std::vector<std::shared_ptr<JOV_VektPage>>;
  const Pages& GetPages() const { return m_vPages; }
  /// The current page stays so when it is among them; else the first is.
  void SetPages(Pages pages);
  int GetPageCount() const { return int(m_vPages.size()); }
  JOV_VektPage* GetPage(int index) const;  // null when out of range
  JOV_VektPage* FindPage(int64_t id) const;
  int IndexOfPage(const JOV_VektPage* page) const;  // -1 for a stranger
  /// Null only without pages.
  JOV_VektPage* GetCurrentPage() const { return m_pCurrentPage; }
  int GetCurrentPageIndex() const;
  /// Both ignore a page that isn't there.
  void SetCurrentPage(const JOV_VektPage* page) { SetCurrentPageIndex(IndexOfPage(page)); }
  void SetCurrentPageIndex(int index);

  /// "Page 1", "Page 2" and so on.
  JOV_String NextPageName(bool advance);
  /// The page becomes the last and the current one. One whose id is taken gets a new id.
  JOV_VektPage& AppendPage(std::unique_ptr<JOV_VektPage> page);
  JOV_VektPage& AppendNewPage();
  bool ReplacePage(std::unique_ptr<JOV_VektPage> page, int64_t id);
  /// The page before it becomes current. An empty page takes the place of the only one.
  bool DeletePage(const JOV_VektPage* page);
  /// Puts a page before the one that is at `to` now, or last. False when it is there already.
  bool MovePage(int from, int to);

 private:
  /// When a file was last written, to the nanosecond, and its size.
  using FileStamp = std::pair<int64_t, uintmax_t>;

  /// What a copy takes over as it is.
  struct State {
    JOV_String title = "Untitled";
    JOV_Path filePath;
    JOV_Path folder;  // without a file
    std::optional<FileStamp> fileStamp;
    JOV_VektProjectInfo info;
    JOV_VektCutOrderOptions cutOrder;
    Spool spool;
    Mat mat;
    std::optional<JOV_Point<double>> origin;
    DocumentUnits units = DocumentUnits::kInch;
    double zoom = 1;
    std::optional<JOV_Point<double>> viewCenter;
    JOV_VektToolData toolData;
    int nextPageNumber = 1;
  };

  static std::optional<FileStamp> GetStamp(const JOV_Path& path);
  void Adopt(JOV_VektPage& page);

  const int64_t m_nSerial;
  State m_State;
  Pages m_vPages;
  JOV_VektPage* m_pCurrentPage = nullptr;
};
