/*
 * Runs PostScript objects against an operand stack, and keeps the dictionaries, names and graphics
 * states they work on. Text and files are scanned one object at a time. Each object goes to
 * ExecuteObject, which pushes it or hands it to Execute, and from there names lead on to
 * procedures and operators. An exit from a loop is the flag m_bExit: it stops the running of
 * programs, files and procedures until RunTurn clears it. Objects are made in storage that never
 * moves, so they are handed about as plain pointers. Work is charged along the way, and a limit
 * ends the run with Halt.
 */
#include "formats/postscript/vm.h"

#include <cstring>

#include "formats/postscript/operators.h"
#include "formats/postscript/scanner.h"
#include "foundation/limits.h"

using namespace ps;

namespace {

// CallOperator sizes its buffer by this, so no row in a table of operators may name more operands.
constexpr size_t kMostOperands = 16;
// What one dictionary entry is charged as, an estimate that leaves room for the map's own
// overhead.
constexpr size_t kEntryBytes = 4 * sizeof(Object);

// The letters are those of the operator tables. 'p' takes an array whether executable or not, and
// also any other executable object; 'm' asks only for six elements or more, not that they are
// numbers. A letter without a case, such as 'x', fits everything.
bool Fits(const Object& object, char type) {
  switch (type) {
    case 'n':
      return object.IsNumber();
    case 'b':
      return object.type == Object::kBoolean;
    case 's':
      return object.type == Object::kString;
    case 't':
      return object.IsText();
    case 'a':
      return object.type == Object::kArray;
    case 'm':
      return object.type == Object::kArray && object.length >= 6;
    case 'p':
      return object.type == Object::kArray || object.isExecutable;
    case 'd':
      return object.type == Object::kDict;
    case 'f':
      return object.type == Object::kFile;
    case 'g':
      return object.type == Object::kGState;
    default:
      return true;
  }
}

}  // namespace

// The check comes before the count: when a constructor throws, its destructor doesn't run, so a
// depth already raised would stay raised.
Nested::Nested(int& depth) : m_nDepth(depth) {
  if (depth >= limits::kNesting) throw Halt();
  ++depth;
}

// The graphics stack begins with one state and RestoreStates never goes below that, so GetState
// always has one to answer.
JOV_PostscriptVM::JOV_PostscriptVM(ObjectBuilder& builder)
    : m_GStateStack(1), m_painter(builder, {.clipGroup = "<ClipMask>"}, GState::kResolution) {
  m_Page.AddRect(0, 0, 612, 792, GState::GetDefaultMatrix());
  SetUpDictionaries();
}

// Memory also costs time, a step for every 64 bytes: 6400 bytes cost 100 steps, and fewer than 64
// cost none.
void VM::Charge(uint64_t bytes) {
  limits::CheckRoom(bytes);
  Step(bytes / 64);
}

void VM::ExecuteObject(const Object& object) {
  if (object.isExecutable && object.type != Object::kArray) return Execute(object);
  Push(object);
}

void VM::Execute(const Object& object) {
  if (!object.isExecutable) return Push(object);
  // Operators are called before the nesting is counted, so only names, procedures, strings and
  // files use up depth.
  if (object.type == Object::kOperator) return CallOperator(*object.op);
  const Nested call(m_nDepth);
  switch (object.type) {
    case Object::kName:
      // The value is copied, since what runs may redefine the name or change the dictionary that
      // holds it.
      if (const Object* value = FindValue(object)) return Execute(Object(*value));
      FailIfCaught("undefined");
      ++m_nUnknownNames;
      return Push(object);
    case Object::kArray:
      for (uint32_t i = 0; i < object.length && !m_bExit; ++i) {
        Step();
        // A copy again, for a procedure can overwrite its own elements while it runs. Procedures
        // inside it are pushed and not run, as ExecuteObject does.
        ExecuteObject(Object(object.elements[i]));
      }
      return;
    case Object::kString:
      return Run(object.GetText());
    case Object::kFile:
      return RunFile(*object.file);
    case Object::kNull:
      return;
    default:
      return Push(object);
  }
}

// Count and types are checked before anything is taken, so a failed check leaves the stack as it
// was. With two operands and five objects on the stack, first is 3: operands[0] is the fourth
// object and operands[1] the topmost.
void VM::CallOperator(const Operator& op) {
  const size_t count = op.operands.size();
  if (m_OperandStack.size() < count) Fail("stackunderflow");
  const size_t first = m_OperandStack.size() - count;
  for (size_t i = 0; i < count; ++i)
    if (!Fits(m_OperandStack[first + i], op.operands[i])) Fail("typecheck");
  // Not initialised, for this is done millions of times.
  alignas(Object) std::byte room[kMostOperands * sizeof(Object)];
  Object* const operands = reinterpret_cast<Object*>(room);
  // The operator gets a copy because its own pushes may move the stack's storage.
  std::uninitialized_copy_n(m_OperandStack.begin() + first, count, operands);
  m_OperandStack.resize(first);
  try {
    if (op.run) op.run(*this, operands);
  } catch (Error& error) {
    // Puts the operands back on top of whatever the operator has left there. An error may pass
    // through several operators, as when one runs a procedure in which another fails; the flag
    // lets only the innermost restore its operands.
    if (!std::exchange(error.hasOperandsBack, true))
      m_OperandStack.insert(m_OperandStack.end(), operands, operands + count);
    throw;
  }
}

