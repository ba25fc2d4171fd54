/*
 * Gallery pages for the text section and the dialogs around text and fonts. Those that act on a
 * text go through Show, which pastes one into a new document and passes the workspace on. The size
 * and missing font dialogs take plain values and need no workspace.
 */
#include "document/text/text_object.h"
#include "editing/text/font_preview.h"
#include "editing/text/glyph_table.h"
#include "editing/text/text_defaults.h"
#include "editing/text/text_dialogs.h"
#include "gallery.h"
#include "workspace/workspace.h"

namespace {

/// With a text selected.
void Show(const std::function<void(Workspace&)>& show) {
  // Lives only for this call, so the function passed in must be done with the workspace when it
  // returns.
  Workspace workspace;
  workspace.NewDocument();
  PasteTextAsObject(workspace, "Happy Birthday");
  show(workspace);
}

const GalleryPage s_section("text_section", [] {
  Show([](Workspace& workspace) {
    const Section& row = *SectionRow::Find(SectionType::kText);
    JOV_Dialog window;
    window.CreateWindow({100, 100, 380, 540}, JOV_Dialog::kCloseBox);
    // Declared after the window, so the pane is destroyed first.
    const auto pane = row.make(workspace);
    pane->CreateChild(row.form);
    // Fills the window exactly: 380 - 100 is 280 across and 540 - 100 is 440 down.
    const JOV_Rect<long> all(0, 0, 280, 440);
    window.AddChildDialog(*pane, &all);
    window.RunModal();
  });
});

const GalleryPage s_preview("font_preview",
                            [] { Show([](Workspace& workspace) { workspace.Run('mFPv'); }); });

const GalleryPage s_glyphs("glyph_table", [] {
  Show([](Workspace& workspace) {
    JOV_VektKeyboardDialog(workspace).DoModal("JOVNS_VektKeyboardWindowController");
  });
});

const GalleryPage s_justification("text_justification", [] {
  Show([](Workspace& workspace) { JOV_VektTextJustificationDialog(workspace).Run(nullptr); });
});

const GalleryPage s_size("text_size", [] {
  JOV_VektFontSizeDialog(0.5, DocumentUnits::kMillimeter).Run(nullptr);
});

const GalleryPage s_missing("font_missing", [] {
  JOV_VektFontMissingDialog("Fancy Script Bold", GetFontList().GetList()).Run(nullptr);
});

}  // namespace
