// Runs translated program halves on an offscreen context and reads back what they computed.
#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "host/display/shader/program.h"

using T_VALUES = std::array<float, 4>;

class cShaderRunner
{
public:
    cShaderRunner();
    ~cShaderRunner();

    std::map<uint32_t, T_VALUES> constants;         // by register, for both kinds
    std::map<uint32_t, T_VALUES> inputs;            // vertex programs: by attribute; fragment programs: by varying slot
    T_SHADER_LINK                link{};

    // Sampler 0: two texels, 0.25 0.5 0.75 1 on the left and 1 0 0 0.5 on the right. 1: a cube, face n is (n, 0, 0, 1).
    // 2: a volume of two texels in depth, (0,1,0,1) and (0,0,1,1). 3: as 0.

    // Clip position, fog, point size, then the varyings of the given slots.
    std::vector<T_VALUES> RunVertexProgram(const char* text, std::vector<uint32_t> slots = {});

    // The colours, then the depth. A discarded pixel gives nine everywhere.
    std::vector<T_VALUES> RunFragmentProgram(const char* text);

    bool LinkPair(const char* vertexText, const char* fragmentText);

private:
    std::string  Translate(const char* text);
    unsigned     Link(const std::string& vertex, const std::string& fragment, const std::vector<const char*>& captured = {});
    void         SetConstants(unsigned binding, size_t count);

    void* m_window = nullptr;
    void* m_context = nullptr;
};
