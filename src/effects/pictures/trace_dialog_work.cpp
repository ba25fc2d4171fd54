/*
 * Gets the picture to trace, runs the tracing and puts the result on the page. A source of any
 * kind goes through LoadSource, which replaces the present one only when reading has succeeded.
 * RefreshPreparedImage and StartTask then compute in the background, one worker at a time, and
 * ShowTask takes over what it made. m_bImageDirty tells that the prepared pixels are out of date,
 * m_bKept that the present trace is already in m_pResult. OnOk collects into m_pResult, and Run
 * places that after the window has ended.
 */
#include <cstring>

#include "document/drawing/draw_flags.h"
#include "document/objects/clip_area.h"
#include "document/objects/folder.h"
#include "document/objects/group.h"
#include "document/objects/trace_mark.h"
#include "document/operations/results.h"
#include "document/operations/sources.h"
#include "document/pages/page.h"
#include "document/paths/path_polygons.h"
#include "document/pictures/image_object.h"
#include "editing/commands/placing.h"
#include "editing/operations/grouping.h"
#include "effects/pictures/trace_dialog.h"
#include "formats/svg/svg_exporter.h"
#include "graphics/gfx_context2d.h"
#include "imaging/filters/image_filter.h"
#include "imaging/media_importer.h"
#include "trace/autotrace.h"
#include "ui/dialogs/file_dialog.h"
#include "ui/dialogs/filter_sets.h"
#include "ui/dialogs/message_box.h"
#include "ui/dialogs/progress_hud.h"
#include "workspace/apply.h"
#include "workspace/settings/app_settings.h"
#include "workspace/tables/command_table.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

using Dialog = JOV_VektAutotrace4Dialog;

enum TraceWorkTexts : unsigned {
  kChoosePictureText = 2172,
  kNothingTracedText = 3020,
  kUnreadableTitle = 3022,
  kUnreadableText = 3023,
  kContinueTitle = 3199,
  kContinueText = 3200,
  kNoBackgroundText = 3211,
  kProgramText = 10000,
  kTraceText = 115002,
  kReadingText = 115003,
  kTracingText = 115004,
  kOutOfDateText = 115005,
  kNotSavedText = 115006,
  kSelectionText = 115007,
  kUnseenCutsText = 130602,
};

// The first picture that is seen within the object, or null, also for a null object. The visit
// goes on after a find, so later pictures must not overwrite it.
const JOV_VektObjectImage* FindPicture(const JOV_VektObject* within) {
  const JOV_VektObjectImage* found = nullptr;
  if (within)
    VisitSeen(*within, kWithPictures, [&found](const auto& seen) {
      const JOV_VektObjectImage* picture = AsImage(seen.leaf);
      if (!found && picture && picture->GetPicture()) found = picture;
    });
  return found;
}

/// What is seen of a picture that has been cropped on the page, in pixels; null for a whole one.
ObjectPointer GetSeenPart(const JOV_VektObjectImage& picture) {
  const auto outline = ClipArea::Around(picture).Clip(picture, GetOperandPaths(picture));
  if (!outline) return nullptr;
  ObjectPointer part = MakeShapeLike(picture);
  for (const JOV_VektPath& path : *outline) AddCopy(part->GetOwnPaths(), path);
  // From the page into the picture's own pixels. IsFrame applies the matrix again to get back.
  part->TransformPathsInPlace(picture.GetImageMatrix().Inverse());
  return part;
}

JOV_Rect<long> GetPixelsAround(const JOV_VektObject& part, const JOV_Rect<long>& all) {
  const auto [left, top, right, bottom] = Intersect(part.GetBounds(), JOV_Rect<double>(all));
  const JOV_Rect<long> seen(std::lround(left), std::lround(top), std::lround(right),
                            std::lround(bottom));
  return seen.IsEmpty() ? all : seen;
}

