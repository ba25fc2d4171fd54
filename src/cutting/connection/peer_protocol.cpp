#include "cutting/connection/peer_protocol.h"

#include <charconv>

#include <cryptopp/hmac.h>
#include <cryptopp/misc.h>
#include <cryptopp/osrng.h>
#include <cryptopp/sha.h>

#include "foundation/binary/base64.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"

namespace {

constexpr std::string_view kPrefix = "cmd:";
constexpr std::string_view kProbe = "con";  // the one command without a length
constexpr std::string_view kSession = "vekt_cut_session";
constexpr size_t kLongestField = 31;

const CryptoPP::byte* AsBytes(std::string_view text) {
  return reinterpret_cast<const CryptoPP::byte*>(text.data());
}

enum class Taken { kYes, kNotYet, kNever };

/// Takes a field and its ";" off the front.
Taken TakeField(std::string_view& text, std::string_view& field) {
  const size_t end = text.substr(0, kLongestField + 1).find(';');
  if (end == text.npos) return text.size() > kLongestField ? Taken::kNever : Taken::kNotYet;
  field = text.substr(0, end);
  text.remove_prefix(end + 1);
  return Taken::kYes;
}

Taken TakeCommand(std::string_view& text, size_t longest, std::string_view& name,
                  std::string_view& payload) {
  if (!text.starts_with(kPrefix)) return kPrefix.starts_with(text) ? Taken::kNotYet : Taken::kNever;
  std::string_view rest = text.substr(kPrefix.size()), digits = "0";
  Taken taken = TakeField(rest, name);
  if (taken == Taken::kYes && name != kProbe) taken = TakeField(rest, digits);
  if (taken != Taken::kYes) return taken;
  size_t length = 0;
  const auto read = std::from_chars(digits.begin(), digits.end(), length);
  if (read.ec != std::errc{} || read.ptr != digits.end() || length > longest) return Taken::kNever;
  if (rest.size() < length) return Taken::kNotYet;
  payload = rest.substr(0, length);
  text = rest.substr(length);
  return Taken::kYes;
}

bool ReadSession(JOV_XmlNode session, JOV_VektLocalNetworkCommand_CutJob& job) {
  for (JOV_XmlNode element : session.GetChildren()) {
    if (element.GetName() == "cutter") {
      const std::string_view company = element.FindAttribute("company");
      const std::string_view model = element.FindAttribute("model");
      // Bytes for one machine must not reach another.
      if (!job.sCompany.empty() && (company != job.sCompany || model != job.sModel)) return false;
      job.sCompany = company;
      job.sModel = model;
    }
    std::string block;
    if (element.GetName() == "data" && element.GetAttributeBase64("c", block) && !block.empty())
      job.vBlocks.push_back(std::move(block));
  }
  return true;
}

}  // namespace

std::string peer::MakeCommand(std::string_view name, std::string_view payload) {
  return std::string(kPrefix)
      .append(name)
      .append(";" + std::to_string(payload.size()) + ";")
      .append(payload);
}

std::string peer::MakeChallenge() {
  CryptoPP::byte random[24];
  CryptoPP::OS_GenerateRandomBlock(false, random, sizeof random);
  return Base64Encode({reinterpret_cast<const char*>(random), sizeof random});
}

std::string peer::MakeProof(std::string_view password, std::string_view challenge) {
  CryptoPP::byte digest[CryptoPP::SHA256::DIGESTSIZE];
  CryptoPP::HMAC<CryptoPP::SHA256>(AsBytes(password), password.size())
      .CalculateDigest(digest, AsBytes(challenge), challenge.size());
  return Base64Encode({reinterpret_cast<const char*>(digest), sizeof digest});
}

bool peer::IsProof(std::string_view proof, std::string_view password, std::string_view challenge) {
  const std::string expected = MakeProof(password, challenge);
  return proof.size() == expected.size() &&
         CryptoPP::VerifyBufsEqual(AsBytes(proof), AsBytes(expected), proof.size());
}

bool JOV_VektLocalNetworkCommandParser::Feed(std::string_view bytes) {
  if (m_bBroken) return false;
  m_sBuffer += bytes;
  std::string_view rest = m_sBuffer, name, payload;
  Taken taken;
  while ((taken = TakeCommand(rest, m_nLongest, name, payload)) == Taken::kYes)
    m_callback(name, payload);
  m_bBroken = taken == Taken::kNever;
  m_sBuffer.erase(0, m_bBroken ? m_sBuffer.size() : m_sBuffer.size() - rest.size());
  return !m_bBroken;
}

std::string JOV_VektLocalNetworkCommand_CutJob::ToXml() const {
  JOV_XmlWriterMemory writer;
  writer.Open();
  writer << "<vekt_cut_session>\n<cutter";
  writer.Attribute("company", sCompany).Attribute("model", sModel) << "/>\n";
  for (const std::string& block : vBlocks)
    (writer << "<data").AttributeBase64("c", block) << "/>\n";
  writer << "</vekt_cut_session>\n";
  writer.Close();
  return writer.GetText();
}

bool JOV_VektLocalNetworkCommand_CutJob::Parse(std::string_view xml) {
  *this = {};
  JOV_XmlReader reader;
  if (!reader.OpenMemory(xml)) return false;
  const JOV_XmlNode root = reader.GetRootNode();
  if (root.GetName() == kSession && !ReadSession(root, *this)) return false;
  for (JOV_XmlNode child : root.GetChildren())
    if (child.GetName() == kSession && !ReadSession(child, *this)) return false;
  return !sCompany.empty() && !vBlocks.empty();
}
