// The credits, rising over a picture.
#include "host/threads/clock.h"
#include "intuition/window/clip.h"
#include "plugins/zell/pages/pages.h"

namespace zell
{
namespace
{
// Keeps the lines of the credits in the page's state with the time at which they were read, and
// works out their height from the time passed at every drawing, so nothing is moved on between
// frames. The page begins with an empty title, for which the frame draws no strip of tabs, and
// then sets its own drawing behind the rows.
struct T_CREDITS
{
    std::vector<std::string> lines = ReadLines();       // each begins with two characters; the second chooses the colour
    uint32_t                 since = GetHostMilliseconds();

    static std::vector<std::string> ReadLines()
    {
        const cTexts             texts("Zell", "Credits");
        std::vector<std::string> lines;
        // The first empty text ends the credits, so a blank line needs at least its two leading
        // characters.
        for (uint32_t line = 0; *texts[line]; ++line)
            lines.push_back(texts[line]);
        return lines;
    }
};
}

static uint32_t ColourOf(char kind)
{
    return kind == '0' ? 0xFFA0A0A0 : kind == '2' ? 0xFFFF00FF : COLOUR_WHITE;
}

static void ZellCreditsDraw(const T_CREDITS& credits)
{
    constexpr float   SPEED  = 0.12f;       // of the design's screen, for each millisecond
    constexpr int32_t OPAQUE = 255;

    const T_RPOS  area   = Game_InterfaceArea();
    T_FONT*       font   = Game_Font(FONT_HEADING);
    const int32_t height = font->lineHeight * 5 / 4, whole = area.h + static_cast<int32_t>(credits.lines.size()) * height;
    const auto    passed = static_cast<float>(GetHostMilliseconds() - credits.since) * SPEED * Game_InterfaceScaleY();
    // A round is the screen and all lines together, so the last line has left before the first
    // returns. With 700 of screen and 10 lines of 40 it is 1100: after 1150 the first stands at
    // 650.
    int32_t       y      = area.h - static_cast<int32_t>(passed) % whole;

    DrawPicture("credits", area);
    for (const std::string& text : credits.lines)
    {
        // A line fades as it nears the upper edge.
        if (text.size() > 2 && y > 0 && y < area.h)
            Game_DrawText(AreaAt(area.x, area.y + y, area.w, height), text.c_str() + 2,
                          {font, WithAlpha(ColourOf(text[1]), static_cast<float>(std::min(y, OPAQUE)) / OPAQUE), TEXT_AT_CENTRE, true});
        y += height;
    }
}

static void ZellCreditsPage(cMenuPage& page)
{
    const T_CREDITS& credits = page.State<T_CREDITS>();
    BeginPage(page, "");
    page.PlaceRows([]
    {
        T_RPOS area = GetGadgetRect(RECT_HINT);
        return TakeLeft(&area, area.w / 6);
    });
    page.Behind([&credits] { ZellCreditsDraw(credits); });
}

const T_MENU_PAGE Credits = {.title = OWN_TITLE, .id = ID_CREDITS, .create = ZellCreditsPage, .flags = PAGE_NO_PANEL};
}