/// Makes pixels that aren't seen clear.
void EraseUnseen(const JOV_Image& seen, const JOV_Rect<long>& box, JOV_Image& image) {
  // Without a drawing there is nothing to judge by, so the picture stays as it is.
  if (seen.IsEmpty()) return;
  // Three bytes have no room for clearness, so such a picture needs a fourth before pixels can be
  // made clear.
  if (image.GetBitsPerPixel() == 24)
    image.Create32(image.GetWidth(), image.GetHeight(), 24, image.GetData());
  // The drawing begins at the corner of the box, hence the shifted position. Half covered counts
  // as seen: an alpha of 127 is erased, 128 leaves the pixel whole. Pixels outside the box aren't
  // touched.
  for (long y = box.top; y < box.bottom; ++y)
    for (long x = box.left; x < box.right; ++x)
      if (seen.GetPixelPtr(x - box.left, y - box.top)[3] < 128)
        std::memset(image.GetPixelPtr(x, y), 0, size_t(image.GetBytesPerPixel()));
}

// Fills the part's paths on a canvas the size of the box and erases where nothing was drawn. If
// there is no canvas, nothing is erased.
void EraseAround(const JOV_VektObject& part, const JOV_Rect<long>& box, JOV_Image& image) {
  JOV_GfxContext2d context;
  if (!context.Create(box.Width(), box.Height())) return;
  // Brings the corner of the box to the canvas's origin, which is where EraseUnseen looks for it.
  context.Translate(-double(box.left), -double(box.top));
  for (const auto& path : part.GetOwnPaths().GetPaths()) path->AddTo(context);
  context.Fill();
  EraseUnseen(context.CreateImage(), box, image);
}

// Climbs through all groups around the picture. Every mask erases in turn, so a pixel stays only
// where all of them let it through.
void EraseMasked(const JOV_VektObjectImage& picture, JOV_Image& image) {
  for (const JOV_VektObject* group = picture.GetParent(); group; group = group->GetParent()) {
    const JOV_VektObject* frame = GetClipFrame(*group);
    JOV_GfxContext2d context;
    if (!frame || group->GetClipType() != group->kClipMask ||
        !context.Create(image.GetWidth(), image.GetHeight()))
      continue;
    // A copy is moved into the picture's pixels, since the frame itself belongs to the page.
    const ObjectPointer mask = frame->Clone();
    mask->TransformPaths(picture.GetImageMatrix().Inverse());
    mask->Draw(context, kDrawHidden | kDrawStroke | kDrawFill | kDrawLuminance);
    EraseUnseen(context.CreateImage(), image.GetRect(), image);
  }
}

/// The picture with all frames around it, which let it be seen as it is.
const JOV_VektObject& GetFramed(const JOV_VektObjectImage& picture) {
  const JOV_VektObject* framed = &picture;
  // Goes up to the root: the outermost clipping group wins, even with plain groups between.
  // Without one, the picture itself is returned.
  for (const JOV_VektObject* group = picture.GetParent(); group; group = group->GetParent())
    if (group->GetClipType() != group->kNoClip) framed = group;
  return *framed;
}

/// An opaque picture gets no other cut line when it is imported, and that is cropped with it.
bool IsFrame(const JOV_VektObject& line, const JOV_VektObjectImage& picture) {
  constexpr double kSame = 1e-3;  // in parts of its area
  // In pixels, so it is turned back to the page before it is compared with the line.
  const ObjectPointer part = GetSeenPart(picture);
  if (part) part->TransformPathsInPlace(picture.GetImageMatrix());
  const Polygons frame = part ? GetShownArea(*part) : GetShownArea(picture);
  // What lies in just one of the two shapes. With a frame of 10000 in area, less than 10 may
  // differ.
  const Polygons beside =
      polygons::Combine(GetShownArea(line), frame, polygons::Operation::kExclusiveOr);
  return polygons::GetArea(beside) < kSame * polygons::GetArea(frame);
}

