/*
 * Drives the head of a machine that cuts where its head stands. A press on the pad, a cut mode or
 * a point of the page creates the head session; Post then wraps a driver call so that it runs on a
 * connected device with its job begun. The head's position comes back as a point of the page
 * through m_EventMoved. A mode that needs a missing mat goes through a question to the user and
 * back into Post. Pause ends the session, and the next use builds another.
 */
#include "cutting/ui/window/placement_pad.h"

#include "cutting/ui/run/cut_session.h"

namespace {
using Device = JOV_VektDevice;
}

void PlacementPad::InitControls() {
  // The first press makes the connection; those after it go to the head's session.
  m_Pad.m_EventPress.Attach([this](JOV_VektControlBladeMover::Press press) {
    if (m_pHead) return;
    FollowCutMode();
    GetHead().Jog(press.direction, press.nStep);
  });
}

HeadSession& PlacementPad::GetHead() {
  if (m_pHead) return *m_pHead;
  m_pHead = std::make_unique<HeadSession>(m_Session.GetDevice());
  m_pHead->Connect(m_Pad);
  m_pHead->m_EventMoved.Attach([this](auto) {
    const Device& device = m_Session.GetDevice();
    if (!device.IsConnected() || device.GetLastError() == CutError::kNone) return ReportPosition();
    // It may have been switched off and on since.
    m_pHead->Post(&Device::Close);
    // The device is closed by now, so the call posted here finds no connection, sets the cutter
    // anew and then brings back the chosen mode.
    FollowCutMode();
  });
  return *m_pHead;
}

void PlacementPad::Pause() {
  if (!m_pHead) return;
  m_pHead->Finish(GetParent());
  m_pHead.reset();
  InitControls();
}

void PlacementPad::Post(HeadSession::Call call, std::function<void()> then) {
  m_bFailed = false;
  // The cutter and the mat are copied now, so a change in the window doesn't reach a call that
  // still waits.
  const auto connected = [call, cutter = m_Session.cutter, mat = CutLayout::Of(m_Session.document),
                          progress = &GetHead().GetProgress()](Device& device) mutable {
    if (!device.IsConnected()) {
      // A machine that was just reached is in no mode yet.
      cutter.GetSettings().m_nCutMode = CutMode::kWysiwyg;
      device.SetCutter(cutter);
    }
    return device.BeginJob(mat, progress) && call(device);
  };
  GetHead().Post(connected, [this, then](bool bDone) {
    if (bDone) {
      ReportPosition();
      if (then) then();
    } else if (!std::exchange(m_bFailed, true)) {
      m_Session.ReportError(this);
      m_Session.GetSettings().m_nCutMode = CutMode::kWysiwyg;
      m_EventModeReset.Fire(this);
    }
  });
}

void PlacementPad::FollowCutMode() {
  const CutMode mode = m_Session.GetSettings().m_nCutMode;
  // Staying in kWysiwyg is no reason to connect, unless a pointer was left on.
  if (mode == CutMode::kWysiwyg && !m_pHead && !m_Session.GetDevice().IsConnected() &&
      !m_Session.cutter.GetMachineState().bPointerLeftOn)
    return;
  const auto bLoaded = std::make_shared<bool>();
  Post(
      [=](Device& device) {
        *bLoaded = mode == CutMode::kWysiwyg || device.IsMatLoaded();
        // A missing mat counts as success here, so that the user gets the question of OnMatMissing
        // and not an error.
        return !*bLoaded || device.SetCutMode(mode);
      },
      [=, this] {
        if (!*bLoaded) OnMatMissing();
      });
}

void PlacementPad::OnMatMissing() {
  const long answer = AskForMat(this);
  const CutMode mode = m_Session.GetSettings().m_nCutMode;
  if (answer != 'ok  ' && answer != 'No!!') {
    m_Session.GetSettings().m_nCutMode = CutMode::kWysiwyg;
    m_EventModeReset.Fire(this);
    return;
  }
  Post([=](Device& device) {
    // With 'ok  ' the mat is only noted as loaded; with 'No!!' the machine loads it. The mode is
    // set last, and not after a failed load.
    if (answer == 'ok  ') device.SetMatLoaded(true);
    return (answer == 'ok  ' || device.LoadMat()) && device.SetCutMode(mode);
  });
}

void PlacementPad::MoveHeadTo(JOV_Point<double> point) {
  JOV_VektCutter unmirrored = m_Session.cutter;
  unmirrored.GetSettings().m_bCutMirrorH = unmirrored.GetSettings().m_bCutMirrorV = false;
  const auto to =
      RoundPosition(JobPlacement(unmirrored, CutLayout::Of(m_Session.document)).ToMachine(point)) +
      GetPointerWay();
  if (!m_pHead) FollowCutMode();
  Post([to](Device& device) {
    device.MoveTo(to);
    return true;
  });
}

// In kCenter with offsets 20 and -30, a target of (1000, 500) sends the head to (1020, 470);
// ReportPosition takes the same way off again.
JOV_VektDevice::Position PlacementPad::GetPointerWay() const {
  const JOV_VektCutterSettings& settings = m_Session.GetSettings();
  if (settings.m_nCutMode != CutMode::kCenter) return {};
  return {settings.m_nLaserOffsetX, settings.m_nLaserOffsetY};
}

void PlacementPad::ReportPosition() {
  const JobPlacement placement(m_Session.cutter, CutLayout::Of(m_Session.document));
  const Device::Position head = m_Session.GetDevice().GetHeadPosition() - GetPointerWay();
  m_EventMoved.Fire(placement.ToPage(ToPoint(head)));
}

bool PlacementPad::OnCommand(long id) {
  if (id == 'bLod') Post(&Device::LoadMat, [this] { FollowCutMode(); });
  if (id == 'bUod') Post(&Device::UnloadMat);
  return true;
}
