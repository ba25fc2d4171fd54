#pragma once

#include "formats/postscript/vm.h"

// The tables of operators, one for each file in operators/, and what they lend each other.
namespace ps {

using OperatorTable = std::span<const Operator>;

extern const OperatorTable kStackOperators, kMathOperators, kCompositeOperators, kDictOperators,
    kControlOperators, kTypeOperators, kFileOperators, kStateOperators, kColorOperators,
    kMatrixOperators, kPathOperators, kPaintOperators, kImageOperators, kFontOperators,
    kDeviceOperators;
/// These are not in the system dictionary: they count only where nothing else has their name.
extern const OperatorTable kIllustratorOperators;

/// Counts the nesting of calls while it lives.
class Nested {
 public:
  explicit Nested(int& depth);
  ~Nested() { --m_nDepth; }

 private:
  int& m_nDepth;
};

Matrix3x3 ToMatrix(const Object& array);
Object StoreMatrix(const Matrix3x3& matrix, const Object& array);
paint::Numbers ToNumbers(std::span<const Object> objects);
/// Two numbers in the program's coordinates, on the page.
paint::Point ToPage(VM& vm, Operands xy);
/// In the program's coordinates.
paint::Point GetCurrentPoint(VM& vm);
/// These leave the path.
void FillPath(VM& vm, ObjectFillRule rule);
void StrokePath(VM& vm);
void ClipToPath(VM& vm, ObjectFillRule rule);
/// Runs a program in a graphics state of its own.
void RunInState(VM& vm, const paint::State& look, const std::function<void()>& run);
/// Copies an array or string into another, and answers the part that was filled.
Object CopyInto(VM& vm, const Object& source, const Object& target, int64_t index);
/// All that a string, file or procedure yields.
std::string ReadAll(VM& vm, const Object& source);
/// Paints the picture whose dictionary is on the stack, as the procedures "img" and "beginimage" of
/// a prologue would. Its data is all that is left of the current file.
void PaintAnnouncedImage(VM& vm);
Object FindFont(VM& vm, const Object& key);

}  // namespace ps
