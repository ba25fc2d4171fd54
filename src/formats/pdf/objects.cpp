/*
 * Parses a PDF held in memory and hands its objects out as paint::Value. Open scans the bytes for
 * streams and then runs the library's parser; after that the catalog is reached through the
 * trailer, and the pages through the catalog. Each step from value to value goes through Resolve,
 * which follows references and turns damage into null. Stream data goes through MendLength, which
 * corrects a wrong length, and then through Decode, which undoes the filters. Values refer back to
 * the document, so it has to outlive them.
 */
#include "formats/pdf/objects.h"

#include <charconv>
#include <set>

#include <openssl/provider.h>
#include <podofo/podofo.h>

#include "formats/paint/decoders.h"
#include "formats/pdf/guards.h"
#include "formats/postscript/calculator.h"
#include "foundation/limits.h"

using namespace PoDoFo;
using paint::Value;

namespace pdf {
namespace {

// Holds plain references to the document and the object. An object of the document lives as long
// as the document does; an operand's copy is kept alive by m_pOwner, which At and Get pass on to
// the parts taken from it.
class ObjectSource : public Value::Source {
 public:
  ObjectSource(const Document& document, const PdfObject& object,
               std::shared_ptr<const PdfObject> owner)
      : m_document(document), m_object(object), m_pOwner(std::move(owner)) {}

  static Value Make(const Document& document, const PdfObject* object,
                    std::shared_ptr<const PdfObject> owner) {
    object = document.Resolve(object);
    return object ? Value(std::make_shared<ObjectSource>(document, *object, std::move(owner)))
                  : Value();
  }

  std::optional<double> GetNumber() const override {
    if (m_object.IsBool()) return m_object.GetBool();
    if (m_object.IsNumber() || m_object.IsReal()) return m_object.GetReal();
    return {};
  }
  std::string GetName() const override {
    return m_object.IsName() ? m_object.GetName().GetName() : "";
  }
  size_t GetSize() const override { return m_object.IsArray() ? m_object.GetArray().size() : 0; }
  Value At(size_t index) const override {
    return Make(m_document, &m_object.GetArray()[index], m_pOwner);
  }
  Value Get(const char* key) const override {
    if (!m_object.IsDictionary()) return {};
    return Make(m_document, m_object.GetDictionary().GetKey(PdfName(key)), m_pOwner);
  }
  std::string GetBytes(size_t length) const override {
    try {
      if (m_object.IsString() || m_object.IsHexString())
        return GetRawBytes(m_object.GetString(), length);
      if (!m_object.IsDictionary() || !m_object.HasStream()) return {};
      const auto* stream = dynamic_cast<const PdfMemStream*>(m_object.GetStream());
      if (!stream) return {};
      const std::string_view data = m_document.MendLength(
          m_object.Reference().ObjectNumber(), {stream->Get(), size_t(stream->GetLength())});
      return m_document.Decode(Make(m_document, &m_object, m_pOwner), std::string(data))
          .value_or("");
    } catch (const PdfError&) {
      m_document.NoteBrokenStream();
      return {};
    }
  }
  paint::Procedure GetProcedure() const override {
    return Get("FunctionType").GetInt() == 4 ? ps::MakeCalculator(GetBytes(0)) : nullptr;
  }
  // Caches and loop checks use this as a key. The address of an operand's copy may be given to a
  // later copy, so an operand answers null.
  const void* GetIdentity() const override { return m_pOwner ? nullptr : &m_object; }

