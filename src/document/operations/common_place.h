#pragma once

#include "document/operations/operation.h"

/// Of sources on a page, one in whose place nothing is hidden that was seen when they become one
/// object: the wanted one if that will do. Null when something else lies in front of one of them
/// and behind another, so that there is no such place.
const JOV_VektObject* FindCommonPlace(Sources sources, const JOV_VektObject& wanted);
