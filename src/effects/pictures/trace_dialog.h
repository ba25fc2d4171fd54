#pragma once

#include "effects/pictures/trace_palette.h"
#include "effects/pictures/trace_preview.h"
#include "ui/color/color_button.h"
#include "ui/controls/button.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/edit_box.h"
#include "ui/controls/image_well.h"
#include "ui/controls/static_text.h"
#include "ui/controls/value_controls.h"
#include "ui/dialog.h"
#include "workspace/fx_fields.h"

class JOV_Thread;
class JOV_VektObjectImage;
class Workspace;

/// The window that turns a picture into outlines: the selected one, a file, or what a cutter's
/// camera saw. A change of the settings shows at once which pixels will be traced; the outlines
/// follow when they are asked for. Both are computed in the background, and the newest wish wins.
///
/// trace_dialog.cpp has the controls, trace_dialog_work.cpp the sources, workers and results.
class JOV_VektAutotrace4Dialog : public JOV_Dialog, FxFields {
 public:
  explicit JOV_VektAutotrace4Dialog(Workspace& workspace);
  ~JOV_VektAutotrace4Dialog() override;

  /// Runs the window and places its result, in one undo step.
  void Run();
  /// False, having told the user why, when the present picture stays.
  bool LoadImageFile(const JOV_Path& path);

 private:
  using Settings = JOV_TraceBitmapSettings;
  using Preview = JOV_VektControlAutotrace4Preview;
  /// What the next window starts from, until the program ends.
  struct Memory {
    explicit Memory(Workspace& workspace);
    Settings settings;
    bool alphaMask = false;  // as the user has set it, whatever the last picture asked for
    bool continueTracing = false;
    long brushSize = 10;
    // The last file that was traced, where on the page its picture begins, and how large it is.
    JOV_Path placedFile;
    JOV_Point<double> corner;
    double scale = 1;
  };

  void InitControls() override;
  void UpdateControls() override;
  bool OnCommand(long id) override;
  bool OnClose() override;
  void OnEditEnd(long id) override;
  void OnTimer(long id) override;
  void OnDropFile(const JOV_String& path) override;

  /// Shows the settings, and of the controls those that the mode has use for.
  void ShowSettings();
  void ShowModeControls();
  /// False for a number that can't be.
  bool ReadModeValue();
  void OnModeChanged();
  void SetResample(long percent);
  void OnColorPicked(std::optional<uint32_t> color, bool bHover);
  void RestoreSettings();

  // Sources
  void ChooseImageFile();
  void TraceSelectedImage();
  void TraceBackground();
  bool SetSourceFromImageObject(const JOV_VektObject* within);
  using MakeSource = std::function<std::shared_ptr<const TraceSource>()>;
  bool LoadSource(const MakeSource& make, bool isFile, const JOV_String& name);

  // Work
  /// Other pixels are to be traced.
  void RefreshPreparedImage(TraceTask::Kind kind = TraceTask::kPrepare);
  /// The same pixels give other outlines.
  void OnTraceOutdated();
  TraceTask MakeTask(TraceTask::Kind kind) const;
  void StartTask(TraceTask::Kind kind);
  void StopTask();
  void TakePrepared(TraceTask& task);
  void ShowTask(TraceTask& task);

  // Results
  /// With those of the traces before. Null when it was cancelled, or the user has been told why.
  ObjectPointer TraceAndCollect();
  /// Lines to cut, with what is printed of the picture unless an earlier trace has brought that.
  ObjectPointer MakePrintAndCut(ObjectPointer outlines) const;
  /// Where an import would lie, and in its size. False if it joins other traces of the same file.
  bool PlaceTracedFile();
  void OnOk();
  /// Goes on with this picture, or ends with the traces that have been kept.
  void AskToContinue();
  void SaveSvg();

  Workspace& m_Workspace;
  Memory& m_Memory;
  Settings& m_Settings = m_Memory.settings;
  const Settings m_SettingsAtOpening = m_Settings;

  std::shared_ptr<const TraceSource> m_pSource;
  JOV_String m_sSourceName;
  JOV_Path m_SourceFile;
  const JOV_VektObjectImage* m_pOnPage = nullptr;  // the source, when it lies there
  JOV_Rect<long> m_rcSeen;                         // what isn't cropped on the page
  JOV_Rect<long> m_rcPrinted;                      // what the result has of the picture
  bool m_bSourceIsFile = false;
  bool m_bFromBackground = false;
  JOV_Image m_imagePrepared;
  bool m_bImageDirty = true;
  ColorChoice m_Chosen;  // by the user, so another crop leaves it
  bool m_bPicking = false;
  std::shared_ptr<JOV_Thread> m_pThread;
  std::optional<TraceTask::Kind> m_NextTask;
  ObjectPointer m_pResult;
  bool m_bKept = false;  // what would be traced now is in the result

  Preview m_controlPreview{this, 'uPrv', m_Settings, m_imagePrepared};
  JOV_ControlScrollView m_controlPreviewScrollView{this, 'uPrs'};
  JOV_VektControlAutotrace4Palette m_controlPalette{this, 'uPlv', m_imagePrepared,
                                                    m_Settings.abColorEnabled};
  JOV_ControlScrollView m_controlPaletteScrollView{this, 'uPls'};
  JOV_ControlButton m_buttonInput{this, 'bAui'};
  JOV_ControlButton m_buttonBackground{this, 'bBkg'};
  JOV_ControlStaticText m_staticInput{this, 'sAui'};
  JOV_ControlStaticText m_staticInputSize{this, 'sSiz'};
  JOV_ControlImage m_controlImageInput{this, 'uAui'};

  JOV_Control m_groupSettings{this, 'xSet'};
  JOV_ControlStaticText m_staticBrightness{this, 'sAub'};
  JOV_ControlSlider m_sliderBrightness{this, 'lAub'};
  JOV_ControlEditBox m_editBrightness{this, 'eAub'};
  JOV_Control m_rowColor{this, 'xCol'};
  JOV_ControlColorButton m_buttonColor{this, 'bCol'};
  JOV_ControlImage m_controlColorPreview{this, 'bClp'};
  JOV_ControlStaticText m_staticColorPreviewRgb{this, 'sRgb'};
  JOV_ControlStaticText m_staticChooseAColorFromImage{this, 'sChc'};
  JOV_ControlStaticText m_staticPaletteHint{this, 'sPlv'};

  JOV_Control m_groupCleanUp{this, 'xCln'};
  JOV_Control m_groupOutput{this, 'xOut'};
  JOV_Control m_rowEdit{this, 'xEdt'};
  JOV_ControlDropList m_comboEditMode{this, 'mEdt'};
  JOV_Control m_rowBrush{this, 'xBru'};
  JOV_ControlButton m_buttonUpdateMask{this, 'bMsk'};

  JOV_Control m_rowView{this, 'xVie'};
  JOV_ControlStaticText m_staticNodes{this, 'sNod'};
  JOV_ControlStaticText m_staticUpdatePreviewMessage{this, 'sAup'};

  JOV_ControlButton m_buttonRestoreSettings{this, 'bDef'};
  JOV_ControlButton m_buttonSave{this, 'bAus'};
  JOV_ControlButton m_buttonOk{this, 'ok  '};
};
