#pragma once

#include <vector>

#include "cutting/settings/profile.h"

/// Every machine that the program knows. `JOV_VektCutter(row)` makes a cutter of one.
std::vector<BrandRow> GetAllBrands();
/// Those of a branded edition, by its number; all for the others.
std::vector<BrandRow> GetBrandsOfEdition(int edition);
