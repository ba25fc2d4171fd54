/*
 * Builds callable functions from PDF function dictionaries, procedures and arrays of functions.
 * ReadAny picks the reader by type and wraps the result so that inputs are held to the domain and
 * outputs to the range; stitched functions and arrays go back through Read for their parts, on one
 * shared budget. What a function needs is captured by value or shared, so it can be copied and
 * kept. ReadBits serves the samples here and also palettes and decoders.
 */
#include "formats/paint/function.h"

namespace paint {
namespace {

constexpr size_t kMostOutputs = 32;

/// Functions may name each other in circles, or a thousand times over.
struct Budget {
  int functions = 4096;
  int depth = 16;
};

Function Read(const Value& value, Budget& budget);

// Doesn't limit x. An interval without length gives to0 instead of a division by zero.
double Map(double x, double from0, double from1, double to0, double to1) {
  return from0 == from1 ? to0 : to0 + (x - from0) * (to1 - to0) / (from1 - from0);
}

Function ReadExponential(const Value& value) {
  Numbers first = value.Get("C0").GetNumbers(), last = value.Get("C1").GetNumbers();
  const size_t count = std::clamp<size_t>(std::max(first.size(), last.size()), 1, kMostOutputs);
  // What is missing runs from 0 to 1, and the longer list sets the number of outputs.
  first.resize(count, 0);
  last.resize(count, 1);
  return {[=, exponent = value.Get("N").GetNumber(1)](std::span<const double> in) {
    const double t = std::pow(NumberAt(in, 0), exponent);
    Numbers out(count);
    for (size_t i = 0; i < count; ++i) out[i] = first[i] + (last[i] - first[i]) * t;
    return out;
  }};
}

Function ReadStitched(const Value& value, const Numbers& domain, Budget& budget) {
  const Value list = value.Get("Functions");
  const Numbers encode = value.Get("Encode").GetNumbers();
  Numbers bounds = value.Get("Bounds").GetNumbers(), seams;
  if (list.GetSize() != bounds.size() + 1 || encode.size() < 2 * list.GetSize()) return {};
  // With the ends of the domain added, piece i runs from bounds[i] to bounds[i + 1].
  bounds.insert(bounds.begin(), NumberAt(domain, 0));
  bounds.push_back(NumberAt(domain, 1, 1));
  std::vector<Procedure> pieces;
  for (size_t i = 0; i < list.GetSize(); ++i) {
    Function piece = Read(list.At(i), budget);
    if (!piece) return {};
    if (i > 0) seams.push_back(bounds[i]);
    // A piece knows its seams in its own input, so they are mapped back: with encoding 0 to 1, a
    // seam at 0.5 in a piece from 0.5 to 1 lies at 0.75.
    for (const double seam : piece.seams)
      seams.push_back(Map(seam, encode[2 * i], encode[2 * i + 1], bounds[i], bounds[i + 1]));
    pieces.push_back(std::move(piece.evaluate));
  }
  // Sorting needs numbers that can be ordered, which NaN can't.
  std::erase_if(seams, [](double seam) { return !std::isfinite(seam); });
  std::ranges::sort(seams);
  return {[=](std::span<const double> in) {
            const double x = NumberAt(in, 0);
            // An input right on a bound belongs to the piece after it, and the last piece takes
            // all that is left.
            size_t i = 0;
            while (i + 1 < pieces.size() && x >= bounds[i + 1]) ++i;
            const double t = Map(x, bounds[i], bounds[i + 1], encode[2 * i], encode[2 * i + 1]);
            return pieces[i]({&t, 1});
          },
          seams};
}

Function ReadSampled(const Value& value, const Numbers& domain, const Numbers& range) {
  constexpr size_t kMostInputs = 8;
  const Numbers sizes = value.Get("Size").GetNumbers(), encode = value.Get("Encode").GetNumbers();
  const Numbers decode = value.Get("Decode") ? value.Get("Decode").GetNumbers() : range;
  const int bits = value.Get("BitsPerSample").GetInt(8);
  const size_t outputs = std::min(range.size() / 2, kMostOutputs);
  double count = 1;
  // A size below 1 makes the count infinite, which the limit below refuses.
  for (const double size : sizes) count *= size >= 1 ? size : INFINITY;
  if (sizes.empty() || sizes.size() > kMostInputs || count > 1e9 || bits < 1 || bits > 32)
    return {};
  // Shared, so that copies of the function don't copy the samples.
  const auto data = std::make_shared<const std::string>(value.GetBytes());
  return {[=](std::span<const double> in) {
    // Each corner of the cell around the input counts by how near it is.
    Numbers out(outputs);
    // Bit i of the corner chooses the sample below or above in input i, so two inputs blend four
    // samples.
    for (unsigned corner = 0; corner < 1u << sizes.size(); ++corner) {
      double weight = 1, index = 0, stride = 1;
      for (size_t i = 0; i < sizes.size() && weight > 0; stride *= sizes[i++]) {
        const double at =
            Within(Map(NumberAt(in, i), NumberAt(domain, 2 * i), NumberAt(domain, 2 * i + 1, 1),
                       NumberAt(encode, 2 * i), NumberAt(encode, 2 * i + 1, sizes[i] - 1)),
                   0, sizes[i] - 1);
        const double below = std::floor(at);
        const bool isAbove = corner >> i & 1;
        // At 2.25, sample 2 counts 0.75 and sample 3 counts 0.25. On the last sample the one above
        // weighs 0 and is never read.
        weight *= isAbove ? at - below : 1 - (at - below);
        // The first input runs fastest: with sizes 4 and 3, sample 1 of row 2 has index 1 + 2 * 4
        // = 9.
        index += (below + isAbove) * stride;
      }
      for (size_t j = 0; j < outputs && weight > 0; ++j)
        out[j] += weight * ReadBits(*data, (uint64_t(index) * outputs + j) * bits, bits);
    }
    for (size_t j = 0; j < outputs; ++j)
      out[j] = Map(out[j], 0, std::exp2(bits) - 1, NumberAt(decode, 2 * j),
                   NumberAt(decode, 2 * j + 1, 1));
    return out;
  }};
}

Function ReadOnePerOutput(const Value& list, Budget& budget) {
  // Only called for lists with at least one entry, so there is a first function to take the seams
  // from.
  std::vector<Function> functions;
  for (size_t i = 0; i < std::min(list.GetSize(), kMostOutputs); ++i)
    if (!functions.emplace_back(Read(list.At(i), budget))) return {};
  return {[functions](std::span<const double> in) {
            Numbers out;
            for (const Function& function : functions)
              for (const double number : function.evaluate(in)) out.push_back(number);
            return out;
          },
          functions[0].seams};
}

Numbers Limited(Numbers numbers, const Numbers& limits) {
  // Numbers without a pair of limits stay as they are, so an absent domain or range limits
  // nothing.
  for (size_t i = 0; i < numbers.size() && 2 * i + 1 < limits.size(); ++i)
    numbers[i] = Within(numbers[i], limits[2 * i], limits[2 * i + 1]);
  return numbers;
}

Function ReadAny(const Value& value, Budget& budget) {
  const Numbers domain = value.Get("Domain").GetNumbers(), range = value.Get("Range").GetNumbers();
  const int type = value.Get("FunctionType").GetInt(-1);
  Function function{value.GetProcedure()};
  if (!function && value.GetSize() > 0) return ReadOnePerOutput(value, budget);
  if (type == 0) function = ReadSampled(value, domain, range);
  if (type == 2) function = ReadExponential(value);
  if (type == 3) function = ReadStitched(value, domain, budget);
  if (function)
    function.evaluate = [=, plain = function.evaluate](std::span<const double> in) {
      return Limited(plain(Limited({in.begin(), in.end()}, domain)), range);
    };
  return function;
}

Function Read(const Value& value, Budget& budget) {
  // The count of functions is never given back, which stops wide trees; the depth is restored
  // after each one, as it measures only nesting.
  if (--budget.functions < 0 || budget.depth == 0) return {};
  --budget.depth;
  Function function = ReadAny(value, budget);
  ++budget.depth;
  return function;
}

}  // namespace

Function ReadFunction(const Value& value) {
  Budget budget;
  return Read(value, budget);
}

uint32_t ReadBits(std::string_view bytes, uint64_t offset, int bits) {
  const uint64_t end = (offset + bits + 7) / 8;
  if (end > bytes.size()) return 0;
  uint64_t value = 0;
  for (uint64_t i = offset / 8; i < end; ++i) value = value << 8 | uint8_t(bytes[i]);
  // Drops the bits behind the number, then masks those before it. Eight bits at offset 4 of AB CD:
  // ABCD shifted by 4 is ABC, and the mask leaves BC.
  return uint32_t(value >> (end * 8 - offset - bits) & ((uint64_t{1} << bits) - 1));
}

}  // namespace paint
