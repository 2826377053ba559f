/*
 * Builds the GLSL text of a vertex shader for drawing without a vertex program. The order of the
 * parts matters: WritePosition declares the GLSL variables seen, normal and eye, and the parts for
 * light, fog, coordinates and point size read them. For positions already on screen these
 * variables do not exist, so such a key must not bring lights along. The varyings mask decides
 * both which outputs are declared and which are written.
 */
#include "host/display/gl/fixed_vertex.h"

#include "host/display/gl/values.h"
#include "host/display/gl/vertex_input.h"
#include "host/display/shader/program.h"

namespace
{
// The top row of the picture shows what lies above, seen along the reflected ray.
constexpr const char* SPHERE_MAP_GLSL = R"(
vec2 sphere(vec3 ray)
{
    float size = 2.0 * length(vec3(ray.xy, ray.z - 1.0));
    return vec2(0.5, 0.5) + vec2(ray.x, -ray.y) / max(size, 1.0e-6);
}
)";

class cVertexWriter
{
public:
    explicit cVertexWriter(const T_FIXED_VERTEX& key) : m_key(key) {}

    std::string Write()
    {
        WritePosition();
        WriteColours();
        WriteFog();
        WriteCoordinates();
        WritePointSize();
        return Declarations() + "void program()\n{\n" + m_body + "}\n";
    }

private:
    bool Needs(uint32_t slot) const { return m_key.varyings >> slot & 1; }
    void Line(const std::string& text) { m_body += "    " + text + "\n"; }
    void Set(uint32_t slot, const std::string& value) { Line(VaryingName(slot) + " = " + value + ";"); }

    std::string Declarations() const
    {
        std::string text = std::string(VERTEX_VALUES_GLSL) + SPHERE_MAP_GLSL;
        text += DeclareVaryings(m_key.varyings, true);
        const auto attribute = [&text](uint32_t location, const std::string& name)
        {
            text += "layout(location = " + std::to_string(location) + ") in vec4 " + name + ";\n";
        };
        attribute(ATTRIBUTE_POSITION, "place");
        attribute(ATTRIBUTE_NORMAL, "direction");
        attribute(ATTRIBUTE_DIFFUSE, "diffuse");
        attribute(ATTRIBUTE_SPECULAR, "specular");
        attribute(ATTRIBUTE_POINT_SIZE, "size");
        for (uint32_t set = 0; set < TEXTURE_STAGES; ++set)
            attribute(ATTRIBUTE_COORDINATES + set, "coordinates" + std::to_string(set));
        return text + "vec4 position;\nfloat pointSize;\n";
    }

    void WritePosition()
    {
        if (m_key.onScreen)
        {
            // Pixels to clip space, with the depth of the eye put back for the perspective of textures.
            Line("float w = place.w > 0.0 ? 1.0 / place.w : 1.0;");
            // In a viewport 640 wide that starts at 0, x = 320 gives 0 and x = 640 gives 1. The
            // next line turns y over because pixel rows count downwards.
            Line("vec2 clip = (place.xy - viewport.xy) / viewport.zw * 2.0 - 1.0;");
            // The factor w cancels in the later division by w, so the point stays in place while
            // the interpolation gets its perspective.
            Line("position = vec4(clip.x, -clip.y, place.z, 1.0) * w;");
            return;
        }
        Line("vec4 point = vec4(place.xyz, 1.0);");
        Line("position = worldViewProjection * point;");
        Line("vec3 seen = (worldView * point).xyz;");                   // camera space
        Line("vec3 normal = normalMatrix * direction.xyz;");
        // The lower bound keeps a zero normal at zero instead of dividing by zero.
        Line("normal *= inversesqrt(max(dot(normal, normal), 1.0e-30));");
        // With fog.w at 0 the direction is the same along z for all vertices, with 1 it is the
        // real one from the camera.
        Line("vec3 eye = normalize(mix(vec3(0.0, 0.0, 1.0), seen, fog.w));");     // from the eye to the vertex
    }

    void WriteLight(uint32_t number)
    {
        const std::string light = "lights[" + std::to_string(number) + "]";
        // The braces give each light its own scope, so that the next one can declare the same
        // names again.
        Line("{");
        if (m_key.lights[number] == LIGHT_DIRECTIONAL)
        {
            Line("vec3 towards = -" + light + ".direction.xyz;");
            Line("float strength = 1.0;");
        }
        else
        {
            Line("vec3 towards = " + light + ".place.xyz - seen;");
            Line("float away = length(towards);");
            Line("towards /= max(away, 1.0e-30);");
            Line("vec3 fading = " + light + ".attenuation.xyz;");
            // Beyond the range in place.w the light is out. Within it the divisor grows with
            // distance: factors 1, 0 and 0.01 at distance 10 give 1 + 10 * (0 + 10 * 0.01) = 2,
            // half the strength.
            Line("float strength = away > " + light +
                 ".place.w ? 0.0 : 1.0 / max(fading.x + away * (fading.y + away * fading.z), 1.0e-6);");
        }
        if (m_key.lights[number] == LIGHT_SPOT)
        {
            // Cosines of the outer and the inner half angle, 1 / their difference.
            Line("vec4 cone = " + light + ".cone;");
            // Runs from 0 at the outer cone to 1 at the inner one: cosines of 0.5 and 0.9 make the
            // scale 2.5, and a vertex at 0.7 gets 0.2 * 2.5 = 0.5.
            Line("float inside = clamp((dot(-towards, " + light + ".direction.xyz) - cone.x) * cone.z, 0.0, 1.0);");
            Line("strength *= inside > 0.0 ? pow(inside, cone.w) : 0.0;");
        }
        Line("float facing = dot(normal, towards);");
        Line("lit += strength * (" + light + ".ambient.rgb + max(facing, 0.0) * " + light + ".diffuse.rgb);");
        if (m_key.specular)
        {
            // eye points away from the viewer, so towards - eye lies halfway between the
            // directions to the light and to the viewer. The exponent travels in ambientLight.a.
            Line("float shine = max(dot(normal, normalize(towards - eye)), 0.0);");
            Line("if (facing > 0.0 && shine > 0.0) highlight += strength * pow(shine, ambientLight.a) * " + light + ".specular.rgb;");
        }
        Line("}");
    }

