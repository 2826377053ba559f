// What an application keeps of itself from one session to the next: a block of its own and the places of its windows.
#pragma once

#include <cstdint>

#include "exec/core/list.h"
#include "exec/resource/resource.h"

struct t_Window;

enum T_SETUP_OBJECT_TYPE : uint16_t
{
    SETUP_WINDOW = 0,
    SETUP_MENU   = 1,                   // torn off
};

enum T_SETUP_COMMAND : uint16_t         // stored: the numbers are fixed
{
    SETUP_OPEN     = 0,
    SETUP_DETACH   = 2,
    SETUP_MOVE     = 4,
    SETUP_SIZE     = 5,
    SETUP_MAXIMISE = 7,
    SETUP_PRIORITY = 8,
};

struct T_AS_COMMAND
{
    uint16_t command;                   // T_SETUP_COMMAND
    uint16_t type;                      // T_SETUP_OBJECT_TYPE
    uint32_t owner;                     // SETUP_DETACH: number of the owning window
    uint32_t object;                    // number; SETUP_DETACH: the menu's item code
    int32_t  a, b;
};

struct T_SETUP_OBJECT : t_Node
{
    uint16_t  objectType;               // T_SETUP_OBJECT_TYPE
    uint16_t  id;
    t_Window* window;
};

struct T_TOOL_SETUP : T_RESOURCE
{
    T_LIST_OF<T_SETUP_OBJECT> objects;      // "Objects"
    uint32_t                  commandCount;
    T_AS_COMMAND*             commands;     // owned
    uint32_t                  openMode;     // 0 plain, 1 and 2 encrypted
    void*                     config;       // the application's block, owned; may be null
    uint32_t                  configSize;   // bytes
};

void InitToolSetups();

T_TOOL_SETUP* LoadToolSetup(const char* name, uint32_t openMode);      // null when it was never saved
T_TOOL_SETUP* OpenToolSetup(const char* name, uint32_t configSize, uint32_t openMode);     // a new one
void          ReadToolConfig(const T_TOOL_SETUP* setup, void* out, uint32_t size);         // the smaller size
void          WriteToolConfig(T_TOOL_SETUP* setup, const void* config, uint32_t size);      // in place of the old block
void          AddToolSetupObject(T_TOOL_SETUP* setup, t_Window* window, uint16_t type, uint16_t id);
void          RemoveToolSetupObject(T_TOOL_SETUP* setup, uint16_t type, uint16_t id);            // with what is stored of it
void          RemoveToolSetupObjectByObject(T_TOOL_SETUP* setup, const t_Window* window);
void          ForgetToolSetupWindow(t_Window* window);                 // when it closes

using T_SETUP_FUNCTION = void (*)(T_TOOL_SETUP* setup, const T_AS_COMMAND* command);
void ExecuteToolSetup(T_TOOL_SETUP* setup, T_SETUP_FUNCTION function);
void GenericToolSetupHandler(T_TOOL_SETUP* setup, const T_AS_COMMAND* command);
void GenericMoveTSObject(T_TOOL_SETUP* setup, const T_AS_COMMAND* command);
void GenericSizeTSObject(T_TOOL_SETUP* setup, const T_AS_COMMAND* command);
void GenericMaximizeTSObject(T_TOOL_SETUP* setup, const T_AS_COMMAND* command);
void GenericPriorityTSObject(T_TOOL_SETUP* setup, const T_AS_COMMAND* command);
void GenericDetachTSObject(T_TOOL_SETUP* setup, const T_AS_COMMAND* command);
