// The control panel: a menu that opens the pages.
#include "intuition/intuition.h"
#include "picasso/text/text.h"
#include "tools/frame/file_menu.h"
#include "tools/prefs/pages.h"
#include "tools/tools.h"

namespace
{
enum T_PANEL_TEXT : uint32_t
{
    // Numbers of the "Prefs" texts, so order and gaps count: 8 and 11 are passed over, and a name
    // put in between would shift those behind it.
    TEXT_RESET_TITLE, TEXT_RESET_QUESTION, TEXT_ABOUT_TITLE, TEXT_ABOUT, TEXT_FILE, TEXT_RESET, TEXT_EXIT, TEXT_PREFERENCES,
    TEXT_KEYBOARD = 9, TEXT_MOUSE, TEXT_DISPLAY = 12, TEXT_COLOURS, TEXT_FONTS, TEXT_FRAME, TEXT_HELP, TEXT_ABOUT_ITEM, TEXT_LANGUAGE,
};

enum T_PANEL_ITEM : uint32_t
{
    ITEM_EXIT = 0x100, ITEM_RESET = 0x102,
    ITEM_KEYBOARD = 0x200, ITEM_DISPLAY, ITEM_COLOURS, ITEM_FONTS, ITEM_FRAME, ITEM_LANGUAGE, ITEM_SOUND, ITEM_MOUSE, ITEM_SERVOS,
    ITEM_ABOUT = 0x300,
};

// One line for each page: OpenSubWindow looks it up by its number and OnItem by its menu item. A
// new page needs a line here and a row in AddMenus.
constexpr struct
{
    uint16_t number;
    uint32_t item;
    void   (*show)(cTool* panel);
} PAGES[] = {
    {PAGE_FONT, ITEM_FONTS, ShowFontPage},            {PAGE_DISPLAY, ITEM_DISPLAY, ShowDisplayPage},
    {PAGE_FRAME, ITEM_FRAME, ShowFramePage},
    {PAGE_COLOUR, ITEM_COLOURS, ShowColourPage},      {PAGE_KEYBOARD, ITEM_KEYBOARD, ShowKeyboardPage},
    {PAGE_SOUND, ITEM_SOUND, ShowSoundPage},          {PAGE_MOUSE, ITEM_MOUSE, ShowMousePage},
    {PAGE_LANGUAGE, ITEM_LANGUAGE, ShowLanguagePage}, {PAGE_SERVOS, ITEM_SERVOS, ShowServoPage},
};

class cControlPanel : public cTool
{
public:
    t_Window* Open(const T_CREATE_APPLICATION* create)
    {
        if (!OpenTool(create, "Control Panel", 0))
            return nullptr;
        // ShowNewColours finds this window again by this very slot, so another colour here would
        // no longer follow the scheme.
        Window()->background = SchemeColour(COLOUR_MENU_TEXTAPPLICATIONBACK);
        AddMenus();
        OpenSetup("AppPrefs");
        RestoreWindows();
        return Window();
    }

private:
    void AddMenus()
    {
        // Rows with 0 head a menu, and those with 1 belong to the head above them. The heads'
        // items, from 0xC000 on, match nothing in OnItem.
        const T_MENU_ROW rows[] = {
            {0, m_texts[TEXT_FILE], 0xC000, 'F'},
            {1, m_texts[TEXT_RESET], ITEM_RESET, 'D'},
            {1},
            {1, m_texts[TEXT_EXIT], ITEM_EXIT, 'x'},
            {0, m_texts[TEXT_PREFERENCES], 0xC001, 'P'},
            {1, m_texts[TEXT_KEYBOARD], ITEM_KEYBOARD, 'K'},
            {1, m_texts[TEXT_MOUSE], ITEM_MOUSE, 'M'},
            {1, "Sound", ITEM_SOUND, 'S'},
            {1, m_texts[TEXT_DISPLAY], ITEM_DISPLAY, 'D'},
            {1, m_texts[TEXT_COLOURS], ITEM_COLOURS, 'C'},
            {1, m_texts[TEXT_FONTS], ITEM_FONTS, 'F'},
            {1, m_texts[TEXT_FRAME], ITEM_FRAME, 'F'},
            {1, m_texts[TEXT_LANGUAGE], ITEM_LANGUAGE, 'L'},
            {1, "Servos", ITEM_SERVOS, 'v'},
            {0, m_texts[TEXT_HELP], 0xC002, 'H'},
            {1, m_texts[TEXT_ABOUT_ITEM], ITEM_ABOUT, 'A'},
        };
        static constexpr T_MENU_ICON ICONS[] = {{ITEM_KEYBOARD, 6}, {ITEM_MOUSE, 3}, {ITEM_SOUND, 0}, {ITEM_DISPLAY, 5},
                                                {ITEM_COLOURS, 1}, {ITEM_FONTS, 2}};
        BuildMenus(Window(), rows, nullptr, ICONS);
    }

    void OpenSubWindow(uint16_t number) override
    {
        // A number that isn't in the table opens nothing.
        for (const auto& page : PAGES)
            if (page.number == number)
                page.show(this);
    }

    void ResetAppearance()
    {
        // Any answer but OK leaves everything as it is.
        if (Ask(m_texts[TEXT_RESET_TITLE], m_texts[TEXT_RESET_QUESTION], BOX_OK_CANCEL | BOX_ICON_QUESTION) != ACT_REQUESTER_OK)
            return;
        // Copied before the preferences are overwritten: ShowNewColours needs the old colours to
        // recognise what was taken from them.
        const T_WINCOLOURS before = _IntBase.prefs.colours;
        // Resets all of these preferences, not only the colours.
        InitDefaultIntuitionPrefs(&_IntBase.prefs);
        ResetFonts();
        ShowNewColours(before);
        // Sent last, when the fonts have been reset.
        SendFontChangedMessage(_IntBase.displayHandlers);
    }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        // The pages' items run from 0x200 to 0x208, apart from the three tested below, so an item
        // is handled by one of these tests at most. Every item counts as handled, known or not.
        for (const auto& page : PAGES)
            if (page.item == item)
                page.show(this);
        if (item == ITEM_EXIT)
            AskToClose();
        if (item == ITEM_RESET)
            ResetAppearance();
        if (item == ITEM_ABOUT)
            TellAbout(this, m_texts[TEXT_ABOUT_TITLE], m_texts[TEXT_ABOUT]);
        return 1;
    }

    const cTexts m_texts{"Prefs"};
};
}

t_Window* OpenPrefrencesWindow(T_CREATE_APPLICATION* create)
{
    // There is one panel at a time. If it is already running it is activated and null is returned,
    // so null doesn't have to mean a failure.
    return ActivateRunning<cControlPanel>() ? nullptr : (new cControlPanel)->Open(create);
}
