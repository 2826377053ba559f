// The lens-flare editor's main window.
#include "intuition/intuition.h"
#include "picasso/picasso.h"
#include "plugins/glimmet/flare_document.h"
#include "tools/controls/resource_folders.h"

namespace
{
// Runs the window for lens flare scripts on top of cScriptEditor, which is given KIND and calls
// the overrides below for its documents, commands and menu state. The editor opens one sun texture
// in its constructor, hands that same pointer to each document it makes, and removes it when the
// window closes. The detail level and the edit info switch live in the document, and the menu
// ticks are copied from there.
constexpr T_SCRIPT_EDITOR_KIND KIND = {
    .title = "Lens Flare Editor", .setup = "AppGlimmet", .section = "Flares", .folder = "Scripts\\Glimmets",
    .openTitle = "Open Lens Flare script", .saveTitle = "Save Lens Flare", .questionTitle = "Lens Flare Editor query",
    .aboutTitle = "About Lens Flare Editor", .aboutText = "Lens Flare Editor version 0.0", .version = 1};

// Commands, menu rows and the tick in UpdateOwnMenus all go through this sum, so they agree on one
// item per detail level.
constexpr uint32_t DetailItem(uint32_t detail)
{
    return FLARE_DETAIL + detail;
}

constexpr T_COMMAND_ROW VIEW_COMMANDS[] = {
    {"Low detail", "Low Detail Glimmet", DetailItem(DETAIL_LOW), KEY_F1 + 4},
    {"Medium detail", "Medium Detail Glimmet", DetailItem(DETAIL_MEDIUM), KEY_F1 + 5},
    {"High detail", "High Detail Glimmet", DetailItem(DETAIL_HIGH), KEY_F1 + 6},
    {"Display Edit info", "Display editing information", FLARE_EDIT_INFO, KEY_F1 + 8},
};

constexpr T_MENU_ROW MENUS[] = {
    {0, "View", 0, 'V'},
    {.depth = 1, .item = DetailItem(DETAIL_LOW), .radioGroup = 1},
    {.depth = 1, .item = DetailItem(DETAIL_MEDIUM), .radioGroup = 1},
    {.depth = 1, .item = DetailItem(DETAIL_HIGH), .radioGroup = 1},
    {1},
    {1, nullptr, FLARE_EDIT_INFO},
};

class cFlareEditor : public cScriptEditor
{
public:
    cFlareEditor() : cScriptEditor(KIND)
    {
        // A copy of its own: scenes have suns of that name too.
        const cResourceFolder system(TextOf(_ResourceBase.systemPath));
        m_sun = OpenResourceAs<T_TEXTURE>(&_PicassoBase->textures, "Sun", OPEN_TO_DRAW);
        if (m_sun)
            SetResourceName(m_sun, "GlimmetSun");
    }

private:
    // The pointer is null if the texture did not open. The editor stays the one that removes it.
    cScriptDocument* NewDocument() override { return new cFlareDocument(this, m_sun); }

    std::span<const T_MENU_ROW> AddOwnCommands() override
    {
        // The rows of MENUS give these items by number without a title, so the commands are
        // registered before the rows are returned.
        RegisterCommands(State(), "View", VIEW_COMMANDS);
        return MENUS;
    }

    void UpdateOwnMenus() override
    {
        const cFlareDocument* document = CurrentDocument<cFlareDocument>(this);
        if (!document)
            return;
        ChooseMenuItem(Window(), DetailItem(document->detail));
        CheckMenuItem(Window(), FLARE_EDIT_INFO, document->look.showsEditInfo);
    }

    void OnClosed() override
    {
        if (m_sun)
            RemoveResource(m_sun);
        cScriptEditor::OnClosed();
    }

    T_TEXTURE* m_sun;
};
}

extern "C" t_Window* Dll_OpenGlimmetWindow(T_CREATE_APPLICATION* create)
{
    // Null also stands for an editor that was already running and has only been activated.
    return ActivateRunning<cFlareEditor>() ? nullptr : (new cFlareEditor)->Open(create);
}
