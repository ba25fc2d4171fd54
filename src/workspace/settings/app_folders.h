#pragma once

#include <vector>

#include "foundation/files/path.h"

/// The folders in which the program keeps the user's things and its own.
///
///     const JOV_Path pens = JOV_VektAppFolders::Get(JOV_VektAppFolders::kPens);
///     const JOV_Path file = JOV_VektAppFolders::GetFile(JOV_VektAppFolders::kPrefs, "Colors.dat");
///
/// All of it may be called from any thread.
class JOV_VektAppFolders {
 public:
  enum Folder : int {
    kUser,  // "Nimbra" in the user's documents; those that follow lie in it
    kLogs,
    kMyProjects,
    kMyDesigns,
    kMyFonts,
    kMyPatterns,
    kMyMats,
    kDesignDownloads,
    kPatternDownloads,
    kFontDownloads,
    kProjectDownloads,
    kDesignSiteDownloads,
    kDesignSiteDownloads2,
    kRqmShapes,
    kRqmProjects,
    kPens,
    kPalettes,
    kMats,
    kGradients,
    kLineStyles,
    kPresets,
    kCutPlugins,
    kData,
    kFavorites,
    kEditionData,
    kPrefs,
    kRecovery,
    kRecent,
    kSpool,
    kShared,  // "Nimbra" in what all users share
    kSharedLibrary,
    kSharedArtwork,
    kImport,  // where other programs leave files for this one
    kTest,
    kDeliveredLibrary,  // these three came with the program
    kDeliveredPatterns,
    kDeliveredMats,
    kFolderCount,
  };

  /// The folder needn't exist.
  static JOV_Path Get(Folder folder);
  static JOV_Path GetFile(Folder folder, std::string_view name);
  /// At the start. False when one that is needed can't be made; the others are made all the same.
  static bool CreateFolders();

  /// This run's own folder, for undo steps, automatic saves and the pictures of unsaved work. It is
  /// made at the first call, can be read by the user alone and survives a crash and a restart.
  /// Empty when it can't be made.
  static JOV_Path GetWorkingFolder();
  /// At a proper end.
  static void DeleteWorkingFolder();
  /// The working folders of runs that have ended without deleting them. From then on they are this
  /// run's, so that no other offers them too; they stay whole until they are discarded.
  static std::vector<JOV_Path> ClaimStaleWorkingFolders();
  /// False for any other folder.
  static bool DiscardStaleWorkingFolder(const JOV_Path& folder);
};