/// One that was imported to print and cut has a cut line already. A trace of all of it takes that
/// one's place, or every contour would be cut twice, and any trace the place of a mere frame. Other
/// lines beside it, as around a hole, stay.
void RemoveCutLines(const JOV_VektObjectImage& picture, bool isOpaque, const JOV_VektObject& traced,
                    ObjectChange& change) {
  // How far two boxes may differ: for a trace of 100 by 50 this gives a reach of 2 on all sides.
  constexpr double kNear = 0.02;  // in parts of its size
  const JOV_VektObject& framed = GetFramed(picture);
  const JOV_VektObject* group = framed.GetParent();
  // Only a group of its own ties lines to the picture. Directly on a layer, the neighbours may be
  // anything.
  if (!group || group->IsLayer()) return;
  // Gathers the lines to cut and returns the box around them. Among the neighbours, printed
  // objects are left out and so are never deleted.
  const auto collect = [](const JOV_VektObject& object, bool bWithPrinted, ObjectList& lines) {
    JOV_Rect<double> around;
    VisitSeen(object, kCollectVisible | kWithCutFrames, [&](const auto& seen) {
      if (!seen.leaf.CanBeCut() || (!bWithPrinted && seen.leaf.IsPrinted())) return;
      lines.push_back(&seen.leaf);
      around = Unite(around, seen.area.GetBounds(seen.leaf));
    });
    return around;
  };
  // Of the new trace only the box is needed; the list is there because collect wants one.
  ObjectList cut;
  const JOV_Rect<double> box = collect(traced, true, cut);
  const auto grow = [reach = kNear * std::max(box.Width(), box.Height())](JOV_Rect<double> rect) {
    return JOV_Rect(rect.left - reach, rect.top - reach, rect.right + reach, rect.bottom + reach);
  };
  for (const auto& child : group->GetChildren()) {
    if (child.get() == &framed) continue;
    ObjectList lines;
    const JOV_Rect<double> around = collect(*child, false, lines);
    // Each box must lie in the other with the reach added. For a trace from 0 to 100, a line from
    // 1 to 99 passes, while one around a hole from 40 to 60 fails, as 38 to 62 doesn't hold the
    // trace.
    const bool isTraced = grow(box).Contains(around) && grow(around).Contains(box);
    for (const JOV_VektObject* line : lines)
      if (isTraced || (isOpaque && IsFrame(*line, picture))) change.Delete(*line);
  }
}

/// As a logo on a coloured ground often is. On the mat there is nothing to be seen of it.
bool IsWhite(const JOV_VektObject& traced) {
  bool isWhite = true;
  traced.VisitLeaves([&isWhite](const JOV_VektObject& leaf) {
    const JOV_Color& color = leaf.GetAppearance().fillColor;
    isWhite &= leaf.GetAppearance().fillType == FillType::kColor &&
               std::min({color.fRed, color.fGreen, color.fBlue}) > 0.95;
  });
  return isWhite;
}

// Needs no open document, because Run makes one when there is a result to place.
const CommandRows kCommands{{.code = 'mTbm',
                             .run = [](Workspace& workspace) { Dialog(workspace).Run(); },
                             .enabled = Always}};

}  // namespace

Dialog::~JOV_VektAutotrace4Dialog() {
  m_Workspace.GetSettings().trace_m = m_Settings.nMode;
  // Forgets the waiting task and cancels the running one, so that the wait below is short and
  // nothing new begins.
  StopTask();
  // The copy holds the thread while it is waited for, since the finish handler empties m_pThread.
  if (const auto thread = m_pThread) thread->WaitUntilFinished();
}

