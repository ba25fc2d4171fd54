/*
 * Shows and edits how a cutter is reached: first the kind of connection, then either a typed
 * address or a port picked from those found. Choices go straight into the cutter's settings, and
 * UpdateControls and ShowPorts fill the form from there. Searches run on a worker and leave their
 * result in a map by connection type, so showing a type again doesn't search again. The dialog at
 * the end holds the same pane and puts a copy of the settings back unless it ends with 'ok  '.
 */
#include "cutting/ui/machine/connection_pane.h"

#include "cutting/ui/form_rows.h"
#include "cutting/ui/run/cut_session.h"
#include "foundation/localized_text.h"
#include "foundation/worker.h"

namespace {

enum Texts : unsigned {
  kAutomatic = 1106,
  kPort = 1358,
  kNotConnected = 111002,
  kNoneChosen = 130307
};

// A path "/dev/a" with the name "Cutter" gives "/dev/a (Cutter)"; without a name, or with one that
// repeats the path, the path stands alone.
JOV_String Describe(const JOV_VektDevicePort& port) {
  if (port.sName.IsEmpty() || port.sName == port.sPath) return port.sPath;
  // What finds these again means nothing to the user.
  const bool bNameAlone =
      port.nType == ConnectionType::kUsb || port.nType == ConnectionType::kPrinter ||
      port.nType == ConnectionType::kBluetoothLE || port.nType == ConnectionType::kArmsServer;
  return bNameAlone ? port.sName : port.sPath.Std() + " (" + port.sName.Std() + ")";
}

}  // namespace

void ConnectionPane::UpdateControls() {
  const JOV_VektCutterSettings& settings = m_Cutter.GetSettings();
  const ConnectionType type = settings.m_nConnectionType;
  m_Kind.ResetContent();
  // The new entry lies at count - 1. If the stored type isn't among the transports, nothing gets
  // selected here.
  for (const TransportRow& row : settings.GetTransports())
    if (const long count = m_Kind.AddString(TranslateName(row.text)); row.type == type)
      m_Kind.SetCurSel(count - 1);
  const bool bSends = !settings.Has2(CAP2_NO_CUT);
  m_Kind.Enable(settings.Has(CAP_CONNECTION_CHOICE));
  ShowRow(*this, 'mCnT', bSends);
  ShowRow(*this, 'mPrt', bSends && settings.Has(CAP_PORT_CHOICE));

  const bool bTyped = type == ConnectionType::kTcp;
  m_PortLabel.SetText(bTyped ? JOV_String("IP:") : JOV_String(kPort));
  m_Address.SetText(settings.GetConnectionPort().sPath);
  m_Address.Show(bTyped);
  m_Port.Show(!bTyped);
  m_Refresh.Show(!bTyped);
  // FindPorts makes the map's entry as it starts, so this doesn't begin a second search while one
  // is running.
  if (!bTyped && bSends && !m_pFound->contains(type)) FindPorts(type);
  ShowPorts();
}

void ConnectionPane::FindPorts(ConnectionType type) {
  (*m_pFound)[type].reset();
  // The worker fills a list that both lambdas hold and touches nothing of the pane, which may be
  // gone before the search ends.
  const auto ports = std::make_shared<JOV_VektDevicePortList>();
  StartWorkerThread({.work = [ports, type](JOV_Thread&) { *ports = EnumeratePorts(type); },
                     .finish =
                         [this, ports, type, found = std::weak_ptr(m_pFound)] {
                           // Only the pane holds on to the map, so when it has expired the pane is
                           // gone too and `this` must not be used.
                           if (found.expired()) return;
                           (*m_pFound)[type] = std::move(*ports);
                           // Goes by the type that is set now: a late answer for another type is
                           // stored but not shown.
                           ShowPorts();
                         }});
}

