// The wish from outside that the program ends, and whether another one runs.
#pragma once

// From here on a termination signal, a hang-up or Ctrl+C no longer ends the program: it is only noted. An earlier one is
// forgotten. A program that was started immune to hang-ups stays so.
void CatchTerminationSignals();
void ReleaseTerminationSignals();       // they end the program again

// From any thread.
void AddTerminationRequest();           // counts even if a signal has just arrived
bool IsTerminationRequested();
bool TakeTerminationRequest();          // once for each; signals that arrive together are one
void RefuseTermination();               // the user wants to go on

// Of TakeInstanceLock, by whichever program. Asking never keeps anybody from taking it.
bool IsInstanceLockHeld(const char* name);
