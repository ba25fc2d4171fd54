#pragma once

/// What JOV_VektObject::Draw shows, and how.
enum DrawFlags : unsigned {
  kDrawStroke = 0x1,
  kDrawFill = 0x2,

  // Which objects
  kDrawHidden = 0x10000,       // hidden ones too
  kDrawSelected = 0x200000,    // no others
  kDrawUnselected = 0x400000,  // no others

  // Other colours and widths than the objects' own
  kDrawFillColor = 0x8,     // the caller's fill colour, or black
  kDrawStrokeColor = 0x10,  // the caller's stroke colour, if there is one
  kDrawFaded = 0x20,        // fills and photos as strong as the workspace shows them
  kDrawBareCuts = 0x400,    // what is cut without paint, too
  kDrawHairline = 0x1000,   // strokes one pixel wide
  kDrawThinLines = 0x100,   // strokes without a fill at least a pixel wide
  kDrawUnstroked = 0x4000,  // objects without a stroke get a grey one
  kDrawLayerColor = 0x200,  // every outline, one pixel wide in its layer colour
  kDrawCutTypes = 0x2000,   // every outline, one pixel wide in a colour for what the cutter does
  kDrawCutTypesOnly = 0x40000,  // with the above: no broad line for the pens of drawn objects

  // Nodes, for editing
  kDrawNodes = 0x40,
  kDrawSmallNodes = 0x80,     // with the above
  kDrawOwnOutline = 0x20000,  // the one that has the nodes, in place of an attachment

  // For clipping
  kDrawOutlineOnly = 0x100000,  // adds the outlines to the context's path, and nothing is seen
  kDrawLuminance = 0x1000000,   // the lighter, the more opaque: what a mask is made of
};
