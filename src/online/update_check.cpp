/*
 * Asks the server for the version of a product and reads the short reply, which has to be two
 * whole numbers with a dot between them. The numbers are only to be used after kNone.
 */
#include "online/update_check.h"

#include <charconv>

OnlineFailure UpdateVersions::Ask(const std::string& server, const std::string& productCode,
                                  const Cancel& cancel) {
  const HttpReply reply =
      JOV_InternetHttp{.url = server + "/swupdate/swvers.php?pcd=" + productCode,
                       .mostBytes = 4096,
                       .cancel = cancel}
          .Send();
  if (!reply) return reply.failure;
  const std::string text = TrimToStdString(reply.body.c_str());
  const char* end = text.data() + text.size();
  const auto major = std::from_chars(text.data(), end, serverMajor);
  // At the end of the text this reads the string's closing zero, so "12" is refused here.
  if (major.ec != std::errc() || *major.ptr != '.') return OnlineFailure::kBadReply;
  const auto minor = std::from_chars(major.ptr + 1, end, serverMinor);
  // The minor number must reach the end: "12.5" gives 12 and 5, "12.5b" is a bad reply.
  return minor.ec == std::errc() && minor.ptr == end ? OnlineFailure::kNone
                                                     : OnlineFailure::kBadReply;
}
