#pragma once

#include <array>

#include "document/project_info.h"
#include "online/account.h"

class JOV_VektObject;

/// Something that is offered to the store, with what is said about it.
struct JOV_VektPublishItem {
  enum Source { kDesign, kPattern, kFont, kProject };
  enum Text { kCategory, kSku, kKeyword1, kDescription = kKeyword1 + 4, kTextCount };
  static constexpr size_t kLongestTitle = 30;  // bytes

  Source source = kDesign;
  std::shared_ptr<const JOV_VektObject> object;  // of a design; its own copy
  JOV_Path file;                                 // of the others

  JOV_String title;
  JOV_VektProjectInfo::CutType cut_type = JOV_VektProjectInfo::kCut;
  std::array<JOV_String, kTextCount> texts;
  bool individual_purchase = true;
  /// In cents: plain, commercial, commercial plus and commercial unlimited.
  std::array<int, 4> prices = {};

  /// Patterns and fonts are nothing else, and nothing else is one of them.
  void SetType(JOV_VektProjectInfo::CutType type);
};

/// The rows of the lists of prices; the first is for none.
inline constexpr long kPriceRows = 24;
int PriceFromIndex(long row);
long IndexFromPrice(int cents);

/// On a worker: makes content files of the items, packs and enciphers them, and uploads that. It
/// works in the folder, which is to be its own.
OnlineFailure PublishDesigns(const JOV_VektOnlineAccount& account,
                             const std::vector<JOV_VektPublishItem>& items, UPLOAD_ITEM upload,
                             const JOV_Path& folder);
/// The same for one project file.
OnlineFailure ShareProject(const JOV_VektOnlineAccount& account, const JOV_VektPublishItem& item,
                           UPLOAD_ITEM upload, const JOV_Path& folder);
