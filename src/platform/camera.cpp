/*
 * Reads pictures from a Linux video device on a thread of its own and hands them to listeners on
 * the main thread. Init opens a node and settles its format; Start launches a reader that puts
 * frames into a mailbox, and a frame that finds it empty posts a delivery to the main queue. The
 * reader shares only the source and the mailbox with the main thread, so it has to end before the
 * source is replaced or freed; StopReading sees to that.
 */
#include "platform/camera.h"

#include <cerrno>
#include <cstring>
#include <mutex>
#include <optional>
#include <utility>

#include <fcntl.h>
#include <libv4l2.h>
#include <linux/videodev2.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include "platform/main_queue.h"

namespace {

constexpr int kMostNodes = 64;
constexpr int kWaitMs = 50;
constexpr unsigned kWantedWidth = 640, kWantedHeight = 480, kLargestSide = 8192;

/// The library turns whatever a camera delivers into RGB.
class VideoNode : public CameraSource {
 public:
  explicit VideoNode(int descriptor) : m_nDescriptor(descriptor) {
    v4l2_fd_open(descriptor, 0);  // where it fails, the library hands every call on as it is
  }
  ~VideoNode() override { v4l2_close(m_nDescriptor); }

  bool ChooseFormat() {
    v4l2_format format{};
    format.type = V4L2_BUF_TYPE_VIDEO_CAPTURE;
    format.fmt.pix.width = kWantedWidth;
    format.fmt.pix.height = kWantedHeight;
    format.fmt.pix.pixelformat = V4L2_PIX_FMT_RGB24;
    if (v4l2_ioctl(m_nDescriptor, VIDIOC_S_FMT, &format) != 0) return false;
    m_Format = format.fmt.pix;
    // Read takes its stride from this, which must not be smaller than a row: 640 pixels need 1920
    // bytes.
    m_Format.bytesperline = std::max(m_Format.bytesperline, 3 * m_Format.width);
    // The driver may change what was asked for, so its answer counts; the limits keep a frame's
    // buffer at 256 MiB or less.
    return m_Format.pixelformat == V4L2_PIX_FMT_RGB24 && m_Format.width <= kLargestSide &&
           m_Format.height <= kLargestSide && m_Format.bytesperline <= 4 * kLargestSide;
  }

  Result Read(CameraFrame& frame) override {
    const size_t row = 3 * m_Format.width, stride = m_Format.bytesperline;
    std::vector<uint8_t>& pixels = frame.vPixels;
    pixels.resize(stride * m_Format.height);
    const ssize_t count = v4l2_read(m_nDescriptor, pixels.data(), pixels.size());
    if (count < 0 && errno != EAGAIN && errno != EINTR && errno != EIO) return kGone;
    if (count < ssize_t(pixels.size())) {
      pollfd ready{m_nDescriptor, POLLIN, 0};
      // An error or hang-up makes poll return at once; the second wait keeps the reader from
      // spinning then.
      if (poll(&ready, 1, kWaitMs) > 0 && !(ready.revents & POLLIN)) poll(nullptr, 0, kWaitMs);
      return kNotYet;
    }
    // Closes the gaps in place. With rows of 6 bytes and a stride of 8, row 1 moves from 8 to 6
    // and row 2 from 16 to 12; in this order no row is overwritten before it has moved.
    for (size_t y = 1; y < m_Format.height; ++y)
      std::memmove(&pixels[y * row], &pixels[y * stride], row);
    pixels.resize(row * m_Format.height);
    frame.nWidth = m_Format.width;
    frame.nHeight = m_Format.height;
    return kFrame;
  }

 private:
  const int m_nDescriptor;
  v4l2_pix_format m_Format{};
};

/// A camera has further nodes of the same name, which give no pictures.
bool CapturesAs(int descriptor, const std::string& name) {
  v4l2_capability about{};
  if (ioctl(descriptor, VIDIOC_QUERYCAP, &about) != 0) return false;
  const auto* card = reinterpret_cast<const char*>(about.card);
  const uint32_t abilities =
      about.capabilities & V4L2_CAP_DEVICE_CAPS ? about.device_caps : about.capabilities;
  return abilities & V4L2_CAP_VIDEO_CAPTURE &&
         std::string_view(card, strnlen(card, sizeof about.card)).find(name) != name.npos;
}

std::unique_ptr<CameraSource> OpenVideoNode(const std::string& name) {
  for (int i = 0; i < kMostNodes; ++i) {
    const int descriptor =
        open(("/dev/video" + std::to_string(i)).c_str(), O_RDWR | O_NONBLOCK | O_CLOEXEC);
    if (descriptor < 0) continue;
    if (!CapturesAs(descriptor, name)) {
      close(descriptor);
      continue;
    }
    // The node owns the descriptor from here and closes it when the format is refused.
    if (auto node = std::make_unique<VideoNode>(descriptor); node->ChooseFormat()) return node;
  }
  return nullptr;
}

}  // namespace

/// Holds the newest frame; an empty one for a camera that is gone.
struct JOV_WebCamera::Mailbox {
  /// True when it was empty, so that nobody is on the way to fetch it.
  bool Put(CameraFrame frame) {
    const std::lock_guard lock(mutex);
    return !std::exchange(newest, std::move(frame));
  }

  void Deliver() {
    std::unique_lock lock(mutex);
    // Never empty here: only a Put into an empty mailbox posts a delivery, and only a delivery
    // empties it.
    const CameraFrame frame = *std::exchange(newest, std::nullopt);
    lock.unlock();
    if (pCamera) pCamera->m_ImageEvent.Fire(frame.vPixels.empty() ? nullptr : &frame);
  }

  JOV_WebCamera* pCamera = nullptr;  // the main thread's
  std::mutex mutex;
  std::optional<CameraFrame> newest;
};

decltype(JOV_WebCamera::s_Open) JOV_WebCamera::s_Open = OpenVideoNode;

bool JOV_WebCamera::Init(const std::string& name) {
  std::unique_ptr<CameraSource> source = name.empty() ? nullptr : s_Open(name);
  if (!source) return false;
  // The new source is open before the old one is given up, so a failure leaves a running camera
  // alone.
  StopReading();
  m_pSource = std::move(source);
  return true;
}

bool JOV_WebCamera::Start() {
  if (!m_pSource || m_pMailbox) return m_pSource != nullptr;
  m_pMailbox = std::make_shared<Mailbox>();
  m_pMailbox->pCamera = this;
  m_Reader = std::jthread([source = m_pSource.get(), mailbox = m_pMailbox](std::stop_token stop) {
    CameraFrame frame;
    for (auto result = source->kNotYet; result != source->kGone && !stop.stop_requested();) {
      if ((result = source->Read(frame)) == source->kNotYet) continue;
      if (result == source->kGone) frame = {};
      if (mailbox->Put(std::exchange(frame, {})))
        platform::PostToMain([mailbox] { mailbox->Deliver(); });
    }
  });
  return true;
}

void JOV_WebCamera::StopReading() {
  // Requests the stop and joins, so the source is unused afterwards; a delivery still queued then
  // finds no camera.
  m_Reader = {};
  if (m_pMailbox) std::exchange(m_pMailbox, nullptr)->pCamera = nullptr;
}

void JOV_WebCamera::Stop() {
  StopReading();
  m_ImageEvent.Clear();
}

void JOV_WebCamera::Kill() {
  Stop();
  m_pSource.reset();
}
