#pragma once

class JOV_VektPage;

/// Before the selection leaves its page: in the place of a layer or plain group of which some is
/// locked, its other members are selected. What is hidden goes along.
void LeaveLocked(JOV_VektPage& page);
