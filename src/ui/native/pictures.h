#pragma once

#include <QIcon>
#include <string_view>

/// The program's picture of this name (imaging/picture_table.h), sharp at every size and density
/// and in the colours of the light or dark windows it is shown in. Where the program has none, a
/// crossed box that can't be overlooked.
QIcon GetPicture(std::string_view name);
