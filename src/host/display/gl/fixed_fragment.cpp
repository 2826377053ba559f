/*
 * Turns a key of texture stage settings into the GLSL text of a fragment shader. The stages are
 * written in order into one body and pass their results on in the GLSL variables current,
 * temporary, texel and bump. The declarations are put in front once the body is complete. They use
 * the slots from VaryingsOf, which the vertex half has to supply.
 */
#include "host/display/gl/fixed_fragment.h"

namespace
{
// A seam that wraps is crossed the short way: the coordinate that changes less between neighbouring pixels holds.
constexpr const char* WRAP_GLSL = R"(
float wrapped(float coordinate)
{
    float shifted = fract(coordinate + 0.5) - 0.5;
    return fwidth(shifted) < fwidth(coordinate) - 1.0e-5 ? shifted : coordinate;
}
)";

class cFragmentWriter
{
public:
    explicit cFragmentWriter(const T_FIXED_FRAGMENT& key) : m_key(key) {}

    std::string Write()
    {
        for (uint32_t i = 0; i < TEXTURE_STAGES && m_key.stages[i].colourOperation != STAGE_DISABLE; ++i)
            WriteStage(i);
        if (m_key.specular)
            Line("current.rgb = min(current.rgb + colour1.rgb, 1.0);");
        return Declarations() +
               "void program()\n{\n    vec4 current = colour0, temporary = vec4(0.0), texel = vec4(1.0);\n    vec2 bump = vec2(0.0);\n" +
               m_body + "    colour[0] = current;\n}\n";
    }

private:
    void Line(const std::string& text) { m_body += "    " + text + "\n"; }

    std::string Declarations() const
    {
        std::string text = DeclareVaryings(VaryingsOf(m_key), false) + WRAP_GLSL;
        for (uint32_t i = 0; i < TEXTURE_STAGES; ++i)
            if (m_key.stages[i].texture != SamplerKind::None)
                text += "layout(binding = " + std::to_string(i) + ") uniform " +
                        (m_key.stages[i].texture == SamplerKind::Cube ? "samplerCube" : "sampler2D") + " s" + std::to_string(i) + ";\n";
        return text + "vec4 colour[4];\nfloat depth;\n";
    }

    void WriteTexel(uint32_t number)
    {
        const T_FIXED_STAGE& stage = m_key.stages[number];
        // Without a texture the texel is opaque white, so modulating by it changes nothing. It has
        // to be set again because texel may still hold the previous stage's value.
        if (stage.texture == SamplerKind::None)
            return Line("texel = vec4(1.0);");
        const std::string name = VaryingName(VARYING_TEXCOORD + number);
        // Point sprites take their place from gl_PointCoord, which runs from 0 to 1 across the
        // point. VaryingsOf leaves the coordinate slots out for them, so the varying's name must
        // not get into the text.
        std::string       place = m_key.pointSprites ? "vec3(gl_PointCoord, 0.0)" : name + ".xyz";
        if (stage.projected && !m_key.pointSprites)
            place += " / " + name + ".w";
        Line("vec3 place" + std::to_string(number) + " = " + place + ";");
        // Bit 0 wraps x and bit 1 wraps y. Between neighbours at 0.95 and 0.05 the plain step is
        // 0.9; shifted they are -0.05 and 0.05, a step of 0.1, so the shifted value is taken and
        // the texture is not squeezed into the seam.
        for (uint32_t axis = 0; axis < 2; ++axis)
            if (stage.wrap >> axis & 1)
            {
                const std::string coordinate = "place" + std::to_string(number) + "." + "xy"[axis];
                Line(coordinate + " = wrapped(" + coordinate + ");");
            }
        place = "place" + std::to_string(number);
        // The offset belongs to the stage directly after the bump stage. It is added after
        // wrapping, so that the choice at the seam rests on the undisturbed coordinates.
        const bool isMoved = number > 0 && m_key.stages[number - 1].colourOperation == STAGE_BUMP_ENVIRONMENT;
        if (isMoved)
            Line(place + ".xy += bump;");
        Line("texel = texture(s" + std::to_string(number) + ", " + place + (stage.texture == SamplerKind::Cube ? "" : ".xy") + ");");
    }

