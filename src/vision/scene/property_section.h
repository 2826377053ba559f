// Sections of the property text that the modelling exporter gave to an object, camera or light.
#pragma once

#include "exec/script/script.h"

struct T_SCENE_ITEM;

// Ids beside the command table's own: the section begins, the section ends.
constexpr uint16_t PROPERTIES_BEGIN = 0xFFFE;
constexpr uint16_t PROPERTIES_END   = 0xFFFF;

// Reads the section of every item of the tree, children first. Each field carries its item in user1 and the given word
// in user2. An item without the section is passed over.
void ReadObjectPropertySection(T_SCENE_ITEM* item, const char* section, const T_SCRIPT_COMMAND* commands, T_SCRIPT_CALLBACK callback,
                               uintptr_t user);
void ReadListPropertySection(t_List* items, const char* section, const T_SCRIPT_COMMAND* commands, T_SCRIPT_CALLBACK callback,
                             uintptr_t user);
