/*
 * Turns items with their titles, texts and prices into one package and uploads it through an
 * account. Designs, patterns and fonts first become content files; an XML list and that content
 * then go into a zip, which is enciphered with a fresh key that travels sealed with the account's
 * store key. A project goes into the zip as it is. The working files are made in the caller's
 * folder under free names.
 */
#include "online/publish.h"

#include <cryptopp/osrng.h>

#include "formats/other/content/content_file.h"
#include "foundation/binary/protected_data.h"
#include "foundation/binary/rsa.h"
#include "foundation/files/in_folder.h"
#include "foundation/files/zip_archive.h"
#include "foundation/xml/xml_writer.h"

namespace {

using Info = JOV_VektProjectInfo;
using Item = JOV_VektPublishItem;

// The index is the row in the list. Each price stands here once, so a price leads back to the row
// it came from.
constexpr int kPrices[kPriceRows] = {0,    50,   100,  150,  200,  250,  300,  400,
                                     500,  600,  700,  800,  900,  1000, 1100, 1200,
                                     1300, 1400, 1500, 1600, 1700, 1800, 1900, 2000};

bool MakeContentFile(const Item& item, const JOV_String& artist, JOV_VektDigiFile& file) {
  file.nKindValue = uint8_t(item.cut_type);
  file.header.strTitle = item.title;
  file.header.strArtist = artist;
  file.header.strCategory = item.texts[Item::kCategory];
  file.header.strDescription = item.texts[Item::kDescription];
  // Runs over the four keywords, texts 2 to 5; empty ones are skipped, so the keywords in the file
  // close up.
  for (size_t text = Item::kKeyword1; text < Item::kDescription; ++text)
    if (!item.texts[text].IsEmpty()) file.header.keywords.vKeywords.push_back(item.texts[text]);
  // The item's object is shared and const, so the file gets a clone. A design must have its object
  // by now.
  if (item.source == Item::kDesign) return file.contents.SetObject(item.object->Clone());
  file.nKind = item.source == Item::kFont ? file.kFont : file.kPattern;
  return item.source == Item::kFont ? file.font.SetFontFile(item.file)
                                    : file.pattern.SetPatternFile(item.file);
}

/// Packs the file with what is said about the items. Empty when that fails.
JOV_Path Pack(const std::vector<Item>& items, const JOV_Path& content, const JOV_Path& folder) {
  // Paired by index with Item::texts, so the order has to be that of Item::Text.
  constexpr const char* kTexts[] = {"category", "sku",      "keyword1",   "keyword2",
                                    "keyword3", "keyword4", "description"};
  // Paired by index with Item::prices: plain first, unlimited last.
  constexpr const char* kPriceNames[] = {"price", "price_commercial", "price_commercial_plus",
                                         "price_commercial_unlimited"};
  const JOV_Path list = FindFreeName(folder, "items.xml"),
                 archive = FindFreeName(folder, "vektu.zip");
  JOV_XmlWriter writer;
  if (!writer.Open(list, {.bStandardDeclaration = true})) return {};
  writer << "<items>\n";
  for (const Item& item : items) {
    writer << "<item";
    writer.Attribute("title", item.title).Attribute("cut_type", int(item.cut_type));
    writer.Attribute("individual_purchase", item.individual_purchase);
    for (size_t i = 0; i < item.texts.size(); ++i) writer.Attribute(kTexts[i], item.texts[i]);
    for (size_t i = 0; i < item.prices.size(); ++i)
      writer.Attribute(kPriceNames[i], item.prices[i]);
    writer << "/>\n";
  }
  writer << "</items>\n";
  JOV_PathList files;
  files.Add(list);
  files.Add(content);
  // Closing comes first, so that the list is complete on disk before it is zipped. The first step
  // that fails skips the rest.
  return writer.Close() && content.FileExists() && ZipFiles(files, archive) ? archive : JOV_Path();
}

}  // namespace

// For a pattern or a font the argument is ignored. For the others a request for one of those two
// changes nothing: a design at kCut that is asked for kFont stays at kCut.
void JOV_VektPublishItem::SetType(Info::CutType type) {
  if (source == kPattern || source == kFont)
    cut_type = source == kPattern ? Info::kPattern : Info::kFont;
  else if (type != Info::kPattern && type != Info::kFont)
    cut_type = type;
}

// A row outside 0 to 23, such as -1, gives 0, the same as the first row.
int PriceFromIndex(long row) { return row >= 0 && row < kPriceRows ? kPrices[row] : 0; }

// Only an exact price is found: 250 gives row 5. For 75 the search ends at 24, and 24 % 24 is 0,
// the row for none.
long IndexFromPrice(int cents) {
  return (std::ranges::find(kPrices, cents) - kPrices) % kPriceRows;
}

OnlineFailure PublishDesigns(const JOV_VektOnlineAccount& account, const std::vector<Item>& items,
                             UPLOAD_ITEM upload, const JOV_Path& folder) {
  JOV_VektDigiBundle bundle;
  std::string name = std::string("content.") + bundle.kExtension;
  for (const Item& item : items) {
    JOV_VektDigiFile file;
    if (!MakeContentFile(item, account.userName, file) || !bundle.AddFile(file))
      return OnlineFailure::kLocalFile;
    // A single item is uploaded as a plain content file with its own extension, not as a bundle of
    // one.
    if (items.size() == 1) name = std::string("content") + file.GetExtension();
  }
  const JOV_Path content = FindFreeName(folder, name),
                 package = FindFreeName(folder, "vektu.vektz");
  if (!(items.size() == 1 ? content.WriteFile(bundle.GetItems()[0], false) : bundle.Write(content)))
    return OnlineFailure::kLocalFile;

  ProtectionKey key;
  CryptoPP::OS_GenerateRandomBlock(false, key.data(), key.size());
  // Sealed before anything is packed, so an account without a usable key ends here and no zip is
  // made.
  const auto sealedKey = RsaEncrypt(std::string(key.begin(), key.end()), account.storeKey);
  if (!sealedKey) return OnlineFailure::kRefused;  // this account was given no key
  if (!EncryptFileTo(key, Pack(items, content, folder), package)) return OnlineFailure::kLocalFile;
  upload.vPaths.Add(package);
  return account.UploadDesign(upload, *sealedKey);
}

// The project's own file is the content, so no content file is made and no key is needed.
OnlineFailure ShareProject(const JOV_VektOnlineAccount& account, const Item& item,
                           UPLOAD_ITEM upload, const JOV_Path& folder) {
  const JOV_Path package = Pack({item}, item.file, folder);
  if (!package.IsEmpty()) upload.vPaths.Add(package);
  return account.UploadProject(upload);
}
