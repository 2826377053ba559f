/*
 * Runs a text through parsing, checking and packing, turning a thrown fault into a line and a
 * message, and describes a finished block by unpacking it again.
 */
#include "host/display/shader/program.h"

#include "host/display/shader/code.h"

T_SHADER_BUILD AssembleShader(const char* text, size_t length)
{
    T_SHADER_BUILD build{};
    try
    {
        const T_SHADER_CODE code = ParseShaderText(text, length);
        CheckShaderCode(code);
        // Comes last, so a fault in an earlier step leaves the code empty.
        build.code = PackShaderCode(code);
    }
    catch (const T_SHADER_FAULT& fault)
    {
        build.line = fault.line;
        build.message = "line " + std::to_string(fault.line) + ": " + fault.message;
    }
    return build;
}

bool ReadShaderInfo(const void* block, size_t size, T_SHADER_INFO* info)
{
    // Unpacked into a local, so *info stays untouched when the block is refused.
    T_SHADER_CODE code;
    if (!UnpackShaderCode(block, size, &code))
        return false;
    *info = DescribeShader(code);
    return true;
}
