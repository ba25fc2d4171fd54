#include "formats/pdf/guards.h"

#include <algorithm>
#include <deque>

#include "formats/paint/decoders.h"
#include "formats/pdf/objects.h"
#include "foundation/limits.h"

using namespace PoDoFo;

namespace pdf {
namespace {

/// In the table of objects, where the library reads line by line.
constexpr size_t kTableLine = 20;

/// Some writers end it by one byte instead of two, so that the next one begins in it.
bool IsShortTableLine(std::string_view line) {
  constexpr std::string_view kLike = "0000000000 00000 n\n";
  return std::ranges::equal(kLike, line.substr(0, kLike.size()),
                            [](char like, char byte) {
                              return like == '0'   ? byte >= '0' && byte <= '9'
                                     : like == 'n' ? byte == 'n' || byte == 'f'
                                                   : like == byte;
                            }) &&
         !paint::IsWhite(line.back());
}

/// The library can't parse without asking for bytes, and so is asked in turn how deep it is.
class Device : public PdfInputDevice {
 public:
  explicit Device(std::string_view bytes) : m_bytes(bytes) { SetSeekable(true); }

  std::streamoff Tell() const override { return m_nAt; }
  int Look() const override {
    m_bAtEnd = size_t(m_nAt) >= m_bytes.size();
    return m_bAtEnd ? EOF : uint8_t(m_bytes[m_nAt]);
  }
  int GetChar() const override {
    constexpr unsigned kBetweenChecks = 16;
    if (++m_nTaken % kBetweenChecks == 0) limits::Check();
    const int byte = Look();
    m_nAt += byte != EOF;
    return byte;
  }
  void Seek(std::streamoff offset, std::ios_base::seekdir from) override {
    const std::streamoff size = std::ssize(m_bytes);
    const std::streamoff base = from == std::ios_base::beg   ? 0
                                : from == std::ios_base::cur ? m_nAt
                                                             : size;
    if (offset < -base || offset > size - base)
      PODOFO_RAISE_ERROR(ePdfError_InvalidDeviceOperation);
    m_nAt = base + offset;
    m_bAtEnd = false;
  }
  std::streamoff Read(char* buffer, std::streamsize length) override {
    limits::Check();
    auto count = std::streamoff(m_bytes.copy(buffer, std::max<long>(length, 0), m_nAt));
    m_nAt += count;
    if (count == kTableLine && IsShortTableLine({buffer, kTableLine})) {
      --m_nAt;
      std::copy_n(" \n", 2, buffer + kTableLine - 2);
    }
    m_bAtEnd = count < length;
    return count;
  }
  bool Eof() const override { return m_bAtEnd; }
  bool Bad() const override { return false; }
  void Clear(std::ios_base::iostate) const override { m_bAtEnd = false; }

 private:
  std::string_view m_bytes;
  mutable std::streamoff m_nAt = 0;
  mutable unsigned m_nTaken = 0;
  mutable bool m_bAtEnd = false;
};

/// Parses the objects of a stream as the library is about to, from a device of its own.
void TryObjects(std::string_view text, const PdfDictionary& dictionary) {
  const PdfRefCountedInputDevice device = MakeGuardedDevice(text);
  PdfTokenizer tokenizer(device, PdfRefCountedBuffer(4096));
  const pdf_int64 count = dictionary.GetKeyAsLong("N"), first = dictionary.GetKeyAsLong("First");
  std::deque<PdfVariant> objects;  // all at once, as they will be
  for (pdf_int64 i = 0; i < count; ++i) {
    tokenizer.GetNextNumber();
    const uint64_t offset = tokenizer.GetNextNumber();
    const std::streamoff next = device.Device()->Tell();
    device.Device()->Seek(std::streamoff(first + offset));
    PdfTokenizer(device, PdfRefCountedBuffer(4096)).GetNextVariant(objects.emplace_back(), nullptr);
    device.Device()->Seek(next);
  }
}

class Stream : public PdfMemStream {
 public:
  Stream(const Document& document, PdfObject* parent)
      : PdfMemStream(parent), m_document(document) {}
  // The library doesn't free what it was writing to when the import ends in the middle of a stream.
  ~Stream() override {
    m_pParent = nullptr;
    PdfMemStream::EndAppendImpl();
  }

 private:
  void EndAppendImpl() override {
    PdfMemStream::EndAppendImpl();
    PdfDictionary& dictionary = m_pParent->GetDictionary();
    const bool hasObjects = dictionary.HasKey("First");
    if (!hasObjects && m_document.ToValue(m_pParent).Get("Type").GetName() != "XRef") return;
    if (Get())
      m_sPlain = m_document.Decode(m_document.ToValue(m_pParent), {Get(), size_t(GetLength())})
                     .value_or("");
    if (m_sPlain.size() > limits::kImportBytes / 4) throw limits::Exceeded();
    dictionary.RemoveKey("Filter");
    if (hasObjects) TryObjects(m_sPlain, dictionary);
  }