void Dialog::Run() {
  if (DoModal("JOVNS_VektAutotraceWindowController", m_Workspace.GetOwner()) != 'ok  ') return;
  if (!m_Workspace.GetCurrentPage()) {
    m_Workspace.NewDocument();
    m_Workspace.DeliverNotifications();  // the canvas, which tells the place, isn't laid out yet
  }
  // The order matters: PlaceTracedFile scales and moves the result, so for a file it must run
  // whatever the page setting says.
  const bool isOnBareMat =
      m_bSourceIsFile && PlaceTracedFile() && !m_Workspace.GetSettings().m_bShowPageColor;
  if (m_bFromBackground) SetTraceMark(*m_pResult);
  ObjectChange change;
  const JOV_VektObject* framed = m_pOnPage ? &GetFramed(*m_pOnPage) : nullptr;
  JOV_VektObject* group = framed ? framed->GetParent() : nullptr;
  // Compares with the finished result, so it must come before that is moved into the change. The
  // same goes for IsWhite below.
  if (framed) RemoveCutLines(*m_pOnPage, !m_pSource->hasClearPixels, *m_pResult, change);
  const bool isOnTop = !framed || m_rcPrinted.IsEmpty();
  const bool isUnseen = isOnBareMat && IsWhite(*m_pResult);
  // On top if the source isn't on the page or the result doesn't print any of it. If it prints
  // just what was seen, it takes the place of the picture and its frames; with another crop, the
  // picture stays and the result goes above it.
  if (isOnTop)
    change.Add(ObjectChange::kOnTop, nullptr, std::move(m_pResult));
  else if (m_rcPrinted == m_rcSeen)
    change.Replace(*framed, std::move(m_pResult));
  else
    change.Add(ObjectChange::kAboveSource, framed, std::move(m_pResult));
  UndoScope step(m_Workspace, kTraceText);
  Apply(m_Workspace, kTraceText, std::move(change));
  // A line that was removed would keep the picture selected.
  JOV_VektPage& page = *m_Workspace.GetCurrentPage();
  // What was added on top is now the root's last child.
  if (isOnTop)
    page.GetSelection().Select({page.GetRoot().GetChildren().back().get()});
  else if (group->GetChildren().size() == 1 && CanUngroup(*group))
    page.GetSelection().Select(UngroupObjects({group}));  // it would have nothing to clip
  // The selection and the ungrouping come before this, so that they are undone together with the
  // trace.
  step.Commit();
  if (isUnseen) ShowNotice(m_Workspace.GetOwner(), kTraceText, kUnseenCutsText);
}

// Puts a traced file where an import would go, or in register with earlier traces of that file.
// Needs m_pResult and a current page.
bool Dialog::PlaceTracedFile() {
  const JOV_VektPage& page = *m_Workspace.GetCurrentPage();
  const auto isOfThisFile = [this](const auto& other) {
    return other->GetLabel() == m_sSourceName;
  };
  // Its colours belong together, wherever the user is looking by now and whatever the mat is.
  const bool isNew = !m_Memory.placedFile.Equals(m_SourceFile) ||
                     std::ranges::none_of(page.GetRoot().GetChildren(), isOfThisFile);
  // Later traces of the file keep the first one's scale, or they wouldn't fit together.
  if (isNew) m_Memory.scale = GetScaleToFit(*m_pSource->picture, *m_Workspace.GetCurrentData());
  m_pResult->ScaleBy(m_Memory.scale, m_Memory.scale);
  if (isNew) {
    m_Memory.placedFile = m_SourceFile;
    // The distance from the result's own position to its place. A first trace at 5 that is put at
    // 100 gives 95, so a second colour that begins at 25 goes to 120. The position is read after
    // scaling, as both must be in page units.
    m_Memory.corner = FindPlace(m_Workspace, m_pResult->GetSize()) - m_pResult->GetPosition();
  }
  // Only an earlier trace of the same file is stepped aside for, and not one in another single
  // colour, because such colours are meant to lie over each other.
  const auto [x, y] = StepAside(
      page, m_pResult->GetPosition() + m_Memory.corner, [this](const JOV_VektObject& other) {
        JOV_Color color;
        const bool isOtherColor = m_Settings.nMode == Settings::kOneColor &&
                                  other.GetFillColor(color) == Common::kSame &&
                                  !(color == JOV_Color(m_Settings.nColor));
        return other.GetLabel() == m_sSourceName && !isOtherColor;
      });
  m_pResult->SetPosition(x, y);
  return isNew;
}

