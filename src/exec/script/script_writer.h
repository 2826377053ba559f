// What scripts and their writer share.
#pragma once

#include "exec/script/script.h"

struct T_SCRIPT_TEXT;

void EmptyWriteList(t_sList* commands);
void SetScriptText(t_Script* script, T_SCRIPT_TEXT* text);      // takes over one use of the text