// Entry 0 of the list stands for no chosen port and entry n + 1 for m_vListed[n]. OnCommand counts
// on the same shift.
void ConnectionPane::ShowPorts() {
  const JOV_VektCutterSettings& settings = m_Cutter.GetSettings();
  const auto found = m_pFound->find(settings.m_nConnectionType);
  const bool bKnown = found != m_pFound->end() && found->second;
  m_vListed = bKnown ? *found->second : JOV_VektDevicePortList();
  m_Refresh.Enable(bKnown);
  m_Port.ResetContent();
  // Only there a cutter can be told from other devices.
  const bool bSearched = settings.m_nConnectionType == ConnectionType::kUsb ||
                         settings.m_nConnectionType == ConnectionType::kBluetooth;
  m_Port.AddStringById(bSearched ? kAutomatic : kNoneChosen);
  for (const JOV_VektDevicePort& port : m_vListed) m_Port.AddString(Describe(port));

  const JOV_VektDevicePort& chosen = settings.GetConnectionPort();
  if (!chosen.HasPath()) return m_Port.SetCurSel(0);
  // With 3 ports and the chosen one not among them, the index is 3: the port is appended as
  // m_vListed[3] and entry 4 gets selected.
  const long index =
      std::ranges::find(m_vListed, chosen.sPath, &JOV_VektDevicePort::sPath) - m_vListed.begin();
  if (index == std::ssize(m_vListed)) {
    m_vListed.push_back(chosen);
    const JOV_String name = Describe(chosen);
    // As long as the search runs nothing is known of the port, so its name stands without the
    // remark.
    const bool bAbsent = bKnown && !JOV_Path(chosen.sPath.Std()).FileExists();
    m_Port.AddString(bAbsent ? FormatString(kNotConnected, name.GetString()) : name);
  }
  m_Port.SetCurSel(index + 1);
}

bool ConnectionPane::OnCommand(long id) {
  JOV_VektCutterSettings& settings = m_Cutter.GetSettings();
  if (id == 'bRfh') {
    FindPorts(settings.m_nConnectionType);
    // The old list stays usable meanwhile, as m_vListed changes only in ShowPorts, which also
    // enables the button again.
    m_Refresh.Enable(false);
    return true;
  }
  if (id == 'mCnT') {
    settings.m_nConnectionType = settings.GetTransports()[m_Kind.GetCurSel()].type;
    UpdateControls();
  } else if (id == 'mPrt') {
    const long entry = m_Port.GetCurSel();
    // Entry 3 is m_vListed[2]; entry 0 passes null, for no port.
    settings.SetConnectionPort(entry > 0 ? &m_vListed[entry - 1] : nullptr);
  }
  m_EventUsed.Fire(id);
  return true;
}

// Begins with the stored port, so an emptied field keeps the former path and shows it again.
void ConnectionPane::OnEditEnd(long id) {
  JOV_VektDevicePort port = m_Cutter.GetSettings().GetConnectionPort();
  JOV_String address = m_Address.GetText();
  address.Trim();
  if (!address.IsEmpty()) port.sPath = address;
  port.nType = ConnectionType::kTcp;
  m_Cutter.GetSettings().SetConnectionPort(&port);
  m_Address.SetText(port.sPath);
  m_EventUsed.Fire(id);
}

JOV_VektCutterPortDialog::JOV_VektCutterPortDialog(CutSession& session)
    : m_Session(session), m_Connection(session.cutter) {}

long JOV_VektCutterPortDialog::Run(JOV_Dialog* owner) {
  // A whole copy is needed because the pane stores each choice at once.
  const JOV_VektCutterSettings before = m_Session.GetSettings();
  const long result = DoModal("JOVNS_VektCutterPortWindowController", owner);
  if (result != 'ok  ') m_Session.GetSettings() = before;
  return result;
}

void JOV_VektCutterPortDialog::InitControls() {
  m_Connection.CreateChild(ConnectionPane::kForm, this, 'vCon');
  m_Connection.m_EventUsed.Attach([this](long id) {
    if (id == 'bTst') m_Session.TestConnection(this);
  });
}
