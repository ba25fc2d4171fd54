/*
 * Shows a project file in a list without loading it as a document. ReadNotes has to succeed before
 * ReadProjectInfo can do anything, as it sets the help flag. The preview is read when first drawn
 * and then kept.
 */
#include "project/project_entry.h"

#include "document/project_info.h"
#include "foundation/xml/xml_stream_reader.h"
#include "graphics/gfx_context2d.h"
#include "project/project_file.h"
#include "project/project_notes.h"

// The title is taken from m_path, since path has been moved from by then; m_path must stay
// declared before m_sTitle.
JOV_VektFileEntryDravo::JOV_VektFileEntryDravo(JOV_Path path)
    : m_path(std::move(path)), m_sTitle(m_path.GetFileName(JOV_Path::kWithoutExtension)) {}

bool JOV_VektFileEntryDravo::ReadNotes() {
  JOV_XmlReaderSAX reader;
  const XmlStartTag* notes = reader.Open(m_path) ? reader.FindElement("project_notes") : nullptr;
  if (!notes) return false;
  if (!notes->FindAttribute("title").empty()) notes->GetAttribute("title", m_sTitle);
  notes->GetAttribute("id", m_nProjectId);
  // The test of data() keeps an absent attribute from passing for help, as it too differs from
  // "none".
  m_bHasHelp = notes->FindAttribute("help").data() && notes->FindAttribute("help") != "none";
  return true;
}

bool JOV_VektFileEntryDravo::ReadProjectInfo(const JOV_Path& helpFolder) const {
  JOV_VektProjectInfo info{.title = m_sTitle};
  return m_bHasHelp && ReadHelp(m_path, helpFolder, info);
}

bool JOV_VektFileEntryDravo::DrawPreview(JOV_GfxContext2d& context, const JOV_Rect<long>& rect) {
  // The image is put in place before reading, so a file without a picture leaves an empty one and
  // is not opened again at each drawing.
  if (!m_Preview) ReadProjectPreview(m_path, m_Preview.emplace());
  if (m_Preview->IsEmpty()) return false;
  const auto [width, height] = JOV_Image::FitSize(m_Preview->GetWidth(), m_Preview->GetHeight(),
                                                  rect.Width(), rect.Height());
  context.PaintImage(*m_Preview,
                     JOV_Rect<long>(0, 0, width, height)
                         .Moved(rect.Center().x - width / 2, rect.Center().y - height / 2));
  return true;
}
