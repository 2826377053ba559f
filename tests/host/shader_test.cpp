// Shader programs: what texts compute when they run, what is refused and where, and code blocks as files.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstring>

#include "host/display/shader/tables.h"
#include "host/shader_runner.h"

using testing::HasSubstr;

namespace {

// One case of a table: a program text and the four components it has to leave in the examined
// output.
struct T_RUN
{
    const char* text;
    T_VALUES    expected;
};

// The tolerance is 1e-4 up to a magnitude of 1 and grows with the expected value beyond it: 123
// may be off by 0.0123.
void ExpectNear(const T_VALUES& actual, const T_VALUES& expected, const char* text)
{
    for (int i = 0; i < 4; ++i)
        EXPECT_NEAR(actual[i], expected[i], 1e-4f * std::max(1.0f, std::abs(expected[i]))) << text << "component " << i;
}

// c0 has four different components, so wrong swizzles show. c1 mixes signs and fractions. c2 to c5
// are the rows of a matrix that moves by 10, 20 and 30: with c0 and its w of 4, m4x4 gives 1 + 40,
// 2 + 80, 3 + 120 and 4.
void SetScene(cShaderRunner* runner)
{
    runner->constants = {{0, {1, 2, 3, 4}}, {1, {0.5f, -0.5f, 0.25f, 0}}, {2, {1, 0, 0, 10}}, {3, {0, 1, 0, 20}},
                         {4, {0, 0, 1, 30}}, {5, {0, 0, 0, 1}}};
}

// One line that uses the instruction; nothing for flow control, which needs more than a line.
std::string LineWith(const T_INSTRUCTION_ROW& row, bool early)
{
    const std::string name = row.name;
    // Early texture instructions write a texture register, where t3 leaves room for the stages
    // before it; mova accepts only the address register.
    std::string result = early && row.form == InstructionForm::EarlyTexture ? " t3" : name == "mova" ? " a0" : " r1";
    const char* sources[] = {", c0", ", c1", ", c2", ", c3"};
    std::string line;
    // Cases that return at once have their own syntax. The others adjust the sources and fall out
    // to the common line below.
    switch (row.form)
    {
    case InstructionForm::Nothing:      return name;
    case InstructionForm::Kill:         return name + (early ? " t3" : " r0");
    case InstructionForm::Compare:      return name + "_ne p0, c0, c1";
    case InstructionForm::Scalar:       sources[0] = ", c0.x"; sources[1] = ", c1.x"; break;
    case InstructionForm::TextureRead:  sources[0] = ", r0"; sources[1] = ", s0"; break;
    case InstructionForm::EarlyTexture:
        sources[0] = ", t0";
        // The character at index 6 is the number of matrix rows. Three rows need pads on t1 and t2
        // before the result in t3, two rows just the pad on t2. The pad instructions themselves
        // get no pads in front.
        if (name.starts_with("texm3x") && !name.ends_with("pad"))
            line = (name[6] == '3' ? "texm3x3pad t1, t0\ntexm3x3pad t2, t0\n" : "texm3x2pad t2, t0\n");
        break;
    case InstructionForm::Arithmetic: case InstructionForm::Matrix: break;
    default: return "";
    }
    line += name + result;
    // The table row decides how many of the prepared sources are used.
    for (uint32_t i = 0; i < row.sources; ++i)
        line += sources[i];
    return line;
}

}

TEST(ShaderProgram, EveryInstructionOfEveryVersionCompiles)
{
    cShaderRunner runner;
    // Only assembling, compiling and linking count here, so all inputs are zero.
    runner.inputs = {{1, {}}, {2, {}}, {3, {}}};
    for (int i = 0; i < SHADER_VERSIONS; ++i)
    {
        const ShaderVersion version = ShaderVersion(i);
        const bool early = IsEarlyFragmentVersion(version);
        // Version 3 vertex programs have to declare their position output. From there on, apart
        // from the early fragment versions, a sampler has to be declared before it is used.
        std::string text = std::string(shaderVersions[i].name) + "\n" + (version == VS_3_0 ? "dcl_position o0\n" : "") +
                           (early || i < VS_3_0 ? "" : "dcl_cube s0\n");
        // All instructions that a version has go into one program, so a single run per version
        // covers them.
        for (size_t row = 0; row < shaderInstructionCount; ++row)
            if (shaderInstructions[row].versions & Only(version))
                text += LineWith(shaderInstructions[row], early) + "\n";
        // A program that writes no position or no colour is refused. Early fragment versions have
        // no output register; their colour is what r0 holds at the end.
        text += version == VS_3_0 ? "mov o0, r1\n" : IsVertexVersion(version) ? "mov oPos, r1\n" : early ? "mov r0, r1\n" : "mov oC0, r1\n";
        if (IsVertexVersion(version))
            EXPECT_FALSE(runner.RunVertexProgram(text.c_str()).empty());
        else
            EXPECT_FALSE(runner.RunFragmentProgram(text.c_str()).empty());
    }
}

