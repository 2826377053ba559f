// The engine's base: memory, lists, handlers, texts, time, tasks, files, resources and scripts.
//
// Three of them carry all the rest. Most records are nodes of a list (list.h). What runs again and again is a handler
// (handler.h) in the list of one of the engine's tasks. What is loaded from disk is a resource (resource.h): found and shared
// by name, one handler a type. Texts that people write, from settings to whole levels, are scripts (script.h).
#pragma once

#include "exec/bytes.h"
#include "exec/crypt.h"
#include "exec/digest.h"
#include "exec/exec_base.h"
#include "exec/file.h"
#include "exec/handler.h"
#include "exec/language.h"
#include "exec/list.h"
#include "exec/load_queue.h"
#include "exec/log.h"
#include "exec/main_thread.h"
#include "exec/memory.h"
#include "exec/resource.h"
#include "exec/resource_file.h"
#include "exec/ring_buffer.h"
#include "exec/script.h"
#include "exec/table.h"
#include "exec/task.h"
#include "exec/text.h"
#include "exec/time.h"
#include "exec/types.h"
#include "exec/utf8.h"
