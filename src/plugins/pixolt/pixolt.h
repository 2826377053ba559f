// Pixolt, the picture tool: textures, texture banks, bitmaps, fonts and films as documents, and jobs over folders of textures.
#pragma once

#include "plugins/pixolt/settings.h"
#include "plugins/pixolt/texts.h"
#include "tools/frame/frame.h"
#include "tools/frame/window_part.h"

class cPixoltDocument;
struct T_FILE_SELECTOR;

// Commands and menu items. What the main window has no use for goes to the current document.
enum T_PIXOLT_ITEM : uint32_t
{
    ITEM_NEW = 0x400, ITEM_OPEN, ITEM_OPEN_FONT, ITEM_CLOSE, ITEM_SAVE, ITEM_SAVE_AS, ITEM_SAVE_ALL, ITEM_EXIT,
    ITEM_OPEN_FILM, ITEM_APPLICATION, ITEM_GREY = 0x500, ITEM_INDEXED, ITEM_16_BIT, ITEM_32_BIT,
    ITEM_CUT = 0x510, ITEM_GENERATE_ALPHA, ITEM_OPEN_ALPHA, ITEM_COPY, ITEM_PASTE,
    ITEM_CLOSE_ALL = 0x602, ITEM_CASCADE, ITEM_TILE_HORIZONTALLY, ITEM_TILE_VERTICALLY, ITEM_WINDOWS,
    ITEM_SHOW_LEVELS, ITEM_SHOW_FILTERED, ITEM_SHOW_CHROMA_KEY, ITEM_SHOW_HOT_SPOT, ITEM_SHOW_COLOURS, ITEM_SHOW_ALPHA,
    ITEM_KEYBOARD = 0x700, ITEM_COMPRESS, ITEM_ADD_EXTENSIONS, ITEM_ROTATE, ITEM_FILTER, ITEM_BATCH,
    ITEM_SEARCH_RAW = 0x70B, ITEM_SAVE_LEVELS = 0x70D,
    ITEM_FORMAT = 0x800,        // plus a T_RASTER_MODE
    ITEM_LEVELS = 0x900,        // plus their number
    ITEM_ABOUT  = 0x999,
    ITEM_RECENT = 0x1002,
    MENU_FILE = 0xA000, MENU_EDIT = 0xA002, MENU_IMAGE = 0xA004, MENU_WINDOW = 0xA006, MENU_TOOLS, MENU_HELP,
    MENU_MODE = 0xA041, MENU_CONVERSION, MENU_FORMAT = 0xD002, MENU_LEVELS,
};

// That a texture can be converted to.
inline constexpr uint32_t FORMATS[] = {MODE_RGB_332, MODE_A_8, MODE_I_8, MODE_AI_44, MODE_P_8, MODE_RGB_565, MODE_ARGB_1555, MODE_ARGB_4444,
                                       MODE_AI_88, MODE_AP_88, MODE_ARGB_8888, MODE_ARGB_8332};

constexpr bool IsFormatItem(uint32_t item) { return item >= ITEM_FORMAT && item <= ITEM_FORMAT + uint32_t{MODE_ARGB_8332}; }
constexpr bool IsLevelsItem(uint32_t item) { return item > ITEM_LEVELS && item <= ITEM_LEVELS + MOST_MIP_LEVELS; }

// The two sub-menus of formats and level counts, at that depth.
std::vector<T_MENU_ROW> TextureToolConversionMenu(const cTexts& texts, uint8_t depth);
void                    CheckConversion(t_Menu* menu, uint32_t mode, uint32_t levels);

class cPixolt final : public cTool, cWindowPart
{
public:
    t_Window* Open(const T_CREATE_APPLICATION* create);

    // As the kind that its extension names. Null, with a message, when it can't be opened.
    cPixoltDocument* OpenFile(const std::string& path);
    cPixoltDocument* OpenDocument(const T_DOCUMENT_STATE& state);

    std::vector<cPixoltDocument*> Documents() const;        // in the order of their opening
    uint32_t                      TakeId(uint32_t wanted);
    int32_t                       NextUntitled() { return ++m_untitled; }

    // Below the chosen application, or below "System" without one.
    std::string ApplicationFolder(const char* folder) const;
    void        SetApplication(const std::string& folder);

    // The owner hears of it with that item code, and passes what it hears on to OnSelector.
    void                     OpenPictureSelector(t_Window* owner, uint32_t item, const char* title, const char* pattern);
    std::vector<std::string> OnSelector(uint32_t message, void* data);      // the chosen files, once they are confirmed

    const cTexts          texts{"Texture"};
    T_TEXTURE_TOOL_CONFIG config;

private:
    void WriteSettings(cRecordWriter& record) override;
    void DrawPart() override;

    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override;
    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;

    void AddMenus();
    void UpdateMenus();
    void AddInfoBar();
    bool IsSelectorOpen() const;
    void OpenFontSelector();
    void OpenChosen(uint32_t item, const std::string& path);

    uint32_t m_nextId = 0x1000;
    int32_t  m_untitled = 0;
};

// --- Its small windows
void OpenWindowList(cPixolt* tool);
void OpenApplicationPathWindow(cPixolt* tool);
void OpenNewBankWindow(cPixolt* tool);
