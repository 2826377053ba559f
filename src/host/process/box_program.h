// What the program that shows a box and the one that asks for it agree on. A process of its own can be closed at any time, needs no
// loop of the game, and stands in the way of nobody's window, lock or card.
//
//     hvn-box OWNER KIND TITLE TEXT BUTTON ...
//
// The owner is the asking program's window on the X server, or 0.
// The first button is the one for Enter; the last one is the safe answer: Escape, the close button, and the program's end.
#pragma once

constexpr char BOX_PROGRAM[] = "hvn-box";
constexpr int  BOX_ANSWERED  = 10;          // its exit code for the first button; the others follow