// Each text leaves its result in oT0.
TEST(ShaderProgram, VertexInstructions)
{
    // In the first text c1.yxwz is (-0.5, 0.5, 0, 0.25), and subtracting it from c0 gives (1.5,
    // 1.5, 3, 3.75). A mov to a0 rounds 0.5 down, so c[a0.x + 2] is c2; mova rounds it to 1 and
    // reads c3. Address -3 lies outside the constants and reads zero. The loop with i0 = (3, 2, 1)
    // runs three times from register 2 in steps of 1: c2 + c3 + c4 = (1, 1, 1, 60). Components of
    // oT0 that aren't written are (0, 0, 0, 1).
    const T_RUN runs[] = {
        {"vs_1_1\nmov r1, c0\nadd oT0, r1, -c1.yxwz\n", {1.5f, 1.5f, 3, 3.75f}},
        {"vs_1_1\nmov r0, c0\nmov r0.yw, c1.x\nmov oT0, r0.wzyx\n", {0.5f, 3, 0.5f, 1}},
        {"vs_1_1\nmov oT0.xy, c0\n", {1, 2, 0, 1}},
        {"vs_1_1\nm4x4 oT0, c0, c2\n", {41, 82, 123, 4}},
        {"vs_1_1\nmov r0, c0\nm3x3 r0, c0.yzxw, c2\nmov oT0, r0\n", {2, 3, 1, 4}},
        {"vs_1_1\nmov a0.x, c1.x\nmov r0, c[a0.x + 2]\nmov oT0, r0\n", {1, 0, 0, 10}},
        {"vs_1_1\ndef c7, 7, 8, 9, 10\nmov a0.x, c0.z\nmov oT0, c[4 + a0.x]\n", {7, 8, 9, 10}},
        {"vs_1_1\ndef c7, -3, 0, 0, 0\nmov a0.x, c7.x\nmov oT0, c[a0.x]\n", {0, 0, 0, 0}},
        {"vs_1_1\nrcp r0, c0.w\nrsq r0.y, c0.w\nexpp r0.z, c0.y\nslt r0.w, c0.x, c0.y\nmov oT0, r0\n", {0.25f, 0.5f, 4, 1}},
        {"vs_1_1\nexpp oT0, c1.z\n", {1, 0.25f, 1.189207f, 1}},
        {"vs_1_1\ndef c7, 0.5, 0.5, 0, 2\nlit oT0, c7\n", {1, 0.5f, 0.25f, 1}},
        {"vs_1_1\ndef c7, -0.5, 0.5, 0, 2\nlit oT0, c7\n", {1, 0, 0, 1}},
        {"vs_1_1\nmax r0, c1, c1.w\nmin r0.w, c0, c1\ndp3 r0.x, c0, c0\nmad oT0, r0, c0.x, c0.x\n", {15, 1, 1.25f, 1}},
        {"vs_1_1\ndst oT0, c0, c0.yyzw\n", {1, 4, 3, 4}},
        {"vs_2_0\ndef c7, 0, 0.5, 0, 0\npow r0.x, c0.y, c0.z\npow r0.y, c7.x, c0.y\npow r0.z, c7.x, c7.x\nabs r0.w, -c0.y\nmov oT0, r0\n", {8, 0, 1, 2}},
        {"vs_2_0\ncrs r0.xyz, c0, c0.yzxw\nnrm r1, c3\nmov r0.w, r1.w\nmov oT0, r0\n", {-7, 5, -1, 20}},
        {"vs_2_0\ndef c7, 0, 0, 0, 0\nnrm oT0, c7\n", {0, 0, 0, 0}},
        {"vs_2_0\nmov r0, c0\ndef c8, 0, 0, 0, 0\nsincos r0.xy, c8.x, c1, c2\nmov oT0, r0\n", {1, 0, 3, 4}},
        {"vs_2_0\nmova a0.xy, c1\nmov oT0, c[a0.x + 2]\n", {0, 1, 0, 20}},
        {"vs_2_0\nlrp r0, c1.x, c0, c0.wzyx\nsgn r0.w, c1.y, r1, r2\nmov oT0, r0\n", {2.5f, 2.5f, 2.5f, -1}},
        {"vs_2_0\ndefi i0, 3, 2, 1, 0\nmov r0, c1.w\nloop aL, i0\nadd r0, r0, c[aL]\nendloop\nmov oT0, r0\n", {1, 1, 1, 60}},
        {"vs_2_0\ndefi i0, 4, 0, 0, 0\ndefb b0, true\ndefb b1, false\nmov r0, c0\nrep i0\nif b0\nadd r0.x, r0, c0\nelse\nadd r0.y, r0, c0\nendif\n"
         "if !b1\nadd r0.z, r0, c0.x\nendif\nendrep\nmov oT0, r0\n", {5, 2, 7, 4}},
        {"vs_2_0\ndefb b0, true\nmov r0, c0\ncall l2\ncallnz l2, b0\ncallnz l1, !b0\nmov oT0, r0\nmov oPos, c0\nret\nlabel l1\nmov r0, c1\nret\nlabel l2\nadd r0, r0, c0.x\nret\n", {3, 4, 5, 6}},
        {"vs_2_0\ndcl_texcoord1 v5\nmov oT0, v5\n", {5, 6, 7, 8}},
    };
    cShaderRunner runner;
    SetScene(&runner);
    // Read by the last text, whose dcl names v5; attributes are set by register number.
    runner.inputs[5] = {5, 6, 7, 8};
    for (const T_RUN& run : runs)
    {
        // Most texts leave out the position, which would be refused, so it is added at the end.
        // The text with labels ends inside a subroutine, where an added line wouldn't belong to
        // the main part, so it writes its own.
        const bool hasPosition = strstr(run.text, "oPos");
        const auto results = runner.RunVertexProgram((std::string(run.text) + (hasPosition ? "" : "mov oPos, c0\n")).c_str(),
                                                     {VARYING_TEXCOORD});
        // Position, fog and point size come first, so the requested coordinates are at index 3.
        ASSERT_EQ(results.size(), 4u);
        ExpectNear(results[0], {1, 2, 3, 4}, run.text);
        ExpectNear(results[3], run.expected, run.text);
    }
}

