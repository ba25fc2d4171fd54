#pragma once

class JOV_VektObject;

/// QR codes and barcodes are drawn as squares that touch, or as strokes as wide as those, in one
/// shape or in hundreds. This makes each the one outline that is seen. Among other artwork only
/// what touches within one shape is united, and not where that makes a mere rectangle or one with a
/// short last row, which may be a sheet to cut apart.
void UniteModules(JOV_VektObject& artwork);
