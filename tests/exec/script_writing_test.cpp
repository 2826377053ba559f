/*
 * Saves sections into script files and checks either the exact bytes or what a fresh read gives
 * back. A save takes three steps: StartWriteScript begins a section, commands and their fields are
 * added, and FinishWriteScript puts the section into the file and tells whether that worked. The
 * rest of the file has to survive this, also when several records or threads write to it.
 * WriteValue and ReadValue do the work for a section with one command.
 */
#include <thread>
#include <vector>

#include "data_context.h"
#include "host/process/process.h"

namespace
{
class ScriptWriting : public cDataTest
{
protected:
    // Writes a section of one command with one text.
    static bool WriteValue(t_Script* script, const char* section, const char* value)
    {
        StartWriteScript(script, section);
        WriteScriptString(AddScriptCommandName(script, "VALUE"), value);
        return FinishWriteScript(script);
    }

    static std::string ReadValue(const char* path, const char* section)
    {
        // Static because the callback captures nothing. That makes ReadValue fit for one thread at
        // a time, so the test with threads calls it after joining them.
        static std::string value;
        // Stays if the section or command isn't found, which keeps that case apart from an empty
        // text.
        value = "(none)";
        static constexpr T_SCRIPT_COMMAND commands[] = {{"VALUE", 0, 1}, {}};
        GenericReadScript(path, section, commands, [](uint16_t, t_sList* fields)
        {
            T_FIELD_CURSOR cursor = FirstField(fields);
            value                 = GetScriptString(&cursor);
        });
        return value;
    }
};
}

TEST_F(ScriptWriting, LaysOutASection)
{
    static constexpr T_SCRIPT_COMMAND commands[] = {{"NUMBERS", 5, 0}, {}};

    t_Script* script = OpenScript(Write("a.ini", "").c_str());
    t_sList*  list   = StartWriteScript(script, "Main");
    T_SCRIPT_COMMAND_SAVE* numbers = WriteScriptCommand(list, commands, 5);
    WriteScriptULong(numbers, 4294967295u);
    WriteScriptLong(numbers, -5);
    WriteScriptHex(numbers, 31);
    WriteScriptByte(numbers, -1);
    WriteScriptFloat(numbers, 1.5f);
    T_SCRIPT_COMMAND_SAVE* texts = WriteScriptCommandName(list, "Texts");
    WriteScriptString(texts, "a b");
    WriteScriptString(texts, "");
    // WriteScriptData puts its text down as it is, while WriteScriptString quotes a text with a
    // space and an empty one.
    WriteScriptData(texts, "a=b");
    WriteScriptCommandName(list, "Empty");
    EXPECT_TRUE(FinishWriteScript(script));
    RemoveResource(script);
    EXPECT_EQ(Read("a.ini"), "[Main]\r\nNUMBERS=4294967295,-5,0x1f,-1,1.500000\r\nTexts=\"a b\",\"\",a=b\r\nEmpty=\r\n\r\n");
}

TEST_F(ScriptWriting, KeepsWhatIsAroundTheSection)
{
    // Brackets in comments and quotes must not pass for sections, or a save would cut the file in
    // the wrong place.
    const std::string before = "// [not this]\r\n[A]\r\nX=\"[B]\"\r\n";
    const std::string after  = "[C]\nY=1";
    const std::string path   = Write("a.ini", before + "[b]\r\nVALUE=\"[old]\" 'it\\'s [' Bob's // [x]\r\n/* [y] */\r\n" + after);
    t_Script*         script = OpenScript(path.c_str());
    EXPECT_TRUE(WriteValue(script, "B2", "x"));
    EXPECT_EQ(Read("a.ini").substr(0, before.size()), before);
    EXPECT_TRUE(WriteValue(script, "B2", "new"));
    // The name matches [C] without regard to case and the whole section is replaced: Y=1 goes, the
    // marker becomes [c], and its place before [B2] stays.
    EXPECT_TRUE(WriteValue(script, "c", "1"));
    RemoveResource(script);
    EXPECT_EQ(Read("a.ini").substr(before.size()),
              "[b]\r\nVALUE=\"[old]\" 'it\\'s [' Bob's // [x]\r\n/* [y] */\r\n[c]\r\nVALUE=1\r\n\r\n[B2]\r\nVALUE=new\r\n\r\n");
}

// Level and truck scripts say above a section what its fields mean.
TEST_F(ScriptWriting, ANoteAboveASectionOutlivesASaveOfTheOneBefore)
{
    const std::string next = "// zone, size [metres]\r\n// and decay\r\n[Next]\r\nA=1\r\n";
    t_Script*         script = OpenScript(Write("a.ini", "[Main]\r\nVALUE=old\r\n// VALUE=older\r\n\r\n" + next).c_str());
    // The second save meets the layout of the first, so blank lines that pile up would show. The
    // line with "older" goes with its section; the note to be kept starts after the empty line.
    for (const char* value : {"new", "newer"})
    {
        EXPECT_TRUE(WriteValue(script, "Main", value));
        EXPECT_EQ(Read("a.ini"), std::string("[Main]\r\nVALUE=") + value + "\r\n\r\n" + next);
    }
    RemoveResource(script);
}

