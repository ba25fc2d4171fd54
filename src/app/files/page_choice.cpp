#include "app/files/page_choice.h"

#include "foundation/number_text.h"

namespace {

enum PageTexts : unsigned { kTitleText = 117000, kCountText = 117001 };

}  // namespace

JOV_VektImportPdfDialog::JOV_VektImportPdfDialog(const FileFormat& format, const JOV_Path& path,
                                                 int pageCount, std::function<bool(int)> import)
    : m_format(format), m_path(path), m_nPageCount(pageCount), m_import(std::move(import)) {}

JOV_VektImportPdfDialog::~JOV_VektImportPdfDialog() {
  if (const auto reading = m_pReading) {
    reading->Cancel();
    reading->WaitUntilFinished();
  }
}

void JOV_VektImportPdfDialog::InitControls() {
  SetTitle(FormatString(kTitleText, m_format.title));
  m_PageCount.SetText(FormatString(kCountText, m_nPageCount));
  m_Page.SetFilter(m_Page.kInteger);
  m_AutoPreview.SetCheck(true);
  m_Preview.EnableZoom(true);
}

void JOV_VektImportPdfDialog::UpdateControls() {
  m_Page.SetText(std::to_string(m_nPage));
  for (JOV_Control* back : {&m_First, &m_Previous}) back->Enable(m_nPage > 1);
  for (JOV_Control* ahead : {&m_Next, &m_Last}) ahead->Enable(m_nPage < m_nPageCount);
  UpdatePreview();
}

int JOV_VektImportPdfDialog::GetTypedPage() const {
  double page = m_nPage;
  TextToDoubleC(m_Page.GetText().Std(), page);
  return int(std::clamp<double>(page, 1, m_nPageCount));
}

void JOV_VektImportPdfDialog::GoTo(int page) {
  m_nPage = std::clamp(page, 1, m_nPageCount);
  std::erase_if(m_previews, [](const auto& preview) { return !preview.second; });  // to try again
  UpdateControls();
}

bool JOV_VektImportPdfDialog::UpdateData() { return m_import(GetTypedPage() - 1); }

void JOV_VektImportPdfDialog::OnEditEnd(long) { GoTo(GetTypedPage()); }

bool JOV_VektImportPdfDialog::OnCommand(long id) {
  const std::map<long, int> pages = {{'bBeg', 1},
                                     {'bPrv', GetTypedPage() - 1},
                                     {'bNxt', GetTypedPage() + 1},
                                     {'bLst', m_nPageCount},
                                     {'cPrv', m_nPage}};
  if (!pages.contains(id)) return JOV_Dialog::OnCommand(id);
  GoTo(pages.at(id));
  return true;
}

// One page is read at a time; when it is there, the one that is wanted by then follows.
void JOV_VektImportPdfDialog::UpdatePreview() {
  m_Preview.Clear();
  if (!m_AutoPreview.GetCheck()) return;
  if (const auto known = m_previews.find(m_nPage); known != m_previews.end()) {
    if (known->second) m_Preview.SetObjects({known->second.get()});
    return;
  }
  if (m_pReading) return;
  const auto result = std::make_shared<ImportResult>();
  m_pReading = StartWorkerThread({.work =
                                      [result, page = m_nPage, path = m_path](JOV_Thread& thread) {
                                        *result = ImportFile(
                                            path, {.page = page - 1, .cancel = Cancel(thread)});
                                      },
                                  .finish =
                                      [this, result, page = m_nPage] {
                                        if (std::exchange(m_pReading, nullptr)->IsCancelled())
                                          return;
                                        m_previews[page] = std::move(result->object);
                                        UpdatePreview();
                                      }});
}
