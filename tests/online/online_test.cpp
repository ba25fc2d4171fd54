/*
 * Puts the program's network code to the test against servers that run inside the test itself, so
 * that replies, good or bad, are known beforehand. Says turns a fixed text into such a server's
 * answer, and the requests a server has recorded are examined afterwards to see what was sent and
 * what was held back. One RSA key serves both the TLS certificate and the store that receives
 * uploads. Downloads also need the main queue to be served while their states are awaited. The
 * last test keeps to bookkeeping in memory.
 */
#include <csignal>

#include <gmock/gmock.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>

#include "cutting/driver/device.h"
#include "cutting/models/cutter.h"
#include "cutting/models/user_cutters.h"
#include "document/objects/shape.h"
#include "formats/other/content/content_file.h"
#include "foundation/binary/base64.h"
#include "foundation/binary/checksum.h"
#include "foundation/binary/protected_data.h"
#include "foundation/binary/rsa.h"
#include "foundation/files/zip_archive.h"
#include "imaging/codecs/jpeg_image.h"
#include "online/cloud_drives.h"
#include "online/downloads.h"
#include "online/eye_image.h"
#include "online/publish.h"
#include "online/update_check.h"
#include "platform/main_queue.h"
#include "support/test_home.h"
#include "support/test_server.h"

