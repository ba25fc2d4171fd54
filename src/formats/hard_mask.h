#pragma once

#include <memory>

class JOV_VektObject;

/// Programs also crop by masks, or make a group see-through with one. A mask that is equally light
/// wherever it is painted shows what lies there and hides the rest, as a clip does, and a blade can
/// follow that. This makes such a clip of it; the content shines through as before. False, changing
/// nothing, for a mask that is soft anywhere, or hides all.
bool MakeClip(std::unique_ptr<JOV_VektObject>& mask, JOV_VektObject& content);