 private:
  const Document& m_document;
  const PdfObject& m_object;
  std::shared_ptr<const PdfObject> m_pOwner;  // of an operand, which is no part of the document
};

// One, or the one at an index of an array.
Value OneOf(const Value& value, size_t index) {
  return value.GetSize() > 0 ? value.At(index) : index == 0 ? value : Value();
}

}  // namespace

void PrepareLibrary() {
  [[maybe_unused]] static const bool s_isReady = [] {
    PdfError::EnableLogging(false);
    PdfError::EnableDebug(false);
    // Loading a provider by name turns off OpenSSL's automatic loading of the default one, so both
    // are loaded here.
    static OSSL_PROVIDER* const s_providers[] = {OSSL_PROVIDER_load(nullptr, "legacy"),
                                                 OSSL_PROVIDER_load(nullptr, "default")};
    return s_providers[0] && s_providers[1];
  }();
}

struct Document::Parsed {
  // Members are destroyed in reverse order: the parser goes before the objects it fills, and these
  // go before the stream factory they point to.
  GuardedStreams streams;
  PdfVecObjects objects;
  Parser parser{objects};
};

Document::Document() {
  PrepareLibrary();
  m_pParsed.reset(new Parsed{GuardedStreams(*this)});
  m_pParsed->objects.SetAutoDelete(true);
  m_pParsed->objects.SetStreamFactory(&m_pParsed->streams);
}

Document::~Document() = default;

// The five letters have to fit in the first 12 bytes, so at most 7 bytes may stand before them.
size_t FindHeader(std::string_view bytes) { return bytes.substr(0, 12).find("%PDF-"); }

ImportFailure Document::Open(std::string_view bytes) {
  if (FindHeader(bytes) == bytes.npos) return ImportFailure::kOtherFormat;
  bytes.remove_prefix(FindHeader(bytes));
  FindStreams(bytes);
  try {
    return m_pParsed->parser.Parse(bytes) && GetCatalog() ? ImportFailure::kNone
                                                          : ImportFailure::kDamaged;
  } catch (const PdfError& error) {
    return error.GetError() == ePdfError_InvalidPassword ? ImportFailure::kLocked
                                                         : ImportFailure::kDamaged;
  } catch (const std::exception&) {
    return ImportFailure::kDamaged;
  }
}

void Document::FindStreams(std::string_view bytes) {
  constexpr std::string_view kDigits = "0123456789", kBegin = "stream", kEnd = "endstream";
  for (size_t at; (at = bytes.find(kBegin)) != bytes.npos && limits::Step();) {
    // Back over "obj", the generation and a blank to the object's number.
    std::string_view head = bytes.substr(0, bytes.substr(0, at).rfind("obj"));
    head = head.substr(0, head.find_last_of(kDigits));
    head = head.substr(0, head.find_last_not_of(kDigits));
    // For "7 12 obj" the head shrinks from "7 12 " to "7 1" and then to "7". If nothing stands
    // before the number, npos + 1 is 0 and nothing is removed.
    head.remove_prefix(head.find_last_not_of(kDigits) + 1);
    bytes.remove_prefix(at + kBegin.size());
    for (const char lineEnd : {'\r', '\n'}) bytes.remove_prefix(bytes.starts_with(lineEnd));
    const size_t size = bytes.find(kEnd);
    if (size == bytes.npos) return;
    uint32_t number = 0;
    std::from_chars(head.data(), head.data() + head.size(), number);
    // An object that comes again later in the file replaces the earlier one. A number that can't
    // be read is filed under 0.
    m_streams[number] = {bytes, size};
    bytes.remove_prefix(size + kEnd.size());
  }
}

std::string_view Document::MendLength(uint32_t object, std::string_view read) const {
  constexpr size_t kWithEndWord = 32;
  const auto found = m_streams.find(object);
  // What was locked isn't the same as in the file.
  if (found == m_streams.end() || !found->second.rest.starts_with(read)) return read;
  const auto& [rest, size] = found->second;
  const std::string_view after = rest.substr(read.size(), kWithEndWord);
  const auto word = std::ranges::find_if_not(after, paint::IsWhite);
  // With a stated length of 100 and the end word 120 bytes in, the text after byte 100 isn't
  // "endstream", so all 120 bytes are returned. After a right length just white space comes before
  // the word, and the data stays as read.
  return std::string_view(word, after.end()).starts_with("endstream") ? read : rest.substr(0, size);
}

const PdfObject* Document::Resolve(const PdfObject* object) const {
  constexpr int kLongestChain = 16;
  limits::Check(0);
  try {
    // Sixteen objects are looked at, so up to 15 references in a row are followed; a longer chain,
    // or a ring, ends as null.
    for (int i = 0; object && i < kLongestChain; ++i) {
      if (!object->IsReference()) return object->IsNull() ? nullptr : object;
      object = m_pParsed->objects.GetObject(object->GetReference());
    }
  } catch (const PdfError&) {
  }
  return nullptr;
}

Value Document::ToValue(const PdfObject* object) const {
  return ObjectSource::Make(*this, object, nullptr);
}

Value Document::ToValue(const PdfVariant& operand) const {
  const auto copy = std::make_shared<const PdfObject>(operand);
  return ObjectSource::Make(*this, copy.get(), copy);
}

Value Document::GetCatalog() const { return ToValue(m_pParsed->parser.GetTrailer()).Get("Root"); }

// By our own walk, which a tree that contains itself can't catch.
std::vector<Value> Document::GetPages() const {
  std::vector<Value> pages, waiting{GetCatalog().Get("Pages")};
  std::set<const void*> seen;
  while (!waiting.empty()) {
    const Value node = waiting.back(), kids = node.Get("Kids");
    waiting.pop_back();
    // A node met before is skipped. That ends loops, but a page that is listed twice also comes
    // out once.
    if (!node || !seen.insert(node.GetIdentity()).second) continue;
    if (!kids) pages.push_back(node);
    // Pushed last to first, since the stack gives back the latest: of the kids A and B, A is taken
    // first.
    for (size_t i = kids.GetSize(); i-- > 0;) waiting.push_back(kids.At(i));
  }
  return pages;
}

std::optional<std::string> Document::Decode(const Value& dictionary, std::string data) const {
  constexpr size_t kLongest = 4 * limits::kPixels;
  const Value filters = dictionary.Get("Filter"), parameters = dictionary.Get("DecodeParms");
  // Filters are undone in the order listed, each working on the output of the one before. A lone
  // name counts as index 0; index 1 is then null and ends the loop.
  for (size_t i = 0; const Value filter = OneOf(filters, i); ++i) {
    if (filter.GetName() == "Crypt" || paint::IsJpegFilter(filter.GetName())) continue;
    std::string_view input = data;
    std::optional<paint::Decoded> decoded =
        paint::Decode(filter.GetName(), OneOf(parameters, i), input, kLongest);
    // A picture that is missing is told as such.
    if (!decoded && !dictionary.Get("Width")) NoteBrokenStream();
    if (!decoded) return {};
    if (decoded->bytes.size() > kLongest) throw limits::Exceeded();
    // Writers pad their data, but a decoder leaves more than that only where it can't go on.
    constexpr size_t kMostPadding = 16;
    m_bHasBrokenStream |=
        decoded->isBroken ||
        size_t(std::ranges::count_if(input, std::not_fn(paint::IsWhite))) > kMostPadding;
    data = std::move(decoded->bytes);
  }
  return data;
}

Value GetInherited(Value page, const char* key) {
  // The nearest entry wins. The depth is bounded because the Parent links of a damaged file may
  // form a ring.
  for (int depth = 0; page && depth < limits::kNesting; ++depth, page = page.Get("Parent"))
    if (const Value value = page.Get(key)) return value;
  return {};
}

bool IsJpeg(const Value& dictionary) {
  const Value filters = dictionary.Get("Filter");
  // The last filter decides: index 1 of two, and index 0 of one or of a lone name.
  return paint::IsJpegFilter(OneOf(filters, std::max<size_t>(filters.GetSize(), 1) - 1).GetName());
}

}  // namespace pdf
