// The arithmetic of the instruction set where GLSL's differs: no infinities, and what the table of instructions shares.
#pragma once

#include <string>

// Those of the functions that the text calls, ready to stand before it.
std::string GlslFunctionsFor(const std::string& text);
