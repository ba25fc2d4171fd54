#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "workspace/subscription.h"

class JOV_Dialog;
class JOV_UndoManager_Vekt;
class JOV_VektAppSettings;
class JOV_VektData;
class JOV_VektDataList;
class JOV_VektObject;
class JOV_VektPage;
class JOV_VektSelection;
class ToolCanvas;
class WorkspaceWindow;
struct JOV_VektAppearance;
struct SelectionSummary;

/// The open documents and all that commands, tools and panels share. It needs no window.
///
///     void OnFlipHorizontal(Workspace& workspace) {
///       UndoScope step(workspace, kTextFlip);
///       workspace.GetSelection()->FlipHorizontal();
///       step.Commit();  // notifies
///     }
///
///     Subscription m_Subscription = workspace.Subscribe(
///         Workspace::kObjects | Workspace::kSelection, [this](unsigned) { UpdateControls(); });
///
/// Nobody refreshes anybody: whoever changes something says what it was, and whoever shows
/// something subscribes and reads it anew. Showing never writes. Main thread only.
class Workspace {
 public:
  enum Changes : unsigned {
    kObjects = 0x1,
    kSelection = 0x2,
    kPages = 0x4,      // which there are, their names, the current one
    kDocuments = 0x8,  // which are open, their titles, changed marks and histories, the current one
    kMat = 0x10,       // size, material, orientation, units
    kView = 0x20,      // zoom, scrolling, guides
    kTool = 0x40,
    kSettings = 0x80,  // the look for new objects too
    kCutter = 0x100,
    kFonts = 0x200,
    kEverything = 0x3ff,
  };

  Workspace();
  ~Workspace();
  Workspace(const Workspace&) = delete;
  Workspace& operator=(const Workspace&) = delete;

  // What is being edited. All four are null when no document is open, and else none is.

  JOV_VektData* GetCurrentData() const;
  JOV_VektPage* GetCurrentPage() const;
  JOV_VektSelection* GetSelection() const;
  JOV_UndoManager_Vekt* GetUndoManager() const;
  /// Made once after each notification, however many ask.
  const SelectionSummary& GetSelectionSummary() const;

  // Documents. These notify.

  const JOV_VektDataList& GetDocuments() const;
  /// "Untitled-1" or the like, with an empty page and the mat used last.
  JOV_VektData& NewDocument();
  /// It becomes current and counts as saved. One without pages gets an empty page.
  JOV_VektData& AddDocument(std::unique_ptr<JOV_VektData> data);
  /// Without a question.
  void CloseDocument(const JOV_VektData& data);
  void SelectDocument(int index);
  /// Before the one that is at `to` now, or last.
  void MoveDocument(int from, int to);
  void SelectPage(int index);

  /// For a change to the current document that is saved but makes no undo step: hiding, locking,
  /// guides, notes. It notifies.
  void MarkChanged(unsigned changes);

  /// Puts an object on top of the current page, with the next layer colour, and selects it. Within
  /// the caller's UndoScope. Null without a page.
  JOV_VektObject* AddObjectToPage(std::unique_ptr<JOV_VektObject> object, bool select = true);

  // Commands and tools.

  /// Where menus, buttons and keys end. A focused text field gets the edit commands first, then the
  /// tool; else the tool's action is ended and the command runs if it is enabled. False when
  /// nothing was done.
  bool Run(long code);
  /// Of JOV_VektToolData; each document has its own.
  int GetTool() const;
  void SetTool(int tool);

  // What all share.

  JOV_VektAppSettings& GetSettings() const;
  /// Hands the settings on to objects and pages, and notifies: call it after changing any.
  void ApplyPreferences();
  /// The look of what the tools draw next.
  JOV_VektAppearance& GetDefaultAppearance() const;
  /// The workspace's one object of a class, made when it is first asked for, from the workspace or
  /// from nothing: the style of new text, the object clipboard, the printer. They go before the
  /// documents, the last made first.
  template <class T>
  T& Get() {
    static char key;
    if (void* found = FindShared(&key)) return *static_cast<T*>(found);
    std::shared_ptr<T> made;
    if constexpr (requires { T{*this}; })
      made = std::make_shared<T>(*this);
    else
      made = std::make_shared<T>();
    AddShared(&key, made);
    return *made;
  }

  /// Without a main window, one that does nothing.
  WorkspaceWindow& GetWindow() const;
  void SetWindow(WorkspaceWindow* window);
  /// The owner for dialogs and messages; null without a window.
  JOV_Dialog* GetOwner() const;
  /// Null without a window.
  ToolCanvas* GetCanvas() const { return m_pCanvas; }
  void SetCanvas(ToolCanvas* canvas) { m_pCanvas = canvas; }

  // The notification.

  /// The bits are gathered and delivered once, at the next turn of the main queue.
  void Notify(unsigned changes);
  /// The receiver is called, with all that has changed, when any of `changes` has.
  [[nodiscard]] Subscription Subscribe(unsigned changes, std::function<void(unsigned)> receiver);
  /// Delivers now what is waiting.
  void DeliverNotifications();

 private:
  struct State;

  void* FindShared(const void* key) const;
  void AddShared(const void* key, std::shared_ptr<void> object);
  /// Ends what is going on in the current document, before another page is shown.
  void LeavePage();

  std::shared_ptr<State> m_pState;
  ToolCanvas* m_pCanvas = nullptr;
};
