/*
 * Feeds script texts through a file to the parser and compares what the callbacks get. Receive
 * turns a command into one line of received, which is global because a plain function has no other
 * place to leave its result; ReadSection empties it, reads one section and returns the lines. The
 * tests of single values put their checks into the callback instead, where a cursor moves on with
 * the values taken. Those callbacks capture nothing, so their results go through static variables.
 */
#include <vector>

#include "data_context.h"

namespace
{
// Every command that reached the callback, as "id: field|field|".
std::vector<std::string> received;

void Receive(uint16_t id, t_sList* fields)
{
    std::string line = std::to_string(id) + ":";
    // A bar closes each field, so empty fields stay visible: two of them after "x|" give "x|||".
    for (const T_SCRIPT_FIELD* field : NodesOf<T_SCRIPT_FIELD>(*fields))
        line += std::string(field->text.text) + "|";
    received.push_back(line);
}

constexpr T_SCRIPT_COMMAND COMMANDS[] = {{"NONE", 0, 0}, {"ONE", 1, 1}, {"TWO", 2, 2}, {"ALL", 3, SCRIPT_ALL_FIELDS}, {}};

class ScriptReading : public cDataTest
{
protected:
    std::vector<std::string> ReadSection(std::string_view text, const char* section = "Main")
    {
        received.clear();
        GenericReadScript(Write("test.ini", text).c_str(), section, COMMANDS, Receive);
        return received;
    }
};
}

TEST_F(ScriptReading, SplitsLinesIntoFields)
{
    struct T_CASE
    {
        const char*              text;      // of the section "Main"
        std::vector<std::string> expected;
    };
    // A double quote left open takes the rest of the text, while an open single quote, as in 't
    // Zand, is a plain character. Parentheses part fields as spaces do, but a single slash
    // doesn't. In the third case the backslash keeps the quote in "it's", and the two empty pairs
    // give two empty fields.
    const T_CASE cases[] = {
        {"one a\r\ntwo=b,c\nNone\n", {"1:a|", "2:b|c|", "0:"}},
        {"All <a> | b = c, Dd\n", {"3:a|b|c|Dd|"}},
        {"ALL \"a, b\" 'it\\'s \\\\' \"\" ''\n", {"3:a, b|it's \\|||"}},
        {"ALL x\"y z\"w\n", {"3:xy z|w|"}},
        {"ALL a/b c//comment d\nONE 1 // why\n", {"3:a/b|c|", "1:1|"}},
        {"ALL a /* b\nc */ d\n// ONE 2\n/* ONE 3 */ ONE 4\n", {"3:a|d|", "1:4|"}},
        {"ALL track(2).tti\nONE (5)\n", {"3:track|2|.tti|", "1:5|"}},
        {"ALL a, b,\nONE 1\n", {"3:a|b|", "1:1|"}},             // the separator at the end belongs to its line
        {"TWO a\nb\nONE 1\n", {"2:a|b|", "1:1|"}},              // missing fields come from the next line
        {"ONE a b\nONE c\n", {"1:c|"}},                         // a field too many: not delivered
        {"OTHER a, b,\nONE 1\n", {"1:1|"}},
        {"ONE last", {"1:last|"}},
        {"ONE a\n[Next]\nONE b\n", {"1:a|"}},
        {"ONE a\n\x1aONE b\n", {"1:a|"}},
        {"ONE \"open\nONE b\n", {"1:open\nONE b\n|"}},
        {"ONE Driver's\nALL 't Zand\nONE 2\n", {"1:Driver's|", "3:'t|Zand|", "1:2|"}},
        {"ALL a /* open", {"3:a|"}},
    };
    for (const T_CASE& test : cases)
        EXPECT_EQ(ReadSection(std::string("[Main]\n") + test.text), test.expected) << test.text;
}

TEST_F(ScriptReading, FindsSectionsWithoutRegardToCase)
{
    const char* text = "[Other]\n// [Main]\nONE \"[Main] a[1\"\n[MaIn]\nONE 2\n[Main]\nONE 3\n[open";
    // The markers in the comment and in quotes don't count. Reading starts at [MaIn] and stops at
    // the next marker, so 3 isn't delivered, though its section has the same name.
    EXPECT_EQ(ReadSection(text, "main"), std::vector<std::string>{"1:2|"});
    EXPECT_EQ(ReadSection(text, nullptr), std::vector<std::string>{});      // the first marker ends the nameless part
    EXPECT_EQ(ReadSection(text, "open"), std::vector<std::string>{});
    EXPECT_FALSE(GenericReadScript(Path("missing.ini").c_str(), "Main", COMMANDS, Receive));
}