void VM::Run(std::string_view program) {
  while (!m_bExit) {
    const std::optional<Object> object = NextObject(*this, program);
    if (!object) return;
    ExecuteObject(*object);
  }
}

void VM::RunFile(File& file) {
  m_FileStack.push_back(&file);
  // A shared_ptr calls its deleter even for a null pointer, so the file leaves the stack on every
  // way out, exceptions included.
  const std::shared_ptr<void> leave(nullptr, [this](void*) { m_FileStack.pop_back(); });
  while (!m_bExit) {
    // The rest is asked for anew each time, so scanning goes on from wherever the file stands
    // after the last object ran.
    const std::optional<Object> object = NextObject(*this, file.GetRest());
    if (!object) return;
    ExecuteObject(*object);
  }
}

bool VM::RunTurn(const Object& body) {
  // Counted here so that a loop with an empty body also reaches the limit.
  Step();
  Execute(body);
  return !std::exchange(m_bExit, false);
}

// Whatever lies above the old height is the result. From 3 objects and 2 operands, a procedure
// that leaves 4 on the stack answers 1. If it eats into what was there and leaves 2, the answer is
// empty and the eaten ones stay gone. An `exit` in the procedure ends only the procedure, since
// RunTurn clears the flag.
std::vector<Object> VM::Call(const Object& procedure, std::span<const Object> operands) {
  const Nested call(m_nDepth);
  const size_t before = m_OperandStack.size();
  for (const Object& operand : operands) Push(operand);
  RunTurn(procedure);
  const auto first = m_OperandStack.begin() + std::min(before, m_OperandStack.size());
  const std::vector<Object> results(first, m_OperandStack.end());
  m_OperandStack.erase(first, m_OperandStack.end());
  return results;
}

void VM::FailIfCaught(const char* errorName) const {
  if (m_nCatching > 0) Fail(errorName);
}

void* VM::Allocate(size_t count, size_t size) {
  // Checked before the multiplication, to keep a huge count out of the product.
  if (count > limits::kImportBytes) throw Halt();
  // Even empty ones lie at addresses of their own, by which they are told apart.
  const size_t bytes = std::max<size_t>(count * size, 1);
  Charge(bytes);
  return std::memset(m_memory.allocate(bytes, size > 1 ? alignof(Object) : 1), 0, bytes);
}

// Each spelling is stored once, and equal names share its address. The set may rehash, but its
// strings stay where they are, so m_letters can keep pointers to them. Only a new spelling is
// charged.
Object VM::Name(std::string_view text) {
  // Drawings spell their commonest operators with one letter.
  const std::string** const letter = text.size() == 1 ? &m_letters[uint8_t(text[0])] : nullptr;
  if (letter && *letter) return {.type = Object::kName, .name = *letter};
  auto name = m_names.find(text);
  if (name == m_names.end()) {
    Charge(text.size() + 64);
    name = m_names.emplace(text).first;
  }
  if (letter) *letter = &*name;
  return {.type = Object::kName, .name = &*name};
}

Object VM::NewString(size_t length) {
  char* const bytes = static_cast<char*>(Allocate(length, 1));
  return {.type = Object::kString, .length = uint32_t(length), .bytes = bytes};
}

Object VM::NewString(std::string_view bytes) {
  const Object string = NewString(bytes.size());
  std::ranges::copy(bytes, string.bytes);
  return string;
}

Object VM::NewArray(size_t length) {
  Object* const elements = static_cast<Object*>(Allocate(length, sizeof(Object)));
  return {.type = Object::kArray, .length = uint32_t(length), .elements = elements};
}

Object VM::NewArray(std::span<const Object> elements) {
  const Object array = NewArray(elements.size());
  std::ranges::copy(elements, array.elements);
  return array;
}

Object VM::NewNumbers(std::span<const double> numbers) {
  const Object array = NewArray(numbers.size());
  std::ranges::transform(numbers, array.elements, Real);
  return array;
}

// Whether it is global is settled here for good, and decides if a `restore` will undo changes to
// it.
Object VM::NewDict(size_t capacity) {
  Charge(sizeof(Dict) + 128);
  return Of(&m_dicts.emplace_back(Dict{.capacity = capacity, .isGlobal = m_bGlobal}));
}

Object VM::NewFile(File file) {
  Charge(sizeof file + 64);
  return {.type = Object::kFile, .file = &m_files.emplace_back(std::move(file))};
}

Object VM::NewGState() {
  Charge(sizeof(GState) + GetState().path.GetNodes().size() * sizeof(paint::Path::Node));
  return {.type = Object::kGState, .state = &m_states.emplace_back(GetState())};
}