// Whatever a player calls himself comes back.
TEST_F(ScriptWriting, ValuesReadBack)
{
    const std::string path   = Write("a.ini", "");
    t_Script*         script = OpenScript(path.c_str());
    for (const char* value : {"plain", "track(2).tti", "a,b=c|d", "<x>", "a\tb", "C:\\dir\\", "http://x", "a/*b", "[x]", "it's",
                              "say \"hi\"", "it's \"it\"\\", "'", "a\"", "\"a", "\"a\"", "", "\xC3\xA9t\xC3\xA9"})
    {
        EXPECT_TRUE(WriteValue(script, "Main", value));
        EXPECT_EQ(ReadValue(path.c_str(), "Main"), value);
        // From the second round on, Main is replaced with another section behind it, so a value
        // that looks like a marker or an open quote has something to damage.
        EXPECT_TRUE(WriteValue(script, "Next", "kept"));
    }
    RemoveResource(script);
}

// Applications write to a session's script while the session itself has it open and writes too.
TEST_F(ScriptWriting, RecordsOfOneFileDontUndoEachOther)
{
    const std::string path   = Write("session.ini", "[A]\r\nVALUE=old\r\n[B]\r\nVALUE=old\r\n");
    t_Script*         first  = OpenScript(path.c_str());
    t_Script*         second = OpenScript(path.c_str());
    EXPECT_TRUE(WriteValue(first, "A", "a much longer new text than before"));
    // The save through first moved [B] further down, so a position taken when second was opened no
    // longer fits; B must be found in the current text.
    EXPECT_TRUE(FindMarker(second, "B"));
    EXPECT_TRUE(WriteValue(second, "B", "new"));
    EXPECT_EQ(ReadValue(path.c_str(), "A"), "a much longer new text than before");
    EXPECT_EQ(ReadValue(path.c_str(), "B"), "new");

    // A file that went away comes back with what was read from it.
    RemoveFile(path.c_str());
    // The text held in memory is the source here, so A is written again along with the new C.
    EXPECT_TRUE(WriteValue(first, "C", "new"));
    EXPECT_EQ(ReadValue(path.c_str(), "A"), "a much longer new text than before");
    RemoveResource(first);
    RemoveResource(second);
}

// What a power cut may leave of a file.
TEST_F(ScriptWriting, AFileOfZeroBytesTakesValuesAgain)
{
    const std::string path   = Write("user.ini", std::string(100, '\0'));
    t_Script*         script = OpenScript(path.c_str());
    EXPECT_TRUE(WriteValue(script, "A", "new"));
    EXPECT_EQ(ReadValue(path.c_str(), "A"), "new");
    RemoveResource(script);
}

// The loading, display and control tasks all read and write settings.
TEST_F(ScriptWriting, TasksSaveTheirOwnSectionsSideBySide)
{
    const std::string        path = Write("session.ini", "");
    std::vector<std::thread> tasks;
    for (const char* section : {"A", "B", "C", "D"})
        tasks.emplace_back([&path, section]
        {
            // A thread opens the file anew in each round and replaces its own section. A save
            // built on a text read too early would bring back an older number of another section,
            // so the last value, 24, must stand in all four.
            for (int i = 0; i < 25; ++i)
            {
                t_Script* script = OpenScript(path.c_str());
                EXPECT_TRUE(WriteValue(script, section, std::to_string(i).c_str()));
                RemoveResource(script);
            }
        });
    for (std::thread& task : tasks)
        task.join();
    for (const char* section : {"A", "B", "C", "D"})
        EXPECT_EQ(ReadValue(path.c_str(), section), "24");
}

TEST_F(ScriptWriting, AFailedSaveChangesNothing)
{
    // A folder under the file's name makes the write fail. The script still opens because its
    // text, 3 characters long, is handed over; that text must be unchanged after the failed save.
    std::filesystem::create_directory(m_folder / "folder.ini");
    t_Script* script = OpenScript(Path("folder.ini").c_str(), 0, "[A]", 3);
    EXPECT_FALSE(WriteValue(script, "A", "x"));
    EXPECT_EQ(std::string(script->textStart, script->textEnd), "[A]");
    RemoveResource(script);
}

TEST_F(ScriptWriting, ANewScriptIsAnEmptyFile)
{
    const std::string path = Path("new.ini");
    auto* script = static_cast<t_Script*>(CreateResource(&_ResourceBase.scripts, path.c_str(), nullptr, RES_OWN_NAME | RES_FULL_PATH));
    ASSERT_TRUE(script);
    EXPECT_STREQ(script->name, "new");
    EXPECT_TRUE(Exists("new.ini"));
    EXPECT_TRUE(WriteValue(script, "A", "x"));
    EXPECT_EQ(ReadValue(path.c_str(), "A"), "x");
    RemoveResource(script);
}

// A missing right to write is nobody's mistake: no box halts the program.
TEST_F(ScriptWriting, AFolderThatCantBeWrittenGivesNoScript)
{
    static int boxes;
    SetMessageBoxFunction([](const char*, const char*, MessageButtons, MessageIcon) { return ++boxes, MessageAnswer::Cancel; });
    EXPECT_FALSE(OpenScriptToWrite(Path("missing/new.ini").c_str()));
    SetMessageBoxFunction(nullptr);
    EXPECT_EQ(boxes, 0);
    EXPECT_TRUE(OpenScriptToWrite(Path("new.ini").c_str()));
}