// Sources

void Dialog::ChooseImageFile() {
  JOV_FileOpenDialog chooser;
  chooser.settings.strTitle = JOV_String(kChoosePictureText);
  AddFilterSet(chooser.settings.filters, FilterSet::kImages);
  if (chooser.DoModal(this)) LoadImageFile(chooser.GetPath());
}

void Dialog::OnDropFile(const JOV_String& path) {
  // The button is disabled once traces are collected, so a dropped file can't change the picture
  // then either.
  if (m_buttonInput.IsEnabled()) LoadImageFile(path.Std());
}

bool Dialog::LoadImageFile(const JOV_Path& path) {
  if (const char* foreign = FindForeignFormat(path)) {
    JOV_MessageBox(this, kUnreadableTitle, kForeignFormatText, foreign);
    return false;
  }
  // Has no place on the page, hence the null matrix. Whether reading went well shows in
  // LoadSource, which looks for a null source.
  const auto make = [&path] {
    JOV_Image image;
    LoadPictureFile(path, image);
    return TraceSource::Make(std::move(image), nullptr);
  };
  if (!LoadSource(make, true, path.GetFileName())) return false;
  // Set after success, so that a file that can't be read doesn't replace the name of the present
  // one.
  m_SourceFile = path;
  RefreshPreparedImage(TraceTask::kPreview);
  return true;
}

void Dialog::TraceSelectedImage() {
  const auto trace = [this](const JOV_VektObject* object) {
    // True means that a picture was found, even if loading it failed, so the search ends there and
    // the user isn't asked about the next one.
    if (!FindPicture(object)) return false;
    // LoadSource clears m_pOnPage, so it can only be set afterwards.
    if (SetSourceFromImageObject(object)) m_pOnPage = FindPicture(object);
    return true;
  };
  // The photo of a sheet is locked, so that it can't be selected.
  const JOV_VektPage* page = m_Workspace.GetCurrentPage();
  if (std::ranges::none_of(GetSelectedSources(m_Workspace), trace) && page)
    trace(page->FindSheetPhoto());
}

void Dialog::TraceBackground() {
  const JOV_VektPage* page = m_Workspace.GetCurrentPage();
  if (!page || !FindPicture(page->GetScanImage()))
    JOV_MessageBox(this, kProgramText, kNoBackgroundText);
  else if (SetSourceFromImageObject(page->GetScanImage()))
    m_bFromBackground = true;
}

// The caller must have made sure with FindPicture that there is a picture within.
bool Dialog::SetSourceFromImageObject(const JOV_VektObject* within) {
  const JOV_VektObjectImage& object = *FindPicture(within);
  const JOV_VektPicture::Ptr picture = object.GetPicture();
  const Matrix3x3 toPage = object.GetImageMatrix();
  const ObjectPointer part = GetSeenPart(object);
  JOV_String name = object.GetSourcePath().GetFileName();
  if (name.IsEmpty()) name = object.GetSource().path.GetFileName();
  if (name.IsEmpty()) name = object.GetName().IsEmpty() ? JOV_String(kTraceText) : object.GetName();
  JOV_Rect<long> crop;
  const auto make = [&] {
    JOV_Image image = picture->Decode();
    // Looked up before anything is erased, or cropping alone would make an opaque picture pass for
    // one with clear pixels.
    const bool hasClearPixels = HasClearPixels(image);
    crop = part ? GetPixelsAround(*part, image.GetRect()) : image.GetRect();
    if (part) EraseAround(*part, image.GetRect(), image);
    EraseMasked(object, image);
    auto source = TraceSource::Make(std::move(image), &toPage);
    if (source) source->hasClearPixels = hasClearPixels;
    return source;
  };
  if (!LoadSource(make, false, name)) return false;
  // LoadSource has set the crop to the whole picture, so the seen part must be put in afterwards.
  // m_rcSeen keeps it for comparison when the user crops further.
  m_Settings.rcCrop = m_rcSeen = crop;
  RefreshPreparedImage(TraceTask::kPreview);
  return true;
}