    static std::string Argument(uint32_t argument, uint32_t stage)
    {
        switch (argument)
        {
        case STAGE_DIFFUSE:   return "colour0";
        case STAGE_TEXTURE:   return "texel";
        case STAGE_FACTOR:    return "textureFactor";
        case STAGE_TEMPORARY: return "temporary";
        case STAGE_CONSTANT:  return "stageConstants[" + std::to_string(stage) + "]";
        default:              return "current";
        }
    }

    // The operands are pasted without brackets. This holds because Argument returns plain names,
    // to which only a swizzle is added, and the result becomes an argument of vec4().
    static std::string Combine(uint32_t operation, const std::string& first, const std::string& second)
    {
        switch (operation)
        {
        case STAGE_SELECT_1:            return first;
        case STAGE_SELECT_2:            return second;
        case STAGE_MODULATE:            return first + " * " + second;
        case STAGE_ADD:                 return "min(" + first + " + " + second + ", 1.0)";
        case STAGE_ADD_SMOOTH:          return first + " + " + second + " - " + first + " * " + second;
        case STAGE_BLEND_FACTOR_ALPHA:  return "mix(" + second + ", " + first + ", textureFactor.a)";
        case STAGE_BLEND_CURRENT_ALPHA: return "mix(" + second + ", " + first + ", current.a)";
        default:                        return "";
        }
    }

    void WriteStage(uint32_t number)
    {
        const T_FIXED_STAGE& stage = m_key.stages[number];
        const std::string    index = std::to_string(number);
        WriteTexel(number);
        // A bump stage yields only the offset for the next stage; current and temporary stay as
        // they were. The matrix is packed into one vector: xy is scaled by the texel's red, zw by
        // its green.
        if (stage.colourOperation == STAGE_BUMP_ENVIRONMENT)
            return Line(stage.texture == SamplerKind::None
                            ? "bump = vec2(0.0);"
                            : "bump = texel.x * bumpMatrix[" + index + "].xy + texel.y * bumpMatrix[" + index + "].zw;");

        const std::string colour = Combine(stage.colourOperation, Argument(stage.colour1, number) + ".rgb",
                                           Argument(stage.colour2, number) + ".rgb");
        // vec4() needs a fourth component even if the stage leaves alpha alone, so the running
        // alpha is passed on, also into temporary.
        const std::string alpha  = stage.alphaOperation == STAGE_DISABLE || stage.alphaOperation == STAGE_BUMP_ENVIRONMENT
                                       ? "current.a"
                                       : Combine(stage.alphaOperation, Argument(stage.alpha1, number) + ".a",
                                                 Argument(stage.alpha2, number) + ".a");
        Line(std::string(stage.toTemporary ? "temporary" : "current") + " = vec4(" + colour + ", " + alpha + ");");
    }

    // Held by reference, so the key must outlive the writer; WriteFixedFragment uses the writer up
    // within one expression.
    const T_FIXED_FRAGMENT& m_key;
    std::string             m_body;
};
}

uint32_t VaryingsOf(const T_FIXED_FRAGMENT& key)
{
    // The first colour is needed even if no stage reads it, since the body starts with current =
    // colour0.
    uint32_t slots = 1u << VARYING_COLOUR;
    if (key.specular)
        slots |= 1u << (VARYING_COLOUR + 1);
    for (uint32_t i = 0; i < TEXTURE_STAGES; ++i)
        if (key.stages[i].texture != SamplerKind::None && !key.pointSprites)
            slots |= 1u << (VARYING_TEXCOORD + i);
    return slots;
}

std::string WriteFixedFragment(const T_FIXED_FRAGMENT& key)
{
    return cFragmentWriter(key).Write();
}