TEST(ShaderProgram, VertexVersion3)
{
    // Two outputs share o1: xy go to coordinates 0 and zw to coordinates 1. Whatever a text writes
    // to o1.zw therefore can't appear in the examined slot, which ends in its defaults 0 and 1.
    const std::string head = "vs_3_0\ndcl_position o0\ndcl_texcoord0 o1.xy\ndcl_texcoord1 o1.zw\ndcl_psize o2\nmov o0, c0\nmov o2, c0.w\n";
    // In the second text c0 > 2 holds for z and w only. The first predicated mov leaves x and y of
    // c1; then !p0.x is true and x becomes 4, so xy is (4, -0.5). In the third, r0 starts at 1 and
    // grows by 1 until break_ge stops it at 4, long before the nine rounds end. Saturating -4
    // gives 0, and y is then 4 + 2 = 6. In the fifth, aL starts at 1, so o[aL] is o1.
    const T_RUN runs[] = {
        {"mov o1, c0\n", {1, 2, 0, 1}},
        {"setp_gt p0, c0, c0.y\nmov r0, c1\n(p0) mov r0, c0\n(!p0.x) mov r0.x, c0.w\nmov o1, r0\n", {4, -0.5f, 0, 1}},
        {"mov r0, c0_abs.x\ndefi i1, 9, 0, 1, 0\nrep i1\nadd r0, r0, c0.x\nbreak_ge r0.x, c0.w\nendrep\nmov_sat o1, -r0\nadd o1.y, r0, c0\n", {0, 6, 0, 1}},
        {"if_lt c0.x, c0.y\nmov o1, c0.w\nelse\nmov o1, c0.x\nendif\n", {4, 4, 0, 1}},
        {"defi i0, 1, 1, 0, 0\nmov o1, c0.w\nloop aL, i0\nmov o[aL], c0\nendloop\n", {1, 2, 0, 1}},
        {"dcl_2d s0\ntexldl r0, c1.w, s0\nmov o1, r0\n", {0.25f, 0.5f, 0, 1}},
    };
    cShaderRunner runner;
    SetScene(&runner);
    for (const T_RUN& run : runs)
    {
        const auto results = runner.RunVertexProgram((head + run.text).c_str(), {VARYING_TEXCOORD});
        ASSERT_EQ(results.size(), 4u);
        // The point size is c0.w, repeated in all four components by the runner's main.
        ExpectNear(results[2], {4, 4, 4, 4}, run.text);
        ExpectNear(results[3], run.expected, run.text);
    }
}

