#include <array>

#include "formats/postscript/operators.h"

namespace ps {
namespace {

Object NewFontMatrix(VM& vm) { return StoreMatrix(Matrix3x3::Scale(0.001, 0.001), vm.NewArray(6)); }

Matrix3x3 GetFontMatrix(VM& vm, const Object& font) {
  return vm.ToValue(vm.Get(font, "FontMatrix")).GetMatrix();
}

Object Transformed(VM& vm, const Object& font, const Object& by) {
  const Object copy = vm.NewDict();
  if (font.type == Object::kDict)
    for (const auto& [key, value] : font.dict->entries) vm.Define(*copy.dict, key, value);
  const Matrix3x3 matrix =
      by.IsNumber() ? Matrix3x3::Scale(by.GetReal(), by.GetReal()) : ToMatrix(by);
  vm.Define(*copy.dict, "FontMatrix",
            StoreMatrix(GetFontMatrix(vm, font) * matrix, vm.NewArray(6)));
  return copy;
}

void DefineFont(VM& vm, Operands a) {
  if (a[1].type == Object::kDict) vm.Define(*a[1].dict, "FID", {});
  vm.Define(*vm.Get(vm.m_Resources, "Font").dict, a[0], a[1]);
  vm.Push(a[1]);
}

void CurrentFont(VM& vm, Operands) {
  const Object font = vm.GetState().font;
  vm.Push(font.type == Object::kDict ? font : FindFont(vm, vm.Name("Courier")));
}

// Half the font's size for each letter, so that what is placed by it lands nearby.
void StringWidth(VM& vm, Operands a) {
  vm.Push({a->length * 500 * GetFontMatrix(vm, vm.GetState().font).m11, 0});
}

template <int nText>
void Show(VM& vm, Operands a) {
  if (a[nText].GetText().find_first_not_of(' ') != std::string_view::npos && vm.GetPainter())
    vm.NoteGap(kGapText);
}

void CacheStatus(VM& vm, Operands) {
  for (const int64_t number : {1000L, 10000L, 1101L, 11001L, 1202L, 12002L, vm.m_nCacheLimit})
    vm.Push(Integer(number));
}

// Text is left out, and the user is told. A font is a dictionary that nothing is drawn from.
constexpr Operator kTable[] = {
    {"definefont", "xx", DefineFont},
    {"undefinefont", "x"},
    {"findfont", "x", [](VM& vm, Operands a) { vm.Push(FindFont(vm, *a)); }},
    {"composefont", "xxx", [](VM& vm, Operands a) { vm.Push(FindFont(vm, *a)); }},
    {"findencoding", "x",
     [](VM& vm, Operands a) { vm.Push(vm.Get(vm.m_SystemDict, "StandardEncoding")); }},
    {"scalefont", "xn", [](VM& vm, Operands a) { vm.Push(Transformed(vm, a[0], a[1])); }},
    {"makefont", "xm", [](VM& vm, Operands a) { vm.Push(Transformed(vm, a[0], a[1])); }},
    {"selectfont", "xx",
     [](VM& vm, Operands a) { vm.GetState().font = Transformed(vm, FindFont(vm, a[0]), a[1]); }},
    {"setfont", "x", [](VM& vm, Operands a) { vm.GetState().font = *a; }},
    {"currentfont", "", CurrentFont},
    {"rootfont", "", CurrentFont},
    {"show", "x", Show<0>},
    {"glyphshow", "x", Show<0>},
    {"ashow", "xxx", Show<2>},
    {"widthshow", "xxxx", Show<3>},
    {"awidthshow", "xxxxxx", Show<5>},
    {"kshow", "xx", Show<1>},
    {"cshow", "xx", Show<1>},
    {"xshow", "xx", Show<0>},
    {"xyshow", "xx", Show<0>},
    {"yshow", "xx", Show<0>},
    {"charpath", "xx", Show<0>},
    {"stringwidth", "x", StringWidth},
    {"cachestatus", "", CacheStatus},
    {"setcachelimit", "n", [](VM& vm, Operands a) { vm.m_nCacheLimit = a->GetInt(); }},
    {"setcachedevice", "xxxxxx"},
    {"setcachedevice2", "xxxxxxxxxx"},
    {"setcharwidth", "xx"},
    {"fontmatrixkludge", "", [](VM& vm, Operands a) { vm.Push(NewFontMatrix(vm)); }},
};

}  // namespace

constinit const OperatorTable kFontOperators = kTable;

Object FindFont(VM& vm, const Object& key) {
  Dict& fonts = *vm.Get(vm.m_Resources, "Font").dict;
  if (const Object* known = fonts.Lookup(vm.ToKey(key))) return *known;
  const Object font = vm.NewDict();
  Dict& dict = *font.dict;
  vm.Define(dict, "FontName", key);
  vm.Define(dict, "FontType", Integer(1));
  vm.Define(dict, "PaintType", Integer(0));
  vm.Define(dict, "FID", {});
  vm.Define(dict, "FontMatrix", NewFontMatrix(vm));
  vm.Define(dict, "FontBBox", vm.NewNumbers(std::array{0.0, -250.0, 1000.0, 900.0}));
  vm.Define(dict, "Encoding", vm.Get(vm.m_SystemDict, "StandardEncoding"));
  for (const char* part : {"FontInfo", "CharStrings", "Private"})
    vm.Define(dict, part, vm.NewDict());
  vm.Define(fonts, key, font);
  return font;
}

}  // namespace ps
