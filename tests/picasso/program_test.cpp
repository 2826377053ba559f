// Program files: what they are, and what becomes of them on the card.
#include "picasso/card_options.h"
#include "picasso_context.h"

namespace
{
// Follows a program file from its text to built code on the card and back to disk. Open writes the
// text into the test's folder and opens it as a resource in the given list; a program that can't
// be built yields null. Successful code lands in the resource's built member, and the messages go
// to the shared ProgramBuildReport. That report must be read before the next build.
class cProgramTest : public cPicassoTest
{
protected:
    cProgramTest() : cPicassoTest(DisplayBackend::Null) {}

    T_PROGRAM_RESOURCE* Open(t_List* list, const char* name, const char* text)
    {
        const std::filesystem::path path = m_folder / name;
        // The temporary stream closes at the end of this statement, so the whole text is on disk
        // before the file is opened.
        std::ofstream(path) << text;
        const uint32_t flags = RES_FULL_PATH | RES_OWN_NAME | RES_ON_CARD | RES_ACTIVATE | RES_QUIET;
        return OpenResourceAs<T_PROGRAM_RESOURCE>(list, ToEnginePath(path.c_str()).c_str(), flags);
    }
};

// The register in the var line, c[5], has to agree with the c5 that the code multiplies by.
constexpr char FRAGMENT_TEXT[] =
    "//profile ps_2_0\n"
    "//var float4 diffuse : C3 : c[5] : 2 : 1\n"
    "ps_2_0\ndcl v0\nmul r0, v0, c5\nmov oC0, r0\n";

// Works on names and text alone, so it needs no screen and no fixture.
TEST(GpuProgram, KindFollowsExtensionAndProfile)
{
    // The extension decides between vertex and fragment programs, whatever its case, and the
    // profile must fit it: ps_2_0 in a .vsh gives PROGRAM_NONE. With no profile line the lowest
    // kind is taken, and the line may stand below the first, as in "x\n//profile vs_3_0". A
    // profile line without a name is refused.
    const struct { const char* file; const char* text; uint32_t kind; } cases[] = {
        {"a.psh", "//profile ps_2_x\n", PROGRAM_PS_2_X}, {"a.PSH", "ps.1.1", PROGRAM_PS_1_1}, {"a.psh", "//profile ps_1_4", PROGRAM_NONE},
        {"a.vsh", "", PROGRAM_VS_1_1}, {"a.vsh", "x\n//profile vs_3_0", PROGRAM_VS_3_0}, {"a.vsh", "//profile ps_2_0", PROGRAM_NONE},
        {"a.vsh", "//profile", PROGRAM_NONE}, {"a.fp", "", PROGRAM_BUILT + PROGRAM_PS_1_1}, {"a.cg", "", PROGRAM_CG}, {"a.txt", "", PROGRAM_NONE},
    };
    for (const auto& entry : cases)
        EXPECT_EQ(ParseGpuProgramHeader(entry.file, entry.text, strlen(entry.text)), entry.kind) << entry.file << " " << entry.text;
}

TEST_F(cProgramTest, FragmentProgramIsBuiltAndKnowsItsInputs)
{
    T_PROGRAM_RESOURCE* program = Open(&_PicassoBase->fragmentPrograms, "tint.psh", FRAGMENT_TEXT);
    ASSERT_TRUE(program);
    EXPECT_TRUE(program->card);
    // The kind is a sum: the mark for built code plus the profile the source asked for.
    EXPECT_EQ(program->built.kind, uint32_t{PROGRAM_BUILT + PROGRAM_PS_2_0});
    // Index 3 comes from C3 in the var line, and the entry is one more than the register: 5 + 1 =
    // 6.
    EXPECT_EQ(program->built.constantMap[3], 6u);
    EXPECT_EQ(std::string(TextOf(ProgramBuildReport)), "0 error(s), code size : " + std::to_string(program->built.text.size) + " Bytes");

    // Deactivating drops the built code but keeps the resource, so it can be activated again from
    // the same pointer.
    DeactivateResource(program);
    EXPECT_FALSE(program->built.text.text);
    EXPECT_TRUE(ActivateResource(program));
    RemoveResource(program);
}

TEST_F(cProgramTest, ReadyCodeOpensAgain)
{
    t_List*           list = &_PicassoBase->fragmentPrograms;
    const std::string path = ToEnginePath((m_folder / "ready.fp").c_str());
    // The .fp extension marks ready code, so the file opened next isn't assembled from source
    // again.
    ASSERT_TRUE(SaveResourceAs(Open(list, "tint.psh", FRAGMENT_TEXT), path.c_str()));
    const auto* ready = OpenResourceAs<T_PROGRAM_RESOURCE>(list, path.c_str(),
                                                           RES_FULL_PATH | RES_OWN_NAME | RES_ON_CARD | RES_ACTIVATE);
    ASSERT_TRUE(ready);
    EXPECT_TRUE(ready->card);
}

TEST_F(cProgramTest, ProgramsThatCantBeBuiltFailWithAReport)
{
    const struct { const char* file; const char* text; const char* report; } cases[] = {
        {"wrong.psh", "//profile ps_2_0\nps_2_0\nmvo r0, c0\n", "mvo"},
        {"source.cg", "float4 main() { return 1; }", "compiler"},
    };
    for (const auto& entry : cases)
    {
        // Each failure must leave its own report, which is read before the next case replaces it.
        EXPECT_FALSE(Open(&_PicassoBase->fragmentPrograms, entry.file, entry.text));
        EXPECT_THAT(TextOf(ProgramBuildReport), testing::HasSubstr(entry.report));
    }
    // The extension alone isn't enough: text that isn't the card's code is refused on opening.
    EXPECT_FALSE(Open(&_PicassoBase->fragmentPrograms, "ready.fp", "foreign code")) << "the card takes its own code only";
    EXPECT_FALSE(Open(&_PicassoBase->fragmentPrograms, "plain.txt", "text"));
}

TEST_F(cProgramTest, LevelChoosesTheFolders)
{
    // Level 2 is checked on the vertex folder and level 1 on the fragment folder. The second call
    // also shows that a level can be lowered after it was raised.
    SelectShaderModelFolders(0, 2);
    EXPECT_EQ(_PicassoBase->shaderLevel, 2);
    EXPECT_STREQ(TextOf(GetResourceHandler(RESOURCE_VERTEX_PROGRAM)->folder), "Resources\\Programs\\vs_2_0\\");
    SelectShaderModelFolders(0, 1);
    EXPECT_EQ(_PicassoBase->shaderLevel, 1);
    EXPECT_STREQ(TextOf(GetResourceHandler(RESOURCE_FRAGMENT_PROGRAM)->folder), "Resources\\Programs\\ps_1_3\\");
}
}