// What a vertex program leaves out must not darken or fog the picture; colours and fog are clamped before they are interpolated.
TEST(ShaderProgram, VertexOutputsAndTheirDefaults)
{
    cShaderRunner runner;
    SetScene(&runner);
    // The text writes only a position, so the three requested slots and the fog show their
    // defaults.
    auto results = runner.RunVertexProgram("vs_1_1\nmov oPos, c0\n", {VARYING_COLOUR, VARYING_COLOUR + 1, VARYING_TEXCOORD + 7});
    ASSERT_EQ(results.size(), 6u);
    ExpectNear(results[1], {1, 1, 1, 1}, "fog");
    ExpectNear(results[3], {1, 1, 1, 1}, "diffuse");
    ExpectNear(results[4], {0, 0, 0, 1}, "specular");
    ExpectNear(results[5], {0, 0, 0, 1}, "coordinates");

    // The runner only adds varyings to the link record; without this reset the slots of the first
    // run would stay in the second.
    runner.link = {};
    // Fog gets 2 and is clamped to 1, and the -0.5 in the diffuse colour becomes 0. The point size
    // of 3 isn't clamped.
    results = runner.RunVertexProgram("vs_1_1\nmov oPos, c0\nmov oD0, c1\nmov oFog.x, c0.y\nmov oPts.x, c0.z\n", {VARYING_COLOUR});
    ASSERT_EQ(results.size(), 4u);
    ExpectNear(results[1], {1, 1, 1, 1}, "fog");
    ExpectNear(results[2], {3, 3, 3, 3}, "point size");
    ExpectNear(results[3], {0.5f, 0, 0.25f, 0}, "diffuse");
}

// Colour 0 is (0.5, 0.25, 1, 0.5), colour 1 (0, 1, 0, 1); coordinates 0 name the left texel, 1 to 3 are rows of a matrix.
TEST(ShaderProgram, EarlyFragmentPrograms)
{
    // In the first text t1.rgb is v1 + v0 = (0.5, 1.25, 1); the 1.25 has to survive, as 0.5 * 1.25
    // gives the expected 0.625. cnd takes v1 because 0.5 isn't greater than 0.5, while cmp takes
    // v0 at zero. For texbem, stage 3 moves u by 1.5 * 0.5 = 0.75, from the left texel to the
    // right one. texbeml also multiplies by 2 * 0.75 + 0.25 = 1.75, alpha included, so 0.5 becomes
    // 0.875.
    const T_RUN runs[] = {
        {"ps.1.3\ntex t0\nadd t1.rgb, v1, v0\n+ mul r0.a, t0.a, v0.a\nmul r0.rgb, t0, t1\n", {0.125f, 0.625f, 0.75f, 0.5f}},
        {"ps_1_1\ntex t0\nmul r0, t0, v0\n", {0.125f, 0.125f, 0.75f, 0.5f}},
        {"ps_1_1\nmov r0, v0\nmov r0.rgb, r0.a\n+mov r0.a, r0.b\n", {0.5f, 0.5f, 0.5f, 1}},       // both read before either writes
        {"ps_1_1\nadd_x2_sat r0, v0, v1_bias\n", {0, 1, 1, 1}},
        {"ps_1_1\nmov_x4 r0, v0\nmov_d2 r0.a, r0\n", {2, 1, 4, 1}},
        {"ps_1_1\nmov r0, 1-v0\nadd r0.a, v0_bx2, v0\n", {0.5f, 0.75f, 0, 0.5f}},
        {"ps_1_1\nmov r0, -v0_bx2\n", {0, 0.5f, -1, 0}},
        {"ps_1_1\nmov r0, c0\n", {1, 1, 1, 1}},                                                  // constants end at 1
        {"ps_1_1\nmov r0, v0\ncnd r0, r0.a, v0, v1\n", {0, 1, 0, 1}},
        {"ps_1_2\nmov r0, v0_bx2\ncmp r0, r0, v0, v1\n", {0.5f, 1, 1, 0.5f}},
        {"ps_1_1\nlrp r0, v0.a, v1, v0\n", {0.25f, 0.625f, 0.5f, 0.75f}},
        {"ps_1_1\ntexcoord t1\nmov r0, t1\n", {1, 0, 0, 1}},
        {"ps_1_1\ntex t0\ntexreg2ar t3, t0\nmov r0, t3\n", {1, 0, 0, 0.5f}},
        {"ps_1_1\ntex t0\ntexbem t3, t0\nmov r0, t3\n", {1, 0, 0, 0.5f}},
        {"ps_1_1\ntex t0\ntexbeml t3, t0\nmov r0, t3\n", {1.75f, 0, 0, 0.875f}},
        {"ps_1_2\ntex t0\ntexdp3 t2, t0\nmov r0, t2\n", {0.25f, 0.25f, 0.25f, 0.25f}},
        {"ps_1_2\ntex t0\ntexm3x3pad t1, t0\ntexm3x3pad t2, t0\ntexm3x3 t3, t0\nmov r0, t3\n", {0.25f, 0.25f, 0.75f, 1}},
        {"ps_1_1\ntex t0\ntexm3x2pad t1, t0\ntexm3x2tex t2, t0\nmov r0, t2\n", {0, 1, 0, 1}},
    };
    cShaderRunner runner;
    SetScene(&runner);
    runner.inputs = {{VARYING_COLOUR, {0.5f, 0.25f, 1, 0.5f}}, {VARYING_COLOUR + 1, {0, 1, 0, 1}},
                     {0, {0.25f, 0.5f, 0, 1}}, {1, {1, 0, 0, 0}}, {2, {0, 0.5f, 0, 0}}, {3, {0, 0, 1, 1}}};
    // These programs don't declare what kind of texture a stage samples, so the link record has to
    // name it. It has to agree with what the runner bound to units 1 and 2.
    runner.link.bound[1] = SamplerKind::Cube;
    runner.link.bound[2] = SamplerKind::Volume;
    for (const T_RUN& run : runs)
    {
        const auto results = runner.RunFragmentProgram(run.text);
        // Four colours and the depth; early programs write only the first colour.
        ASSERT_EQ(results.size(), 5u);
        ExpectNear(results[0], run.expected, run.text);
    }
}

