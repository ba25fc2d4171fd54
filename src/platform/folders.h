#pragma once

#include <string>

namespace platform {

/// The folders in which the program keeps its files. The variable MARLUNE_HOME puts them all below
/// one folder, as every test does.
enum class Folder {
  kDocuments,    // the user's documents
  kDesktop,      // the user's desktop
  kAppSupport,   // $XDG_DATA_HOME: what the program keeps for itself
  kShared,       // what all users share, kept with the former
  kPreferences,  // $XDG_CONFIG_HOME
  kTemporary,    // $XDG_STATE_HOME: private to the user; survives a crash and a restart
  kResources,    // what came with the program: texts, forms, pictures
  kApplication,  // where the program file lies
};

/// The folder's path, without a slash at its end. It is made when missing; empty when that fails,
/// with the reason in errno.
std::string GetFolder(Folder folder);

}  // namespace platform
