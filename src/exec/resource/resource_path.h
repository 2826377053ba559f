// Names and paths of resources, for the sources of the resource system.
#pragma once

#include <cstdint>
#include <string>

struct T_RESOURCE_HANDLER;

std::string BareResourceName(const std::string& path);      // without folder and extension

// Where a resource of that name lies: in its type's folder with its type's extension, unless the name says otherwise.
std::string ResourcePath(const T_RESOURCE_HANDLER* handler, const char* name, uint32_t flags);