TEST(ShaderProgram, EarlyTexturesAreProjected)
{
    cShaderRunner runner;
    // Nothing is projected yet: u = 3 is clamped to the edge and finds the right texel.
    runner.inputs = {{0, {3, 2, 0, 4}}};
    ExpectNear(runner.RunFragmentProgram("ps_1_1\ntex t0\nmov r0, t0\n")[0], {1, 0, 0, 0.5f}, "wide");
    runner.inputs = {{0, {1, 2, 0, 4}}};
    // Bit 0 stands for stage 0. Its coordinates are now divided by the fourth: 1 / 4 = 0.25 names
    // the left texel, where an undivided 1 would name the right one.
    runner.link.projected = 1;
    ExpectNear(runner.RunFragmentProgram("ps_1_1\ntex t0\nmov r0, t0\n")[0], {0.25f, 0.5f, 0.75f, 1}, "divided");
}

TEST(ShaderProgram, FragmentPrograms)
{
    // texldp divides 3 by 4 and finds the right texel at 0.75. The cube lookup points mostly along
    // positive y, which is face 2. dp2add gives 0.5 * 1 + 0.25 * 2 + 1 = 2, and cmp takes c0.w for
    // green because -1 is below zero. dsx of a constant input is 0, so only c0 remains. The text
    // with vPos adds pixel (1, 2) to (0.25, 0.5), while zw come from the colour that shares v0.
    const T_RUN runs[] = {
        {"ps_2_0\ndcl t0.xy\ndcl_2d s0\ntexld r0, t0, s0\nmov oC0, r0\n", {0.25f, 0.5f, 0.75f, 1}},
        {"ps_2_0\ndcl t1\ndcl_2d s0\ntexldp r0, t1, s0\nmov oC0, r0\n", {1, 0, 0, 0.5f}},
        {"ps_2_0\ndcl t2\ndcl_cube s1\ntexld r0, t2, s1\nmov oC0, r0\n", {2, 0, 0, 1}},
        {"ps_2_0\ndcl t2\ndcl_volume s2\ntexldb r0, t2, s2\nmov oC0, r0\n", {0, 1, 0, 1}},
        {"ps_2_0\ndcl v0\ndp2add r0, v0, c0, c0.x\nmov r0.a, v0\ncmp r0.g, -c0.x, c0.x, c0.w\nmov oC0, r0\n", {2, 4, 2, 0.5f}},
        {"ps_2_0\ndef c31, 0.5, 1e-3, 2, -1.5f\nmov_sat r0, c31\nmov oC0, r0\n", {0.5f, 0.001f, 1, 0}},
        {"ps_2_x\ndcl t0\ndsx r0, t0\nif_ge c0.x, c0.x\nadd r0, r0, c0\nendif\nmov oC0, r0\n", {1, 2, 3, 4}},
        {"ps_3_0\ndcl_texcoord0 v0.xy\ndcl_color0 v0.zw\ndcl vPos.xy\ndcl vFace\nmov r0, v0\nadd r0.xy, r0, vPos\nmov oC0, r0\n", {1.25f, 2.5f, 1, 0.5f}},
        {"ps_3_0\ndcl_texcoord0 v1\ndefi i0, 1, 1, 0, 0\nloop aL, i0\nmov r0, v[aL]\nendloop\nmov oC0, r0\n", {0.25f, 0.5f, 0, 1}},
    };
    cShaderRunner runner;
    SetScene(&runner);
    // Slot 1 has a fourth coordinate other than 1 for texldp, and slot 2 serves both as a cube
    // direction and as a place in the volume.
    runner.inputs = {{VARYING_COLOUR, {0.5f, 0.25f, 1, 0.5f}}, {0, {0.25f, 0.5f, 0, 1}}, {1, {3, 2, 0, 4}}, {2, {0.1f, 1, 0.2f, 0}}};
    for (const T_RUN& run : runs)
    {
        const auto results = runner.RunFragmentProgram(run.text);
        ASSERT_EQ(results.size(), 5u);
        ExpectNear(results[0], run.expected, run.text);
    }
}

