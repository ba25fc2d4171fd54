// What a program finds defined when it starts, and how the readers of formats/paint see objects.
#include "formats/postscript/operators.h"

using namespace ps;

namespace {

// What the newer prologues of drawing programs call the operators.
constexpr std::pair<const char*, const char*> kAliases[] = {{"mo", "moveto"},
                                                            {"li", "lineto"},
                                                            {"cv", "curveto"},
                                                            {"cp", "closepath"},
                                                            {"np", "newpath"},
                                                            {"@", "stroke"},
                                                            {"ef", "eofill"},
                                                            {"colr", "setcolor"},
                                                            {"gry", "setgray"},
                                                            {"rgb", "setrgbcolor"},
                                                            {"cmyk", "setcmykcolor"},
                                                            {"lw", "setlinewidth"},
                                                            {"ct", "concat"},
                                                            {"m", "moveto"},
                                                            {"l", "lineto"},
                                                            {"L", "lineto"},
                                                            {"c", "curveto"},
                                                            {"C", "curveto"},
                                                            {"h", "closepath"},
                                                            {"H", "closepath"},
                                                            {"w", "setlinewidth"},
                                                            {"j", "setlinejoin"},
                                                            {"J", "setlinecap"},
                                                            {"M", "setmiterlimit"},
                                                            {"d", "setdash"},
                                                            {"i", "setflat"},
                                                            {"q", "gsave"},
                                                            {"Q", "grestore"},
                                                            {"CorelPtrnDoFill", "eofill"},
                                                            {"FontMatrix", "fontmatrixkludge"}};

// Each name gets an instance dictionary in m_Resources and a description under Category, which is
// itself one of them.
constexpr const char* kCategories[] = {
    "Category",     "Font",         "CIDFont",      "CMap",       "FontSet",
    "Encoding",     "Form",         "Pattern",      "ProcSet",    "ColorSpace",
    "Halftone",     "IdiomSet",     "InkParams",    "TrapParams", "ColorRendering",
    "OutputDevice", "Localization", "PDL",          "HWOptions",  "ColorSpaceFamily",
    "Filter",       "Emulator",     "IODevice",     "FMapType",   "ColorRenderingType",
    "FontType",     "FormType",     "HalftoneType", "ImageType",  "PatternType",
    "FunctionType", "ShadingType",  "TrappingType", "Generic"};

// Keys of a category's description, with the operators that do the work. The operators are looked
// up in systemdict, so they must be defined there before the descriptions are built.
constexpr std::pair<const char*, const char*> kResourceProcedures[] = {
    {"DefineResource", "defineresource"},
    {"UndefineResource", "undefineresource"},
    {"FindResource", "findresource"},
    {"ResourceStatus", "resourcestatus"},
    {"ResourceForAll", "resourceforall"}};

// In errordict each of these becomes an empty procedure, so a program can look up and run a
// handler without any effect.
constexpr const char* kErrors[] = {"handleerror", "rangecheck",      "stackunderflow", "typecheck",
                                   "undefined",   "undefinedresult", "nocurrentpoint", "limitcheck",
                                   "VMerror",     "invalidaccess",   "invalidfont",    "ioerror"};

// What every printer has for defining character maps. The maps are dropped, as text is.
constexpr char kCidProcedures[] = R"(
  /CIDInit << /begincmap {} /endcmap {} /usecmap {pop} /usefont {pop}
    [/begincodespacerange /beginbfchar /beginbfrange /begincidchar /begincidrange /beginnotdefchar
     /beginnotdefrange /beginusematrix] { {pop mark} } forall
    [/endcodespacerange /endbfchar /endbfrange /endcidchar /endcidrange /endnotdefchar
     /endnotdefrange /endusematrix] { {cleartomark} } forall
  >> /ProcSet defineresource pop)";