namespace {

using enum OnlineFailure;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

TestServer::Answer Says(std::string reply) {
  return [reply](const std::string&) { return reply; };
}

EVP_PKEY* GetKey() {
  // Made on first use and kept until the program ends, as making an RSA key is slow and its users
  // must all have the same one.
  static EVP_PKEY* const key = EVP_RSA_gen(2048);
  return key;
}

std::string GetKeyBytes(int (*encode)(const EVP_PKEY*, unsigned char**)) {
  // Called with null, an i2d function just gives the length. The second call writes and moves its
  // pointer on, hence the separate end.
  std::string bytes(size_t(encode(GetKey(), nullptr)), 0);
  auto* end = reinterpret_cast<unsigned char*>(bytes.data());
  encode(GetKey(), &end);
  return bytes;
}

TEST(EyeImage, ComesFromTheMachineAsAWholeJpegOrNotAtAll) {
  JOV_VektCutter cutter = **std::ranges::find(GetCutterCatalogue().GetCutters(), Driver::kKnkForce,
                                              [](auto* one) { return one->GetProfile().driver; });
  const auto capture = [&](const std::string& reply) {
    TestServer machine(Says(reply));
    cutter.GetSettings().m_aPorts[size_t(ConnectionType::kTcp)].sPath = machine.GetUrl("127.0.0.1");
    auto picture = CaptureEyeImage(*CreateDevice(cutter)->GetCameraHead());
    EXPECT_THAT(machine.GetRequests(), ElementsAre(HasSubstr("GET /eye_capture.jpg ")));
    return picture;
  };
  JOV_Image seen;
  seen.Create(130, 96, 24);
  const std::string jpeg = JOV_ImageJpg::WriteJpegMemory(seen, 80);
  const auto picture = capture(TestServer::Reply(jpeg));
  ASSERT_TRUE(picture);
  EXPECT_EQ(picture->GetRect(), seen.GetRect());
  EXPECT_FALSE(capture(TestServer::Reply(jpeg, 404)));
  EXPECT_FALSE(capture(TestServer::Reply("<html>")));
  EXPECT_FALSE(capture(TestServer::Reply(jpeg.substr(0, jpeg.size() - 40))));
}

TEST(Http, ABadServerGivesOneReasonAndNoBytes) {
  // 2000 bytes meet a limit of 1000. The fourth case names no length, so the limit has to hold for
  // the bytes as they arrive. A redirect may not lead to plain http on a foreign address or to a
  // local file.
  const std::pair<std::string, OnlineFailure> cases[] = {
      {"", kStalled},
      {TestServer::Reply("0123456789").substr(0, 42), kCutOff},
      {TestServer::Reply(std::string(2000, 'x')), kTooLarge},
      {"HTTP/1.1 200 X\r\n\r\n" + std::string(2000, 'x'), kTooLarge},
      {TestServer::Reply("no", 401), kNotSignedIn},
      {TestServer::Reply("no", 500), kRefused},
      {TestServer::Reply("", 302, "Location: /again\r\n"), kRefused},
      {TestServer::Reply("", 302, "Location: http://192.0.2.1/\r\n"), kUnsafeAddress},
      {TestServer::Reply("", 302, "Location: file:///etc/passwd\r\n"), kUnsafeAddress}};
  for (const auto& [bytes, failure] : cases) {
    TestServer server(Says(bytes));
    // A case without bytes gives up after 100 ms to keep the test short; the others get 20
    // seconds, so that a slow machine is not taken for a stall.
    const HttpReply reply = JOV_InternetHttp{.url = server.GetUrl(),
                                             .mostBytes = 1000,
                                             .stallMilliseconds = bytes.empty() ? 100 : 20'000}
                                .Send();
    EXPECT_EQ(reply.failure, failure) << bytes.substr(0, 60);
    EXPECT_EQ(reply.body, "");
  }
  // The host merely starts like the loopback address; a comparison of beginnings would let it
  // pass.
  EXPECT_EQ(JOV_InternetHttp{.url = "http://127.0.0.1.invalid/"}.Send().failure, kUnsafeAddress);
}

TEST(Http, SecretsStayWithTheirServer) {
  TestServer other(Says(TestServer::Reply("hello")));
  // 307 asks the client to repeat the request with method and body, which would carry form fields
  // to the other server.
  TestServer server(Says(TestServer::Reply("", 307, "Location: " + other.GetUrl() + "/\r\n")));
  JOV_InternetHttp request{.url = server.GetUrl(), .token = "t0ken"};
  EXPECT_EQ(request.Send().body, "hello");
  EXPECT_THAT(server.GetRequests().at(0), HasSubstr("\r\nAuthorization: Bearer t0ken\r\n"));
  request.fields = {{"password", "secret"}};
  // With fields the redirect is not followed. The single request in other, checked below, comes
  // from the first Send and lacks the token.
  EXPECT_EQ(request.Send().failure, kRefused);
  EXPECT_THAT(other.GetRequests(), ElementsAre(Not(HasSubstr("t0ken"))));
}

TEST(Http, ChecksTheCertificateAndItsName) {
  // When the client rejects the certificate and hangs up, the server may write to a closed socket,
  // and SIGPIPE would end the whole test program.
  std::signal(SIGPIPE, SIG_IGN);
  const std::unique_ptr<X509, void (*)(X509*)> certificate(X509_new(), X509_free);
  X509_NAME* name = X509_get_subject_name(certificate.get());
  X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC,
                             reinterpret_cast<const uint8_t*>("localhost"), -1, -1, 0);
  // Issuer and subject are the same, so the certificate can serve as its own authority.
  X509_set_issuer_name(certificate.get(), name);
  X509_gmtime_adj(X509_getm_notBefore(certificate.get()), -60);
  X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 3600);
  X509_set_pubkey(certificate.get(), GetKey());
  X509_sign(certificate.get(), GetKey(), EVP_sha256());
  const JOV_Path authority = MakeTestFolder() + "/authority.pem";
  PEM_write_X509(JOV_File(std::fopen(authority.GetPathText().c_str(), "w")).get(),
                 certificate.get());
  const std::unique_ptr<SSL_CTX, void (*)(SSL_CTX*)> context(SSL_CTX_new(TLS_server_method()),
                                                             SSL_CTX_free);
  SSL_CTX_use_certificate(context.get(), certificate.get());
  SSL_CTX_use_PrivateKey(context.get(), GetKey());
  const TestServer server(std::in_place, [&](int peer) {
    const std::unique_ptr<SSL, void (*)(SSL*)> link(SSL_new(context.get()), SSL_free);
    const std::string reply = TestServer::Reply("hello");
    char request[4096];
    SSL_set_fd(link.get(), peer);
    if (SSL_accept(link.get()) > 0 && SSL_read(link.get(), request, sizeof request) > 0)
      SSL_write(link.get(), reply.data(), int(reply.size()));
  });
  JOV_InternetHttp request{.url = server.GetUrl("https://localhost")};
  EXPECT_EQ(request.Send().failure, kCertificate);
  request.trustedAuthority = authority;
  EXPECT_EQ(request.Send().body, "hello");
  // Same server and same trust, but the certificate names localhost and not this address.
  request.url = server.GetUrl("https://127.0.0.1");
  EXPECT_EQ(request.Send().failure, kCertificate);
}