std::string_view VM::Keep(std::string bytes) {
  Step(bytes.size() / 64);
  // A deque doesn't move its elements when it grows at the end, so the view stays good even for a
  // short string held inside the string object.
  return m_kept.emplace_back(std::move(bytes));
}

void VM::Push(const Object& object) {
  if (m_OperandStack.size() >= limits::kImportOperands) throw Halt();
  m_OperandStack.push_back(object);
}

void VM::Push(std::initializer_list<double> reals) {
  for (const double real : reals) Push(Real(real));
}

// The reference holds only until the stack next changes, which is why Pop copies before it
// removes.
Object& VM::Peek(size_t depth) {
  if (depth >= m_OperandStack.size()) Fail("stackunderflow");
  return m_OperandStack[m_OperandStack.size() - 1 - depth];
}

Object VM::Pop() {
  const Object top = Peek();
  m_OperandStack.pop_back();
  return top;
}

Object VM::Pop(char type) {
  if (!Fits(Peek(), type)) Fail("typecheck");
  return Pop();
}

size_t VM::CountToMark() const {
  const auto mark = std::find_if(m_OperandStack.rbegin(), m_OperandStack.rend(),
                                 [](const Object& object) { return object.type == Object::kMark; });
  // Charged before the failure, so that searches which find no mark cost steps too. The mark
  // itself is not counted: a mark below 1 2 3 gives 3.
  limits::Check((mark - m_OperandStack.rbegin()) / 16);
  if (mark == m_OperandStack.rend()) Fail("unmatchedmark");
  return mark - m_OperandStack.rbegin();
}

Object VM::ToKey(const Object& object) {
  if (object.type == Object::kString) return Name(object.GetText());
  if (object.type == Object::kReal && object.real == double(object.GetInt()))
    return Integer(object.GetInt());
  Object key = object;
  if (key.type == Object::kName) key.isExecutable = false;
  return key;
}

void VM::Define(Dict& dict, const Object& key, const Object& value) {
  // Must come before the change, or the old entries would be lost to a `restore`.
  KeepForRestore(dict);
  if (dict.entries.insert_or_assign(ToKey(key), value).second) Charge(kEntryBytes);
}

void VM::Define(Dict& dict, std::string_view name, const Object& value) {
  Define(dict, Name(name), value);
}

void VM::Undefine(Dict& dict, const Object& key) {
  KeepForRestore(dict);
  dict.entries.erase(ToKey(key));
}

// Copies all entries at the first change since the newest save; later changes find the copy there
// and cost nothing more.
void VM::KeepForRestore(Dict& dict) {
  if (dict.isGlobal || m_vSaves.empty() || m_vSaves.back().dicts.contains(&dict)) return;
  Charge(dict.entries.size() * kEntryBytes);
  m_vSaves.back().dicts.emplace(&dict, dict.entries);
}

Object VM::Get(const Object& dict, std::string_view name) {
  const Object* value = dict.type == Object::kDict ? dict.dict->Lookup(Name(name)) : nullptr;
  return value ? *value : Object();
}

Dict* VM::FindDict(const Object& key) {
  for (size_t i = m_DictStack.size(); i-- > 0;)
    if (m_DictStack[i]->Lookup(key)) return m_DictStack[i];
  return nullptr;
}

const Object* VM::FindValue(const Object& name) {
  for (size_t i = m_DictStack.size(); i-- > 0;)
    if (const Object* value = m_DictStack[i]->Lookup(name)) return value;
  // While the program catches errors the short names are left out, so that its own test for a name
  // sees it as undefined.
  return m_nCatching > 0 ? nullptr : m_pShortNames->Lookup(name);
}

void VM::SaveState() {
  if (m_GStateStack.size() >= limits::kNesting) throw Halt();
  size_t nodes = 0;
  for (const GState& state : m_GStateStack) nodes += state.path.GetNodes().size();
  // Half the limit, because the new state repeats the last one's path: that has at most as many
  // nodes as all states together, so the sum after the push is still within the whole limit.
  if (nodes > limits::kImportNodes / 2) throw Halt();
  Charge(GetState().path.GetNodes().size() * sizeof(paint::Path::Node));
  m_GStateStack.push_back(GState(GetState()));
}

void VM::RestoreStates(size_t count) {
  // Clamped, so a count that is too high changes nothing and one state is left even for 0.
  m_GStateStack.resize(std::clamp<size_t>(count, 1, m_GStateStack.size()));
  // Undoes each save whose own graphics state is gone, newest first, so that a dictionary changed
  // under several ends with its oldest entries. With saves at 2 and 4 states, going back to 3
  // undoes only the second.
  for (; !m_vSaves.empty() && m_vSaves.back().states > m_GStateStack.size(); m_vSaves.pop_back())
    for (auto& [dict, entries] : m_vSaves.back().dicts) dict->entries.swap(entries);
}
