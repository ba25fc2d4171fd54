#include "cutting/ui/run/machine_windows.h"

#include <ranges>
#include <vector>

namespace {

// Made on first use: the rows register themselves before main() begins.
std::vector<MachineWindow>& Rows() {
  static std::vector<MachineWindow> rows;
  return rows;
}

}  // namespace

MachineWindowRow::MachineWindowRow(MachineWindow row) { Rows().push_back(row); }

const MachineWindow* FindMachineWindow(long code, const JOV_VektCutter& cutter) {
  for (const MachineWindow& row : std::views::reverse(Rows()))
    if (row.code == code && row.offered(cutter)) return &row;
  return nullptr;
}
