// The wish to end the program that comes from outside: the close button of the host's window, or a signal.
#pragma once

// From any thread. Quits at once, unless a window holds unsaved work: then the display task closes the session first, which
// asks the user, and he may refuse.
void RequestClose();

// The same for a signal, whose sender may have no way to answer: where nobody sees the question, or while it is still open, the
// program quits and the unsaved work is lost.
void RequestTermination(bool canAsk);

// A question that was open before gets its safe answer, since the unsaved work is asked about next.
bool IsCloseWaiting();