// Reads a source while the user waits and makes it the present one. The caller has to call
// RefreshPreparedImage afterwards, which marks the pixels as out of date.
bool Dialog::LoadSource(const MakeSource& make, bool isFile, const JOV_String& name) {
  std::shared_ptr<const TraceSource> source;
  bool byAlpha = false;
  // The threshold is copied beforehand, so the work doesn't read the dialog's settings.
  const auto load = [&, threshold = m_Settings.GetThreshold255()](const Cancel&) {
    source = make();
    byAlpha = source && source->hasClearPixels && IsBetterTracedByAlpha(source->image, threshold);
  };
  if (!WaitFor(this, JOV_String(kReadingText), load)) return false;
  if (!source) {
    JOV_MessageBox(this, kUnreadableTitle, kUnreadableText, name.GetString());
    return false;
  }

  // Up to here nothing has changed, so a cancelled or failed reading leaves the present picture.
  // The old worker is stopped first, as its pixels belong to the old source.
  StopTask();
  m_pSource = source;
  m_sSourceName = name;
  m_bSourceIsFile = isFile;
  m_bFromBackground = false;
  m_pOnPage = nullptr;
  m_imagePrepared.Destroy();
  m_Chosen = {};
  const JOV_Image& image = source->image;
  m_Settings.rcCrop = image.GetRect();
  m_Settings.bAlphaMask = byAlpha || (m_Memory.alphaMask && source->hasClearPixels);
  if (!CanResample(image, m_Settings.nScale)) m_Settings.nScale = 100;
  // The colour in the middle is the first guess for tracing one colour. The top byte is cut off:
  // 0xFF204080 becomes 0x204080.
  image.GetPixel(image.GetWidth() / 2, image.GetHeight() / 2, m_Settings.nColor);
  m_Settings.nColor &= 0xFFFFFF;

  m_controlPreview.SetSourceImage(source);
  m_controlPalette.Refresh();
  m_controlImageInput.SetImage(source->thumbnail);
  m_staticInput.SetText(m_bSourceIsFile ? name : JOV_String(kSelectionText));
  m_staticInputSize.FormatText("(%ld x %ld)", image.GetWidth(), image.GetHeight());
  ShowModeControls();
  return true;
}

// Work

void Dialog::RefreshPreparedImage(TraceTask::Kind kind) {
  constexpr double kQuickPixels = 1e6;
  // All that was derived from the old pixels is given up first: the prepared image, the claim that
  // the result has this trace, and the outlines shown.
  m_bImageDirty = true;
  m_bKept = false;
  m_controlPreview.SetTracedObject({});
  m_staticNodes.ClearText();
  // Counted after resampling, where 200 percent means four times as many: 400 by 300 gives 480000
  // and is done at once, 800 by 600 gives 1920000 and goes to a worker.
  const double pixels = double(m_pSource->image.GetWidth() * m_pSource->image.GetHeight()) *
                        std::pow(double(m_Settings.nScale) / 100, 2);
  if (kind != TraceTask::kPrepare || m_Settings.nMode == Settings::kColors || pixels > kQuickPixels)
    return StartTask(kind);
  // A worker that is still busy must not show its older pixels over these.
  StopTask();
  TraceTask task = MakeTask(kind);
  task.Run({});
  ShowTask(task);
}

void Dialog::OnTraceOutdated() {
  // Outlines need current pixels, so these come first. Otherwise the prepared pixels are kept and
  // only the outlines are dropped.
  if (m_bImageDirty) return RefreshPreparedImage();
  m_bKept = false;
  StopTask();
  m_controlPreview.SetTracedObject({});
  m_staticNodes.ClearText();
  m_staticUpdatePreviewMessage.SetTextFromId(kOutOfDateText);
}

