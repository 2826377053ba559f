// Pixolt's commands and menus.
#include "intuition/intuition.h"
#include "plugins/pixolt/batch.h"
#include "plugins/pixolt/document.h"
#include "tools/frame/file_menu.h"

namespace
{
// UpdateFileMenu, RecentFileOf and RunFileItem are all handed this one set, so enabling, recent
// files and execution go by the same ids.
constexpr T_FILE_ITEMS FILE_ITEMS = {MENU_FILE, ITEM_CLOSE, ITEM_CLOSE_ALL, ITEM_SAVE, ITEM_SAVE_AS, ITEM_SAVE_ALL,
                                     ITEM_EXIT, ITEM_RECENT, 3};

// A row is a name, a help text, an item and an optional key. The key counts from KEY_CTRL_A, so
// 'N' - 'A' puts New 13 codes after it. Rows that stop at the item leave the key at zero.
const T_COMMAND_ROW FILE_COMMANDS[] = {
    {"New...", "Create a new document", ITEM_NEW, KEY_CTRL_A + 'N' - 'A'},
    {"Open", "Open an existing document", ITEM_OPEN, KEY_CTRL_A + 'O' - 'A'},
    {"Open Font", "Open a font", ITEM_OPEN_FONT},
    {"Close", "Close the active document", ITEM_CLOSE},
    {"Open Film", "Open Film", ITEM_OPEN_FILM},
    {"Set Application", "Set Application path when saving textures", ITEM_APPLICATION},
    {"Save", "Save the active document", ITEM_SAVE, KEY_CTRL_A + 'S' - 'A'},
    {"Save as", "Save the active document under a new name", ITEM_SAVE_AS},
    {"Save all", "Save all open documents", ITEM_SAVE_ALL},
    {"Exit", "Exit the program", ITEM_EXIT},
};
// UpdateMenus walks this table as well: a row added here is enabled or greyed by the current
// document's CanDo. That is why the image conversions stand here although their menu rows are
// under Image.
const T_COMMAND_ROW EDIT_COMMANDS[] = {
    {"Copy", "Copy the picture to the clipboard", ITEM_COPY, KEY_CTRL_A + 'C' - 'A'},
    {"Paste", "Add the copied picture to the texture bank", ITEM_PASTE, KEY_CTRL_A + 'V' - 'A'},
    {"Greyscale", "Convert the image to greyscale colour infomation", ITEM_GREY},
    {"Indexed colour", "Convert the image to colour infomation", ITEM_INDEXED},
    {"16Bit RGB", "Convert the image to 16Bit colour infomation", ITEM_16_BIT},
    {"32Bit RGB", "Convert the image to 32Bit colour infomation", ITEM_32_BIT},
    {"Cut texture", "Cut the texture into sub images", ITEM_CUT},
    {"Generate Alpha mask", "Generate an alpha mask", ITEM_GENERATE_ALPHA},
    {"Open Alpha mask", "Open an alpha mask", ITEM_OPEN_ALPHA},
    {"Rotate", "Rotate", ITEM_ROTATE},
    {"Filter", "Filter", ITEM_FILTER},
};
// Close All has no case in OnItem's switch. It goes on to RunFileItem, which knows it through
// FILE_ITEMS.
const T_COMMAND_ROW WINDOW_COMMANDS[] = {
    {"Close All", "Close all the open documents", ITEM_CLOSE_ALL},
    {"Cascade", "Cascade the open documents", ITEM_CASCADE},
    {"Tile horizontally", "Tile horizontally the open documents", ITEM_TILE_HORIZONTALLY},
    {"Tile vertically", "Tile vertically the open documents", ITEM_TILE_VERTICALLY},
    {"Windows...", "Select and manipulate all open windows", ITEM_WINDOWS},
};
// These have their own cases in OnItem and don't depend on the current document.
const T_COMMAND_ROW TOOL_COMMANDS[] = {
    {"Keyboard", "Customise keyboard", ITEM_KEYBOARD},
    {"Compress Textures", "Compress all the texture resources", ITEM_COMPRESS},
    {"Add file extensions", "Rename all files without an extension", ITEM_ADD_EXTENSIONS},
    {"Batch", "Reconverts all 8 bit textures", ITEM_BATCH},
};

// The conversion sub-menus come between the two.
const T_MENU_ROW FIRST_MENUS[] = {
    {0, "File", MENU_FILE, 'F'},
    {1, nullptr, ITEM_NEW}, {1, nullptr, ITEM_OPEN}, {1, nullptr, ITEM_OPEN_FONT}, {1, nullptr, ITEM_OPEN_FILM}, {1},
    {1, nullptr, ITEM_APPLICATION}, {1},
    {1, nullptr, ITEM_CLOSE}, {1, nullptr, ITEM_SAVE}, {1, nullptr, ITEM_SAVE_AS}, {1, nullptr, ITEM_SAVE_ALL}, {1},
    {1, nullptr, ITEM_EXIT},
    {0, "Edit", MENU_EDIT, 'T'},
    {1, nullptr, ITEM_COPY}, {1, nullptr, ITEM_PASTE}, {1},
    {1, "Conversion", MENU_CONVERSION, 'C'},
};
// The first number is the depth, and a row belongs to the nearest shallower row above it. The four
// modes at depth 2 are inside Mode, and the bare row at depth 1 after them returns to Image.
// Moving a row can therefore change its parent.
const T_MENU_ROW LAST_MENUS[] = {
    {0, "Image", MENU_IMAGE, 'I'},
    {1, "Mode", MENU_MODE, 'M'},
    {2, nullptr, ITEM_GREY}, {2, nullptr, ITEM_INDEXED}, {2, nullptr, ITEM_16_BIT}, {2, nullptr, ITEM_32_BIT}, {1},
    {1, nullptr, ITEM_CUT}, {1, nullptr, ITEM_ROTATE}, {1, nullptr, ITEM_FILTER}, {1, nullptr, ITEM_GENERATE_ALPHA},
    {1, nullptr, ITEM_OPEN_ALPHA}, {0, "Window", MENU_WINDOW, 'W'},
    {1, nullptr, ITEM_CLOSE}, {1, nullptr, ITEM_CLOSE_ALL}, {1},
    {1, nullptr, ITEM_CASCADE}, {1, nullptr, ITEM_TILE_HORIZONTALLY}, {1, nullptr, ITEM_TILE_VERTICALLY}, {1},
    {1, nullptr, ITEM_WINDOWS},
    {0, "Tools", MENU_TOOLS, 'T'},
    {1, nullptr, ITEM_COMPRESS}, {1, nullptr, ITEM_ADD_EXTENSIONS}, {1, nullptr, ITEM_BATCH}, {1},
    {1, nullptr, ITEM_KEYBOARD},
    {0, "Help", MENU_HELP, 'H'},
    {1, "About", ITEM_ABOUT, 'A'},
};
}