TEST(ShaderProgram, TargetsDepthAndKill)
{
    cShaderRunner runner;
    SetScene(&runner);
    runner.inputs = {{0, {0.5f, 0.5f, -0.5f, 1}}};
    // r0 is reused after it was copied to oC0, so the first target has to keep the earlier value
    // with alpha 1 while the second gets plain zeros.
    const auto results = runner.RunFragmentProgram("ps_2_x\ndef c13, 0.00000000, 1.00000000, 0, 0\nmov r0, c13.xxxy\nmov oC0, r0\nmov r0, c13.x\nmov r1, c13.xxxy\n"
                                                   "mov oC1, r0\nmov oC2, r1\nmov oDepth, c1.z\n");
    ExpectNear(results[0], {0, 0, 0, 1}, "oC0");
    ExpectNear(results[1], {0, 0, 0, 0}, "oC1");
    ExpectNear(results[2], {0, 0, 0, 1}, "oC2");
    // The runner repeats the depth in all four components of the last result.
    ExpectNear(results[4], {0.25f, 0.25f, 0.25f, 0.25f}, "depth");

    // The third coordinate is -0.5. texkill looks at it without a mask and drops the pixel, which
    // leaves the nine of the clear; with .xy it sees only 0.5 twice and the pixel stays.
    ExpectNear(runner.RunFragmentProgram("ps_2_0\ndcl t0\ntexkill t0\nmov oC0, t0\n")[0], {9, 9, 9, 9}, "killed");
    ExpectNear(runner.RunFragmentProgram("ps_2_0\ndcl t0\ntexkill t0.xy\nmov oC0, t0\n")[0], {0.5f, 0.5f, -0.5f, 1}, "kept");
    // In this version texkill tests the coordinates of its stage, without a tex before it.
    ExpectNear(runner.RunFragmentProgram("ps_1_1\ntexkill t0\nmov r0, c0\n")[0], {9, 9, 9, 9}, "killed by its coordinates");
}