TEST(UpdateCheck, OnlyAHigherMinorVersionIsAnUpdate) {
  // Minor versions compare as whole numbers, so 5.10 is above 5.8. Another major version is no
  // update, and a reply without both numbers is a bad one.
  const std::tuple<const char*, OnlineFailure, bool> cases[] = {
      {"5.9\n", kNone, true}, {"5.10", kNone, true},   {"5.8", kNone, false},
      {"6.9", kNone, false},  {"5", kBadReply, false}, {"<html>", kBadReply, false}};
  for (const auto& [reply, failure, isNewer] : cases) {
    TestServer server(Says(TestServer::Reply(reply)));
    UpdateVersions versions{5, 8};
    EXPECT_EQ(versions.Ask(server.GetUrl(), "marlune", {}), failure) << reply;
    EXPECT_EQ(versions.IsNewerVersionAvailable(), isNewer) << reply;
    EXPECT_THAT(server.GetRequests().at(0), HasSubstr("GET /swupdate/swvers.php?pcd=marlune "));
  }
}

TEST(Downloads, FilesEnterWholeAndReplaceNothing) {
  // Three kinds of path: silence, a reply cut after 40 bytes, or the whole reply, for which 99 is
  // enough.
  TestServer server([](const std::string& request) {
    const std::string reply = TestServer::Reply("bytes");
    return request.starts_with("GET /stall")
               ? ""
               : reply.substr(0, request.starts_with("GET /cut") ? 40 : 99);
  });
  const std::string folder = MakeTestFolder();
  ASSERT_TRUE(JOV_Path(folder + "/a.svg").WriteFile("mine", false));
  // Appended to the server's address, this path would turn what stands before the @ into a user
  // name and elsewhere.invalid into the host.
  EXPECT_FALSE(ReadOrder("<order><file name='a.svg' path='@elsewhere.invalid/'/></order>"));
  EXPECT_FALSE(ReadOrder("<order><file name='..' path='/a'/></order>"));
  JOV_VektDownloadManager queue([&](const std::string&) { return folder; });
  // The first name loses its folders and finds a.svg taken, so it becomes a 2.svg. The second is
  // cut off, the third has a wrong checksum and the fourth never gets an answer.
  queue.Add(
      *ReadOrder("<order><file name='../../a.svg' path='/a' sha256='" + Sha256Hex("bytes") +
                 "'/><file name='b.svg' path='/cut'/><file name='c.svg' path='/c' sha256='0'/>"
                 "<file name='d.svg' path='/stall'/></order>"));
  queue.Start({.server = {server.GetUrl()}, .token = "t"});
  const auto& items = queue.GetItems();
  // Stop has to hit a running download; stopped too early, it would prove nothing about the return
  // to waiting.
  platform::ServeMainUntil([&] { return items[3].state == items[3].kRunning; });
  queue.Stop();
  platform::ServeMainUntil([&] { return queue.IsIdle(); });
  EXPECT_EQ(items[1].failure, kCutOff);
  EXPECT_EQ(items[2].failure, kBadReply);
  EXPECT_EQ(items[3].state, items[3].kWaiting);
  JOV_PathList files;
  JOV_Path(folder).GetChildPaths(files);
  // The old file and the one good download: the failed and stopped ones have left no partial
  // files.
  EXPECT_EQ(files.GetCount(), 2);
  EXPECT_EQ(JOV_Path(folder + "/a.svg").ReadFile(), "mine");
  EXPECT_EQ(JOV_Path(folder + "/a 2.svg").ReadFile(), "bytes");
}

/// The parts of a posted form, in their order.
std::vector<std::pair<std::string, std::string>> GetParts(const std::string& request) {
  std::vector<std::pair<std::string, std::string>> parts;
  for (size_t at = 0; (at = request.find("form-data; name=\"", at)) != request.npos;) {
    // 17 is the length of the text searched for, 4 that of the two line ends before the value.
    // Going on behind the value keeps its contents from being taken for another part.
    const size_t name = at + 17, value = request.find("\r\n\r\n", at) + 4;
    at = request.find("\r\n----------", value);
    parts.emplace_back(request.substr(name, request.find('"', name) - name),
                       request.substr(value, at - value));
  }
  return parts;
}

