#include <charconv>

#include <qrcodegen/qrcodegen.hpp>

#include "document/paths/path_polygons.h"
#include "effects/generators/generator_dialog.h"

namespace {

enum QrTexts {
  kQrCode = 119102,
  kTooLong = 119018,
  kNoPosition = 119019,
  kEmailLabel = 119030,
  kMessageLabel = 119031,
  kLatitudeLabel = 119032,
  kLongitudeLabel = 119033,
  kPlainLabel = 119034,
  kNumberLabel = 119035,
  kUrlLabel = 119036,
  kNoText = 132300,
};

/// Puts the fields in place of the form's percent signs, with a backslash before what would end
/// them.
std::string Fill(std::string_view form, std::initializer_list<JOV_String> fields,
                 std::string_view special) {
  std::string text;
  const JOV_String* field = fields.begin();
  for (const char letter : form) {
    if (letter != '%') {
      text += letter;
      continue;
    }
    for (const char c : (field++)->Std()) {
      if (special.find(c) != special.npos) text += '\\';
      text += c;
    }
  }
  return text;
}

std::string BuildCard(int kind, const QR_CONTACT& c) {
  if (kind == QR_CONTENT::kBizcard)
    return Fill("BIZCARD:N:%;X:%;T:%;C:%;A:%,%,% %;B:%;E:%;;",
                {c.strFirstName, c.strLastName, c.strTitle, c.strCompany, c.strStreet, c.strCity,
                 c.strState, c.strPostalCode, c.strPhone, c.strEmail},
                "\\;");
  if (kind == QR_CONTENT::kMecard)
    return Fill("MECARD:N:% %;TEL:%;ADR:%,%,%,%,%;EMAIL:%;URL:%;;",
                {c.strFirstName, c.strLastName, c.strPhone, c.strStreet, c.strCity, c.strState,
                 c.strPostalCode, c.strCountry, c.strEmail, c.strUrl},
                "\\;,");
  const std::initializer_list<JOV_String> address{c.strStreet, c.strCity, c.strState,
                                                  c.strPostalCode, c.strCountry};
  return Fill(
             "BEGIN:VCARD\nVERSION:3.0\nN:%;%;;\nFN:% "
             "%\nORG:%\nTITLE:%\nTEL;TYPE=WORK,VOICE:%\nTEL;TYPE=CELL,VOICE:%\n",
             {c.strLastName, c.strFirstName, c.strFirstName, c.strLastName, c.strCompany,
              c.strTitle, c.strPhone, c.strHomePhone},
             "\\;,") +
         Fill("ADR;TYPE=WORK,PREF:;;%;%;%;%;%\n", address, "\\;,") +
         Fill("LABEL;TYPE=WORK,PREF:%\\n%\\,% %\\n%\n", address, "\\;,") +
         Fill("EMAIL:%\nURL:%\nREV:2008-04-24T19:52:43Z\nEND:VCARD", {c.strEmail, c.strUrl}, "");
}

/// Whether a kind of code has room for a field of the contact.
bool HasField(int kind, long field) {
  if (kind == QR_CONTENT::kBizcard) return field != 'cn' && field != 'pc' && field != 'wb';
  if (kind == QR_CONTENT::kMecard) return field != 'cm' && field != 'jt' && field != 'pc';
  return kind == QR_CONTENT::kVcard;
}

std::string EncodeForUrl(const std::string& text) {
  std::string encoded;
  for (const unsigned char c : text) {
    constexpr char kDigits[] = "0123456789ABCDEF";
    if ((c < 128 && std::isalnum(c)) || c == '-' || c == '.' || c == '_' || c == '~')
      encoded += char(c);
    else
      encoded += {'%', kDigits[c >> 4], kDigits[c & 15]};
  }
  return encoded;
}

/// Many phones dial nothing behind a blank.
std::string ToNumber(const JOV_String& typed) {
  std::string number = typed.Std();
  std::erase_if(number, [](unsigned char c) { return std::isspace(c); });
  return number;
}

/// With a decimal point, whichever the user writes: the comma parts the two.
std::string ToDegrees(const JOV_String& typed) {
  std::string text = typed.Std();
  std::erase_if(text, [](char c) { return c == ' ' || c == '+'; });
  std::ranges::replace(text, ',', '.');
  return text;
}

bool IsDegrees(const JOV_String& typed, double most) {
  const std::string text = ToDegrees(typed);
  double value = 0;
  const char* end = text.data() + text.size();
  const auto read = std::from_chars(text.data(), end, value, std::chars_format::fixed);
  return read.ec == std::errc() && read.ptr == end && std::abs(value) <= most;
}

class JOV_VektQRCodeGeneratorDialog : public GeneratorDialog<QR_CONTENT> {
 public:
  explicit JOV_VektQRCodeGeneratorDialog(Workspace& workspace)
      : GeneratorDialog(workspace, "JOVNS_VektQRCodeWindowController", kQrCode, GenerateQrCode) {
    AddCodeBoxFields(*this, m_Settings.box, workspace);
    AddChoice('mDat', m_Settings.nKind).OnChange([this] { UpdateFieldLabels(); });
    AddText('eVl1', m_Settings.strFirst).WithLabel('sVl1').ShownIf([this] {
      return GetLabels().first != 0;
    });
    AddText('eVl2', m_Settings.strSecond).WithLabel('sVl2').ShownIf([this] {
      return GetLabels().second != 0;
    });
    QR_CONTACT& c = m_Settings.contact;
    const std::pair<long, JOV_String*> contact[] = {
        {'fn', &c.strFirstName}, {'ln', &c.strLastName},   {'cm', &c.strCompany},
        {'jt', &c.strTitle},     {'ad', &c.strStreet},     {'ci', &c.strCity},
        {'st', &c.strState},     {'zp', &c.strPostalCode}, {'cn', &c.strCountry},
        {'pw', &c.strPhone},     {'pc', &c.strHomePhone},  {'em', &c.strEmail},
        {'wb', &c.strUrl}};
    for (const auto& [suffix, text] : contact)
      AddText('eV' << 16 | suffix, *text)
          .WithLabel('sV' << 16 | suffix)
          .ShownIf([this, field = suffix] { return HasField(m_Settings.nKind, field); });
  }

