#include "formats/pdf/guards.h"

#include <algorithm>
#include <deque>

#include "formats/pdf/objects.h"
#include "foundation/limits.h"

using namespace PoDoFo;

namespace pdf {
namespace {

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
    const auto count = std::streamoff(m_bytes.copy(buffer, std::max<long>(length, 0), m_nAt));
    m_nAt += count;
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

/// Reads no more than where the objects are.
class StructureParser : public PdfParser {
 public:
  StructureParser(const PdfRefCountedInputDevice& device, PdfVecObjects& objects)
      : PdfParser(&objects) {
    m_device = device;
    if (IsPdfFile()) ReadDocumentStructure();
  }
};

/// Values that are missing or too short for its kind end the program.
bool HasSoundKeys(const PdfDictionary& lock) {
  const auto hasBytes = [&lock](const char* name, pdf_long least) {
    const PdfObject* value = lock.GetKey(PdfName(name));
    return value && (value->IsString() || value->IsHexString()) &&
           value->GetString().GetLength() >= least;
  };
  const auto hasNumber = [&lock](const char* name) {
    const PdfObject* value = lock.GetKey(PdfName(name));
    return value && value->IsNumber();
  };
  if (lock.GetKeyAsName(PdfName("Filter")) != PdfName("Standard")) return true;
  const bool isLong = lock.GetKeyAsLong("V") >= 5;
  const pdf_int64 bits = lock.GetKeyAsLong("Length", 40);
  return hasNumber("V") && hasNumber("R") && hasNumber("P") && bits >= 0 &&
         bits <= (isLong ? 256 : 128) && hasBytes("O", isLong ? 48 : 32) &&
         hasBytes("U", isLong ? 48 : 32) &&
         (!isLong || (hasBytes("OE", 32) && hasBytes("UE", 32) && hasBytes("Perms", 16)));
}

}  // namespace

bool CanBeUnlocked(std::string_view bytes, PdfVecObjects::StreamFactory& streams) {
  const PdfRefCountedInputDevice device = MakeGuardedDevice(bytes);
  PdfVecObjects objects;
  objects.SetAutoDelete(true);
  objects.SetStreamFactory(&streams);
  const StructureParser parser(device, objects);
  const PdfObject* trailer = parser.GetTrailer();
  const PdfObject* lock = trailer ? trailer->GetDictionary().GetKey(PdfName("Encrypt")) : nullptr;
  if (!lock) return true;
  if (lock->IsDictionary()) return HasSoundKeys(lock->GetDictionary());
  // The tables may lead anywhere in the file, but always to this word.
  constexpr std::string_view kObject = "obj";
  for (size_t at = 0; (at = bytes.find(kObject, at)) != bytes.npos;) {
    at += kObject.size();
    PdfVariant object;
    try {
      device.Device()->Seek(std::streamoff(at));
      PdfTokenizer(device, PdfRefCountedBuffer(4096)).GetNextVariant(object, nullptr);
    } catch (const PdfError&) {
    }
    if (object.IsDictionary() && !HasSoundKeys(object.GetDictionary())) return false;
  }
  return true;
}

PdfRefCountedInputDevice MakeGuardedDevice(std::string_view bytes) {
  return PdfRefCountedInputDevice(new Device(bytes));
}

PdfStream* GuardedStreams::CreateStream(PdfObject* parent) {
  return new Stream(m_document, parent);
}

}  // namespace pdf
