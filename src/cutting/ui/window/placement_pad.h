#pragma once

#include "cutting/ui/machine/head_session.h"
#include "cutting/ui/machine/jog_pad.h"
#include "ui/dialog.h"

class CutSession;

/// For machines that cut where their head, or its pointer, has been moved: the pad, and the mat.
/// It connects when the user first needs the machine.
class PlacementPad : public JOV_Dialog {
 public:
  static constexpr char kForm[] = "JOVNS_VektCutSettingsPane_PadViewController";

  explicit PlacementPad(CutSession& session) : m_Session(session) {}
  ~PlacementPad() override { Pause(); }

  /// Brings the machine into the cut mode of the settings. One that can't be reached puts that back
  /// to the mat's own place, after a message.
  void FollowCutMode();
  /// To a point of the page, in document units.
  void MoveHeadTo(JOV_Point<double> point);
  /// Stops the head and leaves the driver to others, connected as it is.
  void Pause();

  /// Where the head is on the page.
  JOT_Event<JOV_Point<double>> m_EventMoved;
  JOT_Event<PlacementPad*> m_EventModeReset;

 private:
  void InitControls() override;
  bool OnCommand(long id) override;
  HeadSession& GetHead();
  void Post(HeadSession::Call call, std::function<void()> then = {});
  /// By which the head stands beside the place that it shows: a job is centred on the pointer.
  JOV_VektDevice::Position GetPointerWay() const;
  void ReportPosition();
  void OnMatMissing();

  CutSession& m_Session;
  JOV_VektControlBladeMover m_Pad{this, 'uDir'};
  std::unique_ptr<HeadSession> m_pHead;
  bool m_bFailed = false;  // the user is told once
};
