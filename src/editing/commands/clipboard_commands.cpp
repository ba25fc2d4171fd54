// Cut, Copy and the three ways to paste.

#include <algorithm>

#include "document/data.h"
#include "document/pages/leave_locked.h"
#include "document/pages/page.h"
#include "document/pictures/image_object.h"
#include "editing/commands/object_clipboard.h"
#include "editing/commands/placing.h"
#include "editing/text/text_defaults.h"
#include "foundation/clipboard.h"
#include "imaging/media_importer.h"
#include "platform/clipboard.h"
#include "workspace/apply.h"
#include "workspace/file_openers.h"
#include "workspace/tables/command_table.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

// The first four name undo steps, the last two are shown when a paste is refused.
enum Texts : unsigned {
  kCut = 4033,
  kPaste = 4034,
  kPasteInPlace = 4035,
  kPasteToFill = 4037,
  kNoneFits = 109008,
  kUnreadablePicture = 109009,
};

constexpr char kObjectsFormat[] = "com.nimbra.vekt.obj";

/// The desktop's clipboard only says that objects are what was copied last; they stay here.
JOV_Clipboard GetDesktopClipboard() {
  // The format has to be registered before the clipboard is asked for private data, so each use
  // begins here.
  JOV_Clipboard clipboard;
  clipboard.RegisterFormat(kObjectsFormat, 1);
  return clipboard;
}

JOV_VektObjectClipboard& GetObjects(Workspace& workspace) {
  return workspace.Get<JOV_VektObjectClipboard>();
}

// Fills the program's own store and then marks the desktop's clipboard, which replaces what
// another program had put there. OnPaste asks just for the format, so the number in the mark has
// no meaning.
void OnCopy(Workspace& workspace) {
  GetObjects(workspace).CopySelection(*workspace.GetCurrentPage());
  constexpr int64_t kMark = 1234;
  GetDesktopClipboard().SetData(kObjectsFormat,
                                {reinterpret_cast<const char*>(&kMark), sizeof kMark});
}

void OnCut(Workspace& workspace) {
  UndoScope step(workspace, kCut);
  JOV_VektPage& page = *workspace.GetCurrentPage();
  // Locked objects leave the selection first, so that what is copied is also what gets deleted. If
  // nothing remains, the copy is skipped, because it would empty the store of what was copied
  // before.
  LeaveLocked(page);
  if (!page.GetSelection().IsEmpty()) OnCopy(workspace);
  page.DeleteSelection();
  step.Commit();
}

void PasteObjects(Workspace& workspace, bool bInPlace) {
  UndoScope step(workspace, bInPlace ? kPasteInPlace : kPaste);
  // In place means without an offset, even if the copies then lie exactly on their originals.
  GetObjects(workspace).Paste(workspace, !bInPlace);
  step.Commit();
}

// It belongs to no file, so the project always holds it.
OperationResult MakePastedPicture(Workspace& workspace) {
  const std::optional<std::string> bytes = platform::ClipboardPicture();
  auto image = std::make_unique<JOV_VektObjectImage>();
  // The order of the tests matters: the bytes are read only if there are some, and the bitmap is
  // set only if they could be decoded.
  if (JOV_Image pixels; !bytes || !LoadPictureData(*bytes, pixels) ||
                        !image->SetBitmap(std::move(pixels), JOV_VektObjectImage::kTrueSize))
    return OperationResult::Refuse(kUnreadablePicture);
  const double scale = GetScaleToFit(*image->GetPicture(), *workspace.GetCurrentData());
  // Has to come before the search for a place, which goes by the scaled size. Only other pictures
  // make it step aside.
  image->ScaleBy(scale, scale);
  const JOV_Point<double> place =
      StepAside(*workspace.GetCurrentPage(), FindPlace(workspace, image->GetSize()),
                [](const JOV_VektObject& other) { return AsImage(other) != nullptr; });
  image->SetPosition(place.x, place.y);
  ObjectChange change;
  change.Add(ObjectChange::kOnTop, nullptr, std::move(image));
  return change;
}

void OnPaste(Workspace& workspace) {
  unsigned long format = 0;
  // Decides by kind, in this order: picture, files, text, own objects. A picture that is really a
  // rendering of copied text is pasted as text.
  JOV_Clipboard::Kind kind = GetDesktopClipboard().HasFormat(
      JOV_Clipboard::kMaskText | JOV_Clipboard::kMaskImage | JOV_Clipboard::kMaskPrivate, format);
  if (kind == JOV_Clipboard::kImage && platform::ClipboardPicturedText())
    kind = JOV_Clipboard::kText;
  // Files are looked for just when the clipboard offers text or nothing known. For a picture or
  // the program's own mark, the list stays empty.
  const bool isForeign = kind == JOV_Clipboard::kText || kind == JOV_Clipboard::kNothing;
  const auto files = isForeign ? platform::ClipboardFiles() : std::vector<std::string>();
  if (kind == JOV_Clipboard::kImage)
    Apply(workspace, kPaste, MakePastedPicture(workspace));
  else if (!files.empty())  // a file manager also offers their paths as a text
    OpenFiles(workspace, {files.begin(), files.end()});
  else if (JOV_String text; kind == JOV_Clipboard::kText && JOV_Clipboard::GetText(text))
    PasteTextAsObject(workspace, text.Std());
  else if (kind == JOV_Clipboard::kPrivate || platform::ClipboardTypes().empty())
    PasteObjects(workspace, false);  // but not in place of what another program has copied since
}

void OnPasteToFill(Workspace& workspace) {
  using enum JOV_VektObjectClipboard::Fill;
  constexpr double kGap = 0.1;
  UndoScope step(workspace, kPasteToFill);
  const auto result = GetObjects(workspace).PasteFill(
      *workspace.GetCurrentPage(), workspace.GetCurrentData()->GetCutAreaOriented(), kGap);
  // The step is closed before a refusal is reported, since Apply is a separate operation.
  // PasteFill refuses before it changes the page.
  step.Commit();
  if (result != kDone)
    Apply(
        workspace, kPasteToFill,
        OperationResult::Refuse(result == kTooMany ? int(kRefusalTooManyCopies) : int(kNoneFits)));
}

// Asks the store, not the desktop's clipboard. So these two commands still work after another
// program has copied something, when plain Paste would take that instead.
bool HasCopiedObjects(Workspace& workspace) {
  return HasDocument(workspace) && GetObjects(workspace).GetCount() > 0;
}

const TextDropRow kDroppedText(DropText);

// Paste stays enabled: nobody tells the menu when another program has copied something.
const CommandRows kCommands{
    {'cut ', OnCut, HasSelection},
    {'copy', OnCopy, HasSelection},
    {'past', OnPaste},
    {'mPst', [](Workspace& workspace) { PasteObjects(workspace, true); }, HasCopiedObjects},
    {'mPsf', OnPasteToFill, HasCopiedObjects},
};

}  // namespace
