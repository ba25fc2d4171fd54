#pragma once

#include <string>

/// Gives this test program folders of its own, deleted at its end, and lets it forget the desktop,
/// so that nothing touches the user's or depends on it. Called by the entry points before anything
/// else.
void UseTestHome();

/// A new empty folder below them.
std::string MakeTestFolder();
