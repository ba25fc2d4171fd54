#pragma once

#include <array>
#include <deque>
#include <memory_resource>
#include <unordered_set>

#include "formats/postscript/graphics_state.h"
#include "formats/postscript/object.h"
#include "foundation/limits.h"

/// A row in a table of operators. The machine checks and takes the operands, one letter for each,
/// the topmost last: n number, b boolean, s string, t string or name, a array, m matrix,
/// p procedure, d dictionary, f file, g graphics state, x anything. Without a function that is all.
struct JOV_PostscriptVM_Object_Operator {
  const char* name;
  std::string_view operands;
  void (*run)(JOV_PostscriptVM& vm, const ps::Object* operand) = nullptr;
};

namespace ps {

using Operator = JOV_PostscriptVM_Object_Operator;
using Operands = const Object*;

/// Ends the run at a limit or a cancel. No program can catch it.
using Halt = limits::Exceeded;

/// What Illustrator's operators remember between them.
struct IllustratorState {
  int compoundDepth = 0;
  paint::Path compound;
  void (*paintCompound)(VM&) = nullptr;
  ObjectFillRule rule = ObjectFillRule::kWinding;
  bool clipsNext = false;
};

/// What a `restore` brings back.
struct Saved {
  size_t states;  // graphics states, with the one that `save` made
  std::unordered_map<Dict*, decltype(Dict::entries)> dicts;  // those changed since
};

}  // namespace ps

/// Runs one PostScript program, which comes from a stranger: it can open no file, and steps, time,
/// memory and nesting are counted (foundation/limits.h).
///
/// Drawings often count on a prologue that they don't bring along. So where the program is not
/// catching errors itself, an unknown name is pushed, and what is missing in a dictionary is null.
class JOV_PostscriptVM {
 public:
  using Object = ps::Object;
  using Dict = ps::Dict;

  explicit JOV_PostscriptVM(ObjectBuilder& builder);

  // Running. These throw ps::Error and ps::Halt.

  /// As `exec` does.
  void Execute(const Object& object);
  /// As when it stands in a program: a procedure is only pushed.
  void ExecuteObject(const Object& object);
  void Run(std::string_view program);
  /// One turn of a loop. False when the loop has been left.
  bool RunTurn(const Object& body);
  /// Answers what a procedure leaves of these operands.
  std::vector<Object> Call(const Object& procedure, std::span<const Object> operands = {});
  void Step(uint64_t steps = 1) { limits::Check(steps); }
  void Charge(uint64_t bytes);

  // Objects

  Object Name(std::string_view text);
  Object NewString(size_t length);
  Object NewString(std::string_view bytes);
  Object NewArray(size_t length);
  Object NewArray(std::span<const Object> elements);
  Object NewNumbers(std::span<const double> numbers);
  Object NewDict(size_t capacity = 0);
  Object NewFile(ps::File file = {});
  Object NewGState();
  /// Bytes that last as long as the machine.
  std::string_view Keep(std::string bytes);
  /// For the readers of colours, shadings and pictures.
  paint::Value ToValue(const Object& object);

  // Operands

  void Push(const Object& object);
  void Push(std::initializer_list<double> reals);
  Object Pop();
  /// Of a type, named as in the tables of operators.
  Object Pop(char type);
  /// From the top.
  Object& Peek(size_t depth = 0);
  size_t CountToMark() const;

  // Dictionaries

  Object ToKey(const Object& object);
  void Define(Dict& dict, const Object& key, const Object& value);
  void Define(Dict& dict, std::string_view name, const Object& value);
  void Undefine(Dict& dict, const Object& key);
  /// Null where the dictionary has none, or is no dictionary.
  Object Get(const Object& dict, std::string_view name);
  /// The topmost on the stack that has the key.
  Dict* FindDict(const Object& key);
  /// Through the stack, and then among the short names that Illustrator's prologues define.
  const Object* FindValue(const Object& name);
  /// Fails inside `stopped`, and else lets the caller make do.
  void FailIfCaught(const char* errorName) const;

  // Graphics

  ps::GState& GetState() { return m_GStateStack.back(); }
  void SaveState();
  /// Back to so many states.
  void RestoreStates(size_t count);
  /// Null on a device that shows nothing.
  paint::Painter* GetPainter() {
    return GetState().isNullDevice || m_nPage != m_nWantedPage ? nullptr : &m_painter;
  }
  void NoteGap(ImportGaps gap) {
    if (m_nPage == m_nWantedPage) m_painter.GetBuilder().NoteGap(gap);
  }

  std::vector<Object> m_OperandStack;
  static constexpr size_t kPermanentDicts = 3;  // the system's, the global and the user's
  std::vector<Dict*> m_DictStack;
  std::vector<ps::File*> m_FileStack;
  std::vector<ps::GState> m_GStateStack;
  std::vector<ps::Saved> m_vSaves;
  Object m_SystemDict;
  Object m_Resources;  // a dictionary for each category
  paint::Path m_Page;
  bool m_bHasPages = false;  // or `showpage` does nothing
  int m_nPage = 0;
  int m_nWantedPage = 0;  // no other is painted, and the run ends with it
  ps::IllustratorState m_Illustrator;
  /// What `makepattern` made of each pattern.
  std::unordered_map<Dict*, paint::Ink> m_Patterns;
  bool m_bExit = false;  // on the way out of a loop
  bool m_bQuit = false;
  bool m_bGlobal = true;  // as what is there from the start is, but for the user's dictionary
  bool m_bPacking = false;
  int m_nCatching = 0;
  int m_nOpening = 0;  // filters that wait for each other
  int64_t m_nCacheLimit = 13003;
  uint32_t m_nRandom = 1;
  size_t m_nUnknownNames = 0;

 private:
  struct TextHash : std::hash<std::string_view> {
    using is_transparent = void;
  };

  void SetUpDictionaries();
  void KeepForRestore(Dict& dict);
  void CallOperator(const ps::Operator& op);
  void RunFile(ps::File& file);
  void* Allocate(size_t count, size_t size);

  paint::Painter m_painter;
  Dict* m_pShortNames = nullptr;
  std::unordered_set<std::string, TextHash, std::equal_to<>> m_names;
  std::array<const std::string*, 256> m_letters{};  // those of one byte
  std::pmr::monotonic_buffer_resource m_memory;
  std::deque<Dict> m_dicts;
  std::deque<ps::File> m_files;
  std::deque<ps::GState> m_states;
  std::deque<std::string> m_kept;
  int m_nDepth = 0;
};
