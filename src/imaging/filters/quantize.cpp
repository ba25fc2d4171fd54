#include "imaging/filters/quantize.h"

#include "imaging/filters/color_tree.h"

namespace {

using Filter = JOV_ImageFilterQuantize2;
using Clusters = std::vector<ColorCluster>;
using Rgb = std::array<int, 3>;

Rgb operator-(const Rgb& a, const Rgb& b) { return {a[0] - b[0], a[1] - b[1], a[2] - b[2]}; }
int Dot(const Rgb& a, const Rgb& b) { return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]; }
int SquaredDistance(const Rgb& a, const Rgb& b) { return Dot(a - b, a - b); }
Rgb ToRgb(const uint8_t* pixel) { return {pixel[0], pixel[1], pixel[2]}; }
Rgb ToRgb(const QV_PALETTE_ENTRY& entry) { return {entry.cRed, entry.cGreen, entry.cBlue}; }
Rgb ToRgb(const ColorCluster& all) { return {all.GetMean(0), all.GetMean(1), all.GetMean(2)}; }
uint32_t Pack(const uint8_t* pixel) { return uint32_t(pixel[0] | pixel[1] << 8 | pixel[2] << 16); }

bool IsClear(const JOV_Image& image, const uint8_t* pixel) {
  return image.GetBitsPerPixel() == 32 && pixel[3] < 128;
}

JOV_Image Smooth(const JOV_Image& source, const Filter& filter) {
  constexpr int kKernel[3][3] = {{15, 12, 5}, {12, 9, 4}, {5, 4, 2}};  // from the middle outwards
  JOV_Image smooth = source;
  for (long y = 2; y < source.GetHeight() - 2 && !filter.IsCancelled(); ++y)
    for (long x = 2; x < source.GetWidth() - 2; ++x)
      for (int c = 0; c < 3; ++c) {
        int sum = 0;
        for (long dy = -2; dy <= 2; ++dy)
          for (long dx = -2; dx <= 2; ++dx)
            sum += kKernel[std::abs(dy)][std::abs(dx)] * source.GetPixelPtr(x + dx, y + dy)[c];
        smooth.GetPixelPtr(x, y)[c] = uint8_t(sum / 159);
      }
  return smooth;
}

/// Of pixels that are not clear; of about `most` of them where there are more.
std::vector<uint32_t> CollectColors(const JOV_Image& image, size_t most) {
  const size_t bytes = size_t(image.GetBytesPerPixel()), count = image.GetSize() / bytes;
  const size_t step = count / most + 1;
  std::vector<uint32_t> colors;
  for (size_t i = 0; i + step <= count; i += step) {
    const size_t scatter = (i * 2654435761u >> 8) % step;  // or whole columns would be missed
    const uint8_t* pixel = image.GetData() + (i + scatter) * bytes;
    if (!IsClear(image, pixel)) colors.push_back(Pack(pixel));
  }
  return colors;
}

JOV_ImagePalette MakePalette(const Clusters& clusters) {
  JOV_ImagePalette palette;
  for (const ColorCluster& all : clusters)
    palette.push_back({uint8_t(all.GetMean(0)), uint8_t(all.GetMean(1)), uint8_t(all.GetMean(2))});
  std::ranges::stable_sort(palette, {}, [](auto e) { return e.cRed + e.cGreen + e.cBlue; });
  return palette;
}

/// Remembers its answers, since pictures repeat their colours.
class NearestColors {
 public:
  explicit NearestColors(const JOV_ImagePalette& palette) : m_Palette(palette) {}

  uint8_t Find(const uint8_t* pixel) {
    const uint32_t color = Pack(pixel);
    Known& known = m_vKnown[color * 2654435761u >> (32 - kBits)];
    if (known.color == color) return known.index;
    const auto nearest = std::ranges::min_element(
        m_Palette, {}, [&](auto entry) { return SquaredDistance(ToRgb(entry), ToRgb(pixel)); });
    known = {color, uint8_t(nearest - m_Palette.begin())};
    return known.index;
  }

 private:
  static constexpr int kBits = 16;
  struct Known {
    uint32_t color = UINT32_MAX;
    uint8_t index = 0;
  };
  const JOV_ImagePalette& m_Palette;
  std::vector<Known> m_vKnown{size_t{1} << kBits};
};

JOV_Image MapToPalette(const JOV_Image& image, const Clusters& clusters, const Filter& filter) {
  JOV_Image indexed;
  indexed.Create(image.GetWidth(), image.GetHeight(), 8);
  indexed.SetPalette(MakePalette(clusters));
  NearestColors nearest(indexed.GetPalette());
  for (long y = 0; y < image.GetHeight(); ++y) {
    if (filter.IsCancelled()) return {};
    const uint8_t* pixel = image.GetPixelPtr(0, y);
    uint8_t* row = indexed.GetPixelPtr(0, y);
    for (long x = 0; x < image.GetWidth(); ++x, pixel += image.GetBytesPerPixel())
      row[x] = clusters.empty() || IsClear(image, pixel) ? Filter::kClear : nearest.Find(pixel);
  }
  return indexed;
}

