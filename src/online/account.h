#pragma once

#include <optional>

#include "foundation/files/path_list.h"
#include "online/http.h"

/// A file that the store has for the user.
struct OrderedFile {
  std::string name;    // no more than a name
  std::string path;    // on the store's server
  std::string sha256;  // may be empty
};
using Order = std::vector<OrderedFile>;

/// Of an order file or a reply (docs/content-files.md); nothing for what is no order.
std::optional<Order> ReadOrder(std::string_view xml);

struct UPLOAD_ITEM {
  JOV_String strId;
  JOV_PathList vPaths;
  bool bReplace = false;

  /// The id stays.
  void Reset() { *this = {strId}; }
};

/// The user's account at the store. It is a value: a worker gets a copy, and waits in its requests.
struct JOV_VektOnlineAccount {
  /// What each request starts from: the store's address, with cancel and progress.
  JOV_InternetHttp server;
  JOV_String userName;
  JOV_String token;
  JOV_String userId;
  std::string storeKey;  // public; what is published is enciphered for it

  bool IsSignedIn() const { return !token.IsEmpty(); }
  OnlineFailure Login(const JOV_String& name, const JOV_String& password);
  void SignOut() { *this = {server}; }
  /// User id and key, to be kept beside name and token.
  std::string GetData() const;
  void SetData(const std::string& data);

  /// Asks for what the user owns and the library lacks.
  OnlineFailure ShareSyncCheck(const std::vector<uint32_t>& present,
                               const std::vector<uint32_t>& missing, Order& order) const;
  HttpReply Download(const OrderedFile& file) const;
  /// The item's first path is the package; the key is the one that opens it.
  OnlineFailure UploadDesign(const UPLOAD_ITEM& item, const std::string& packageKey) const;
  OnlineFailure UploadProject(const UPLOAD_ITEM& item) const;
};
