#pragma once

#include <map>

#include "formats/format_table.h"
#include "foundation/worker.h"
#include "ui/controls/button.h"
#include "ui/controls/edit_box.h"
#include "ui/controls/static_text.h"
#include "ui/dialog.h"
#include "workspace/preview/object_preview.h"

/// Asks which page of a file to import, for every format that has pages.
class JOV_VektImportPdfDialog : public JOV_Dialog {
 public:
  static constexpr char kForm[] = "JOVNS_VektImportPDFWindowController";

  /// OK calls `import` with the page, counted from 0; the window stays when that fails.
  JOV_VektImportPdfDialog(const FileFormat& format, const JOV_Path& path, int pageCount,
                          std::function<bool(int page)> import);
  ~JOV_VektImportPdfDialog() override;

 private:
  void InitControls() override;
  void UpdateControls() override;
  bool UpdateData() override;
  bool OnCommand(long id) override;
  void OnEditEnd(long id) override;
  /// The page that the field names.
  int GetTypedPage() const;
  void GoTo(int page);
  void UpdatePreview();

  const FileFormat& m_format;
  JOV_Path m_path;
  int m_nPageCount;
  std::function<bool(int)> m_import;
  int m_nPage = 1;
  std::map<int, std::unique_ptr<JOV_VektObject>> m_previews;
  std::shared_ptr<JOV_Thread> m_pReading;

  JOV_ControlButton m_First{this, 'bBeg'};
  JOV_ControlButton m_Previous{this, 'bPrv'};
  JOV_ControlButton m_Next{this, 'bNxt'};
  JOV_ControlButton m_Last{this, 'bLst'};
  JOV_ControlEditBox m_Page{this, 'ePag'};
  JOV_ControlStaticText m_PageCount{this, 'sPag'};
  JOV_ControlCheckBox m_AutoPreview{this, 'cPrv'};
  JOV_VektControlObjectPreview m_Preview{this, 'uPrv'};
};