// Returns two headings at the given depth, formats and level counts, with their choices one
// deeper. The value is coded into the item id, from which OnItem gets it back by subtraction, so
// no table links the two.
std::vector<T_MENU_ROW> TextureToolConversionMenu(const cTexts& texts, uint8_t depth)
{
    // Goes up to 9. A larger MOST_MIP_LEVELS would leave null names at the end, and a smaller one
    // would not compile.
    static const char* const COUNTS[MOST_MIP_LEVELS] = {"1", "2", "3", "4", "5", "6", "7", "8", "9"};

    const uint8_t           inside = depth + 1;
    std::vector<T_MENU_ROW> rows   = {{depth, texts[TEXT_FORMAT], MENU_FORMAT}};
    for (const uint32_t mode : FORMATS)
        rows.push_back({inside, format_names[mode], ITEM_FORMAT + mode});
    rows.push_back({depth, texts[TEXT_LEVEL_COUNT], MENU_LEVELS, 'N'});
    // The name is indexed from 0 but the id from 1: i = 0 gives "1" with ITEM_LEVELS + 1, so
    // OnItem subtracts ITEM_LEVELS and has the count itself.
    for (uint32_t i = 0; i < MOST_MIP_LEVELS; ++i)
        rows.push_back({inside, COUNTS[i], ITEM_LEVELS + i + 1});
    return rows;
}

// A texture may have a format and a count that aren't offered: then none is checked.
void CheckConversion(t_Menu* menu, uint32_t mode, uint32_t levels)
{
    // Goes through all offered formats rather than just the chosen one, because the check of the
    // previous choice has to be cleared too.
    for (const uint32_t offered : FORMATS)
        FindModMenuFlags(menu, ITEM_FORMAT + offered, MENU_CHECKED, offered == mode, 1);
    // Starts at 1 to match the ids made by TextureToolConversionMenu.
    for (uint32_t count = 1; count <= MOST_MIP_LEVELS; ++count)
        FindModMenuFlags(menu, ITEM_LEVELS + count, MENU_CHECKED, count == levels, 1);
}

