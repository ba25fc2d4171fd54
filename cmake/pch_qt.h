// For the folders that draw on Qt.
#pragma once

#include "pch_std.h"

#include <QtWidgets>
