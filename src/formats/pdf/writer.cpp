/*
 * Builds a PDF of one page from text in the syntax of such files. Add parses a dictionary into an
 * object and answers its reference, which callers can put into later dictionaries. AddResource
 * just collects names; Finish writes them into the shared resources, adds the page and gives the
 * file's bytes, so resources have to be added before it.
 */
#include "formats/pdf/writer.h"

#include <charconv>
#include <sstream>

#include <podofo/podofo.h>

#include "formats/pdf/objects.h"

using namespace PoDoFo;

namespace {

PdfVariant Parse(const std::string& text) {
  const std::string ended = text + " null null ";  // the parser looks ahead after a number
  PdfVariant value;
  PdfTokenizer(ended.data(), ended.size()).GetNextVariant(value, nullptr);
  return value;
}

}  // namespace

JOV_VektPdfWriter::JOV_VektPdfWriter() {
  pdf::PrepareLibrary();
  m_pDocument = std::make_unique<PdfMemDocument>();
  m_pDocument->SetPdfVersion(ePdfVersion_1_4);
  m_pDocument->GetInfo()->SetCreator("Marlune");
  // Made empty now, so that forms can refer to it before its entries are known.
  m_sResources = AddObject("");
}

JOV_VektPdfWriter::~JOV_VektPdfWriter() = default;

std::string JOV_VektPdfWriter::Add(const std::string& dictionary, const std::string* data) {
  try {
    PdfObject* object = m_pDocument->GetObjects().CreateObject(Parse("<<" + dictionary + ">>"));
    // Data under a named filter is already packed and is stored as it is; Set would pack it again.
    if (data && object->GetDictionary().HasKey("Filter")) {
      PdfMemoryInputStream packed(data->data(), pdf_long(data->size()));
      object->GetStream()->SetRawData(&packed, pdf_long(data->size()));
    } else if (data) {
      object->GetStream()->Set(data->data(), pdf_long(data->size()));
    }
    return object->Reference().ToString();
  } catch (const PdfError&) {
    m_bFailed = true;
    // A valid word in a dictionary, so callers can go on building after a failure.
    return "null";
  }
}

std::string JOV_VektPdfWriter::AddObject(const std::string& dictionary) {
  return Add(dictionary, nullptr);
}

std::string JOV_VektPdfWriter::AddStream(const std::string& dictionary, const std::string& data) {
  return Add(dictionary, &data);
}

std::string JOV_VektPdfWriter::AddResource(const std::string& category, const std::string& value) {
  auto& names = m_names[category];
  // The count is taken before the insertion: the first two values under Font become /F0 and /F1.
  // Categories with the same first letter may share a name, as each has its own dictionary.
  return names.try_emplace(value, '/' + category.substr(0, 1) + std::to_string(names.size()))
      .first->second;
}

std::optional<std::string> JOV_VektPdfWriter::Finish(double width, double height,
                                                     const std::string& content) {
  const std::string contents = AddStream("", content);
  if (m_bFailed) return {};
  try {
    PdfObject* resources = m_pDocument->GetObjects().GetObject(Parse(m_sResources).GetReference());
    for (const auto& [category, names] : m_names) {
      std::string entries;
      for (const auto& [value, name] : names) entries += name + ' ' + value + ' ';
      resources->GetDictionary().AddKey(category, Parse("<<" + entries + ">>"));
    }
    PdfDictionary& page =
        m_pDocument->CreatePage(PdfRect(0, 0, width, height))->GetObject()->GetDictionary();
    page.AddKey("Resources", Parse(m_sResources));
    page.AddKey("Contents", Parse(contents));
    std::ostringstream file;
    PdfOutputDevice device(&file);
    m_pDocument->Write(&device);
    return std::move(file).str();
  } catch (const PdfError&) {
    return {};
  }
}

std::string JOV_VektPdfWriter::Numbers(std::initializer_list<double> numbers) {
  std::string text;
  for (const double number : numbers) {
    // Fixed notation, because PDF numbers have no exponents. Within the limits at most 17
    // characters result.
    char digits[32];
    char* end = std::to_chars(digits, std::end(digits), paint::Within(number, -1e9, 1e9),
                              std::chars_format::fixed, 5)
                    .ptr;
    while (end[-1] == '0') --end;
    // 12.50000 becomes "12.5 ", and 3.00000 is cut back to "3." and loses the point here. The
    // point also stops the loop above, so 100 keeps its zeros.
    text.append(digits, end - (end[-1] == '.')) += ' ';
  }
  return text;
}
