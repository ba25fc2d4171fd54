#include "formats/postscript/operators.h"

namespace ps {
namespace {

template <int nCount>
void PushProcedures(VM& vm, Operands) {
  for (int i = 0; i < nCount; ++i) vm.Push(vm.NewArray(0).Executable());
}

template <int nCount>
void PushScreens(VM& vm, Operands a) {
  for (int i = 0; i < nCount; ++i) {
    vm.Push({60, 0});
    PushProcedures<1>(vm, a);
  }
}

void PushDict(VM& vm, Operands) { vm.Push(vm.NewDict()); }

void PushHalftone(VM& vm, Operands) {
  vm.Run("<< /HalftoneType 1 /Frequency 60 /Angle 0 /SpotFunction {pop} >>");
}

void PushPageDevice(VM& vm, Operands) {
  vm.Run("<< /PageSize [612 792] /HWResolution [7200 7200] /ProcessColorModel /DeviceRGB >>");
}

void ShowPage(VM& vm, Operands) {
  if (!vm.m_bHasPages) return;
  vm.m_bQuit = vm.m_nPage++ == vm.m_nWantedPage;
  vm.Run(vm.m_bQuit ? "stop" : "initgraphics");
}

void PushFalse(VM& vm, Operands) { vm.Push(Boolean(false)); }

// There is no printer: what a program tells it is dropped, and what it asks gets a plain answer.
constexpr Operator kTable[] = {
    {"showpage", "", ShowPage},
    {"copypage", ""},
    {"erasepage", ""},
    {"nulldevice", "",
     [](VM& vm, Operands a) {
       vm.GetState().isNullDevice = true;
       vm.GetState().look.matrix = {};
     }},
    {"banddevice", "xxxx"},
    {"framedevice", "xxxx"},
    {"renderbands", "x"},
    {"setpagedevice", "d"},
    {"currentpagedevice", "", PushPageDevice},
    {"setuserparams", "d"},
    {"currentuserparams", "", PushDict},
    {"setsystemparams", "d"},
    {"currentsystemparams", "", PushDict},
    {"setscreen", "xxx"},
    {"currentscreen", "", PushScreens<1>},
    {"setcolorscreen", "xxxxxxxxxxxx"},
    {"currentcolorscreen", "", PushScreens<4>},
    {"sethalftone", "x"},
    {"currenthalftone", "", PushHalftone},
    {"settransfer", "p"},
    {"currenttransfer", "", PushProcedures<1>},
    {"setcolortransfer", "pppp"},
    {"currentcolortransfer", "", PushProcedures<4>},
    {"setblackgeneration", "p"},
    {"currentblackgeneration", "", PushProcedures<1>},
    {"setundercolorremoval", "p"},
    {"currentundercolorremoval", "", PushProcedures<1>},
    {"setcolorrendering", "d"},
    {"currentcolorrendering", "", PushDict},
    {"findcolorrendering", "t",
     [](VM& vm, Operands a) {
       vm.Push(vm.Name("DefaultColorRendering"));
       vm.Push(Boolean(false));
     }},
    {"setoverprint", "b"},
    {"currentoverprint", "", PushFalse},
    {"setsmoothness", "n"},
    {"currentsmoothness", "", [](VM& vm, Operands a) { vm.Push({0.02}); }},
    {"ucache", ""},
};

}  // namespace

constinit const OperatorTable kDeviceOperators = kTable;

}  // namespace ps
