/*
 * Checks the tool that moves the texts of C++ sources into a translatable script and can put them
 * back. Its scanner and its naming of defines are called directly; the rest goes through the
 * tool's windows, from a new project to a build and back to a single language. Built files are
 * compared with samples, and the same samples are compiled into this program, so their functions
 * show that built code delivers the right texts at run time. Files, script and project must agree
 * after each step, which is why most tests build first.
 */
#include "media_desk.h"
#include "plugins/tessary/source_text.h"

// What a build makes of the sample source, compiled.
#include "samples/header.inc"
#include "samples/init.inc"
#include "samples/menu_built.inc"

namespace
{
// BUILD and OK share a number without harm: one is chosen in the tool, the other clicked in the
// window for a new project.
constexpr uint32_t NEW = 1, OPEN = 2, CLOSE = 3, BUILD = 5, SINGLE_LANGUAGE = 6, OK = 5;

class Tessary : public cMediaTest
{
protected:
    // From the files of a folder.
    t_Window* NewProject(const std::string& folder) const
    {
        // Gives null if the project was refused. The window for a new project then stays open, and
        // the caller has to close it.
        desk.Choose(tool, NEW);
        t_Window* window = desk.Find("Create a new project");
        desk.Drop(window, Write(folder + "/menu.cpp", Sample("menu.inc")));
        desk.Drop(window, Write(folder + "/other.cpp", other));
        desk.Drop(window, Write(folder + "/other.h", "f(\"Header\");"));
        desk.Picture("tessary new");
        desk.ClickOn(window, OK);
        return desk.Find("Project");
    }

    // Full of traps: "hello" differs from the "Hello" of menu.cpp in case alone, MYGAME_HELLO12
    // begins like a define that the tool will make, the lines end in \r\n, and the last one does
    // not end at all.
    const std::string other = "f(\"hello\", MYGAME_HELLO12);\r\nconst char* names[] = {\"Hello\"},\r\nlast";
    t_Window*         tool  = desk.Start("Tessary");
};
}

TEST(TextScan, FindsWhatCanBeTranslated)
{
    // A line with a // comment or an unfinished block comment is passed over whole, so "a" is
    // missing there, while a comment closed within its line does no harm. Joined literals,
    // static_assert, constexpr data, array parameters and consteval calls need the literal itself
    // when compiling, so their texts are left out. Of strings without words, such as "%d" or "1,
    // 2", nothing is reported.
    const std::pair<const char*, std::vector<std::string>> cases[] = {
        {"    f(\"Hello world\", \"%d\", \"\\n\", \"1, 2\");", {"Hello world"}},
        {"    {\"Open\", 12},\n\t\"Close\",\n    \"Close\",", {"table Open", "table Close", "Close"}},
        {"f(\"a\"); // g(\"b\");\n#include \"c.h\"\nindex = \"d\";", {"d"}},
        {"f(\"a\"); /* \"b\"\n\"c\"\n*/ f(\"d\");\nf(\"e\");", {"e"}},
        {"f(\"a\" /* \"b\" */, \"*.*/*x\");\nf(\"c\");", {"a", "*.*/*x", "c"}},
        {"f('\"', \"a\\\"b\", 1'000, \"c\\\\\", \"open);", {"c\\\\"}},
        {"extern \"C\" f(L\"wide\", \"own\"sv, \"%\" PRIu64 \" items\", \"two \" \"parts\");", {}},
        {"f(\"over \"\n  \"lines\", \"a\");\nreturn \"b\";\n#define C \"c\"\n#define D \"d\"\nf(C);", {"a", "b", "c"}},
        {"  # include \"a.h\"\n#error \"b\"\nstatic_assert(c, \"c\");\nchar d[] = \"d\";\ne[0] = \"e\";", {"e"}},
        {"/* don't */ f(\"a\"); /* it's */\nif (b) { f(\"c\"); }\n"
         "void g()\n{\n\tconst char* d[] = {\n\t\t\"e\",\n\t};\n}", {"a", "c", "e"}},
        {"#define A \"a\"\n#define B(x) f(\"b\", \"c\" #x);\n"
         "void d() { f(\"d \" A); B(1); constexpr struct { int h; const char* i; } G[] = {{1, \"g\"}}; }\nconst char* e = \"e\";\nchar f[][2] =\n{\"f\"};", {"b"}},
        {"#if A\nvoid f() {\n#else\nvoid g() {\n#endif\n}\n"
         "const char* a = \"a\";\n#error don't\nvoid h() { switch (i) { case J(\"k\"): case L::M: n(\"it's\"); } }", {"it's"}},
        {"template <int N> void f(int, const char (&a)[N]);\nvoid g() { f(1, \"b\"); h(\"c\"); }", {"c"}},
        {"consteval int f(const char* a) { return g(a); }\nvoid h() { f(\"b\"); g(\"c\"); }", {"c"}},
        {"void f()\n{\n    const char (&a)[2] = \"a\";\n    g(\"b\");\n}\nvoid h() { g(\"c\"); }", {"b", "c"}},
        {"f(R\"x(\n<a b=\"c\"/>)\";\n)x\");\nf(R\"(a\"b\"c)\", \"d\");", {"d"}},
    };
    for (auto [source, expected] : cases)
    {
        std::vector<std::string> found;
        for (const T_FOUND_TEXT& text : GrabTextScanSource(source))
            found.push_back((text.inTable ? "table " : "") + std::string(text.text));
        EXPECT_EQ(found, expected) << source;
    }
}

