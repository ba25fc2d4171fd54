#pragma once

/// What the Edit menu does. A text field that has the focus comes before the canvas: the menu's
/// commands are offered to it first, as their keys are.
enum class EditCommand { kUndo, kRedo, kCut, kCopy, kPaste, kDelete, kSelectAll };

/// False when no text field has the focus, or nothing came of the key: the command is the canvas's
/// then.
bool EditFocusedField(EditCommand command);
