// The particle editor's main window.
#include "intuition/intuition.h"
#include "plugins/particules/particle_document.h"

namespace
{
constexpr T_SCRIPT_EDITOR_KIND KIND = {
    .title = "Particule systems", .setup = "AppParticule", .section = "Particules", .folder = "Scripts\\Particules",
    .openTitle = "Open particule script", .saveTitle = "Save particules", .questionTitle = "Particule Systems query",
    .aboutTitle = "About Particule Systems", .aboutText = "Particule systems version 0.1", .version = 0};

// Used twice: AddOwnCommands registers the rows and UpdateOwnMenus enables their menu items, so a
// command added here gets both. 'M' - 'A' is 12, which makes the key the twelfth after KEY_CTRL_A.
constexpr T_COMMAND_ROW EDIT_COMMANDS[] = {
    {"Cut", "Cut the selection and move it to the clipboard", PARTICLE_CUT, KEY_CTRL_X},
    {"Copy", "Copy the selection to the clipboard", PARTICLE_COPY, KEY_CTRL_C},
    {"Paste", "Insert the contents of the clipboard", PARTICLE_PASTE, KEY_CTRL_V},
    {"Delete", "Delete the selected particules", PARTICLE_DELETE, KEY_DELETE},
    {"Material", "Select a material for active particule", PARTICLE_MATERIAL, KEY_CTRL_A + 'M' - 'A'},
    {"Texture group", "Edit the texture group for the active particule", PARTICLE_TEXTURE_GROUP, KEY_CTRL_A + 'T' - 'A'},
    {"Attach", "Attach particules to this particule", PARTICLE_ATTACH, KEY_CTRL_A},
};

constexpr T_COMMAND_ROW VIEW_COMMANDS[] = {
    {"Small pane", "Toggle small control pane", PARTICLE_SMALL_PANE, KEY_F3},
    {"Pane on right", "Toggle control pane position", PARTICLE_PANE_ON_RIGHT, KEY_F4},
};

// Command rows have no text here, just the number of a command from the tables above.
constexpr T_MENU_ROW MENUS[] = {
    {0, "Edit", 0, 'E'},
    {1, nullptr, PARTICLE_CUT}, {1, nullptr, PARTICLE_COPY}, {1, nullptr, PARTICLE_PASTE}, {1},
    {1, nullptr, PARTICLE_DELETE}, {1},
    {1, nullptr, PARTICLE_MATERIAL}, {1, nullptr, PARTICLE_TEXTURE_GROUP}, {1},
    {1, nullptr, PARTICLE_ATTACH},
    {0, "View", 0, 'V'},
    {1, nullptr, PARTICLE_SMALL_PANE}, {1, nullptr, PARTICLE_PANE_ON_RIGHT},
};

class cParticleEditor : public cScriptEditor
{
public:
    // The clipboard type is registered before a document can exist, so the first copy or paste
    // already finds it.
    cParticleEditor() : cScriptEditor(KIND) { RegisterParticleClipboard(); }

private:
    cScriptDocument* NewDocument() override { return new cParticleDocument(this); }

    // The span points into a constant array of static lifetime, so it stays valid after the
    // return.
    std::span<const T_MENU_ROW> AddOwnCommands() override
    {
        RegisterCommands(State(), "Edit", EDIT_COMMANDS);
        RegisterCommands(State(), "View", VIEW_COMMANDS);
        return MENUS;
    }

    void UpdateOwnMenus() override
    {
        const cParticleDocument* document = CurrentDocument<cParticleDocument>(this);
        // Paste needs just an open document, as it brings its own element; the other edit commands
        // need a current one.
        for (const T_COMMAND_ROW& command : EDIT_COMMANDS)
            EnableMenuItem(Window(), command.item, document && (document->Current() || command.item == PARTICLE_PASTE));
        for (const T_COMMAND_ROW& command : VIEW_COMMANDS)
        {
            EnableMenuItem(Window(), command.item, document);
            // The command's distance from PARTICLE_SMALL_PANE is its bit in look.pane: 768 tests
            // bit 0 and 769 tests bit 1. The commands and the PANE_ flags must keep the same
            // order.
            CheckMenuItem(Window(), command.item, document && document->look.pane >> (command.item - PARTICLE_SMALL_PANE) & 1);
        }
    }

    // The clipboard outlives the particle module, and only this editor can paste what is in it.
    void OnClosed() override
    {
        // Freeing runs this module's ParticleAction, so it comes before the base class closes the
        // editor.
        ClipBoardAction(CLIP_FREE, nullptr, CLIP_PARTICULE);
        cScriptEditor::OnClosed();
    }
};
}

// There is one editor at a time. If one is running it is activated and the caller gets null, which
// here does not mean a failure.
extern "C" t_Window* Dll_OpenParticuleWindow(T_CREATE_APPLICATION* create)
{
    return ActivateRunning<cParticleEditor>() ? nullptr : (new cParticleEditor)->Open(create);
}
