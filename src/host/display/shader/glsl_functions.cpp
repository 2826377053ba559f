/*
 * Keeps helper functions in GLSL and hands out just those that a generated text needs. They give
 * finite answers where plain GLSL would not: reciprocal(0.0) is 3.402823e38. The names in the
 * table keep their opening parenthesis, so a call of "logarithmParts(" isn't taken for one of
 * "logarithm(".
 */
#include "host/display/shader/glsl_functions.h"

#include <iterator>

namespace {

// A function may call those above it.
constexpr struct { const char* name; const char* text; } functions[] = {
    {"reciprocal(", R"(
float reciprocal(float x) { return x == 0.0 ? 3.402823e38 : 1.0 / x; }
)"},
    {"reciprocalRoot(", R"(
float reciprocalRoot(float x) { return x == 0.0 ? 3.402823e38 : inversesqrt(abs(x)); }
)"},
    {"logarithm(", R"(
float logarithm(float x) { return x == 0.0 ? -3.402823e38 : log2(abs(x)); }
)"},
    {"logarithmParts(", R"(
vec4 logarithmParts(float x)
{
    if (x == 0.0)
        return vec4(-3.402823e38, 1.0, -3.402823e38, 1.0);
    float exponent = floor(log2(abs(x)));
    return vec4(exponent, abs(x) / exp2(exponent), log2(abs(x)), 1.0);
}
)"},
    // x: normal by light, y: normal by half vector, w: shininess.
    {"litFactors(", R"(
vec4 litFactors(vec4 by)
{
    float shininess = clamp(by.w, -127.9961, 127.9961);
    return vec4(1.0, max(by.x, 0.0), by.x > 0.0 && by.y > 0.0 ? pow(by.y, shininess) : 0.0, 1.0);
}
)"},
    {"bumpOffset(", R"(
vec3 bumpOffset(vec4 matrix, vec4 by) { return vec3(matrix.xy * by.x + matrix.zw * by.y, 0.0); }
)"},
    // The last three rows of a matrix product that runs over several texture stages.
    {"nextRow(", R"(
vec3 rows = vec3(0.0);
vec3 nextRow(vec4 row, vec4 by) { rows = vec3(rows.yz, dot(row.xyz, by.xyz)); return rows; }
)"},
    {"rowDepth(", R"(
float rowDepth(vec3 by) { return by.z == 0.0 ? 1.0 : clamp(by.y / by.z, 0.0, 1.0); }
)"},
    {"mirrored(", R"(
vec3 mirrored(vec3 normal, vec3 eye) { return 2.0 * dot(normal, eye) / max(dot(normal, normal), 1e-20) * normal - eye; }
)"},
};

}

std::string GlslFunctionsFor(const std::string& text)
{
    // Walks the table from its end because a function may call those above it: by the time a
    // helper is looked at, its possible callers are already in needed and are searched along with
    // the text. Putting each find in front restores the order of the table, as GLSL wants a
    // function declared before its first call.
    std::string needed;
    for (auto function = std::rbegin(functions); function != std::rend(functions); ++function)
        if (text.find(function->name) != text.npos || needed.find(function->name) != needed.npos)
            needed = function->text + needed;
    return needed;
}
