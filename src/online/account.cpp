/*
 * Talks to the store: forms go out, small XML replies come back. Login fills the account from one
 * reply, and later requests carry its token through MakeRequest, which starts each from a copy of
 * server and so keeps its cancel and progress. ShareSyncCheck turns a reply into an Order, whose
 * files Download then fetches one at a time. The requests after Login are const and leave the
 * account as it is.
 */
#include "online/account.h"

#include "foundation/binary/base64.h"
#include "foundation/binary/checksum.h"
#include "foundation/xml/xml_reader.h"

namespace {

using Account = JOV_VektOnlineAccount;
using Fields = std::vector<JOV_InternetHttpFormField>;

// A reply is held in memory whole, so these limits also bound what one request takes up: 8,388,608
// bytes for an order, 268,435,456 for a file.
constexpr size_t kMostOrderBytes = size_t{8} << 20;
constexpr size_t kMostFileBytes = size_t{256} << 20;
constexpr int kTransferSeconds = 3600;

JOV_InternetHttp MakeRequest(const Account& account, const std::string& path, Fields fields = {}) {
  JOV_InternetHttp request = account.server;
  request.url += path;
  request.token = account.token.Std();
  request.fields = std::move(fields);
  return request;
}

/// The outermost element, if it has this name.
JOV_XmlNode Open(JOV_XmlReader& reader, std::string_view xml, std::string_view name) {
  return reader.OpenMemory(xml) && reader.GetRootNode().GetName() == name ? reader.GetRootNode()
                                                                          : JOV_XmlNode();
}

// The ids 3 and 17 become "3,17"; no ids give an empty text.
std::string Join(const std::vector<uint32_t>& ids) {
  std::string text;
  for (const uint32_t id : ids) text += (text.empty() ? "" : ",") + std::to_string(id);
  return text;
}

// Sends only the item's first path, and fails before any request if there is none. An empty key
// leaves out the field "vekt", which is how projects go.
OnlineFailure Upload(const Account& account, const char* path, const UPLOAD_ITEM& item,
                     const std::string& packageKey) {
  if (!item.vPaths.GetAt(0)) return OnlineFailure::kLocalFile;
  Fields fields{{"userid", account.userId.Std()}};
  if (!packageKey.empty()) fields.push_back({"vekt", Base64Encode(packageKey)});
  fields.push_back({"vektid", item.strId.Std()});
  if (item.bReplace) fields.push_back({"replace", "1"});
  fields.push_back({"upload_file1", {}, *item.vPaths.GetAt(0)});
  fields.push_back({"submit", "send"});
  JOV_InternetHttp request = MakeRequest(account, path, std::move(fields));
  request.totalSeconds = kTransferSeconds;
  const HttpReply reply = request.Send();
  JOV_XmlReader reader;
  // A failed request keeps its own failure, and an accepted one has kNone there. Only an answer
  // without "accepted" as its root turns into kBadReply.
  return !reply || Open(reader, reply.body, "accepted") ? reply.failure : OnlineFailure::kBadReply;
}

}  // namespace

// One bad entry discards the whole order. An order without files is still an order, but an empty
// one.
std::optional<Order> ReadOrder(std::string_view xml) {
  JOV_XmlReader reader;
  const JOV_XmlNode root = Open(reader, xml, "order");
  if (!root) return {};
  Order order;
  for (const JOV_XmlNode element : root.GetChildren()) {
    if (element.GetName() != "file") continue;
    const std::string_view name = element.FindAttribute("name");
    // "a/b\rose" leaves "rose". Without a slash, find_last_of gives npos, and npos + 1 is 0, so
    // the name stays whole. A name that ends in a slash leaves nothing and is refused below, as is
    // "..".
    OrderedFile file{std::string(name.substr(name.find_last_of("/\\") + 1)),
                     std::string(element.FindAttribute("path")),
                     std::string(element.FindAttribute("sha256"))};
    // Anything else behind the store's address could name another server.
    if (file.name.empty() || file.name[0] == '.' || !file.path.starts_with('/')) return {};
    order.push_back(std::move(file));
  }
  return order;
}

// Signs out first, so a failure leaves no part of the earlier account but server. For the same
// reason name must not refer to this account's own userName, which is emptied before the form is
// made.
OnlineFailure Account::Login(const JOV_String& name, const JOV_String& password) {
  SignOut();
  const HttpReply reply =
      MakeRequest(*this, "/account/login.php", {{"user", name.Std()}, {"password", password.Std()}})
          .Send();
  if (!reply) return reply.failure;
  JOV_XmlReader reader;
  const JOV_XmlNode account = Open(reader, reply.body, "account");
  // Both are checked before anything is stored, so the account is never signed in without a user
  // id.
  if (account.FindAttribute("token").empty() || account.FindAttribute("userid").empty())
    return OnlineFailure::kBadReply;
  userName = name;
  token = account.FindAttribute("token");
  userId = account.FindAttribute("userid");
  storeKey = Base64Decode(account.FindAttribute("key"));
  return OnlineFailure::kNone;
}

// Base64 has no blank in it, so the first blank ends the key: "ABC" and user 42 give "QUJD 42",
// which SetData splits at place 4.
std::string Account::GetData() const { return Base64Encode(storeKey) + ' ' + userId.Std(); }

void Account::SetData(const std::string& data) {
  const size_t blank = data.find(' ');
  storeKey = Base64Decode(data.substr(0, blank));
  userId = data.substr(blank + 1);
}

// Changes order only when it returns kNone.
OnlineFailure Account::ShareSyncCheck(const std::vector<uint32_t>& present,
                                      const std::vector<uint32_t>& missing, Order& order) const {
  JOV_InternetHttp request = MakeRequest(*this, "/account/share/sync.php",
                                         {{"present", Join(present)}, {"missing", Join(missing)}});
  request.mostBytes = kMostOrderBytes;
  const HttpReply reply = request.Send();
  if (!reply) return reply.failure;
  auto read = ReadOrder(reply.body);
  if (read) order = std::move(*read);
  return read ? OnlineFailure::kNone : OnlineFailure::kBadReply;
}

HttpReply Account::Download(const OrderedFile& file) const {
  JOV_InternetHttp request = MakeRequest(*this, file.path);
  request.mostBytes = kMostFileBytes;
  request.totalSeconds = kTransferSeconds;
  HttpReply reply = request.Send();
  // Hex digits may come in either case. On a mismatch the body is dropped, so the caller never
  // gets damaged bytes.
  if (reply && !file.sha256.empty() && StringCompareNoCase(Sha256Hex(reply.body), file.sha256) != 0)
    return {OnlineFailure::kBadReply};
  return reply;
}

OnlineFailure Account::UploadDesign(const UPLOAD_ITEM& item, const std::string& packageKey) const {
  return Upload(*this, "/account/share/share_upload3.php", item, packageKey);
}

OnlineFailure Account::UploadProject(const UPLOAD_ITEM& item) const {
  return Upload(*this, "/account/share/share_uploadproj.php", item, {});
}
