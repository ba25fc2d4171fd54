#pragma once

class JOV_VektObjectGroupText;
class Workspace;

// New letters look as what was selected last, which is often the very shape that they lie on.

/// Makes a text of the current page black or white where it can't be told from what lies under it.
/// Beside all objects it stays as it is.
void SetOffFromGround(Workspace& workspace, JOV_VektObjectGroupText& text);
/// It still has the colour that it got so. Nobody has chosen that, and it may be unseen elsewhere.
bool IsSetOffFromGround(Workspace& workspace, const JOV_VektObjectGroupText& text);
