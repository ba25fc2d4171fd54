/*
 * Decodes one binary token from the front of a text into a PostScript object. The first byte tells
 * the kind, and the kind settles how many bytes follow and how they are read. The text shrinks as
 * the helpers take from it, down to TakeBytes, which checks the length, so a token that is cut
 * short fails with syntaxerror, possibly with part of it already taken.
 */
#include <bit>

#include "formats/paint/function.h"
#include "formats/postscript/scanner.h"
#include "formats/postscript/vm.h"

namespace ps {
namespace {

using Text = std::string_view;

// In the order that gives them their numbers.
constexpr Text kSystemNames =
    "abs add aload anchorsearch and arc arcn arct arcto array ashow astore awidthshow begin bind "
    "bitshift ceiling charpath clear cleartomark clip clippath closepath concat concatmatrix copy "
    "count counttomark currentcmykcolor currentdash currentdict currentfile currentfont "
    "currentgray currentgstate currenthsbcolor currentlinecap currentlinejoin currentlinewidth "
    "currentmatrix currentpoint currentrgbcolor currentshared curveto cvi cvlit cvn cvr cvrs cvs "
    "cvx def defineusername dict div dtransform dup end eoclip eofill eoviewclip eq exch exec exit "
    "file fill findfont flattenpath floor flush flushfile for forall ge get getinterval grestore "
    "gsave gstate gt identmatrix idiv idtransform if ifelse image imagemask index ineofill infill "
    "initviewclip inueofill inufill invertmatrix itransform known le length lineto load loop lt "
    "makefont matrix maxlength mod moveto mul ne neg newpath not null or pathbbox pathforall pop "
    "print printobject put putinterval rcurveto read readhexstring readline readstring rectclip "
    "rectfill rectstroke rectviewclip repeat restore rlineto rmoveto roll rotate round save scale "
    "scalefont search selectfont setbbox setcachedevice setcachedevice2 setcharwidth setcmykcolor "
    "setdash setfont setgray setgstate sethsbcolor setlinecap setlinejoin setlinewidth setmatrix "
    "setrgbcolor setshared shareddict show showpage stop stopped store string stringwidth stroke "
    "strokepath sub systemdict token transform translate truncate type uappend ucache ueofill "
    "ufill undef upath userdict ustroke viewclip viewclippath where widthshow write writehexstring "
    "writeobject writestring wtranslation xor xshow xyshow yshow FontDirectory SharedFontDirectory "
    "Courier Courier-Bold Courier-BoldOblique Courier-Oblique Helvetica Helvetica-Bold "
    "Helvetica-BoldOblique Helvetica-Oblique Symbol Times-Bold Times-BoldItalic Times-Italic "
    "Times-Roman execuserobject currentcolor currentcolorspace currentglobal execform filter "
    "findresource globaldict makepattern setcolor setcolorspace setglobal setpagedevice setpattern";

// Number 0 is abs and 1 is add, so a name put anywhere but at the end of the list shifts all that
// follow it. Each round drops a word and its space. At the last word find gives npos, which min
// turns into the rest of the list; a number past the end thus leaves nothing and fails.
Text FindSystemName(size_t number) {
  Text names = kSystemNames;
  for (; number > 0 && !names.empty(); --number)
    names.remove_prefix(std::min(names.find(' '), names.size() - 1) + 1);
  if (names.empty()) Fail("undefined");
  return names.substr(0, names.find(' '));
}

// The result points into the caller's text, so it must be used or copied while that lives.
Text TakeBytes(Text& text, size_t count) {
  if (text.size() < count) Fail("syntaxerror");
  const Text bytes = text.substr(0, count);
  text.remove_prefix(count);
  return bytes;
}

// At most 4 bytes fit the result. ReadBits wants the high byte first, so a copy is reversed for
// the other order: 01 02 is 258, or 513 with the low byte first.
uint32_t TakeInteger(Text& text, size_t bytes, bool bLowFirst = false) {
  std::string integer(TakeBytes(text, bytes));
  if (bLowFirst) std::ranges::reverse(integer);
  return paint::ReadBits(integer, 0, 8 * bytes);
}

// How a number is written is a number itself: of bits behind the point for 32 bits, 32 more for 16
// bits, 48 and 49 for a real, and 128 more with the low byte first.
Object TakeNumber(Text& text, unsigned form) {
  // Form 40 is 16 bits with 8 behind the point, so the bytes 01 80 make 384 / 256 = 1.5. Form 160
  // is 128 + 32, a 16-bit integer with the low byte first.
  const unsigned size = form & 127, point = size % 32;
  const bool isLowFirst = form > 127;
  // Reals are tested first, or 48 would pass for 16 bits with 16 of them behind the point.
  if (size == 48 || size == 49)
    return Real(std::bit_cast<float>(TakeInteger(text, 4, isLowFirst || size == 49)));
  // The casts bring back the sign: FF FE is -2, not 65534.
  const int64_t integer = size < 32 ? int32_t(TakeInteger(text, 4, isLowFirst))
                                    : int16_t(TakeInteger(text, 2, isLowFirst));
  return point == 0 ? Integer(integer) : Real(double(integer) / double(uint64_t{1} << point));
}

}  // namespace

Object ReadBinaryToken(VM& vm, Text& text) {
  enum : uint8_t { kByte = 136, kAnyNumber = 137, kBoolean = 141, kShortString, kString };
  enum : uint8_t { kName = 145, kExecutableName = 146, kNumbers = 149 };
  // 136 and 137 have cases of their own below, so their zeros just keep the places of the later
  // ones: 138 finds form 48 at index 6.
  constexpr uint8_t kForms[] = {0, 128, 32, 160, 0, 0, 48, 176, 49};  // of the numbers from 132 on
  const auto kind = uint8_t(TakeInteger(text, 1));
  switch (kind) {
    case kByte:
      return Integer(int8_t(TakeInteger(text, 1)));
    case kAnyNumber:
      return TakeNumber(text, unsigned(TakeInteger(text, 1)));
    case kBoolean:
      return Boolean(TakeInteger(text, 1) != 0);
    case kShortString:
      // The inner call takes the length byte first, and the outer one then sees the same text
      // without it.
      return vm.NewString(TakeBytes(text, TakeInteger(text, 1)));
    case kString:
    case kString + 1:
      return vm.NewString(TakeBytes(text, TakeInteger(text, 2, kind > kString)));
    case kName:
    case kExecutableName: {
      const Object name = vm.Name(FindSystemName(TakeInteger(text, 1)));
      return kind == kName ? name : name.Executable();
    }
    case kNumbers: {
      // The form stands before the count because it settles the byte order of the count as well as
      // of the elements.
      const auto form = unsigned(TakeInteger(text, 1));
      const Object array = vm.NewArray(TakeInteger(text, 2, form > 127));
      for (Object& element : array.GetElements()) element = TakeNumber(text, form);
      return array;
    }
    default:
      if (kind < 132 || kind > 140) Fail("syntaxerror");
      return TakeNumber(text, kForms[kind - 132]);
  }
}

}  // namespace ps
