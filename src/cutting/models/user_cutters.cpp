/*
 * Keeps the cutter objects in one static vector, with the catalogue and the user's list as
 * pointers into it. The user's list is given a callback that shows its current cutter to documents
 * through a single adapter. StartCutters fills the vector, and loading, adding and saving then
 * work on those same objects. Folders have to be set before the list is loaded: without them the
 * cutters' files aren't read, and saving ends at once.
 */
#include "cutting/models/user_cutters.h"

#include <cmath>

#include "cutting/models/catalogue.h"
#include "cutting/models/page_marks.h"
#include "document/current_cutter.h"
#include "document/objects/group.h"
#include "foundation/settings.h"
#include "foundation/xml/xml_reader.h"
#include "geometry/units.h"

namespace {

/// The user's current cutter as documents see it.
class DocumentsCutter final : public CurrentCutter {
 public:
  // One static adapter serves whichever cutter is current, so a pointer that documents hold stays
  // valid but answers for the new one. Without a cutter they get null, as the methods below
  // dereference m_pCutter unchecked.
  static void Follow(JOV_VektCutter* current) {
    static DocumentsCutter shown;
    shown.m_pCutter = current;
    SetCurrentCutter(current ? &shown : nullptr);
  }

  JOV_String GetName() const override { return m_pCutter->GetCompanyName(); }
  JOV_String GetCompanyName() const override { return m_pCutter->GetIdentifier(); }
  JOV_String GetModelName() const override { return m_pCutter->GetModelName(); }
  MatLook GetMatLook() const override { return m_pCutter->GetMat().look; }
  JOV_String GetMatName() const override {
    return m_pCutter->GetMat().name ? JOV_String(m_pCutter->GetMat().name) : GetName();
  }
  JOV_Rect<double> GetMargins() const override {
    const MatMargins& margins = m_pCutter->GetProfile().matMargins;
    return {margins.left, margins.top, margins.right, margins.bottom};
  }
  JOV_Rect<double> GetRoomInFile(JOV_Point<double> mat, bool isTurned) const override {
    // A profile without this function leaves the whole mat: 12 by 24 gives (0, 0, 12, 24).
    const auto getRoom = m_pCutter->GetProfile().getRoomInFile;
    return getRoom ? getRoom(mat, !isTurned) : JOV_Rect<double>(0, 0, mat.x, mat.y);
  }
  // As the axes lie: two machines are given the convention of another corner.
  int GetOriginConvention() const override {
    // Tries the corners of a 12 inch square: convention 0 is (0, 12), 1 is (0, 0), 2 is (12, 12)
    // and 3 is (12, 0). The first that lands on the machine's origin, give or take less than one
    // unit, is the answer.
    constexpr double kSide = 12;
    const auto isOrigin = [this](int convention) {
      const JOV_Point<double> corner(convention >= 2 ? kSide : 0, convention % 2 == 0 ? kSide : 0);
      const JOV_Point<double> at =
          m_pCutter->OrientPoint(m_pCutter->PageToMachine(corner * kDocumentUnitsPerInch),
                                 m_pCutter->GetJobFrame(kSide, kSide, false));
      return std::abs(at.x) < 1 && std::abs(at.y) < 1;
    };
    // 3 is not tested: it is what remains when the first three miss.
    int convention = 0;
    while (convention < 3 && !isOrigin(convention)) ++convention;
    return convention;
  }
  bool CanScore() const override {
    return std::ranges::count(m_pCutter->GetProfile().cutTypes, CutDrawType::kScore) > 0;
  }
  bool HasMarks() const override { return m_pCutter->GetRegMarks(); }

  void DrawMarks(JOV_GfxContext2d& context, const JOV_VektPage& page) const override {
    if (!HasMarks()) return;
    // A copy: the cutter's own may be in the middle of being measured.
    JOV_VektRegMarks marks = *m_pCutter->GetRegMarks();
    marks.CreateMarks(GetMarkSheet(page, *m_pCutter));
    marks.DrawOnCanvas(context);
  }

