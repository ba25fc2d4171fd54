#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "project/context.h"

class JOV_VektObject;

// Objects as text and back, in the elements of the project format: for the clipboard and for undo
// steps. Any thread.

/// They keep their places on the page, whatever groups they lie in. With a table the pictures go
/// there instead of into the text.
std::string WriteObjectsToXml(const std::vector<const JOV_VektObject*>& objects,
                              PictureTable* pictures = nullptr);

enum class ObjectIds { kFresh, kAsWritten };
/// None for a text that is damaged or of another kind.
std::vector<std::unique_ptr<JOV_VektObject>> ReadObjectsFromXml(std::string_view text,
                                                                ObjectIds ids,
                                                                PictureTable* pictures = nullptr);