// People write scripts by hand, and not all of them know its quotes and comments.
TEST_F(ScriptReading, NoLineHidesTheSectionsBehindIt)
{
    // An open quote or comment runs on when fields are read, but it must not swallow the marker
    // when a section is looked for. The marker also counts in the middle of a line, as after "ONE
    // 1 ".
    for (const char* line : {"\xEF\xBB\xBF", "ONE Driver's car\n", "ONE \"open\n", "ONE http://x\r\n\t", "// x\r", "ONE C:/*.*\n",
                             "/* open\n", "/* [Main] */ ONE [a\n", "/*/", "ONE 1 "})
        EXPECT_EQ(ReadSection(std::string(line) + "[Main]\nONE 2"), std::vector<std::string>{"1:2|"}) << line;
}

TEST_F(ScriptReading, TurnsFieldsIntoValues)
{
    static const T_VAL2STRING NAMES[] = {{7, "seven"}, {8, "-12"}, {}};
    static bool               called;
    called = false;
    const auto check = [](uint16_t, t_sList* fields)
    {
        called                = true;
        T_FIELD_CURSOR cursor = FirstField(fields);
        EXPECT_EQ(GetScriptNumber(&cursor), 31);
        EXPECT_EQ(GetScriptNumber(&cursor), -12);
        EXPECT_EQ(GetScriptValue(NAMES, &cursor), 7);
        EXPECT_EQ(GetScriptValue(NAMES, &cursor), 8);       // a minus sign makes it a name
        EXPECT_EQ(GetScriptValue(NAMES, &cursor), 0);
        EXPECT_EQ(GetScriptFloat(&cursor), 1.5f);
        EXPECT_STREQ(GetScriptUpperString(&cursor), "ABC");
        // The seven fields are used up here; further calls give a fixed text or 0.
        EXPECT_STREQ(GetScriptString(&cursor), "Missing parameter");
        EXPECT_EQ(GetScriptNumber(&cursor), 0);
    };
    const std::string path = Write("values.ini", "[V]\nX 0X1f -12 Seven -12 eight 1.5 abc\n");
    t_Script*         script = OpenScript(path.c_str());
    ASSERT_TRUE(script);
    EXPECT_TRUE(ReadScriptCommand(script, "v", "x", check, SCRIPT_ALL_FIELDS));
    // Without this check the test would pass even if the callback, and the expectations in it,
    // didn't run.
    EXPECT_TRUE(called);
    RemoveResource(script);
}

TEST_F(ScriptReading, ALineWithoutItsFieldsStillHasTheUserWords)
{
    static uintptr_t user;
    user = 0;
    const auto check = [](uint16_t, t_sList* fields)
    {
        T_FIELD_CURSOR cursor = FirstField(fields);
        EXPECT_FALSE(cursor->succ) << "a callback that takes all fields would never end";
        // Even with no field read, the cursor points at a record that carries the user word, 77
        // here, so a callback can take user1 from it.
        user = static_cast<T_SCRIPT_FIELD*>(cursor)->user1;
        EXPECT_EQ(GetScriptNumber(&cursor), 0);
        EXPECT_STREQ(GetScriptString(&cursor), "Missing parameter");
    };
    static constexpr T_SCRIPT_COMMAND commands[] = {{"X", 0, 2}, {}};
    EXPECT_TRUE(GenericReadScript(Write("short.ini", "[V]\nX").c_str(), "V", commands, check, 0, 77));
    EXPECT_EQ(user, 77u);
}

// Two files of one bare name, or a block under the name of an open file, are different scripts.
TEST_F(ScriptReading, SharesTextOnlyWithinOneFile)
{
    std::filesystem::create_directory(m_folder / "a");
    std::filesystem::create_directory(m_folder / "b");
    t_Script* first = OpenScript(Write("a/session.ini", "[A]").c_str());
    t_Script* again = OpenScript(Path("a/Session.INI").c_str());
    t_Script* other = OpenScript(Write("b/session.ini", "[B]").c_str());
    t_Script* block = OpenScript(Path("a/session.ini").c_str(), 0, "[C]", 3);
    ASSERT_TRUE(first && again && other && block);
    EXPECT_EQ(first->textStart, again->textStart);
    EXPECT_FALSE(FindMarker(other, "A"));
    EXPECT_TRUE(FindMarker(block, "C"));
    RemoveResource(first);
    // The shared text must outlive the record that opened it first, as long as another one uses
    // it.
    EXPECT_TRUE(FindMarker(again, "A"));
    for (t_Script* script : {again, other, block})
        RemoveResource(script);
}

TEST_F(ScriptReading, LinesEndWithAnyLineEnd)
{
    const std::string_view   text = "one\r\n\ntwo\rthree";
    std::vector<std::string> lines;
    char                     line[32];
    for (const char* next = text.data(); next < text.end();)
    {
        // ReadLine returns what it consumed, line end included. A carriage return with its line
        // feed is one end, so the next line feed alone gives the empty line.
        next += ReadLine(line, next, text.end());
        lines.push_back(line);
    }
    EXPECT_EQ(lines, (std::vector<std::string>{"one", "", "two", "three"}));
}
