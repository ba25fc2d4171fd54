/*
 * Finds the name to show for an object and recognizes weeding lines by theirs. GetShownName first
 * strips copy marks, then tells a given name from one that the program made. A given name is
 * translated with its numbers kept; otherwise the text, the picture's file name or a word for the
 * kind stands in.
 */
#include "document/objects/shown_name.h"

#include <algorithm>

#include "document/text/text_selection.h"
#include "foundation/localized_text.h"

namespace {

enum Texts : unsigned {
  kWeeding = 2913,
  kLayerName = 112025,
  kGroupName = 112026,
  kTextName = 112027,
  kPictureName = 112028,
  kShapeName = 112029,
};

/// Copies and parts carry numbers behind a name, as "Shadow Layer (2)".
std::string TranslateNumbered(std::string_view name) {
  std::string_view plain = name;
  while (plain.ends_with(')')) {
    const size_t number = plain.rfind(" (");
    // Only digits may stand before the last bracket: "Star (2)" loses its end, "Star (new)" is
    // kept whole.
    if (number == plain.npos ||
        plain.find_first_not_of("0123456789", number + 2) != plain.size() - 1)
      break;
    plain = plain.substr(0, number);
  }
  // The plain part is translated and the cut end put back, so "Shadow Layer (2) (3)" keeps both
  // numbers.
  return TranslateName(plain).append(name.substr(plain.size()));
}

}  // namespace

bool IsWeeding(const JOV_VektObject& object) {
  // Compares the start only, so that copies with a number behind the name are found too.
  return object.GetName().Std().starts_with(kWeedingName);
}

bool IsWeedingLine(const JOV_VektObject& object) {
  return IsWeeding(object) && object.GetAppearance().fillType == FillType::kNone;
}

bool IsWeedingFrame(const JOV_VektObject& object) {
  // One closed path among the open ones is enough.
  return IsWeedingLine(object) &&
         std::ranges::any_of(object.GetOwnPaths().GetPaths(), &JOV_VektPath::IsClosed);
}

std::string GetShownName(const JOV_VektObject& object) {
  constexpr std::string_view kCopy = " <dup>";
  std::string name = object.GetName().Std();
  // Copies of copies carry the mark several times, so it is erased until none is left.
  for (size_t at; (at = name.find(kCopy)) != name.npos;) name.erase(at, kCopy.size());
  const JOV_VektObjectGroupText* text = GetTextOf(const_cast<JOV_VektObject*>(&object));
  const bool isPicture = object.GetKind() == JOV_VektObject::kImage;
  // Pasting adds a number: "<path> (2)".
  const bool isGiven = !(name.starts_with('<') && name.find('>') != name.npos) &&
                       !name.starts_with(" (") && !(text && IsNameFromContent(name, *text));
  if (isGiven && !name.empty()) return TranslateNumbered(name);
  name = text ? text->GetText().Std() : isPicture ? object.GetSourcePath().GetFileName() : "";
  std::ranges::replace(name, '\n', ' ');
  if (!name.empty()) return name;
  // The order matters, since an object can fit more than one: weeding lines go before kinds, and a
  // text before groups.
  return JOV_String(IsWeeding(object)      ? kWeeding
                    : object.IsLayer()     ? kLayerName
                    : text                 ? kTextName
                    : object.IsGroupKind() ? kGroupName
                    : isPicture            ? kPictureName
                                           : kShapeName)
      .Std();
}