TEST(TextScan, NamesDefines)
{
    // Letters become capitals, a space an underscore, the colon C and the percent sign P:
    // SAVE_GAME, C, _, PS.
    EXPECT_EQ(GrabTextMakeDefine({.prefix = "GAME"}, "Save game: %s"), "GAME_SAVE_GAMEC_PS");
    // The digit turns into Z, so a number at the end is one that was added to tell names apart.
    // GAME_AZ and GAME_AZ1 are taken, which leaves 2.
    EXPECT_EQ(GrabTextMakeDefine({.prefix = "game", .defines = {"GAME_AZ", "GAME_AZ1"}}, "a1"), "GAME_AZ2");
    // GAME_HELLO would have just ten characters, and yet the limit of ten leaves GAME_H.
    EXPECT_EQ(GrabTextMakeDefine({.prefix = "GAME", .defineLength = 10}, "Hello"), "GAME_H");
}

TEST_F(Tessary, BuildsSourcesThatShowTheirTextsAndGivesTheOriginalsBack)
{
    ChooseBranch(NewProject("My Game"), "Defines/MYGAME_HELLO");
    desk.Picture("tessary");
    // The second build finds sources that are built already. It must neither translate them again
    // nor put them in the place of the originals in the backup.
    for (int round = 0; round < 2; ++round)
    {
        desk.Choose(tool, BUILD);
        EXPECT_EQ(Read("My Game/menu.cpp"), Sample("menu_built.inc"));
        EXPECT_EQ(Read("My Game/menu.cpp.bak"), Sample("menu.inc"));
    }
    EXPECT_EQ(Read("My Game/LangMan.h"), Sample("header.inc"));
    EXPECT_EQ(Read("My Game/LangManInit.cpp"), Sample("init.inc"));

    // The samples equal what the tool has just written, so running them tests its output. The
    // texts have to be loaded before they are asked for, and freed afterwards.
    InitMyGameTextMText();
    EXPECT_STREQ(Greeting(true), "Good night\n");
    // Sections of the script are marked by brackets, so a text that looks like a marker must come
    // through as a text.
    EXPECT_STREQ(Bracket(), "[not a marker]");
    EXPECT_STREQ(Quoted('a'), "Hello");
    EXPECT_STREQ(Drink(true), "Caf\u00e9");
    FreeMyGameTextMText();

    // Also from a project that is read back, and with what was typed into a source since.
    desk.Choose(tool, CLOSE);
    desk.WillChooseFile(Path("My Game/LangMan.ini"));
    desk.Choose(tool, OPEN);
    // The old contents are read completely before the file is written again.
    Write("My Game/other.cpp", "f(\"Fresh\");\n" + Read("My Game/other.cpp"));
    desk.Choose(tool, SINGLE_LANGUAGE);
    EXPECT_EQ(Read("My Game/menu.cpp"), Sample("menu.inc"));
    // The new line is not in the backup, so the originals must be restored within the current
    // source and not copied back.
    EXPECT_EQ(Read("My Game/other.cpp"), "f(\"Fresh\");\n" + other);

    // The next build has that, too.
    desk.Choose(tool, BUILD);
    EXPECT_THAT(Read("My Game/other.cpp"), HasSubstr("MYGAME_FRESH"));
}

