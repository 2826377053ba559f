/*
 * Finds out from a file's extension and text what kind of card program it holds, and assembles
 * texts into code. LoadGpuProgram reads a file and has ParseGpuProgramHeader set the kind;
 * BuildGpuProgram then turns such a source into a second record, whose kind is the text's plus
 * PROGRAM_BUILT. For fragment programs it also reads the text's register comments into the
 * target's constant map. Source and target must be different records, since the source's text is
 * still read after the target's has been replaced.
 */
#include "picasso/display/program_build.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>
#include <string_view>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "host/display/shader/program.h"

namespace
{
struct T_EXTENSION_KIND
{
    const char* extension;
    uint32_t    kind;
};
// Extensions are compared in upper case. VP and FP stand for ready code, so their kinds are 128 +
// 64 = 192 and 128 + 67 = 195, whatever the file contains.
constexpr T_EXTENSION_KIND EXTENSIONS[] = {
    {"C", PROGRAM_CG}, {"CG", PROGRAM_CG}, {"CPP", PROGRAM_CPP}, {"A", PROGRAM_A},
    {"VP", PROGRAM_BUILT + PROGRAM_VS_1_1}, {"FP", PROGRAM_BUILT + PROGRAM_PS_1_1},
};

struct T_PROFILE
{
    const char* name;
    uint32_t    kind;
    uint32_t    version;        // major << 8 | minor
};
// PROGRAM_PS_1_4 has no entry, so a text that names that profile gets PROGRAM_NONE, and
// GetShaderVersion answers for it separately.
constexpr T_PROFILE PROFILES[] = {
    {"vs_1_1", PROGRAM_VS_1_1, 0x101}, {"vs_2_0", PROGRAM_VS_2_0, 0x200}, {"vs_3_0", PROGRAM_VS_3_0, 0x300},
    {"ps_1_1", PROGRAM_PS_1_1, 0x101}, {"ps_1_2", PROGRAM_PS_1_2, 0x102}, {"ps_1_3", PROGRAM_PS_1_3, 0x103},
    {"ps_2_0", PROGRAM_PS_2_0, 0x200}, {"ps_2_x", PROGRAM_PS_2_X, 0x201}, {"ps_3_0", PROGRAM_PS_3_0, 0x300},
};
constexpr std::string_view PROFILE_LINE = "//profile ";
// Every name in PROFILES has this length, so the text behind the name, such as a line end, is cut
// off before the comparison.
constexpr size_t           PROFILE_NAME_LENGTH = 6;

// The profile that a text names first, or the default one of its kind.
uint32_t FindProfile(std::string_view text, char kind, uint32_t unnamed)
{
    const size_t line = text.find("//profile");
    if (line == text.npos)
        return unnamed;
    // In "//profile ps_2_0" the name starts 10 characters after the slashes. A text that ends
    // right after "//profile" would put that start beyond its end, where substr throws, hence the
    // min; the name is then empty and matches nothing.
    const std::string_view name = text.substr(std::min(line + PROFILE_LINE.size(), text.size()), PROFILE_NAME_LENGTH);
    // The first letter must suit the file's extension: vs_2_0 named in a PSH file gives
    // PROGRAM_NONE, not the default. The comparison comes first, so name[0] is not read from an
    // empty name.
    const auto profile = std::ranges::find_if(PROFILES, [&](const T_PROFILE& entry) { return name == entry.name && name[0] == kind; });
    return profile == std::end(PROFILES) ? uint32_t{PROGRAM_NONE} : profile->kind;
}

uint32_t TextKind(uint32_t kind)
{
    // Brings code and text to the same number: 199 becomes 71, PROGRAM_PS_2_0, while 71 stays as
    // it is.
    return kind >= PROGRAM_BUILT ? kind - PROGRAM_BUILT : kind;
}

bool IsAssembly(uint32_t kind)
{
    // The kinds from 64 to 73 are assembly texts; 70 lies among them but is left out because it is
    // never built.
    return kind >= PROGRAM_VS_1_1 && kind <= PROGRAM_PS_3_0 && kind != PROGRAM_PS_1_4;
}

// A code size of 0 means failure. The result is the size or -1, and the report is replaced either
// way: by the size, by the assembler's message, or by the banner when there is no message.
int32_t ReportShaderResult(STRING* report, size_t codeSize, const char* error)
{
    if (codeSize)
    {
        AllocString(report, FormatText("0 error(s), code size : %lu Bytes", static_cast<unsigned long>(codeSize)));
        return static_cast<int32_t>(codeSize);
    }
    constexpr char BANNER[] = "-------------------- Program Error !!! --------------------\n";
    AllocString(report, error && *error ? error : BANNER);
    myprintf(1, "%s", BANNER);
    // The message is passed as an argument and not as the format, so percent signs in it are
    // printed as they are.
    if (error && *error)
        myprintf(1, "%s", error);
    return -1;
}

bool StoreCode(T_GPU_PROGRAM* target, const void* code, size_t size)
{
    // The old contents go before the new memory is requested, so they are lost even when the
    // allocation fails.
    FreeString(&target->text);
    target->text.text = static_cast<char*>(AllocMem(size));
    if (!target->text.text)
        return false;
    memcpy(target->text.text, code, size);
    target->text.size = static_cast<uint32_t>(size);
    return true;
}

// Texts count their terminator.
std::string_view TextView(const T_GPU_PROGRAM* program)
{
    // strnlen stops at the terminator, or at the size when there is none. An empty record is given
    // length 0 without reading its pointer.
    return {TextOf(program->text), program->text.size ? strnlen(program->text.text, program->text.size) : 0};
}
}

