#include "cutting/printcut/sheet_reader.h"

#include <algorithm>
#include <optional>

#include <opencv2/imgproc.hpp>

#include "document/objects/group.h"
#include "document/pictures/image_object.h"
#include "imaging/vision.h"

// The photo is straightened twice: roughly by the mat's outline, so that the marks are found along
// its edges, and then exactly by the marks, onto a canvas with 72 pixels to the inch.

namespace {

using Points = std::vector<cv::Point2f>;
using Outline = std::vector<cv::Point>;

constexpr double kInchesPerMm = 1 / 25.4;
constexpr double kPixelsPerMm = 72 * kInchesPerMm;
const cv::Size2f kCanvas(307 * kPixelsPerMm, 372 * kPixelsPerMm);

/// From four corners, clockwise from the top left, to those of a rectangle at (0, 0).
cv::Matx33d MapOnto(const Points& corners, cv::Size2f size) {
  return cv::getPerspectiveTransform(
      corners, Points{{0, 0}, {size.width, 0}, {size.width, size.height}, {0, size.height}});
}

cv::Mat Warp(const cv::Mat& picture, const cv::Matx33d& mapping, cv::Size2f size) {
  cv::Mat result;
  cv::warpPerspective(picture, result, mapping, {int(size.width), int(size.height)});
  return result;
}

cv::Mat ResizeToRows(const cv::Mat& picture, int rows) {
  cv::Mat result;
  cv::resize(picture, result,
             {std::max(1, int(double(picture.cols) * rows / picture.rows + 0.5)), rows});
  return result;
}

std::vector<Outline> FindOutlines(const cv::Mat& mask) {
  std::vector<Outline> outlines;
  cv::findContours(mask, outlines, cv::RETR_LIST, cv::CHAIN_APPROX_SIMPLE);
  return outlines;
}

Outline GetVertices(const Outline& outline, double tolerance) {
  Outline vertices;
  cv::approxPolyDP(outline, vertices, tolerance * cv::arcLength(outline, true), true);
  return vertices;
}

/// The corners of the largest outline that has four; none when there is no such one.
Points FindSheet(const cv::Mat& gray) {
  constexpr int kRows = 500;
  cv::Mat edges = ResizeToRows(gray, kRows);
  cv::GaussianBlur(edges, edges, {5, 5}, 0);
  cv::Canny(edges.clone(), edges, 30, 50);
  Outline best;
  double bestArea = 0;
  for (const Outline& outline : FindOutlines(edges)) {
    const double area = cv::contourArea(outline);
    if (area < 10 || area <= bestArea) continue;
    if (Outline vertices = GetVertices(outline, 0.02); vertices.size() == 4) {
      best = std::move(vertices);
      bestArea = area;
    }
  }
  if (best.empty()) return {};
  Points corners;
  PhotoCorners checked;
  for (const cv::Point toward : {cv::Point(-1, -1), {1, -1}, {1, 1}, {-1, 1}}) {
    const cv::Point corner = std::ranges::max(best, {}, [&](auto p) { return p.dot(toward); });
    checked[corners.size()] = {double(corner.x), double(corner.y)};
    corners.push_back(cv::Point2f(corner) * (float(gray.rows) / kRows));
  }
  return AreSheetCorners(checked) ? corners : Points();
}

/// The middles of all dark squares.
Points FindSquares(const cv::Mat& sheet) {
  Points middles;
  for (const Outline& outline : FindOutlines(sheet <= 80)) {
    if (cv::contourArea(outline) < 20) continue;
    const Outline vertices = GetVertices(outline, 0.1);
    if (vertices.size() != 4 || !cv::isContourConvex(vertices)) continue;
    const cv::Moments moments = cv::moments(outline);
    middles.emplace_back(moments.m10 / moments.m00, moments.m01 / moments.m00);
  }
  return middles;
}

struct Edge {
  bool vertical;
  bool far;         // right or bottom
  float deviation;  // of a mark from the first one, across the edge
  size_t fewest, most;
};
constexpr Edge kLeft = {true, false, 10, 3, 4}, kRight = {true, true, 10, 3, 3},
               kTop = {false, false, 5, 4, 4}, kBottom = {false, true, 10, 3, 3};

bool AreInLine(const Points& marks) {
  constexpr float kFarthest = 3;
  cv::Vec4f line;
  cv::fitLine(marks, line, cv::DIST_L2, 0, 0.01, 0.01);
  return std::ranges::all_of(marks, [&](cv::Point2f mark) {
    return std::abs((mark - cv::Point2f(line[2], line[3])).cross({line[0], line[1]})) <= kFarthest;
  });
}

/// From the top or the left on; none when they aren't what this edge has.
Points FindEdgeMarks(Points squares, cv::Size sheet, const Edge& edge) {
  constexpr float kBand = 100;
  const auto along = edge.vertical ? &cv::Point2f::y : &cv::Point2f::x;
  const auto across = edge.vertical ? &cv::Point2f::x : &cv::Point2f::y;
  const float length = float(edge.vertical ? sheet.width : sheet.height);
  std::erase_if(squares, [&](cv::Point2f square) {
    return (edge.far ? length - square.*across : square.*across) >= kBand;
  });
  if (squares.empty()) return {};
  std::ranges::sort(squares, {}, along);
  std::erase_if(squares, [&, first = squares[0]](cv::Point2f square) {
    return std::abs(square.*across - first.*across) >= edge.deviation;
  });
  const bool counted = squares.size() >= edge.fewest && squares.size() <= edge.most;
  return counted && AreInLine(squares) ? squares : Points();
}

/// From the roughly straightened sheet to the canvas.
std::optional<cv::Matx33d> ComputeCanvasTransform(const cv::Mat& sheet) {
  const Points squares = FindSquares(sheet);
  const auto find = [&](const Edge& edge) { return FindEdgeMarks(squares, sheet.size(), edge); };
  const Points left = find(kLeft), right = find(kRight), bottom = find(kBottom);
  if (left.empty() || right.empty() || bottom.empty() || find(kTop).empty()) return {};
  return MapOnto({left[0], right[0], right[2], bottom[0]}, kCanvas);
}

/// What lies inside the frame, but for 10 mm on every side; empty when a corner is missing.
cv::Rect2d FindScanArea(const cv::Mat& canvas) {
  constexpr int kZone = 73;
  enum { kTopLeft, kTopRight, kBottomLeft, kBottomRight };
  const cv::Rect zones[] = {{14, 144, kZone, kZone},
                            {792, 144, kZone, kZone},
                            {14, 918, kZone, kZone},
                            {792, 918, kZone, kZone}};
  cv::Mat mask = cv::Mat::zeros(canvas.size(), CV_8U);
  for (const cv::Rect& zone : zones) mask(zone) = 255;
  Points found;
  cv::goodFeaturesToTrack(canvas, found, 40, 0.1, 5 * kPixelsPerMm, mask);

  Points corners;
  for (const cv::Rect& zone : zones) {
    Points inside = found;
    std::erase_if(inside, [&](cv::Point2f point) { return !zone.contains(point); });
    if (inside.empty()) return {};
    corners.push_back(std::ranges::max(
        inside, {}, [](cv::Point2f point) { return cv::norm(point - cv::Point2f(439, 567)); }));
  }
  // A pixel is a third of a millimetre, and the detector's corners lie one inside.
  cv::cornerSubPix(canvas, corners, {4, 4}, {-1, -1}, {cv::TermCriteria::COUNT, 10, 0});
  constexpr double kInset = 10 * kPixelsPerMm;
  const cv::Point2f start(corners[kBottomLeft].x, corners[kTopRight].y);
  const cv::Point2f size = corners[kBottomRight] - start;
  return {start.x + kInset, start.y + kInset, size.x - 2 * kInset, size.y - 2 * kInset};
}

JOV_Image ReadInsideOfFrame(const JOV_Image& photo) {
  constexpr int kMostRows = 1500;
  cv::Mat gray = ToGrayMat(photo);
  // No mat fits into a strip, which would grow immensely on its way to the rows that are searched.
  if (gray.empty() || gray.cols > 8 * gray.rows) return {};
  const double reduction = std::min(1.0, double(kMostRows) / gray.rows);
  if (reduction < 1) gray = ResizeToRows(gray, kMostRows);

  const Points corners = FindSheet(gray);
  if (corners.empty()) return {};
  const auto side = [&](int a, int b) { return float(cv::norm(corners[a] - corners[b])); };
  const cv::Size2f size(std::max(side(0, 1), side(3, 2)), std::max(side(0, 3), side(1, 2)));
  if (std::min(size.width, size.height) < 1) return {};
  const cv::Matx33d toSheet = MapOnto(corners, size);
  const cv::Mat sheet = Warp(gray, toSheet, size);

  const std::optional<cv::Matx33d> toCanvas = ComputeCanvasTransform(sheet);
  if (!toCanvas) return {};
  const cv::Rect2d area = FindScanArea(Warp(sheet, *toCanvas, kCanvas));
  if (area.empty()) return {};

  // The colours take all steps in one.
  const double offset = (reduction - 1) / 2;
  const cv::Matx33d reduce(reduction, 0, offset, 0, reduction, offset, 0, 0, 1);
  const cv::Matx33d crop(1, 0, -area.x - 0.5, 0, 1, -area.y - 0.5, 0, 0, 1);
  return MatToImage(
      Warp(ImageToMat(photo), crop * *toCanvas * toSheet * reduce, cv::Size(area.size())));
}

}  // namespace

JOV_VektTovakPorvishReader::JOV_VektTovakPorvishReader() = default;
JOV_VektTovakPorvishReader::~JOV_VektTovakPorvishReader() = default;

bool JOV_VektTovakPorvishReader::ReadScan(const JOV_Image& photo) {
  constexpr double kSide = 263 * kInchesPerMm, kPlace = 20 * kInchesPerMm;
  auto picture = std::make_unique<JOV_VektObjectImage>();
  if (!picture->SetBitmap(ReadInsideOfFrame(photo))) return false;
  picture->ScaleBy(kSide / picture->GetSize().x, kSide / picture->GetSize().y);
  picture->SetPosition(kPlace, kPlace);
  m_pResult = std::make_unique<JOV_VektObjectGroup>();
  m_pResult->AddChild(std::move(picture));
  return true;
}
