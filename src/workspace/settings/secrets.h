#pragma once

#include "foundation/string.h"

class JOV_Settings;

// Passwords and tokens among the preferences. They are enciphered under a random key that lies in a
// file of its own, which only the user can read: a copy of the preferences gives none of them away.
// A secret can be read only with the name of the owner for whom it was written.

/// Empty when there is none, or it can't be deciphered.
JOV_String ReadSecret(const JOV_Settings& store, const char* key, const JOV_String& owner);
/// An empty secret removes the key, as does one that can't be enciphered.
void WriteSecret(JOV_Settings& store, const char* key, const JOV_String& owner,
                 const JOV_String& secret);
