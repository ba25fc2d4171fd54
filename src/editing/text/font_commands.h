#pragma once

#include "document/fonts/font_list.h"

class JOV_Path;
class Workspace;

/// The program's fonts of a kind, with the user's favourites and the fonts of the open documents up
/// to date.
const JOV_FontList::Fonts& GetFonts(Workspace& workspace, JOV_FontList::Kind kind);
bool IsFavoriteFont(Workspace& workspace, const JOV_VektFontRef& font);
void SetFavoriteFont(Workspace& workspace, const JOV_VektFontRef& font, bool bFavorite);

/// For the selected texts and for new text; bold and italic stay as they are.
void ApplyFont(Workspace& workspace, JOV_VektFontRef font);

/// Looks for all fonts anew.
void ReloadFonts(Workspace& workspace);
/// Copies the fonts' files into the user's folder of fonts, and tells him so or why not.
void AddFontFiles(Workspace& workspace, const std::vector<JOV_Path>& files);

/// For a document that has just been opened: tells of each font that it has and this machine lacks,
/// and sets its letters in another one if the user wants that.
void AskForMissingFonts(Workspace& workspace);
