/*
 * Gathers the rows of all brand families into one list, in the order of the families, and narrows
 * that list for a branded edition by how the identifiers begin.
 */
#include "cutting/models/catalogue.h"

#include "cutting/models/brands/families.h"

std::vector<BrandRow> GetAllBrands() {
  BrandRows all;
  for (const auto family :
       {GetBrenmoorBrands, GetCraftCutterBrands, GetKnkBrands, GetRollCutterBrands,
        GetSignPlotterBrandsAToK, GetSignPlotterBrandsLToZ, GetSilhouetteBrands, GetSizzixBrands,
        GetSkyCutBrands, GetTovakBrands, GetUlgroveBrands})
    for (BrandRow& row : family()) all.push_back(std::move(row));
  return all;
}

std::vector<BrandRow> GetBrandsOfEdition(int edition) {
  // What the identifiers of an edition's own brand begin with.
  constexpr const char* kOwnBrands[] = {"", "tovak", "drellis", "", "ambrey", "", "", "ulgrove"};
  // The cast makes a negative edition huge, so one comparison guards both ends of the table.
  const char* own = size_t(edition) < std::size(kOwnBrands) ? kOwnBrands[edition] : "";
  BrandRows rows = GetAllBrands();
  std::erase_if(rows, [&](const BrandRow& row) {
    return !std::string_view(row.identifier).starts_with(own);
  });
  return rows;
}
