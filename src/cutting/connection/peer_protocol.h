#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

// What two computers say to each other when one cuts on the other's machine. Every command is
// "cmd:<name>;<length>;<payload>":
//
//     sender                  receiver
//                             hello    a random challenge; empty when no password is set
//     auth    the proof       ok, or refused "password"
//     cutjob  the session     ok, or refused "password", "job", "cutter", "busy" or "port"
//
// "ok" means that the cutter's port is open.

namespace peer {
constexpr std::string_view kHello = "hello", kAuth = "auth", kCutJob = "cutjob", kOk = "ok",
                           kRefused = "refused";
constexpr std::string_view kWrongPassword = "password", kDamagedJob = "job",
                           kUnknownCutter = "cutter", kBusy = "busy", kNotOpened = "port";

constexpr int kAnswerMs = 30'000;  // so long the sender waits

constexpr size_t kLongestJob = size_t{64} << 20;
constexpr size_t kLongestWord = 256;  // any payload but a job

std::string MakeCommand(std::string_view name, std::string_view payload = {});
std::string MakeChallenge();
/// What shows that the sender knows the password, and is of no use for any other challenge.
std::string MakeProof(std::string_view password, std::string_view challenge);
bool IsProof(std::string_view proof, std::string_view password, std::string_view challenge);
}  // namespace peer

/// Finds the commands in a stream, however it is cut into chunks.
class JOV_VektLocalNetworkCommandParser {
 public:
  using Callback = std::function<void(std::string_view name, std::string_view payload)>;

  explicit JOV_VektLocalNetworkCommandParser(Callback callback) : m_callback(std::move(callback)) {}

  void SetLongestPayload(size_t size) { m_nLongest = size; }
  /// False, for good, once the stream holds anything else or a payload that is too long.
  bool Feed(std::string_view bytes);

 private:
  Callback m_callback;
  size_t m_nLongest = peer::kLongestWord;
  std::string m_sBuffer;
  bool m_bBroken = false;
};

/// A finished job for one machine: what its driver wrote, write by write.
struct JOV_VektLocalNetworkCommand_CutJob {
  std::string sCompany;  // its key, which is the same in every language
  std::string sModel;
  std::vector<std::string> vBlocks;

  std::string ToXml() const;
  /// False unless the text names one machine and has something for it.
  bool Parse(std::string_view xml);
};