  std::unique_ptr<JOV_VektObject> MakeMarks(const JOV_VektPage& page) const override {
    if (!HasMarks()) return nullptr;
    JOV_VektRegMarks marks = *m_pCutter->GetRegMarks();
    if (!marks.CreateMarks(GetMarkSheet(page, *m_pCutter))) return nullptr;
    auto group = std::make_unique<JOV_VektObjectGroup>();
    for (auto& mark : marks.CreateObjects()) group->AddChild(std::move(mark));
    return group;
  }

 private:
  JOV_VektCutter* m_pCutter = nullptr;
};

// The lists point into `all`, so it must not grow or shrink while they are filled.
struct Cutters {
  std::vector<JOV_VektCutter> all;
  CutterFolders folders;
  JOV_VektCutterList catalogue;
  JOV_VektCutterList user{DocumentsCutter::Follow};
};
Cutters s_Cutters;

bool HasFolders() { return !s_Cutters.folders.prefs.IsEmpty(); }

void Load(JOV_VektCutter& cutter) {
  if (HasFolders()) cutter.Load(s_Cutters.folders);
}

}  // namespace

void StartCutters(int edition) {
  // The lists let go of the cutters before these are destroyed.
  s_Cutters.user.Clear();
  s_Cutters.catalogue.Clear();
  s_Cutters.all.clear();
  for (const BrandRow& row : GetBrandsOfEdition(edition)) s_Cutters.all.emplace_back(row);
  // A loop of its own, since emplace_back may move the elements as the vector grows, and pointers
  // taken earlier would dangle.
  for (JOV_VektCutter& cutter : s_Cutters.all) s_Cutters.catalogue.Add(&cutter);
}

const JOV_VektCutterList& GetCutterCatalogue() {
  if (s_Cutters.all.empty()) StartCutters(0);
  return s_Cutters.catalogue;
}

JOV_VektCutterList& GetUserCutters() { return s_Cutters.user; }

const CutterFolders& GetCutterFolders() { return s_Cutters.folders; }
void SetCutterFolders(const CutterFolders& folders) { s_Cutters.folders = folders; }

void LoadUserCutters(const JOV_Settings& store) {
  s_Cutters.user.LoadFromPreferences(store, GetCutterCatalogue());
  for (JOV_VektCutter* cutter : s_Cutters.user.GetCutters()) Load(*cutter);
}

void AddUserCutter(JOV_VektCutter& cutter, std::optional<int> model) {
  // Before the model is set, or the loaded settings could replace it.
  Load(cutter);
  if (model) cutter.SetModelIndex(*model);
  s_Cutters.user.Add(&cutter);
  s_Cutters.user.SetCurrent(&cutter);
}

bool SaveUserCutters() {
  JOV_Settings store;
  return SaveUserCutters(store);
}

bool SaveUserCutters(JOV_Settings& store) {
  if (!HasFolders()) return true;  // the list was never read
  s_Cutters.user.SaveToPreferences(store);
  // One failure doesn't keep the other cutters from being saved, but the event fires for the first
  // only: if the second and the fifth fail, it names the second.
  bool saved = true;
  // Also those that were removed from the list: they come back as they were.
  for (JOV_VektCutter& cutter : s_Cutters.all)
    if (!cutter.Save(s_Cutters.folders) && std::exchange(saved, false))
      GetCutterSaveFailedEvent().Fire(cutter);
  return saved;
}

JOT_Event<const JOV_VektCutter&>& GetCutterSaveFailedEvent() {
  static JOT_Event<const JOV_VektCutter&> event;
  return event;
}

bool LoadInitFile(const JOV_Path& file) {
  if (!file.FileExists() || file.FolderExists()) return false;
  JOV_XmlReader reader;
  const bool read = reader.Open(file);
  for (const JOV_XmlNode named : reader.GetRootNode().GetChild("cutters").GetChildren()) {
    JOV_VektCutter* cutter = GetCutterCatalogue().FindByCompany(named.FindAttribute("company"));
    if (cutter && named.GetName() == "cutter") AddUserCutter(*cutter);
  }
  // An unreadable file goes at once, a readable one only after its cutters are saved, so a failed
  // save leaves it for another try.
  if (!read || SaveUserCutters()) file.DeleteFile();
  return read;
}
