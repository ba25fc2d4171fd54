#pragma once

class JOV_GfxContext2d;
class JOV_VektObjectGlyph;

/// A page of small print is thousands of letters, but few different ones. On the workspace each of
/// those is drawn once and its pixels copied, to the nearest quarter of a pixel. False, drawing
/// nothing, for a letter that is large, in a short text or not in plain colours, and for any other
/// kind of drawing.
bool DrawByStamp(const JOV_VektObjectGlyph& glyph, JOV_GfxContext2d& context, unsigned flags);