// Halves link although each was written without the other: what one doesn't write, the other reads as its default.
TEST(ShaderProgram, AnyVertexHalfLinksWithAnyFragmentHalf)
{
    // The first half writes only a position; the others add coordinates, a colour or a normal that
    // some fragment halves don't read. In turn, coordinates 9 are read below but written by none
    // of these.
    const char* vertexTexts[] = {"vs_1_1\ndcl_position v0\nm4x4 oPos, v0, c18\n",
                                 "vs_2_0\ndcl_position v0\nmov oPos, v0\nmov oT3, v0\nmov oD1, v0\n",
                                 "vs_3_0\ndcl_position v0\ndcl_position o0\ndcl_normal o3\ndcl_cube s0\nmov o0, v0\ntexldl o3, c0, s0\n"};
    const char* fragmentTexts[] = {"ps_1_3\ntex t0\nmul r0, t0, v0\n",
                                   "ps_2_0\ndcl t3\ndcl v1\ndcl_2d s0\ntexld r0, t3, s0\nmad r0, r0, v1, c0\nmov oC0, r0\n",
                                   "ps_3_0\ndcl_normal v0\ndcl_texcoord9 v1\nadd oC0, v0, v1\n"};
    // One runner serves all nine pairs, since LinkPair replaces the varyings of the pair before.
    cShaderRunner runner;
    for (const char* vertex : vertexTexts)
        for (const char* fragment : fragmentTexts)
            EXPECT_TRUE(runner.LinkPair(vertex, fragment)) << vertex << fragment;
}

TEST(ShaderProgram, FaultsNameTheirLine)
{
    const struct { const char* text; uint32_t line; const char* message; } faults[] = {
        {"", 1, "empty"},
        {"// nothing but words\n", 1, "empty"},
        {"mov r0, c0\n", 1, "begins with its version"},
        {"ps_1_4\n", 1, "begins with its version"},
        {"//profile vs_2_0\nvs_2_0\n\nmvo r0, c0\n", 4, "unknown instruction 'mvo'"},
        {"vs_1_1\n/* two\nlines */ pow r0, c0.x, c0.y\n", 3, "vs_1_1 has no 'pow'"},
        {"vs_1_1\nmov r0 c0\n", 2, "',' expected before 'c0'"},
        {"vs_1_1\nmov r0, c0 c1\n", 2, "unexpected 'c1'"},
        {"vs_1_1\nmov r0,\n", 2, "register is missing"},
        {"vs_1_1\nmov r12, c0\n", 2, "too large: r12"},
        {"vs_1_1\nm4x4 oPos, c0, c253\n", 2, "too large: c256"},
        {"vs_1_1\nmov c3, c0\n", 2, "can't be written"},
        {"vs_1_1\nmov r0.yx, c0\n", 2, "write mask"},
        {"vs_1_1\nmov r0, c0.xyq\n", 2, "unknown component 'q'"},
        {"vs_1_1\nmov r0, v3\nmov oPos, r0\n", 2, "not declared"},
        {"vs_1_1\nmov_sat r0, c0\n", 2, "no _sat"},
        {"vs_2_0\nmov a0.x, c0.x\n", 2, "mova"},
        {"vs_2_0\nrcp r0, c0\n", 2, "one component"},
        {"vs_1_1\ndef c0, 1, 2, 3, 4\ndef c0, 1, 2, 3, 4\n", 3, "defined already"},
        {"vs_1_1\ndef c0, 1, 2, 3\n", 2, "',' expected"},
        {"vs_1_1\ndef c0, 1, 2, 3, 1e99\n", 2, "too large"},
        {"vs_1_1\nmov r0, c0\n", 2, "writes no position"},
        {"ps_2_0\ndcl_2d s0\nmov r0, c0\n", 3, "writes no colour"},
        {"ps_2_0\ndcl t0\ntexld r0, t0, s0\n", 3, "sampler isn't declared"},
        {"ps_2_0\ndcl s0\n", 2, "2d, cube or volume"},
        {"ps_2_0\nmov r0, c32\n", 2, "too large: c32"},
        {"ps_1_1\ntexm3x3tex t3, t0\n", 2, "texm3x3pad on the stage before"},
        {"ps_1_1\nmov r0.rgb, v0\n+mov r0, v1\n", 3, "one of a pair"},
        {"ps_1_1\n+mov r0, v1\n", 2, "paired with the one before"},
        {"vs_2_0\ndefi i0, 2, 0, 1, 0\nrep i0\nendloop\n", 4, "endloop without loop"},
        {"vs_2_0\nrep i0\n", 2, "isn't defined"},
        {"vs_2_0\ncall l1\nmov oPos, c0\nret\n", 4, "called label is missing"},
        {"vs_2_0\nmov oPos, c0\nret\nlabel l1\ncall l1\nret\n", 5, "behind its calls"},
        {"vs_3_0\nbreak\n", 2, "outside of a loop"},
    };
    for (const auto& fault : faults)
    {
        const T_SHADER_BUILD build = AssembleShader(fault.text, strlen(fault.text));
        // A refused text gives no code at all, so no half-built block can be passed on.
        EXPECT_TRUE(build.code.empty()) << fault.text;
        EXPECT_EQ(build.line, fault.line) << fault.text << build.message;
        EXPECT_THAT(build.message, HasSubstr(fault.message)) << fault.text;
    }
}