  // Only the library's own unpacking asks for these.
  const char* GetInternalBuffer() const override { return m_sPlain.data(); }
  pdf_long GetInternalBufferSize() const override { return pdf_long(m_sPlain.size()); }

  const Document& m_document;
  std::string m_sPlain;
};

/// Of what begins as a text the library drops the first two bytes, so it gets two more.
size_t MendKey(PdfObject* value, size_t length) {
  if (!value || !(value->IsString() || value->IsHexString())) return 0;
  const std::string key = GetRawBytes(value->GetString(), length), asText = "\xFE\xFF" + key;
  *value = PdfString(asText.data(), pdf_long(asText.size()));
  return key.size();
}

/// Values that are missing or too short for its kind end the program.
bool HasSoundKeys(PdfDictionary& lock) {
  const auto hasBytes = [&lock](const char* name, size_t size) {
    return MendKey(lock.GetKey(PdfName(name)), size) >= size;
  };
  const auto hasNumber = [&lock](const char* name) {
    const PdfObject* value = lock.GetKey(PdfName(name));
    return value && value->IsNumber();
  };
  const bool isLong = lock.GetKeyAsLong("V") >= 5;
  const pdf_int64 bits = lock.GetKeyAsLong("Length", 40);
  return hasNumber("V") && hasNumber("R") && hasNumber("P") && bits >= 0 &&
         bits <= (isLong ? 256 : 128) && hasBytes("O", isLong ? 48 : 32) &&
         hasBytes("U", isLong ? 48 : 32) &&
         (!isLong || (hasBytes("OE", 32) && hasBytes("UE", 32) && hasBytes("Perms", 16)));
}

}  // namespace

bool Parser::Parse(std::string_view bytes) {
  const PdfRefCountedInputDevice device = MakeGuardedDevice(bytes);
  Parser structure(m_objects);
  structure.m_device = device;
  if (!structure.IsPdfFile()) return false;
  structure.ReadDocumentStructure();
  PdfDictionary trailer = structure.GetTrailer()->GetDictionary();
  const PdfObject* given = trailer.GetKey("Encrypt");
  PdfObject* ids = trailer.GetKey("ID");
  PdfObject lock;
  const auto isSound = [&lock](const PdfVariant& value) {
    if (!value.IsDictionary() ||
        value.GetDictionary().GetKeyAsName(PdfName("Filter")) != PdfName("Standard"))
      return true;
    lock = value;
    return HasSoundKeys(lock.GetDictionary());
  };
  if (given && (!isSound(*given) || !ids || !ids->IsArray() || ids->GetArray().empty()))
    return false;
  // The tables may lead anywhere in the file, but always to this word.
  constexpr std::string_view kObject = "obj";
  for (size_t at = given && given->IsReference() ? 0 : bytes.size();
       (at = bytes.find(kObject, at)) != bytes.npos;) {
    at += kObject.size();
    PdfVariant object;
    try {
      device.Device()->Seek(std::streamoff(at));
      PdfTokenizer(device, PdfRefCountedBuffer(4096)).GetNextVariant(object, nullptr);
    } catch (const PdfError&) {
    }
    if (!isSound(object)) return false;
  }

  try {
    ParseFile(MakeGuardedDevice(bytes), true);
  } catch (const PdfError& error) {
    if (error.GetError() != ePdfError_InvalidPassword) throw;
    // The right keys may open it.
    PdfDictionary& own = const_cast<PdfObject*>(GetTrailer())->GetDictionary();
    MendKey(&ids->GetArray()[0], 16);
    own.AddKey("ID", ids);
    own.AddKey("Encrypt", lock);
    delete TakeEncrypt();
    ReadObjects();
  }
  return true;
}

std::string GetRawBytes(const PdfString& string, size_t length) {
  if (!string.IsValid()) return {};
  std::string bytes(string.GetString(), size_t(string.GetLength()));
  if (string.IsUnicode()) return "\xFE\xFF" + bytes;
  if (string.IsHex() || bytes.size() + 2 != length) return bytes;
  for (size_t i = 1; i < bytes.size(); i += 2) std::swap(bytes[i - 1], bytes[i]);
  return "\xFF\xFE" + bytes;
}

PdfRefCountedInputDevice MakeGuardedDevice(std::string_view bytes) {
  return PdfRefCountedInputDevice(new Device(bytes));
}

PdfStream* GuardedStreams::CreateStream(PdfObject* parent) {
  return new Stream(m_document, parent);
}

}  // namespace pdf