    void WriteColours()
    {
        if (!m_key.lighting)
        {
            if (Needs(VARYING_COLOUR))
                Set(VARYING_COLOUR, "diffuse");
            if (Needs(VARYING_COLOUR + 1))
                Set(VARYING_COLOUR + 1, "specular");
            return;
        }
        Line("vec3 lit = ambientLight.rgb, highlight = vec3(0.0);");
        for (uint32_t i = 0; i < CARD_LIGHTS && m_key.lights[i]; ++i)
            WriteLight(i);
        if (Needs(VARYING_COLOUR))
            Set(VARYING_COLOUR, "clamp(vec4(emissive.rgb + lit * diffuse.rgb, emissive.a * diffuse.a), 0.0, 1.0)");
        if (Needs(VARYING_COLOUR + 1))
            Set(VARYING_COLOUR + 1, "vec4(clamp(highlight, 0.0, 1.0), 0.0)");
    }

    void WriteFog()
    {
        if (!Needs(VARYING_FOG))
            return;
        // The factor comes from the vertex itself, in the alpha of its specular colour. It is read
        // from the attribute, since lighting writes 0 into the varying's alpha.
        if (m_key.onScreen || m_key.fogMode == FOG_NONE)
            return Set(VARYING_FOG, "vec4(specular.a)");
        Line(std::string("float far = ") + (m_key.fogByRange ? "length(seen);" : "seen.z;"));
        switch (m_key.fogMode)
        {
        case FOG_EXPONENTIAL:         return Set(VARYING_FOG, "vec4(exp(-far * fog.z))");
        case FOG_EXPONENTIAL_SQUARED: return Set(VARYING_FOG, "vec4(exp(-far * fog.z * far * fog.z))");
        // Linear fog is 1 at its start and 0 at its end: between 10 and 50 a vertex at 20 gets (50
        // - 20) / (50 - 10) = 0.75.
        default:                      return Set(VARYING_FOG, "vec4(clamp((fog.y - far) / (fog.y - fog.x), 0.0, 1.0))");
        }
    }

    // Two coordinates meet the matrix as u, v, 1, so that its third row moves them.
    std::string SourceOf(uint32_t stage, bool moves) const
    {
        const T_FIXED_COORDINATES& from = m_key.coordinates[stage];
        const std::string          set  = "coordinates" + std::to_string(from.set);
        // The key keeps the source shifted down to fit a byte, so it is shifted back to meet the
        // enum. On screen 0 is used instead, as normal, seen and eye are not declared there.
        switch (m_key.onScreen ? 0u : uint32_t{from.source} << 16)
        {
        case COORDINATES_FROM_NORMAL:   return "vec4(normal, 1.0)";
        case COORDINATES_FROM_POSITION: return "vec4(seen, 1.0)";
        case COORDINATES_FROM_MIRROR:   return "vec4(reflect(eye, normal), 1.0)";
        case COORDINATES_FROM_SPHERE:   return "vec4(sphere(reflect(eye, normal)), 0.0, 1.0)";
        default:                        return "vec4(" + set + (from.hasThree ? ".xyz, 1.0)" : moves ? ".xy, 1.0, 0.0)" : ".xy, 0.0, 1.0)");
        }
    }

    void WriteCoordinates()
    {
        for (uint32_t stage = 0; stage < TEXTURE_STAGES; ++stage)
        {
            if (!Needs(VARYING_TEXCOORD + stage))
                continue;
            const T_FIXED_COORDINATES& from = m_key.coordinates[stage];
            if (from.count == 0 || m_key.onScreen)
            {
                Set(VARYING_TEXCOORD + stage, SourceOf(stage, false));
                continue;
            }
            const std::string moved = "(textureMatrices[" + std::to_string(stage) + "] * " + SourceOf(stage, true) + ")";
            // Of three coordinates the third is the divisor, and it is copied to the fourth, where
            // the fragment half looks for it: (2, 4, 2) becomes (2, 4, 2, 2) and divides to (1, 2,
            // 1). Of four, the last is in place already.
            Set(VARYING_TEXCOORD + stage, moved + (from.projected && from.count == 3 ? ".xyzz" : ""));
        }
    }

    void WritePointSize()
    {
        Line(m_key.pointSize ? "pointSize = size.x;" : "pointSize = pointScale.w;");
        if (m_key.scalesPoints && !m_key.onScreen)
        {
            Line("float depth = length(seen);");
            // Sizes follow the viewport's height and shrink with distance: factors 0, 0 and 1 at
            // distance 10 give a tenth, so size 1 at a height of 480 becomes 48 pixels.
            Line("pointSize *= viewport.w * inversesqrt(max(pointScale.x + depth * (pointScale.y + depth * pointScale.z), 1.0e-30));");
        }
    }

    const T_FIXED_VERTEX&   m_key;
    std::string             m_body;
};
}

std::string WriteFixedVertex(const T_FIXED_VERTEX& key)
{
    return cVertexWriter(key).Write();
}