TEST(ShaderProgram, InfoTellsTheDeviceWhatToBind)
{
    const std::string text =
        "vs_2_0\ndcl_position v0\ndcl_texcoord2 v4\ndef c9, 1, 1, 1, 1\nm4x4 oPos, v0, c3\nadd oT1, v4, c9\nmov oFog, c0.x\n";
    const T_SHADER_BUILD vertex = AssembleShader(text.data(), text.size());
    T_SHADER_INFO info;
    ASSERT_TRUE(ReadShaderInfo(vertex.code.data(), vertex.code.size(), &info));
    EXPECT_TRUE(info.isVertex);
    EXPECT_EQ(info.version, 0x200);
    // m4x4 reads c3 to c6, so seven constants from c0 on have to be supplied. c9 doesn't count, as
    // the program defines it itself.
    EXPECT_EQ(info.constantCount, 7);
    // One bit for each varying slot: oT1 is bit 1, and fog has its own.
    EXPECT_EQ(info.varyings, 1u << 1 | 1u << VARYING_FOG);
    ASSERT_EQ(info.inputs.size(), 2u);
    EXPECT_EQ(info.inputs[1].usage, ShaderUsage::TexCoord);
    EXPECT_EQ(info.inputs[1].index, 2);
    // The location is the register number of v4, whereas the index 2 comes from texcoord2.
    EXPECT_EQ(info.inputs[1].location, 4);

    const std::string early = "ps_1_1\ntex t0\ntexbem t2, t0\nmul r0, t2, v1\n";
    const T_SHADER_BUILD fragment = AssembleShader(early.data(), early.size());
    ASSERT_TRUE(ReadShaderInfo(fragment.code.data(), fragment.code.size(), &info));
    EXPECT_FALSE(info.isVertex);
    // Stages 0 and 2 are read through their textures and v1 is the second colour, which makes
    // three bits.
    EXPECT_EQ(info.varyings, 1u << 0 | 1u << 2 | 1u << (VARYING_COLOUR + 1));
    // The text doesn't say what kind of texture stage 2 has, so that is left to what is bound.
    // Stage 1 isn't used and needs none.
    EXPECT_EQ(info.samplers[2], SamplerKind::AsBound);
    EXPECT_EQ(info.samplers[1], SamplerKind::None);
    // A mask by stage: texbem into t2 sets bit 2, which is 4.
    EXPECT_EQ(info.bumpStages, 4);
    EXPECT_EQ(info.colours, 1);
}

// Blocks come from files too: cut, changed and foreign ones are refused or still safe to translate.
TEST(ShaderProgram, DamagedBlocksAreRefused)
{
    const std::string text = "vs_2_0\ndcl_position v0\ndefi i0, 2, 0, 1, 0\nloop aL, i0\nadd r0, r0, c[aL]\nendloop\nmov oPos, r0\n";
    const T_SHADER_BUILD build = AssembleShader(text.data(), text.size());
    T_SHADER_INFO info;
    // Every shorter length is tried, zero included: a block that ends early mustn't be read past
    // its end or accepted.
    for (size_t size = 0; size < build.code.size(); ++size)
        EXPECT_FALSE(ReadShaderInfo(build.code.data(), size, &info));

    std::vector<uint8_t> changed = build.code;
    for (uint8_t& byte : changed)
    {
        // Inverts one byte at a time and puts it back, so each round has a single fault. The
        // result isn't examined, because some changes may still give a valid block; the call just
        // has to return.
        byte ^= 0xFF;
        TranslateShader(changed.data(), changed.size(), {});
        byte ^= 0xFF;
    }
    // The block is whole again after the loop, so the one extra byte is the only reason to refuse
    // it.
    changed.push_back(0);
    EXPECT_FALSE(ReadShaderInfo(changed.data(), changed.size(), &info));

    const uint8_t foreign[] = {0x00, 0x02, 0xFE, 0xFF, 0xFF, 0xFF, 0x00, 0x00};
    EXPECT_FALSE(ReadShaderInfo(foreign, sizeof(foreign), &info));
}
