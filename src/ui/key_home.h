#pragma once

#include <vector>

class JOV_Control;
class JOV_Dialog;

/// Where the keys are. In the window around `home`, and in the floating ones that this window owns,
/// they belong to `home`, and other controls only borrow them:
///
/// - A text field has them from a click on it or its arrows until Return, or until Escape, which
///   forgets what was typed. Of the menus' keys only those of the clipboard are its own, and Undo
///   and Redo while it has something to undo or redo. After a click on its arrows, objects are
///   still copied and pasted, until something is typed.
/// - What is used with the mouse gives them back, and so does what is hidden or greyed.
/// - What was reached with Tab keeps them, until Escape.
/// - F6 takes them to each of `places` in turn, to the floating windows, and home again.
/// - The menus' keys and the letters of `home` work in all floating windows. One with a default
///   button asks a question and keeps the other keys, as a modal window does. One whose form has the
///   property `keepsKeys` keeps all but F6: who reads in it changes nothing behind it.
///
/// This lasts as long as the view of `home`. The places are the ids of views in its window.
void KeepKeysAt(JOV_Control& home, std::vector<long> places);

/// Where the keys are for `home`: the lists and sliders of a pane leave them there when they are
/// clicked, and take them by Tab only. Its fields give them back with Return.
void LeaveKeysAt(JOV_Control& home, JOV_Dialog& pane);
