#pragma once

#include "document/operations/sources.h"

/// Of sources on a page, one in whose place nothing is hidden that was seen when they become one
/// object: the wanted one if that will do. Null when something else lies in front of one of them
/// and behind another, so that there is no such place.
/// What the flags leave out of the sources counts as something else.
const JOV_VektObject* FindCommonPlace(Sources sources, const JOV_VektObject& wanted,
                                      unsigned flags = kCollectEditable);
