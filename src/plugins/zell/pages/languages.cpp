// The languages of the pages, as flags.
#include "exec/exec.h"
#include "intuition/intuition_base.h"
#include "plugins/zell/pages/pages.h"

namespace zell
{
// Languages 0 and 1, in the order of _ExecBase.languages, can be chosen. The rows and the flags
// both test against this, so they agree on which are disabled.
constexpr uint8_t SUPPORTED = 2;

static void ReloadTexts(T_MTEXT* texts, const char* script)
{
    FreeMText(texts);
    InitMText(texts);
    InstallMTextByName(texts, script, "Common");
}

// The language must be set before the reloads, so that the texts are read for the new one. The
// press of a flag rebuilds the page afterwards, to make its rows from them.
static void SpeakLanguage(uint8_t language)
{
    SetCurrentLanguage(language);
    LoadInterfaceTexts();       // the answers below its questions
    Zell->texts = cTexts("Zell");
    ReloadTexts(&_GameBase.menu.texts, "Game");
    ReloadTexts(&_GameBase.system.countries, "Countries");
    Game_InstallControllerText();
}

namespace
{
// How large each flag is drawn now, in the design's screen.
struct T_FLAG_SIZES
{
    std::vector<float> sizes;
};
}

// The chosen one grows, little by little.
static void ZellLanguageButtonDisplay(cMenuPage& page, uint8_t language, const T_RPOS& cell)
{
    constexpr float CHOSEN = 200, USUAL = 160, DISABLED = 100, SPEED = 40.0f / 128.0f;
    constexpr uint32_t DIM = 0x80FFFFFF;

    std::vector<float>& sizes       = page.State<T_FLAG_SIZES>().sizes;
    // Row and flag share one index, so the page must hold one row per language, in list order,
    // with no other row before them.
    const cPageRow&     row         = page.Rows()[language];
    const bool          isSupported = language < SUPPORTED;
    // A language drawn for the first time starts at the usual size. The list never shrinks.
    sizes.resize(std::max<size_t>(sizes.size(), language + 1u), USUAL);
    // Each frame covers 40/128 of the way that is left: a flag just chosen goes from 160 to 172.5,
    // then to about 181.1, and slows down towards 200.
    sizes[language] += ((!isSupported ? DISABLED : &row == page.ChosenRow() ? CHOSEN : USUAL) - sizes[language]) * SPEED;

    const int32_t size = Game_Scaled(sizes[language]);
    const T_RPOS  flag = AreaAt(cell.x + (cell.w - size) / 2, cell.y + (cell.h - size) / 2, size, size);
    Zell->icons.DrawFlag(language, flag, isSupported ? COLOUR_WHITE : DIM);
    if (isSupported)
        Spot(cell, [&page, language]
        {
            SpeakLanguage(language);
            page.Rebuild();
        });
}

static void DrawFlags(cMenuPage& page, const T_RPOS& area, uint8_t count)
{
    constexpr int32_t IN_A_ROW = 3;
    const int32_t     cell     = area.w / IN_A_ROW;
    // Rounded up to whole rows: four languages take (4 + 2) / 3 = 2 rows of cells.
    Game_FillRect(AreaAt(area.x, area.y, area.w, (count + IN_A_ROW - 1) / IN_A_ROW * cell), Game_Colour(INK_PANEL));
    for (uint8_t language = 0; language < count; ++language)
        ZellLanguageButtonDisplay(page, language,
                                  AreaAt(area.x + language % IN_A_ROW * cell, area.y + language / IN_A_ROW * cell, cell, cell));
}

static void ZellLanguagePage(cMenuPage& page)
{
    BeginPage(page, Say(SAY_LANGUAGE));
    uint8_t index = 0;
    for (const T_LANGUAGE* language : _ExecBase.languages)
    {
        page.Button(index < SUPPORTED ? language->name : Formatted("%s (Not supported)", language->name), [index] { SpeakLanguage(index); })
            .Hint(TextOf(language->text)).Enable(index < SUPPORTED).Prefer(index == _ExecBase.language);
        ++index;
    }
    // By now index is the number of languages. It is copied, since the drawing outlives this
    // function.
    Above(page, [&page, index] { DrawFlags(page, GetGadgetRect(RECT_SIDE), index); });
}

const T_MENU_PAGE Languages = {.title = OWN_TITLE, .id = ID_LANGUAGES, .create = ZellLanguagePage};
}
