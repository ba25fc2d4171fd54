#pragma once

class JOV_Dialog;

/// For JOV_Dialog's OnEditEnd and UpdateData, when what was typed into the control with this id
/// can't be used. The keys come back to it, its text selected, and the button whose press has ended
/// the edit does nothing, since the user didn't ask to go on with the old value.
void RefuseEdit(const JOV_Dialog& dialog, long id);
/// The same once the user has been told why. The text may have two %g for the limits, then a %s.
void RefuseInput(JOV_Dialog& dialog, long id, unsigned textId, double min = 0, double max = 0,
                 const char* unit = "");

/// During the event in which that was.
bool IsEditRefused();