// Flat colours

/// The pixels of each lie far closer to it than to the other. Parts of a gradient or photo meet.
bool AreFlat(const ColorCluster& a, const ColorCluster& b, int squaredDistance) {
  constexpr double kLeastDeviations = 6, kLeastVariance = 7;
  const double variance = std::max({kLeastVariance, a.GetVariance(), b.GetVariance()});
  return squaredDistance >= kLeastDeviations * kLeastDeviations * variance;
}

/// Joins the clusters that are nearer to each other than `alike`, but for large flat colours, and
/// then those that are missed least, until there are no more than `count`.
void JoinClusters(Clusters& clusters, size_t count, int alike) {
  double large = 0;
  for (const ColorCluster& cluster : clusters) large += 0.02 * double(cluster.nPixels);
  while (clusters.size() > 1) {
    std::vector<Rgb> means;
    for (const ColorCluster& cluster : clusters) means.push_back(ToRgb(cluster));
    std::pair<bool, double> least(true, HUGE_VAL);
    size_t kept = 0, joined = 0;
    for (size_t a = 0; a < clusters.size(); ++a)
      for (size_t b = a + 1; b < clusters.size(); ++b) {
        const int distance = SquaredDistance(means[a], means[b]);
        const auto na = double(clusters[a].nPixels), nb = double(clusters[b].nPixels);
        const bool isApart =
            distance >= alike * alike ||
            (std::min(na, nb) >= large && AreFlat(clusters[a], clusters[b], distance));
        const std::pair cost(isApart, distance * na * nb / (na + nb));
        if (cost < least) least = cost, kept = a, joined = b;
      }
    if (least.first && clusters.size() <= count) return;
    clusters[kept].Add(clusters[joined]);
    clusters.erase(clusters.begin() + long(joined));
  }
}

/// The colour lies no farther than `slack` from some mixture of the two.
bool IsMixture(const Rgb& color, const Rgb& a, const Rgb& b, int slack) {
  const double along = Dot(color - a, b - a), length = SquaredDistance(a, b);
  const double part = length > 0 ? std::clamp(along / length, 0., 1.) : 0;
  return SquaredDistance(color, a) - 2 * part * along + part * part * length <= slack * slack;
}

/// The eight pixels around it have its index. It must not lie on the picture's edge.
bool IsInside(const uint8_t* index, long width) {
  for (const long at : {-1L, 1L, -width, width, -width - 1, -width + 1, width - 1, width + 1})
    if (index[at] != *index) return false;
  return true;
}

/// The clusters of the colours that fill areas, measured inside those, and of the thin lines whose
/// colour no edge between two areas explains.
Clusters LeaveOutFringes(const JOV_Image& image, const JOV_Image& indexed) {
  constexpr int kSlack = 60;  // compression stains the edges
  Clusters all(256), inside(256);
  const long width = image.GetWidth();
  for (long y = 1; y < image.GetHeight() - 1; ++y)
    for (long x = 1; x < width - 1; ++x) {
      const uint8_t* index = indexed.GetPixelPtr(x, y);
      const ColorCluster one(Pack(image.GetPixelPtr(x, y)), 1);
      all[*index].Add(one);
      if (IsInside(index, width)) inside[*index].Add(one);
    }
  Clusters kept, thin;
  uint64_t inAreas = 0, total = 0;
  for (size_t i = 0; i < indexed.GetPalette().size(); ++i) {
    total += all[i].nPixels;
    inAreas += inside[i].nPixels;
    if (all[i].nPixels > 0)
      inside[i].nPixels * 8 >= all[i].nPixels ? kept.push_back(inside[i]) : thin.push_back(all[i]);
  }
  if (inAreas * 3 < total * 2) return {};  // a photo, where all is edge

  // The boldest first: the paler ones are then its fringes.
  const auto boldness = [areas = kept](const ColorCluster& line) {
    int least = INT32_MAX;
    for (const ColorCluster& area : areas)
      least = std::min(least, SquaredDistance(ToRgb(line), ToRgb(area)));
    return least;
  };
  std::ranges::sort(thin, std::greater(), boldness);
  for (const ColorCluster& line : thin) {
    bool explained = false;
    for (size_t a = 0; a < kept.size() && !explained; ++a)
      for (size_t b = a; b < kept.size() && !explained; ++b)
        explained = IsMixture(ToRgb(line), ToRgb(kept[a]), ToRgb(kept[b]), kSlack);
    if (!explained) kept.push_back(line);
  }
  return kept;
}