STRING ProgramBuildReport;

uint32_t ParseGpuProgramHeader(const char* fileName, const char* text, size_t length)
{
    char extension[16];
    // The last point counts: "glow.v2.psh" is a PSH file. Without a point the extension is empty,
    // which matches no entry and gives PROGRAM_NONE.
    const char* point = strrchr(fileName, '.');
    snprintf(extension, sizeof(extension), "%s", point ? point + 1 : "");
    ToUpper(extension);

    const std::string_view view(text ? text : "", text ? length : 0);
    if (strcmp(extension, "VSH") == 0)
        return FindProfile(view, 'v', PROGRAM_VS_1_1);
    if (strcmp(extension, "PSH") == 0)
        return FindProfile(view, 'p', PROGRAM_PS_1_1);
    for (const T_EXTENSION_KIND& entry : EXTENSIONS)
    {
        if (strcmp(extension, entry.extension) == 0)
            return entry.kind;
    }
    return PROGRAM_NONE;
}

T_GPU_PROGRAM* LoadGpuProgram(T_GPU_PROGRAM* program, const char* path)
{
    char* text = reinterpret_cast<char*>(LoadTextFile(path));
    if (!text)
        return nullptr;
    // Asked right after the load, while the size still belongs to this file.
    const uint32_t size = GetLoadFileSize();
    T_GPU_PROGRAM* target = program ? program : AllocRecord<T_GPU_PROGRAM>();
    if (!target)
    {
        FreeMem(text);
        return nullptr;
    }
    // The old text is freed only once the new one is loaded, so a missing file leaves the caller's
    // program unchanged. The target then owns the loaded buffer, which is not copied.
    FreeString(&target->text);
    target->kind = ParseGpuProgramHeader(path, text, size);

    // The size counts the terminator, which is no part of ready code.
    target->text = {text, target->kind >= PROGRAM_BUILT ? size - 1 : size};
    return target;
}

void FreeGpuProgram(T_GPU_PROGRAM* program)
{
    FreeString(&program->text);
}

void GetShaderProfileName(uint32_t kind, char out[16])
{
    const uint32_t textKind = TextKind(kind), version = GetShaderVersion(kind);
    out[0] = 0;
    if (textKind >= PROGRAM_VS_1_1 && textKind <= PROGRAM_VS_3_0)
        snprintf(out, 16, "vs_%d_%d", int(version >> 8), int(version & 0xFF));
    else if (textKind >= PROGRAM_PS_1_1 && textKind <= PROGRAM_PS_1_3)
        snprintf(out, 16, "ps_1_3");
    else if (textKind == PROGRAM_PS_2_0 || textKind == PROGRAM_PS_2_X)
        snprintf(out, 16, "ps_2_x");
    else if (textKind == PROGRAM_PS_3_0)
        snprintf(out, 16, "ps_%d_%d", int(version >> 8), int(version & 0xFF));
}

uint32_t GetShaderVersion(uint32_t kind)
{
    if (TextKind(kind) == PROGRAM_PS_1_4)
        return 0x104;
    const auto profile = std::ranges::find(PROFILES, TextKind(kind), &T_PROFILE::kind);
    // Kinds without a profile count as version 1.1.
    return profile == std::end(PROFILES) ? 0x101 : profile->version;
}

int32_t BuildGpuProgram(const T_GPU_PROGRAM* source, T_GPU_PROGRAM* target, STRING* report)
{
    if (source->kind == PROGRAM_CG)
        return ReportShaderResult(report, 0, "There is no compiler for high-level shader source.");
    if (!IsAssembly(source->kind))
        return -1;

    const std::string_view text = TextView(source);
    const T_SHADER_BUILD   build = AssembleShader(text.data(), text.size());
    const int32_t          result = ReportShaderResult(report, build.code.size(), build.message.c_str());
    if (result < 0 || !StoreCode(target, build.code.data(), build.code.size()))
        return -1;

    target->kind = source->kind + PROGRAM_BUILT;
    // The fragment kinds start at 67, above all vertex kinds, so this one comparison picks them
    // out.
    if (source->kind >= PROGRAM_PS_1_1)
        ParseConstantRegisters(target, source);
    return result;
}

void ParseConstantRegisters(T_GPU_PROGRAM* target, const T_GPU_PROGRAM* source)
{
    memset(target->constantMap, 0, sizeof(target->constantMap));
    const std::string_view text = TextView(source);
    for (size_t at = text.find("c["); at != text.npos; at = text.find("c[", at + 1))
    {
        // The input's name lies between the two colons before the register: "//var float4 diffuse : C1 : c[5]".
        const size_t last = text.rfind(':', at);
        // Both colons must exist. A last colon at position 0 has none before it, and last - 1
        // would wrap round and search the whole text.
        const size_t first = last && last != text.npos ? text.rfind(':', last - 1) : text.npos;
        if (first == text.npos)
            continue;
        char number[32];
        // The name is cut to 31 characters so that its digits fit into number with their
        // terminator.
        GetNumbers(number, std::string(text.substr(first + 1, std::min(last - first - 1, sizeof(number) - 1))).c_str());
        const uint32_t input = ParseULong(number);
        // In the line above, C1 names input 1 and c[5] register 5, so constantMap[1] becomes 6.
        // The added 1 keeps register 0 apart from an unused input. When an input is named twice,
        // the later register stays.
        if (number[0] && input < PROGRAM_CONSTANTS)
            target->constantMap[input] = static_cast<uint32_t>(strtoul(text.data() + at + 2, nullptr, 10)) + 1;
    }
}
