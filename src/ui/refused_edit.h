#pragma once

/// For JOV_Dialog::OnEditEnd, when what was typed can't be used: the button whose press has ended
/// the edit does nothing then, since the user didn't ask to go on with the old value.
void RefuseEdit();
