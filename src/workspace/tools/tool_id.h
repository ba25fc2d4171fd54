/*
 * Takes tool ids and the text test from the document's tool data.
 */
#pragma once

#include "document/tool_data.h"

using ToolId = JOV_VektToolData::VEKT_TOOL_TYPE;

inline bool IsTextTool(ToolId id) { return JOV_VektToolData{id}.IsTextTool(); }
