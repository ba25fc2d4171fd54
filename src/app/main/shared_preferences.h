#pragma once

class JOV_Path;

/// The copy of the preferences with which the other users of a machine start.
JOV_Path GetSharedPreferencesFile();
/// Writes it, without accounts and passwords, for its owner alone to change.
bool SharePreferences();
/// For a user who has no preferences yet.
void AdoptSharedPreferences();
