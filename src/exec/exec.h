// The engine's base: memory, lists, handlers, texts, time, tasks, files, resources and scripts.
//
// Three of them carry all the rest. Most records are nodes of a list (list.h). What runs again and again is a handler
// (handler.h) in the list of one of the engine's tasks. What is loaded from disk is a resource (resource.h): found and shared
// by name, one handler a type. Texts that people write, from settings to whole levels, are scripts (script.h).
#pragma once

#include "exec/Platform/load_queue.h"
#include "exec/Platform/main_thread.h"
#include "exec/Platform/task.h"
#include "exec/Platform/time.h"
#include "exec/core/bytes.h"
#include "exec/core/handler.h"
#include "exec/core/list.h"
#include "exec/core/log.h"
#include "exec/core/ring_buffer.h"
#include "exec/core/table.h"
#include "exec/core/text.h"
#include "exec/core/types.h"
#include "exec/core/utf8.h"
#include "exec/exec_base.h"
#include "exec/file/crypt.h"
#include "exec/file/digest.h"
#include "exec/file/file.h"
#include "exec/hooks.h"
#include "exec/language/language.h"
#include "exec/memory/memory.h"
#include "exec/resource/resource.h"
#include "exec/resource/resource_file.h"
#include "exec/script/script.h"
