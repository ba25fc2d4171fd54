#include "formats/paint/decoders.h"
#include "formats/postscript/operators.h"
#include "formats/postscript/scanner.h"
#include "foundation/limits.h"

namespace ps {
namespace {

void PushRead(VM& vm, std::string_view bytes, const Object& buffer, bool bGoesOn) {
  const Object filled = buffer.Interval(0, bytes.size());
  vm.Step(bytes.size() / 64);
  std::copy_n(std::string(bytes).data(), bytes.size(), filled.bytes);  // a file may read the buffer
  vm.Push(filled);
  vm.Push(Boolean(bGoesOn));
}

void Read(VM& vm, Operands a) {
  const std::string_view byte = a->file->Read(1);
  if (!byte.empty()) vm.Push(Integer(uint8_t(byte[0])));
  vm.Push(Boolean(!byte.empty()));
}

void ReadString(VM& vm, Operands a) {
  const std::string_view bytes = a->file->Read(a[1].length);
  PushRead(vm, bytes, a[1], bytes.size() == a[1].length);
}

void ReadHexString(VM& vm, Operands a) {
  std::string_view& rest = a->file->GetRest();
  const size_t size = rest.size();
  std::string bytes;
  for (int high = -1; bytes.size() < a[1].length && !rest.empty(); rest.remove_prefix(1)) {
    const int digit = paint::HexDigit(rest[0]);
    if (digit >= 0 && high >= 0) bytes += char(high << 4 | digit);
    if (digit >= 0) high = high < 0 ? digit : -1;
  }
  vm.Step((size - rest.size()) / 16);
  PushRead(vm, bytes, a[1], bytes.size() == a[1].length);
}

void ReadLine(VM& vm, Operands a) {
  std::string_view& rest = a->file->GetRest();
  const size_t size = rest.size();
  const std::string_view line = TakeLine(rest);
  PushRead(vm, line.substr(0, a[1].length), a[1], line.size() < size);
}

void Token(VM& vm, Operands a) {
  if (a->type != Object::kFile && a->type != Object::kString) Fail("typecheck");
  std::string_view text = a->GetText();
  const std::optional<Object> object =
      NextObject(vm, a->type == Object::kFile ? a->file->GetRest() : text);
  if (object && a->type == Object::kString)
    vm.Push(a->Interval(a->length - text.size(), text.size()));
  if (object) vm.Push(*object);
  vm.Push(Boolean(object.has_value()));
}

std::string_view Decode(VM& vm, const std::string& filter, const Object& source,
                        const Object& parameters) {
  std::string all = source.type == Object::kFile ? "" : ReadAll(vm, source);
  std::string_view whole = all;
  const Nested opening(vm.m_nOpening);
  std::optional<paint::Decoded> decoded = paint::Decode(
      filter, vm.ToValue(parameters), source.type == Object::kFile ? source.file->GetRest() : whole,
      limits::kImportBytes);
  // What lies in an encoding that we can't read is a picture; its outer encoding says where it
  // ends.
  if (!decoded) vm.NoteGap(kGapPictures);
  if (decoded && decoded->isBroken) vm.NoteGap(kGapParts);
  return vm.Keep(decoded ? std::move(decoded->bytes) : "");
}

void Filter(VM& vm, Operands a) {
  const std::string name(a->GetText());
  if (name == "RunLengthEncode") vm.Pop('n');
  Object parameters = vm.Peek().type == Object::kDict ? vm.Pop() : Object();
  if (name == "SubFileDecode" && vm.Get(parameters, "EODCount").type == Object::kNull) {
    parameters = vm.NewDict();
    vm.Define(*parameters.dict, "EODString", vm.Pop('s'));
    vm.Define(*parameters.dict, "EODCount", vm.Pop('n'));
    if (vm.Peek().type == Object::kDict) vm.Pop();
  }
  const Object source = vm.Pop();
  if (name.ends_with("Encode")) return vm.Push(vm.NewFile());
  const Object file = vm.NewFile({.open = [=, &vm] { return Decode(vm, name, source, parameters); },
                                  .isJpeg = paint::IsJpegFilter(name)});
  if (name == "ReusableStreamDecode") file.file->GetRest();
  vm.Push(file);
}

void CurrentFile(VM& vm, Operands) {
  vm.Push(vm.m_FileStack.empty() ? vm.NewFile()
                                 : Object{.type = Object::kFile, .file = vm.m_FileStack.back()});
}

void SetPosition(File& file, int64_t position) {
  const char* const end = file.GetRest().data() + file.rest.size();
  if (position < 0 || size_t(position) > file.size) Fail("ioerror");
  file.rest = {end - (file.size - position), end};
}

// Encrypted programs are fonts. Their dictionary lies on the stack, and a mark ends them.
void SkipEncrypted(VM& vm, Operands a) {
  constexpr std::string_view kEnd = "cleartomark";
  if (a->type != Object::kFile) return;
  const size_t end = a->file->GetRest().find(kEnd);
  a->file->Read(end == kEnd.npos ? end : end + kEnd.size());
  if (vm.m_OperandStack.empty() || vm.Peek().type != Object::kDict) return;
  const Object font = vm.Pop();
  for (const char* part : {"CharStrings", "Private"}) vm.Define(*font.dict, part, vm.NewDict());
  vm.Define(*vm.Get(vm.m_Resources, "Font").dict, vm.Get(font, "FontName"), font);
}

// There is no file system: what is opened is empty, and what is written goes nowhere.
constexpr Operator kTable[] = {
    {"file", "xx", [](VM& vm, Operands a) { vm.Push(vm.NewFile()); }},
    {"currentfile", "", CurrentFile},
    {"filter", "t", Filter},
    {"eexec", "x", SkipEncrypted},
    {"read", "f", Read},
    {"readstring", "fs", ReadString},
    {"readhexstring", "fs", ReadHexString},
    {"readline", "fs", ReadLine},
    {"token", "x", Token},
    {"closefile", "f", [](VM& vm, Operands a) { a->file->Close(); }},
    {"flushfile", "f", [](VM& vm, Operands a) { a->file->Read(SIZE_MAX); }},
    {"resetfile", "f",
     [](VM& vm, Operands a) {
       if (!std::ranges::count(vm.m_FileStack, a->file)) SetPosition(*a->file, 0);
     }},
    {"status", "x",
     [](VM& vm, Operands a) { vm.Push(Boolean(a->type == Object::kFile && !a->file->isClosed)); }},
    {"bytesavailable", "f",
     [](VM& vm, Operands a) { vm.Push(Integer(a->file->GetRest().size())); }},
    {"fileposition", "f",
     [](VM& vm, Operands a) { vm.Push(Integer(a->file->size - a->file->rest.size())); }},
    {"setfileposition", "fn", [](VM& vm, Operands a) { SetPosition(*a->file, a[1].GetInt()); }},
    {"run", "x"},
    {"deletefile", "x"},
    {"renamefile", "xx"},
    {"filenameforall", "xxx"},
    {"write", "xx"},
    {"writestring", "xx"},
    {"writehexstring", "xx"},
    {"print", "x"},
    {"echo", "x"},
    {"=", "x"},
    {"==", "x"},
    {"flush", ""},
    {"stack", ""},
    {"pstack", ""},
};

}  // namespace

constinit const OperatorTable kFileOperators = kTable;

std::string ReadAll(VM& vm, const Object& source) {
  if (source.type == Object::kFile) return std::string(source.file->Read(SIZE_MAX));
  if (!source.IsProcedure()) return std::string(source.GetText());
  std::string bytes;
  for (;;) {
    const std::vector<Object> piece = vm.Call(source);
    if (piece.empty() || piece.back().GetText().empty()) return bytes;
    vm.Charge(piece.back().GetText().size());
    bytes += piece.back().GetText();
  }
}

}  // namespace ps
