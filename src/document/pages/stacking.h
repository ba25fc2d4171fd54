#pragma once

class JOV_VektObjectRoot;
class JOV_VektSelection;

/// Brings what is selected up or down, past one neighbour or past all. An import that is selected
/// whole goes with its layer, and a copy of one passes what lies beside the import, too.
void Restack(JOV_VektObjectRoot& root, const JOV_VektSelection& selection, bool up, bool allTheWay);
