#pragma once

#include <map>

#include "document/objects/root.h"
#include "document/pages/guides.h"
#include "document/pages/selection.h"
#include "document/registration.h"
#include "document/tiling.h"

class JOV_VektData;
class JOV_VektObjectCanvas;

/// One page of a project: a tree of objects, what is selected of them, and the guides.
///
///     UndoScope step(workspace, kTextDuplicate);
///     workspace.GetCurrentPage()->DuplicateObjects();
///     step.Commit();
///
/// Objects may just as well be changed, moved and deleted through the tree: selection and undo
/// history follow by themselves. Searches are in document/pages/object_search.h.
class JOV_VektPage {
 public:
  /// Takes the document's next page name. It is the document's from AppendPage on.
  explicit JOV_VektPage(JOV_VektData& data);
  ~JOV_VektPage();
  JOV_VektPage(const JOV_VektPage&) = delete;
  JOV_VektPage& operator=(const JOV_VektPage&) = delete;

  /// A copy with the same ids and selection that belongs to no document, for a worker.
  std::unique_ptr<JOV_VektPage> Clone() const;

  /// Null for a clone that has not been given to one.
  JOV_VektData* GetData() const { return m_pData; }
  int GetIndex() const;
  int64_t GetPageId() const { return m_State.id; }
  /// For readers, before the page is appended. A number that can't have been an id is ignored.
  void SetPageId(int64_t id);
  const JOV_String& GetName() const { return m_State.name; }
  void SetName(const JOV_String& name) { m_State.name = name; }
  const JOV_Color& GetColor() const { return m_State.color; }
  void SetColor(const JOV_Color& color) { m_State.color = color; }
  JOV_VektRegistrationArea& GetRegistration() { return m_State.registration; }
  const JOV_VektRegistrationArea& GetRegistration() const { return m_State.registration; }
  /// The photo in which its marks were found, even if hidden, as long as it lies where it did then.
  const JOV_VektObject* FindSheetPhoto() const;
  /// The template that lies under the design; null without one.
  JOV_VektObjectCanvas* GetCanvasObject() const { return m_pCanvasObject.get(); }
  void SetCanvasObject(std::unique_ptr<JOV_VektObjectCanvas> canvas);
  bool IsCanvasVisible() const { return m_State.canvasVisible; }
  void SetCanvasVisible(bool visible) { m_State.canvasVisible = visible; }

  // Saved with the page but part of no undo step: after a change call Workspace::MarkChanged.

  JOV_VektGuidelineList& GetGuides() { return m_State.guides; }
  const JOV_VektGuidelineList& GetGuides() const { return m_State.guides; }
  bool AreGuidesVisible() const { return m_State.guidesVisible; }
  void SetGuidesVisible(bool visible) { m_State.guidesVisible = visible; }
  /// What new pages start with.
  static void SetGuidesVisibleByDefault(bool visible);
  JOV_VektTilingData& GetTilingData() { return m_State.tiling; }
  const JOV_VektTilingData& GetTilingData() const { return m_State.tiling; }

  /// As it was when the page was last printed or exported with registration marks.
  PrintedLayout& GetPrintedLayout() { return m_State.printed; }
  const PrintedLayout& GetPrintedLayout() const { return m_State.printed; }

  /// Of the objects' materials among those of a cut, by the objects' ids: since the user has chosen
  /// an order.
  std::map<int64_t, int>& GetMaterialPlaces() { return m_State.materialPlaces; }
  const std::map<int64_t, int>& GetMaterialPlaces() const { return m_State.materialPlaces; }

  /// What a machine's camera saw on the mat, shown under the design and not saved.
  JOV_VektObject* GetScanImage() const { return m_pScanImage.get(); }
  void SetScanImage(std::unique_ptr<JOV_VektObject> image) { m_pScanImage = std::move(image); }

  // Objects.

  JOV_VektObjectRoot& GetRoot() { return *m_pRoot; }
  const JOV_VektObjectRoot& GetRoot() const { return *m_pRoot; }
  bool IsEmpty() const { return m_pRoot->GetChildren().empty(); }
  /// The root for 0; null for an id that isn't on the page.
  JOV_VektObject* FindObjectById(int64_t id) const;

  enum AddFlags : unsigned { kKeepLayerColor = 0, kNextLayerColor = 1 };
  /// On top of all others. Null when there is no object.
  JOV_VektObject* AddObject(std::unique_ptr<JOV_VektObject> object,
                            unsigned flags = kNextLayerColor);
  /// Right behind another object.
  JOV_VektObject* InsertObjectBeside(std::unique_ptr<JOV_VektObject> object,
                                     const JOV_VektObject* reference,
                                     unsigned flags = kNextLayerColor);
  /// The colours that mark objects in the layers panel, one after the other.
  JOV_Color NextLayerColor();
  /// Adds copies with fresh ids.
  void CopyObjectsFrom(const JOV_VektPage& other);

  /// Groups and layers that become empty go too, and a text on a path goes as a whole.
  void DeleteObjects(const std::vector<JOV_VektObject*>& objects);
  void DeleteObject(JOV_VektObject* object) { DeleteObjects({object}); }
  enum EmptyKinds : unsigned { kGroups = 1, kLayers = 2, kTexts = 4, kAllKinds = 255 };
  /// Answers how many were found.
  size_t DeleteEmptyContainers(unsigned kinds = kAllKinds);
  void RemoveAllObjects() { m_pRoot->DeleteAllChildren(); }

  void ShowAll(bool visible);
  void LockAll(bool locked);
  void ToggleVisibleAll();
  void ToggleLockedAll();

  // The selection.

  JOV_VektSelection& GetSelection() { return m_Selection; }
  const JOV_VektSelection& GetSelection() const { return m_Selection; }
  /// What is visible and not locked, from the top down; of a layer that goes for something in it.
  void SelectAll();
  void ClearSelection() { m_Selection.Clear(); }
  /// Selects the neighbour of the first selected object, going round: the one below it for a
  /// positive direction, else the one above. Without a selection it takes the topmost.
  JOV_VektObject* SelectNextObject(int direction);

  void DeleteSelection();
  /// Puts copies on top of the originals' siblings and answers them.
  std::vector<JOV_VektObject*> DuplicateObjects();
  /// Above one of the group's children, or at its bottom. The stacking among them stays.
  bool MoveSelectionInto(JOV_VektObject* group, const JOV_VektObject* reference = nullptr);
  void BringSelectionToFront();
  void BringSelectionForward();
  void SendSelectionBackward();
  void SendSelectionToBack();

 private:
  friend class JOV_VektData;

  /// What a copy takes over as it is.
  struct State {
    int64_t id = 0;
    JOV_String name;
    JOV_Color color = JOV_Color::kWhite;
    JOV_VektGuidelineList guides;
    JOV_VektRegistrationArea registration;
    JOV_VektTilingData tiling;
    PrintedLayout printed;
    std::map<int64_t, int> materialPlaces;
    bool guidesVisible = true;
    bool canvasVisible = false;
    size_t layerColorIndex = 0;
  };

  JOV_VektPage(const State& state, std::unique_ptr<JOV_VektObjectRoot> root);

  JOV_VektData* m_pData = nullptr;
  State m_State;
  std::unique_ptr<JOV_VektObjectRoot> m_pRoot;
  std::unique_ptr<JOV_VektObjectCanvas> m_pCanvasObject;
  std::unique_ptr<JOV_VektObject> m_pScanImage;
  JOV_VektSelection m_Selection{this};
};