TEST(Publishing, OnlyTheStoreCanOpenWhatIsUploaded) {
  using testing::Key;
  const std::string signedIn =
      "<account userid='7' token='t0ken' key='" + Base64Encode(GetKeyBytes(i2d_PUBKEY)) + "'/>";
  TestServer server([&](const std::string& request) {
    return TestServer::Reply(request.starts_with("POST /account/login.php ") ? signedIn
                                                                             : "<accepted/>");
  });
  JOV_VektOnlineAccount account{{server.GetUrl()}};
  ASSERT_EQ(account.Login("ada", "a&b"), kNone);
  EXPECT_THAT(server.GetRequests().at(0), testing::EndsWith("\r\n\r\nuser=ada&password=a%26b"));

  const auto shape = std::make_shared<JOV_VektObjectShape>();
  shape->GetOwnPaths().AddRect({0, 0, 9, 9});
  const JOV_VektPublishItem item{.object = shape, .title = "Box", .prices = {PriceFromIndex(7)}};
  ASSERT_EQ(PublishDesigns(account, {item}, {"box"}, MakeTestFolder()), kNone);
  const auto parts = GetParts(server.GetRequests().at(1));
  ASSERT_THAT(parts, ElementsAre(Key("userid"), Key("vekt"), Key("vektid"), Key("upload_file1"),
                                 Key("submit")));
  ProtectionKey key;
  // The vekt part is the key of the upload, encrypted with the store's public key. It takes the
  // private key to get it back, and with it the upload_file1 part opens to a zip archive.
  std::ranges::copy(*RsaDecrypt(Base64Decode(parts[1].second), GetKeyBytes(i2d_PrivateKey)),
                    key.begin());
  const std::string folder = MakeTestFolder();
  const JOV_Path archive = folder + "/a.zip";
  ASSERT_TRUE(archive.WriteFile(DecryptData(key, parts[3].second).value(), false) &&
              UnzipArchive(archive, folder));
  EXPECT_THAT(*JOV_Path(folder + "/items.xml").ReadFile(), HasSubstr(" price=\"400\""));
  JOV_VektDigiFile file;
  ASSERT_EQ(file.LoadFile(folder + "/content.vekt"), ImportFailure::kNone);
  // The item has no artist, so the name comes from the login.
  EXPECT_EQ(file.header.strArtist, JOV_String("ada"));

  // A shared project travels without the vekt part, so no key goes with it.
  ASSERT_EQ(ShareProject(account, {.file = archive}, {"p", {}, true}, MakeTestFolder()), kNone);
  EXPECT_THAT(GetParts(server.GetRequests().at(2)),
              ElementsAre(Key("userid"), Key("vektid"), Key("replace"), Key("upload_file1"),
                          Key("submit")));
}

TEST(CloudDrives, EachOwnerHasOneProviderOfAKind) {
  struct Drive : JOV_CloudDriveBase {
    void RemoveAllEventHandlers() override {}
  };
  JOV_CloudDriveBase::GetMakers()[JOV_Path::kDropBox] = std::make_unique<Drive>;
  const int a = 0, b = 0;
  EXPECT_FALSE(FindCloudStorageSet(nullptr));
  CloudStorageSet& first = GetOrCreateCloudStorageSet(&a);
  EXPECT_NE(&GetOrCreateCloudStorageSet(&b), &first);
  // A null owner finds the set made first, but removes none.
  EXPECT_EQ(FindCloudStorageSet(nullptr), &first);
  EXPECT_FALSE(RemoveCloudStorageSet(nullptr));
  JOV_Path path = "/a";
  path.SetCloudType(JOV_Path::kDropBox);
  // Looking up a path makes no provider; GetProvider does.
  EXPECT_FALSE(first.GetCloudStorageForPath(path));
  JOV_CloudDriveBase* drive = first.GetProvider(JOV_Path::kDropBox);
  EXPECT_EQ(first.GetCloudStorageForPath(path), drive);
  EXPECT_FALSE(first.GetCloudStorageForPath("/a"));
  EXPECT_EQ(GetCurrentCloudStorageSet()->GetOwner(), &b);
  EXPECT_TRUE(RemoveCloudStorageSet(&b));
  // The set of b was the current one, and that of a does not take its place.
  EXPECT_FALSE(GetCurrentCloudStorageSet());
  RemoveAllCloudStorageSets();
}

}  // namespace
