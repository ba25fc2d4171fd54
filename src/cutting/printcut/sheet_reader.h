#pragma once

#include <memory>

class JOV_Image;
class JOV_VektObjectGroup;

/// Reads the photo of a scanning mat: 307 by 372 mm between the dark squares along its edges, with
/// a frame of 283 mm around what lies on it. Any thread.
class JOV_VektTovakPorvishReader {
 public:
  JOV_VektTovakPorvishReader();
  ~JOV_VektTovakPorvishReader();

  /// False when the mat, its marks or its frame aren't found.
  bool ReadScan(const JOV_Image& photo);

  /// One picture of what is inside the frame, in the size and place that it has on the mat.
  std::unique_ptr<JOV_VektObjectGroup> m_pResult;
};
