#include "app/frame/frame_panes.h"

#include <map>

namespace {

// Made on first use: the rows register themselves before main() begins.
std::map<FramePlace, FramePaneKind>& Rows() {
  static std::map<FramePlace, FramePaneKind> rows;
  return rows;
}

}  // namespace

FramePaneRow::FramePaneRow(const FramePaneKind& row) { Rows().emplace(row.place, row); }

const FramePaneKind* FindFramePane(FramePlace place) {
  const auto found = Rows().find(place);
  return found == Rows().end() ? nullptr : &found->second;
}
