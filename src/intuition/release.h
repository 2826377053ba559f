// Giving memory back late. A message function may close the very window, gadget or menu that called it, so what is
// closed is marked and unlinked at once, but stays readable until the outermost display pass ends.
#pragma once

#include "exec/list.h"

void FreeLater(void* block);            // engine memory
void ReleaseNode(t_Node* node);         // marks it NODE_RELEASED, unlinks it, frees it later

// Deletes a window part or display handler this way; fits as a list's destructor.
void ReleaseHandler(t_Node* handler);

void EnterDisplayPass();
void LeaveDisplayPass();                // the outermost one frees what was released
void FreeReleased();                    // at shut-down