// The task gets its own settings, so changes made while it runs don't reach it. An empty prepared
// image stands for pixels that are out of date.
TraceTask Dialog::MakeTask(TraceTask::Kind kind) const {
  return {.kind = kind,
          .source = m_pSource,
          .settings = m_Settings,
          .prepared = m_bImageDirty ? JOV_Image() : m_imagePrepared,
          .chosen = m_Chosen,
          .mask = m_controlPreview.m_Mask};
}

void Dialog::StartTask(TraceTask::Kind kind) {
  StopTask();
  m_staticUpdatePreviewMessage.SetTextFromId(kTracingText);
  // The cancelled worker may need a while to end, so only the kind is noted. The task is made when
  // it has ended, with the settings of that moment; of several quick changes the last one is
  // traced.
  if (m_pThread) return void(m_NextTask = kind);
  const auto task = std::make_shared<TraceTask>(MakeTask(kind));
  const auto finish = [this, task] {
    // m_pThread is emptied before the next start, or StartTask would take the finished worker for
    // a busy one and wait for ever. What a cancelled worker made is dropped.
    if (!std::exchange(m_pThread, nullptr)->IsCancelled()) ShowTask(*task);
    if (m_NextTask) StartTask(*m_NextTask);
  };
  m_pThread = StartWorkerThread(
      {.work = [task](JOV_Thread& thread) { task->Run(Cancel(thread)); }, .finish = finish});
  if (m_pThread) return;
  // Without a thread the work is done here, and the window waits for it.
  task->Run({});
  ShowTask(*task);
}

// Doesn't wait: m_pThread stays set until the finish handler has run. Called before m_NextTask is
// set, since it clears that.
void Dialog::StopTask() {
  m_NextTask.reset();
  if (!m_pThread) return;
  m_pThread->Cancel();
  m_staticUpdatePreviewMessage.SetTextFromId(kOutOfDateText);
}

void Dialog::TakePrepared(TraceTask& task) {
  // Pixels that are still current stay, and a task that was broken off may have none.
  if (!m_bImageDirty || task.prepared.IsEmpty()) return;
  m_bImageDirty = false;
  m_imagePrepared = std::move(task.prepared);
  // The flags belong to the colours of the new palette, so both are taken over together.
  m_Settings.abColorEnabled = task.settings.abColorEnabled;
  m_controlPalette.Refresh();
  m_controlPreview.Refresh();
}

void Dialog::ShowTask(TraceTask& task) {
  TakePrepared(task);
  if (task.kind == TraceTask::kPrepare)
    return m_staticUpdatePreviewMessage.SetTextFromId(kOutOfDateText);
  m_staticUpdatePreviewMessage.ClearText();
  // Read before the outlines are moved away in the next line.
  m_staticNodes.SetInt(long(task.outlines.nodes));
  m_controlPreview.SetTracedObject(std::move(task.outlines));
}

// Results

ObjectPointer Dialog::TraceAndCollect() {
  if (!m_pSource) return nullptr;
  if (m_bKept) return m_pResult->Clone();  // once more it would be cut twice
  StopTask();
  TraceTask task = MakeTask(TraceTask::kPlace);
  if (!WaitFor(this, JOV_String(kTracingText), [&task](const Cancel& cancel) { task.Run(cancel); }))
    return nullptr;
  // Pixels that had to be made for this are kept, which spares the next task the work.
  TakePrepared(task);
  ObjectPointer result = task.outlines.nodes > 0 ? std::move(task.outlines.object) : nullptr;
  if (result && m_Settings.bBreakApart)
    for (const auto& piece : result->GetChildren())  // that are only numbered so far
      if (piece->GetName().Std().starts_with(" ("))
        piece->SetName(m_sSourceName.Std() + piece->GetName().Std());
  if (result && m_Settings.bKeepImage) result = MakePrintAndCut(std::move(result));
  if (result && m_pResult) {
    ObjectPointer all = m_pResult->Clone();
    // A single trace can't take a second one as its child, so it is put in a new group first.
    if (!all->IsGroupKind()) {
      ObjectPointer first = std::exchange(all, std::make_unique<JOV_VektObjectGroup>());
      all->AddChild(std::move(first));
    }
    // A layer can't go into a plain group, so it is turned into a group itself.
    if (result->IsLayer() && !all->IsLayer())
      result = static_cast<JOV_VektObjectGroupFolder&>(*result).ConvertToGroup();
    all->AddChild(std::exchange(result, {}));
    result = std::move(all);
  }
  if (!result) {
    JOV_MessageBox(this, kProgramText, kNothingTracedText);
    return nullptr;
  }
  result->SetName(m_sSourceName);
  // PlaceTracedFile finds earlier traces of a file by this label.
  result->SetLabel(m_sSourceName);
  return result;
}

