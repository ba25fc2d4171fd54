#include "cutting/machines/firmware.h"

#include "cutting/driver/wire.h"

std::optional<Firmware> Firmware::Parse(std::string_view file, bool bWholeRun) {
  const size_t start = file.find("PGZINGA");
  const size_t run = file.find(";;", start);
  const size_t program = file.find_first_not_of(';', run);
  if (program == file.npos || file[program] != 'P') return {};
  return Firmware{std::string(file.substr(start, run + 1 - start)),
                  std::string(file.substr(bWholeRun ? run : program - 2))};
}

bool Firmware::Upload(Wire& wire) const {
  constexpr int kGreetings = 100, kGreetingMs = 200;
  wire.DiscardReplies();
  bool bReady = false;
  for (int i = 0; i < kGreetings && !bReady && wire.CanRead(); ++i)
    bReady = (wire << sHeader).SkipPast("PGREADY", kGreetingMs);
  return bReady && (wire << sBody).SkipPast("PGOK", Wire::kSearchMs);
}