// Registers the command tables in State() before BuildMenus receives it, since menu rows with a
// null text have no more than an item id to find their command by.
void cPixolt::AddMenus()
{
    RegisterCommands(State(), "File", FILE_COMMANDS);
    RegisterCommands(State(), "Edit", EDIT_COMMANDS);
    RegisterCommands(State(), "Window", WINDOW_COMMANDS);
    RegisterCommands(State(), "Tools", TOOL_COMMANDS);

    // Depth 2, because the last row of FIRST_MENUS is the Conversion heading at depth 1. The
    // generated rows must follow it directly to end up inside it.
    std::vector<T_MENU_ROW> rows = TextureToolConversionMenu(texts, 2);
    rows.insert(rows.begin(), std::begin(FIRST_MENUS), std::end(FIRST_MENUS));
    rows.insert(rows.end(), std::begin(LAST_MENUS), std::end(LAST_MENUS));
    BuildMenus(Window(), rows, State());
}

// Brings the enabled and checked states in line with the current document and the configuration.
// With no current document, whatever passes through offer is disabled.
void cPixolt::UpdateMenus()
{
    const cPixoltDocument* current = CurrentDocument<cPixoltDocument>(this);
    // Comes before the offers below, so that for Save and Save as the document's CanDo has the
    // last word.
    UpdateFileMenu(this, FILE_ITEMS);
    const auto offer = [&](uint32_t item) { EnableMenuItem(Window(), item, current && current->CanDo(item)); };
    // MENU_MODE is the heading of a sub-menu, and the document is asked about it just like an
    // item.
    for (const uint32_t item : {ITEM_SAVE, ITEM_SAVE_AS, MENU_MODE})
        offer(item);
    for (const T_COMMAND_ROW& command : EDIT_COMMANDS)
        offer(command.item);
    // The checks show the configured conversion for new work, not the format of the current
    // document. The search starts at the Edit menu, which holds the Conversion rows.
    CheckConversion(FindMenuInHandler(Window()->menu, MENU_EDIT), config.mode, config.levels);
}

// Tries the tool's own items first, then conversion choices, recent files, the shared file items
// and at last the current document. The order matters, as the first that accepts the item ends the
// search.
uint32_t cPixolt::OnItem(uint32_t item, uint32_t action, void* data)
{
    const auto       tile    = [this](uint32_t mode) { TileAllWindows(&Window()->children, &Window()->user, mode); };
    cPixoltDocument* current = CurrentDocument<cPixoltDocument>(this);
    switch (item)
    {
    case ITEM_NEW:               OpenNewBankWindow(this); return 1;
    case ITEM_OPEN:              OpenPictureSelector(Window(), item, "Open Image", "*.bmp"); return 1;
    case ITEM_OPEN_FILM:         OpenPictureSelector(Window(), item, "Open Film", "*.jpg"); return 1;
    case ITEM_OPEN_FONT:         OpenFontSelector(); return 1;
    case ITEM_APPLICATION:       OpenApplicationPathWindow(this); return 1;
    case ITEM_CASCADE:           tile(TILE_CASCADE); return 1;
    case ITEM_TILE_HORIZONTALLY: tile(TILE_COLUMNS); return 1;
    case ITEM_TILE_VERTICALLY:   tile(TILE_ROWS); return 1;
    case ITEM_WINDOWS:           OpenWindowList(this); return 1;
    case ITEM_KEYBOARD:          OpenApplicationCmdEditWindow(Window(), State()); return 1;
    case ITEM_COMPRESS:          TextureToolCompress(this); return 1;
    case ITEM_ADD_EXTENSIONS:    TextureToolAddExtensions(this); return 1;
    case ITEM_BATCH:             TextureToolReconvert(this); return 1;
    case ITEM_ABOUT:             TellAbout(this, "About Pixolt", texts[TEXT_ABOUT]); return 1;
    }
    // Reverses the sums of TextureToolConversionMenu: ITEM_LEVELS + 4 becomes a level count of 4.
    // Just the configuration changes here; UpdateMenus moves the check marks.
    if (IsFormatItem(item))
        config.mode = item - ITEM_FORMAT;
    else if (IsLevelsItem(item))
        config.levels = item - ITEM_LEVELS;
    else if (const std::string recent = RecentFileOf(FILE_ITEMS, item, data); !recent.empty())
        OpenFile(recent);
    else if (item == ITEM_SAVE_AS && current && !current->CanDo(item))
        return 0;
    else if (!RunFileItem(this, FILE_ITEMS, item) && current && current->CanDo(item))
        return SendWindowMessage(current->Window(), item, action, data);
    // Also reached when nobody took the item, such as Rotate with no document open. The 0 for a
    // refused Save as and the document's own answer are the other possible results.
    return 1;
}