ObjectPointer Dialog::MakePrintAndCut(ObjectPointer outlines) const {
  const JOV_Rect<long>& crop = m_Settings.rcCrop;
  // What is printed already isn't printed twice, so only the lines are added.
  if (m_rcPrinted.Contains(crop)) return MakeCutLines(std::move(outlines));
  // For just what is seen on the page, the original is copied with its frames. Any other crop is
  // cut from the pixels.
  return AddImageLayer(std::move(outlines),
                       m_pOnPage && crop == m_rcSeen
                           ? GetFramed(*m_pOnPage).Clone()
                           : MakeCroppedPicture(m_pSource->image, crop, m_pSource->toPage));
}

void Dialog::OnOk() {
  ObjectPointer result = TraceAndCollect();
  if (!result) return;
  // The same test as in MakePrintAndCut, which has added the picture in this case. It must come
  // before m_bKept is set, since a kept trace brings nothing new.
  if (!m_bKept && m_Settings.bKeepImage && !m_rcPrinted.Contains(m_Settings.rcCrop))
    m_rcPrinted = m_Settings.rcCrop;
  m_pResult = std::move(result);
  m_bKept = true;
  m_Memory.continueTracing ? AskToContinue() : EndModal('ok  ');
}

// Yes leaves the window open, with the buttons for another source disabled, as there is a result
// now. Any other answer ends it as OK does, so that Run places what was collected.
void Dialog::AskToContinue() {
  using Box = JOV_MessageBoxOptions;
  if (Box(this, Box::kYesNo | Box::kNotice).ShowById(kContinueTitle, kContinueText) == 'ok  ')
    ShowSettings();
  else
    EndModal('ok  ');
}

void Dialog::SaveSvg() {
  JOV_FileSaveDialog chooser;
  chooser.settings.filters.AddFilterFromString("*.svg");
  chooser.settings.filters.AddAllFilesFilter();
  chooser.settings.initialPath = m_sSourceName.Std();
  chooser.settings.initialPath.ChangeExtension("svg");
  // Asked before tracing, so that changing one's mind costs no time.
  if (!chooser.DoModal(this)) return;
  JOV_VektObjectGroupFolder page;
  JOV_VektObject* result = page.AddChild(TraceAndCollect());
  // The user has been told why by then, or has cancelled.
  if (!result) return;
  // The exported page is just as large as the result, so that must begin at its corner.
  result->SetPosition(0, 0);
  const JOV_Path path = chooser.GetPath();
  const JOV_VektExportOptions options{.fPageWidth = result->GetSize().x,
                                      .fPageHeight = result->GetSize().y};
  // Stays false if the export didn't run to its end, so that is reported as well.
  bool saved = false;
  WaitFor(this, JOV_String(kTracingText), [&](const Cancel&) {
    saved = JOV_VektObjectExporterSvg().ExportObjects(page, path, options);
  });
  if (!saved) JOV_MessageBox(this, kProgramText, kNotSavedText, path.GetFileName().c_str());
}
