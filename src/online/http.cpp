/*
 * Sends a request with libcurl and follows redirections itself, so that each new address is
 * checked before anything goes there. Send compares every address with the first one, decides on
 * plain http, token and proxy, and gives each step a fresh Exchange. Exchange sets up the
 * transfer, and its callbacks collect the body and watch size, cancelling and stalling. A failure
 * that a callback has noted takes precedence over curl's own code.
 */
#include "online/http.h"

#include <chrono>

#include <arpa/inet.h>
#include <curl/curl.h>

namespace {

using Clock = std::chrono::steady_clock;

// GetFailureText adds a failure's distance from kUnsafeAddress to the first number, so these must
// stay in the order of OnlineFailure without gaps. A distance of 3 gives 122103.
enum FailureTexts : unsigned {
  kUnsafeAddressText = 122100,
  kUnreachableText = 122101,
  kCertificateText = 122102,
  kStalledText = 122103,
  kCutOffText = 122104,
  kTooLargeText = 122105,
  kNotSignedInText = 122106,
  kRefusedText = 122107,
  kBadReplyText = 122108,
  kLocalFileText = 122109,
};

constexpr int kMostRedirections = 5;

template <auto release>
struct Release {
  void operator()(auto* handle) const { release(handle); }
};
template <class T, auto release>
using Held = std::unique_ptr<T, Release<release>>;

struct Server {
  std::string scheme, host, port;
  bool operator==(const Server&) const = default;

  bool IsThisMachine() const {
    in_addr address;
    return host == "localhost" || host == "[::1]" ||
           (inet_pton(AF_INET, host.c_str(), &address) == 1 && ntohl(address.s_addr) >> 24 == 127);
  }
};

Server GetServer(const std::string& url) {
  const Held<CURLU, curl_url_cleanup> parsed(curl_url());
  // An address that can't be parsed gives an empty scheme, which Send refuses as unsafe.
  if (curl_url_set(parsed.get(), CURLUPART_URL, url.c_str(), 0) != CURLUE_OK) return {};
  const auto get = [&](CURLUPart part) {
    char* text = nullptr;
    // Fills in the scheme's usual port, so that an https address with :443 and one without it
    // compare equal.
    curl_url_get(parsed.get(), part, &text, CURLU_DEFAULT_PORT);
    return JOV_String(Held<char, curl_free>(text).get()).Std();
  };
  return {get(CURLUPART_SCHEME), get(CURLUPART_HOST), get(CURLUPART_PORT)};
}

OnlineFailure Translate(CURLcode code) {
  switch (code) {
    case CURLE_OK:
      return OnlineFailure::kNone;
    case CURLE_PEER_FAILED_VERIFICATION:
    case CURLE_SSL_CONNECT_ERROR:
      return OnlineFailure::kCertificate;
    case CURLE_OPERATION_TIMEDOUT:
      return OnlineFailure::kStalled;
    case CURLE_PARTIAL_FILE:
    case CURLE_GOT_NOTHING:
    case CURLE_RECV_ERROR:
    case CURLE_SEND_ERROR:
      return OnlineFailure::kCutOff;
    case CURLE_FILESIZE_EXCEEDED:
      return OnlineFailure::kTooLarge;
    // Comes up when the file to be uploaded can't be read.
    case CURLE_READ_ERROR:
      return OnlineFailure::kLocalFile;
    default:
      return OnlineFailure::kUnreachable;
  }
}

/// One request and its reply, without following it anywhere.
class Exchange {
 public:
  explicit Exchange(const JOV_InternetHttp& request) : m_Request(request) {}

  HttpReply Run(const std::string& url, bool bWithToken, bool bDirect) {
    Set(CURLOPT_URL, url.c_str());
    Set(CURLOPT_NOSIGNAL, 1L);
    Set(CURLOPT_USERAGENT, "Marlune");
    Set(CURLOPT_TIMEOUT, long{m_Request.totalSeconds});
    Set(CURLOPT_MAXFILESIZE_LARGE, curl_off_t(m_Request.mostBytes));
    Set(CURLOPT_WRITEFUNCTION, &OnBytes);
    Set(CURLOPT_WRITEDATA, this);
    Set(CURLOPT_NOPROGRESS, 0L);
    Set(CURLOPT_XFERINFOFUNCTION, &OnProgress);
    Set(CURLOPT_XFERINFODATA, this);
    // An empty proxy also overrides one from the environment, which might not reach a device
    // nearby.
    if (bDirect) Set(CURLOPT_PROXY, "");
    if (!m_Request.trustedAuthority.IsEmpty())
      Set(CURLOPT_CAINFO, m_Request.trustedAuthority.GetPathText().c_str());
    // The empty header stops curl from announcing a large form and waiting for the server's
    // consent. The list must live until the transfer is over.
    Held<curl_slist, curl_slist_free_all> headers(curl_slist_append(nullptr, "Expect:"));
    if (bWithToken)
      curl_slist_append(headers.get(), ("Authorization: Bearer " + m_Request.token).c_str());
    Set(CURLOPT_HTTPHEADER, headers.get());
    if (!SetFields()) return {OnlineFailure::kLocalFile};

    const CURLcode code = curl_easy_perform(m_pCurl.get());
    // An abort by a callback would otherwise be translated to kUnreachable and hide the real
    // reason.
    if (m_Reply) m_Reply.failure = Translate(code);
    curl_easy_getinfo(m_pCurl.get(), CURLINFO_RESPONSE_CODE, &m_Reply.status);
    // After a failure the part of the body that has come is dropped, but the status is kept.
    return m_Reply ? std::move(m_Reply) : HttpReply{m_Reply.failure, m_Reply.status};
  }