TEST_F(Tessary, AddsLaterTextsToWhatWasTranslated)
{
    NewProject("My Game");
    desk.Choose(tool, BUILD);
    const std::string script = "System/Resources/Scripts/My Game.ini";
    // Translations go by their position. The first stands for "Good night" and loses its outer
    // quotes but keeps the inner one; the empty line leaves "Hello" without a translation.
    std::string       texts  = Read(script) + "[GERMAN]\n[COMMON]\n\"Gute \"Nacht\"\n\nKein Zeichen\n[END]\n";
    texts.replace(texts.find("Receipt"), 7, "The receipt");
    Write(script, texts);

    // The sources get what was corrected in the script. A text that is in none of them for a while keeps its place.
    for (const std::string& source : {std::string("f(\"Fresh\");"), other})
    {
        // In the first round the source lacks "hello", in the second it is back and "Fresh" is
        // gone. Neither may move or drop an entry, or the translations below would belong to other
        // texts.
        desk.Choose(tool, SINGLE_LANGUAGE);
        EXPECT_THAT(Read("My Game/menu.cpp"), HasSubstr("\"The receipt\""));
        Write("My Game/other.cpp", source);
        desk.Choose(tool, CLOSE);
        desk.WillChooseFile(Path("My Game/LangMan.ini"));
        desk.Choose(tool, OPEN);
        desk.Choose(tool, BUILD);
    }
    // The one difference allowed is "Fresh" at the end of the first section. "hello" still has its
    // number 5 after a round without it.
    texts.insert(texts.find("[END]"), "\"Fresh\"\n");
    EXPECT_EQ(Read(script), texts);
    EXPECT_THAT(Read("My Game/LangMan.h"), HasSubstr("MYGAME_HELLO1\t\t\t5\n"));

    // What has no translation stays English.
    const auto usual = std::exchange(_ExecBase.language, static_cast<T_LANGUAGE*>(FindNode(_ExecBase.languages.head, "German"))->index);
    InitMyGameTextMText();
    EXPECT_STREQ(Greeting(true), "Gute \"Nacht");
    EXPECT_STREQ(Greeting(false), "Hello");
    EXPECT_STREQ(Receipt(), "The receipt");
    FreeMyGameTextMText();
    // The language is shared by all tests in this program. The checks above do not end the test
    // when they fail, so this line is reached even then.
    _ExecBase.language = usual;
}

TEST_F(Tessary, LeavesDiscardedTextsAndObeysTableMarks)
{
    t_Window* project = NewProject("My Game");
    ChooseBranch(project, "Source files/other.cpp/hello");
    // Marks the text as one of a table, which gets the bare define in its place.
    desk.Key('t');
    ChooseBranch(project, "Source files/menu.cpp/Hello");
    desk.WillAnswer(REQUESTER_ITEM_OK);
    desk.Key(KEY_DELETE);
    // Refusing the question must leave the project open with its changes, as the build below needs
    // them.
    desk.WillAnswer(REQUESTER_ITEM_ABORT);
    desk.Choose(tool, CLOSE);
    ASSERT_TRUE(desk.Find("Project"));
    desk.Choose(tool, BUILD);
    // The nine characters f("hello" are replaced. The rest stays, including the "Hello" in names,
    // since a text that was discarded in one source is left alone in the other too.
    EXPECT_EQ(Read("My Game/other.cpp"), "f(MYGAME_HELLO1" + other.substr(9));

    // The sources use it now.
    ChooseBranch(project, "Source files/other.cpp/hello");
    desk.Key(KEY_DELETE);
    EXPECT_THAT(Branches(TreeOf(FindGadgetByItemCode(project, 1))->root), testing::Contains("Defines/MYGAME_HELLO1"));
}

TEST_F(Tessary, StopsBeforeItHarmsAFile)
{
    // Neither a script of the engine nor the texts of a project that was built before.
    NewProject("My Game");
    desk.Choose(tool, BUILD);
    desk.Choose(tool, CLOSE);
    for (const char* folder : {"sources/System", "My Game"})
    {
        EXPECT_FALSE(NewProject(folder)) << folder;
        EXPECT_THAT(desk.BoxText(), HasSubstr("exists"));
        // The message goes first, then the window behind it, so that the next round finds a fresh
        // one.
        desk.Close(IGetActiveWindow());
        desk.Close(desk.Find("Create a new project"));
    }

    NewProject("blocked");
    // A folder in the place of the backup makes writing it fail. The source must then be
    // untouched, as nothing could bring it back.
    fs::create_directory(Host("blocked/menu.cpp.bak"));
    desk.Choose(tool, BUILD);
    EXPECT_THAT(desk.BoxText(), HasSubstr("could not be written"));
    EXPECT_EQ(Read("blocked/menu.cpp"), Sample("menu.inc"));

    desk.WillChooseFile(Write("damaged/LangMan.ini", "[Project]\nFORMAT 1\n"));
    desk.Choose(tool, OPEN);
    EXPECT_THAT(desk.BoxText(), HasSubstr("no complete project"));
}
