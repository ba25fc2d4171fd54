#pragma once

/// Drawing for the screen can't be cancelled, and a hostile file takes hours. While one of these
/// lives on a thread, objects that come after its time are drawn as their boxes.
class DrawingPatience {
 public:
  static constexpr double kForView = 4, kForThumbnail = 0.5;  // seconds

  explicit DrawingPatience(double seconds);
  ~DrawingPatience();
  DrawingPatience(const DrawingPatience&) = delete;

  /// And not for a file or on paper.
  static bool IsForScreen();
  /// Also when drawing is about to begin something that would take so long.
  static bool IsOver(double moreSeconds = 0);

 private:
  double m_dOuterEnd;
};
