// For a program that runs in the background: its own end, and whether another one runs.
#pragma once

// From here on a termination signal or Ctrl+C no longer ends the program: it is only noted. An earlier one is forgotten.
void CatchTerminationSignals();
bool IsTerminationRequested();

// Of TakeInstanceLock, by whichever program. Asking never keeps anybody from taking it.
bool IsInstanceLockHeld(const char* name);
