/*
 * Reads tables of texts in several languages and checks which text an index gives. A test
 * registers languages, writes a table or turns to the real installation, picks the current
 * language and installs one section into m_texts. The language is chosen before the installation
 * of a section, which copes with missing columns and cells. The list of languages and the current
 * language live in the global _ExecBase, so the fixture sets them up and clears them around each
 * test.
 */
#include "data_context.h"
#include "support/folders.h"

namespace
{
class Languages : public cDataTest
{
protected:
    void SetUp() override
    {
        cDataTest::SetUp();
        InitList(&_ExecBase.languages, "Languages", FreeLanguage, 0);
        _ExecBase.language = 0;
        InitMText(&m_texts);
    }

    void TearDown() override
    {
        FreeMText(&m_texts);
        // FreeLanguage is the list's destructor; the node size passed here tells EmptyList that
        // the records themselves are to be freed too.
        EmptyList(&_ExecBase.languages, sizeof(T_LANGUAGE));
        _ExecBase.language = 0;
        cDataTest::TearDown();
    }

    T_MTEXT m_texts{};
};

// The table mixes what a reader has to bear: tags in either case, attributes in both kinds of
// quotes, a bare ampersand, empty and missing cells, and an end in the middle of a cell. The first
// row names the column of each language, and a word in brackets in the first column heads a
// section.
constexpr char TABLE[] =
    "<Table><Row><Cell><Data>[English]</Data></Cell><Cell><Data>[French]</Data></Cell></Row>\n"
    "<Row><Cell><Data>[Other]</Data></Cell></Row><Row><Cell><Data>no</Data></Cell></Row>\n"
    "<row ss:Height='1'><CELL><data ss:Type=\"String\">[main]</data></CELL></row>\n"
    "<Row><Cell><Data>one</Data></Cell><Cell><Data>un</Data></Cell></Row>\n"
    "<Row><Cell><Data>two & \"2\"</Data></Cell><Cell><Data></Data></Cell></Row>\n"
    "<Row><Cell><Data>three</Data></Cell></Row>\n"
    "<Row><Cell><Data>[Next]</Data></Cell></Row><Row><Cell><Data>four</Data></Cell><Cell><Data>quatre</Data></Cell></Row>\n"
    "<Row><Cell><Data>never closed";
}

TEST_F(Languages, TextsComeInTheCurrentLanguage)
{
    AddLanguage("English", "English", 0, 0, 0x409, 0);
    // The literal is split because the "a" that follows would otherwise be read as part of the
    // hexadecimal escape.
    AddLanguage("French", "Fran\xC3\xA7" "ais", 1, 1, 0x40c, 0);
    Write("System/Resources/Scripts/Test.xml", TABLE);

    // Before a section is installed, an index gives this fixed text and not null.
    EXPECT_STREQ(GetFieldInMText(&m_texts, 0), "Invalid Multi Lang Table");
    ASSERT_TRUE(InstallMTextByName(&m_texts, "Test", "Main"));
    EXPECT_STREQ(GetFieldInMText(&m_texts, 1), "two & \"2\"");
    // The heading [Next] neither ends the section nor takes an index: one, two, three and four
    // have the indexes 0 to 3. The cell that is never closed gives no text, so index 4 is null.
    EXPECT_STREQ(GetFieldInMText(&m_texts, 3), "four");
    EXPECT_EQ(GetFieldInMText(&m_texts, 4), nullptr);

    // An empty cell moves later texts down, a missing one takes the row's last.
    SetCurrentLanguage(1);
    // The rule comes from the third argument of AddLanguage, the index from the fourth.
    EXPECT_EQ(_ExecBase.ordinalRule, 1);
    ASSERT_TRUE(InstallMTextByName(&m_texts, "Test", "Main"));
    EXPECT_STREQ(GetFieldInMText(&m_texts, 0), "un");
    EXPECT_STREQ(GetFieldInMText(&m_texts, 1), "three");
    EXPECT_STREQ(GetFieldInMText(&m_texts, 2), "quatre");

    EXPECT_EQ(GetLanguageCode(1), 0x40c);
}

TEST_F(Languages, AMissingLanguageGivesEnglish)
{
    AddLanguage("English", "English", 0, 0, 0x409, 0);
    AddLanguage("Polish", "Polski", 0, 1, 0x415, 0);
    Write("System/Resources/Scripts/Test.xml", TABLE);
    SetCurrentLanguage(1);
    ASSERT_TRUE(InstallMTextByName(&m_texts, "Test", "Main"));
    EXPECT_STREQ(GetFieldInMText(&m_texts, 0), "one");
    // The table has no Polish column, so the installation of the texts also sets the current
    // language back to 0.
    EXPECT_EQ(_ExecBase.language, 0);
}

// Every table of the installation gives as many texts in each language, none of them missing.
TEST_F(Languages, TheInstallationSpeaksFiveLanguages)
{
    // The resources that the fixture opened are given up first, then those of the real
    // installation take their place.
    KillResources();
    InitResources(ToEnginePath(INSTALLATION_FOLDER.c_str()).c_str());
    InitScripts();
    InstallLangs();
    ASSERT_EQ(CountListEntries(&_ExecBase.languages), 5u);

    const std::pair<const char*, const char*> tables[] = {
        {"Exec", "TimeUnits"},   {"Exec", "MemUnits"},     {"Exec", "NominalUnits"}, {"Exec", "Date"},      {"Intuition", "StartMenu"},
        {"Intuition", "MsgBox"}, {"Intuition", "TitleBar"}, {"Selectors", "Colour"}, {"SessionSys", "New"}, {"Game", "Common"}};
    for (const auto& [file, section] : tables)
    {
        uint32_t count = 0;
        for (uint8_t language = 0; language < 5; ++language)
        {
            SetCurrentLanguage(language);
            ASSERT_TRUE(InstallMTextByName(&m_texts, file, section)) << file << section;
            // A fallback to English would have set the language to 0, so this proves that the
            // table has a column for the language.
            ASSERT_EQ(_ExecBase.language, language);
            // The first count that is not zero becomes the measure for the languages after it.
            count = count ? count : m_texts.texts.count;
            EXPECT_EQ(m_texts.texts.count, count) << file << ' ' << section << ' ' << int(language);
        }
    }
}