/// Halfway between black and yellow lies a colour that is nearest to red. So a pixel on an edge
/// goes to one of the areas around it, if their mixture explains it better than its own colour.
/// Beside a thin line, which fills no area, it is a mixture with the colour of a pixel next to it,
/// if that one is none itself: soft lines would be frayed.
void SettleEdges(const JOV_Image& image, JOV_Image& indexed, const Filter& filter) {
  constexpr long kReach = 3;
  constexpr int kSame = 10 * 10;
  const long width = image.GetWidth(), height = image.GetHeight();
  const JOV_Image former = indexed;
  JOV_Image areas = indexed;
  for (long y = 1; y < height - 1; ++y)
    for (long x = 1; x < width - 1; ++x)
      if (!IsInside(indexed.GetPixelPtr(x, y), width)) *areas.GetPixelPtr(x, y) = Filter::kClear;

  const auto colorOf = [&indexed](uint8_t index) { return ToRgb(indexed.GetPalette()[index]); };
  std::vector<uint8_t> around;
  for (long y = 0; y < height && !filter.IsCancelled(); ++y)
    for (long x = 0; x < width; ++x) {
      uint8_t& index = *indexed.GetPixelPtr(x, y);
      if (index == *areas.GetPixelPtr(x, y)) continue;
      around.clear();
      for (long v = std::max(y - kReach, 0L); v <= std::min(y + kReach, height - 1); ++v)
        for (long u = std::max(x - kReach, 0L); u <= std::min(x + kReach, width - 1); ++u)
          if (const uint8_t area = *areas.GetPixelPtr(u, v);
              area != Filter::kClear && std::ranges::count(around, area) == 0)
            around.push_back(area);
      if (around.empty() || std::ranges::count(around, index) > 0) continue;
      const Rgb color = ToRgb(image.GetPixelPtr(x, y));
      const int slack = int(std::sqrt(SquaredDistance(color, colorOf(index)))) + 8;
      const uint8_t nearest = std::ranges::min(
          around, {}, [&](uint8_t area) { return SquaredDistance(color, colorOf(area)); });
      const auto explains = [&](uint8_t other) {
        return IsMixture(color, colorOf(nearest), colorOf(other), slack);
      };
      if (std::ranges::any_of(around, explains)) {
        index = nearest;
        continue;
      }
      uint8_t line = index;
      int least = INT32_MAX;
      for (long v = std::max(y - 1, 0L); v <= std::min(y + 1, height - 1); ++v)
        for (long u = std::max(x - 1, 0L); u <= std::min(x + 1, width - 1); ++u) {
          const uint8_t beside = *former.GetPixelPtr(u, v);
          if (beside == index || beside == Filter::kClear || !explains(beside) ||
              SquaredDistance(ToRgb(image.GetPixelPtr(u, v)), colorOf(beside)) > kSame)
            continue;
          const int distance = SquaredDistance(color, colorOf(beside));
          if (distance < least) least = distance, line = beside;
        }
      if (line != index) index = least < SquaredDistance(color, colorOf(nearest)) ? line : nearest;
    }
}

JOV_Image QuantizeFlat(const JOV_Image& image, size_t count, const Filter& filter) {
  constexpr size_t kSamples = 400'000, kFirstClusters = 64;
  // Who asks for many colours wants fine steps between them.
  const int alike = std::min(32, int(256 / count));
  Clusters clusters = FindColorClusters(CollectColors(image, kSamples),
                                        std::min<size_t>(kFirstClusters + count, 255));
  JoinClusters(clusters, std::min<size_t>(count + 12, 255), alike);
  const JOV_Image rough = MapToPalette(image, clusters, filter);
  if (rough.IsEmpty()) return {};
  if (Clusters flat = LeaveOutFringes(image, rough); !flat.empty()) clusters = std::move(flat);
  JoinClusters(clusters, count, alike);
  JOV_Image indexed = MapToPalette(image, clusters, filter);
  if (!indexed.IsEmpty()) SettleEdges(image, indexed, filter);
  return indexed;
}

}  // namespace

JOV_Image Filter::Quantize(const JOV_Image& source) const {
  if (source.IsEmpty() || source.GetBitsPerPixel() == 8 || m_nColorCount < 1 ||
      m_nColorCount > kClear)
    return {};
  const JOV_Image smooth = m_bSmooth ? Smooth(source, *this) : JOV_Image();
  const JOV_Image& image = m_bSmooth ? smooth : source;
  const auto count = size_t(m_nColorCount);
  JOV_Image indexed =
      m_bFlatColors
          ? QuantizeFlat(image, count, *this)
          : MapToPalette(image, FindColorClusters(CollectColors(image, SIZE_MAX), count), *this);
  if (IsCancelled()) return {};
  return indexed;
}

bool Filter::Process(const JOV_Image& source, JOV_Image& result) const {
  const JOV_Image indexed = Quantize(source);
  if (indexed.IsEmpty()) return false;
  result = source;
  result.SetPalette(indexed.GetPalette());
  for (size_t i = 0, bytes = size_t(result.GetBytesPerPixel()); i < indexed.GetSize(); ++i)
    if (const uint8_t index = indexed.GetData()[i]; index != kClear)
      std::ranges::copy(ToRgb(indexed.GetPalette()[index]), result.GetData() + i * bytes);
  return true;
}