// Shows an object to the readers through the interface of paint::Value. Elements and entries are
// wrapped when they are asked for, one level at a time, so an array that contains itself does no
// harm at this point. The VM is held by reference and must outlive all values made from it.
class ObjectSource : public paint::Value::Source {
 public:
  ObjectSource(VM& vm, const Object& object) : m_vm(vm), m_object(object) {}

  // Booleans count as numbers too; anything else has none.
  std::optional<double> GetNumber() const override {
    if (!m_object.IsNumber() && m_object.type != Object::kBoolean) return {};
    return m_object.GetReal();
  }
  std::string GetName() const override { return std::string(m_object.GetText()); }
  size_t GetSize() const override { return m_object.GetElements().size(); }
  // The index must be below GetSize(), as nothing here checks it.
  paint::Value At(size_t index) const override { return m_vm.ToValue(m_object.elements[index]); }
  paint::Value Get(const char* key) const override { return m_vm.ToValue(m_vm.Get(m_object, key)); }
  // A dictionary answers with the bytes of its DataSource, anything else with its own. The size
  // that is asked for plays no part, so callers may get more or less than they want.
  std::string GetBytes(size_t) const override {
    const bool isDict = m_object.type == Object::kDict;
    const Object source = isDict ? m_vm.Get(m_object, "DataSource") : m_object;
    // A file stays where it is, for a shading may be painted again.
    return source.type == Object::kFile ? std::string(source.file->GetRest())
                                        : std::string(source.GetText());
  }
  // The function holds its own copy of the procedure object but just a reference to the VM. It may
  // outlive this source, not the VM; MakeCalculator therefore keeps the two together.
  paint::Procedure GetProcedure() const override {
    if (!m_object.IsProcedure()) return nullptr;
    return [&vm = m_vm, procedure = m_object](std::span<const double> in) {
      std::vector<Object> operands;
      // A palette's procedure takes its index as an integer.
      for (const double number : in) operands.push_back(vm.ToKey(Real(number)));
      return ToNumbers(vm.Call(procedure, operands));
    };
  }

 private:
  VM& m_vm;
  Object m_object;
};

// The dictionary keeps the address of the table's entry, so the tables must stay in place as long
// as the VM.
void DefineAll(VM& vm, Dict& dict, OperatorTable table) {
  for (const Operator& op : table)
    vm.Define(dict, op.name, {.type = Object::kOperator, .isExecutable = true, .op = &op});
}

}  // namespace

// Null becomes an empty value, so that an entry set to null looks to the readers like one that is
// missing.
paint::Value VM::ToValue(const Object& object) {
  Step();
  if (object.type == Object::kNull) return {};
  return paint::Value(std::make_shared<ObjectSource>(*this, object));
}