  /// Empty for none.
  std::string GetRedirection() const {
    const char* url = nullptr;
    curl_easy_getinfo(m_pCurl.get(), CURLINFO_REDIRECT_URL, &url);
    return url ? url : "";
  }

 private:
  void Set(CURLoption option, auto value) { curl_easy_setopt(m_pCurl.get(), option, value); }

  // Without a file the fields go as one encoded text: user "a b" becomes "user=a%20b". Names
  // aren't escaped, so they must be plain. One file makes it a multipart form, and no fields at
  // all leave the request a GET.
  bool SetFields() {
    const auto& fields = m_Request.fields;
    if (std::ranges::all_of(fields, [](auto& field) { return field.m_pathFile.IsEmpty(); })) {
      std::string form;
      for (const JOV_InternetHttpFormField& field : fields) {
        const Held<char, curl_free> value(curl_easy_escape(m_pCurl.get(), field.m_strValue.c_str(),
                                                           int(field.m_strValue.size())));
        form += (form.empty() ? "" : "&") + field.m_strName + '=' + value.get();
      }
      // curl has to copy the text, as form is gone before the transfer begins.
      if (!fields.empty()) Set(CURLOPT_COPYPOSTFIELDS, form.c_str());
      return true;
    }
    m_pParts.reset(curl_mime_init(m_pCurl.get()));
    for (const JOV_InternetHttpFormField& field : fields) {
      curl_mimepart* part = curl_mime_addpart(m_pParts.get());
      curl_mime_name(part, field.m_strName.c_str());
      if (field.m_pathFile.IsEmpty())
        curl_mime_data(part, field.m_strValue.data(), field.m_strValue.size());
      else if (curl_mime_filedata(part, field.m_pathFile.GetPathText().c_str()) != CURLE_OK)
        return false;
    }
    Set(CURLOPT_MIMEPOST, m_pParts.get());
    return true;
  }

  static size_t OnBytes(char* bytes, size_t, size_t count, void* context) {
    Exchange& self = *static_cast<Exchange*>(context);
    // The size curl was told can only stop a reply that states its length, so the bytes are
    // counted too. With a limit of 10 and 8 held, 3 more are refused. The body never exceeds the
    // limit, so the subtraction can't wrap.
    if (count > self.m_Request.mostBytes - self.m_Reply.body.size()) {
      self.m_Reply.failure = OnlineFailure::kTooLarge;
      return 0;
    }
    self.m_Reply.body.append(bytes, count);
    return count;
  }

  // curl calls this while nothing moves as well, which is how a stall or a cancel is noticed. With
  // 50 of 200 bytes moved it reports 25; while the total is unknown it reports nothing.
  static int OnProgress(void* context, curl_off_t toGet, curl_off_t got, curl_off_t toSend,
                        curl_off_t sent) {
    Exchange& self = *static_cast<Exchange*>(context);
    const JOV_InternetHttp& request = self.m_Request;
    if (std::exchange(self.m_nMoved, got + sent) != got + sent) {
      self.m_LastMove = Clock::now();
      const double all = double(toGet) + double(toSend);
      if (request.progress && all > 0) request.progress(long(100 * double(got + sent) / all));
    }
    if (request.cancel.IsCancelled())
      self.m_Reply.failure = OnlineFailure::kCancelled;
    else if (Clock::now() - self.m_LastMove > std::chrono::milliseconds(request.stallMilliseconds))
      self.m_Reply.failure = OnlineFailure::kStalled;
    // Anything but 0 makes curl give up the transfer.
    return !self.m_Reply;
  }

  const JOV_InternetHttp& m_Request;
  // Declared before the handle, so that it is freed after the handle that uses it.
  Held<curl_mime, curl_mime_free> m_pParts;
  Held<CURL, curl_easy_cleanup> m_pCurl{curl_easy_init()};
  HttpReply m_Reply;
  curl_off_t m_nMoved = 0;
  Clock::time_point m_LastMove = Clock::now();
};

}  // namespace

JOV_String GetFailureText(OnlineFailure failure) {
  // Failures that come before kUnsafeAddress have no text.
  const int place = int(failure) - int(OnlineFailure::kUnsafeAddress);
  return place < 0 ? JOV_String() : JOV_String(kUnsafeAddressText + unsigned(place));
}

HttpReply JOV_InternetHttp::Send() const {
  [[maybe_unused]] static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);
  // A line break in it would begin another header.
  if (std::ranges::any_of(token, [](char c) { return c <= ' '; }))
    return {OnlineFailure::kNotSignedIn};

  const Server first = GetServer(url);
  std::string next = url;
  // Step 0 is the request itself, so at most six are sent.
  for (int step = 0; step <= kMostRedirections; ++step) {
    const Server server = GetServer(next);
    const bool isLocal =
        (isLocalDevice && server == first) || (first.IsThisMachine() && server.IsThisMachine());
    // Plain http needs a first address that was http too, so a request begun with https never
    // falls back. It also has to stay on the same local device or on this machine.
    if (server.scheme != "https" && !(server.scheme == "http" && first.scheme == "http" && isLocal))
      return {OnlineFailure::kUnsafeAddress};
    // A form may hold a password.
    if (!fields.empty() && server != first) return {OnlineFailure::kRefused};

    Exchange exchange(*this);
    // The token goes to the first server only, even if another one is allowed as a redirection.
    // The fields are sent again at each step.
    HttpReply reply = exchange.Run(next, !token.empty() && server == first, isLocal);
    if (!reply || reply.status / 100 == 2) return reply;
    // Any other status without a redirection ends here, and 401 alone means that the token wasn't
    // accepted.
    if ((next = exchange.GetRedirection()).empty())
      return {reply.status == 401 ? OnlineFailure::kNotSignedIn : OnlineFailure::kRefused,
              reply.status};
  }
  return {OnlineFailure::kRefused};
}
