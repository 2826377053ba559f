// Where the content tools look for what a file names: among the resources of the application that the file belongs to.
#pragma once

#include <string>

#include "exec/resource/resource.h"
#include "picasso/card_options.h"

struct APPLICATION_STATE;

// How a texture or bank is opened that is to be drawn. A missing one is the tool's to report.
constexpr uint32_t OPEN_TO_DRAW = RES_OWN_NAME | RES_ACTIVATE | RES_ON_CARD | RES_CARD_ONLY | RES_QUIET;

// A file that lies among no resources keeps those of the file before it, at first the game's.
void UseResourcesBeside(APPLICATION_STATE* application, const std::string& path);

// Where a selector begins: the stored folder, but the game's in place of a missing one and of the system's own, which
// holds little. The kind is the folder below "Resources".
std::string StartFolder(const std::string& stored, const char* kind);

// How a script or scene names a file: below that folder and without extension. Empty when it lies elsewhere.
std::string NameBelow(const std::string& path, const char* folder);