// The order matters throughout: operators come first, for the aliases and resource procedures are
// looked up among them, then the dictionaries and resources, and last the PostScript code that
// uses all of these.
void VM::SetUpDictionaries() {
  m_SystemDict = NewDict();
  Dict& system = *m_SystemDict.dict;
  for (const OperatorTable table :
       {kStackOperators, kMathOperators, kCompositeOperators, kDictOperators, kControlOperators,
        kTypeOperators, kFileOperators, kStateOperators, kColorOperators, kMatrixOperators,
        kPathOperators, kPaintOperators, kImageOperators, kFontOperators, kDeviceOperators})
    DefineAll(*this, system, table);
  // Short names are kept out of systemdict and off the dictionary stack, where names such as m or
  // l would be found by every program.
  m_pShortNames = NewDict().dict;
  DefineAll(*this, *m_pShortNames, kIllustratorOperators);
  // An alias gets the operator object itself and not its name, so it keeps its meaning when a
  // program redefines moveto.
  for (const auto& [alias, name] : kAliases) Define(*m_pShortNames, alias, Get(m_SystemDict, name));

  Define(system, "systemdict", m_SystemDict);
  for (const char* name : {"userdict", "globaldict", "errordict", "$error", "statusdict",
                           "serverdict", "FontDirectory", "GlobalFontDirectory", ".internaldict"})
    Define(system, name, NewDict(200));
  // Finds what has already been defined in systemdict, so each use must come after the definition.
  const auto named = [this](const char* name) { return Get(m_SystemDict, name); };
  // From the bottom up, as the language has it: userdict is on top, takes a program's definitions
  // and hides equal names below.
  m_DictStack = {&system, named("globaldict").dict, named("userdict").dict};
  // A second name for the same dictionary: what is defined through one is seen through the other.
  Define(system, "shareddict", named("globaldict"));
  Define(system, "SharedFontDirectory", named("GlobalFontDirectory"));
  Define(system, "true", Boolean(true));
  Define(system, "false", Boolean(false));
  Define(system, "null", {});
  Define(system, "languagelevel", Integer(3));
  Define(system, "revision", Integer(1));
  Define(system, "serialnumber", Integer(0));
  // Prologues take the version for the number of a printer's software, and shun early ones.
  Define(system, "version", NewString("3010"));
  Define(system, "product", NewString("Marlune"));
  Define(*named("statusdict").dict, "product", named("product"));
  Define(*named("statusdict").dict, "revision", named("revision"));
  Define(*named("statusdict").dict, "processcolors", Integer(3));  // or photos come in grey
  Define(*named("$error").dict, "newerror", Boolean(false));
  for (const char* error : kErrors)
    Define(*named("errordict").dict, error, NewArray(0).Executable());
  // One array serves both encodings, here and among the resources below, so a change to an element
  // through one name shows in the others. Every code starts as .notdef.
  const Object encoding = NewArray(256);
  std::ranges::fill(encoding.GetElements(), Name(".notdef"));
  Define(system, "StandardEncoding", encoding);
  Define(system, "ISOLatin1Encoding", encoding);

  m_Resources = NewDict();
  for (const char* category : kCategories) Define(*m_Resources.dict, category, NewDict());
  // Takes the place of the empty dictionary from the loop above and so must follow it. Fonts are
  // then the same whether a program looks in FontDirectory or asks for a resource.
  Define(*m_Resources.dict, "Font", named("FontDirectory"));
  // A loop of its own, because it fills the Category dictionary that the first loop has to make.
  for (const char* category : kCategories) {
    const Object description = NewDict();
    Define(*description.dict, "Category", Name(category));
    Define(*description.dict, "InstanceType", Name("InstanceType"));
    Define(*description.dict, "ResourceFileName", NewArray(0).Executable());
    for (const auto& [key, name] : kResourceProcedures) {
      // For Font, FindResource becomes { /Font findresource }: the caller has pushed a key, the
      // procedure adds the category and runs the general operator. That operator is put in as an
      // object, so redefining its name changes nothing here.
      const Object procedure = NewArray(2).Executable();
      procedure.elements[0] = Name(category);
      procedure.elements[1] = named(name);
      Define(*description.dict, key, procedure);
    }
    Define(*Get(m_Resources, "Category").dict, category, description);
  }
  for (const char* name : {"StandardEncoding", "ISOLatin1Encoding"})
    Define(*Get(m_Resources, "Encoding").dict, name, encoding);
  Define(*Get(m_Resources, "ColorRendering").dict, "DefaultColorRendering", NewDict());
  // Needs defineresource, the dictionary stack and the ProcSet category from above. Inside << >>,
  // each forall leaves its names paired with a procedure. A begin operator then swaps its count
  // for a mark, and the matching end operator clears everything down to it: 2 beginbfchar, four
  // strings, endbfchar leaves the stack as it was.
  Run(kCidProcedures);
  // The VM turns to local memory once the standard dictionaries exist. The same assignment marks
  // userdict as local, which it is in the language although it was made along with the global
  // ones.
  named("userdict").dict->isGlobal = m_bGlobal = false;
}