 private:
  std::pair<unsigned, unsigned> GetLabels() const {
    constexpr std::pair<unsigned, unsigned> kByKind[] = {{},
                                                         {},
                                                         {},
                                                         {kEmailLabel, kMessageLabel},
                                                         {kLatitudeLabel, kLongitudeLabel},
                                                         {kPlainLabel, 0},
                                                         {kNumberLabel, kMessageLabel},
                                                         {kNumberLabel, 0},
                                                         {kUrlLabel, 0}};
    return kByKind[m_Settings.nKind];
  }
  void UpdateFieldLabels() {
    if (GetLabels().first) m_FirstLabel.SetTextFromId(GetLabels().first);
    if (GetLabels().second) m_SecondLabel.SetTextFromId(GetLabels().second);
  }

  JOV_ControlStaticText m_FirstLabel{&m_Pane, 'sVl1'};
  JOV_ControlStaticText m_SecondLabel{&m_Pane, 'sVl2'};
};

const CommandRows kCommands{{'mOQR', ShowFx<JOV_VektQRCodeGeneratorDialog>}};

}  // namespace

std::string QR_CONTENT::BuildText() const {
  const std::string address = TrimToStdString(strFirst.GetString()), second = strSecond.Std();
  switch (nKind) {
    case kEmail:
      return "mailto:" + address + (second.empty() ? "" : "?body=" + EncodeForUrl(second));
    case kPosition:
      return "geo:" + ToDegrees(strFirst) + "," + ToDegrees(strSecond);
    case kPlain:
      return strFirst.Std();
    case kSms:
      // Of "sms:" they take all that follows for the number.
      return "SMSTO:" + ToNumber(strFirst) + ":" + second;
    case kTelephone:
      return "tel:" + ToNumber(strFirst);
    case kUrl:
      // One that comes later belongs to a part of the address.
      return address.find("://") < address.find_first_of("/?#") ? address : "http://" + address;
    case kBizcard:
    case kMecard:
    case kVcard:
      return BuildCard(nKind, contact);
    default:
      return {};
  }
}

OperationResult GenerateQrCode(const QR_CONTENT& content) try {
  using namespace qrcodegen;
  if (content.nKind < 0 || content.nKind > content.kUrl)
    return OperationResult::Refuse(kRefusalBadNumbers);
  if (content.nKind == content.kPosition &&
      !(IsDegrees(content.strFirst, 90) && IsDegrees(content.strSecond, 180)))
    return OperationResult::Refuse(kNoPosition);
  const bool isCard = content.nKind <= content.kVcard;
  if (isCard ? content.contact == QR_CONTACT()
             : TrimToStdString(content.strFirst.GetString()).empty())
    return OperationResult::Refuse(kNoText);
  const std::string text = content.BuildText();
  std::vector<QrSegment> segments = QrSegment::makeSegments(text.c_str());
  constexpr long kUtf8 = 26;  // else readers guess
  if (std::ranges::any_of(text, [](unsigned char c) { return c > 127; }))
    segments.insert(segments.begin(), QrSegment::makeEci(kUtf8));
  const QrCode code = QrCode::encodeSegments(segments, QrCode::Ecc::LOW);

  Polygons runs;
  for (int y = 0; y < code.getSize(); ++y)
    for (int x = 0; x < code.getSize(); ++x) {
      const int start = x;
      while (code.getModule(x, y)) ++x;
      if (x > start) runs.push_back(RectToPolygon(JOV_Rect<int>(start, y, x, y + 1)));
    }
  // The clipper may leave neighbours that share an edge apart, and that edge would be cut twice.
  constexpr double kOverlap = 0.01;
  return AddCode(polygons::Offset(runs, kOverlap, {polygons::Join::kMiter}), content.box, "QR");
} catch (const std::length_error&) {
  return OperationResult::Refuse(kTooLong);
}
