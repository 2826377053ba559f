/*
 * Shows a palette in a child window of another tool and writes it back when it has changed.
 * OpenPaletteWindow opens or makes the palette and passes it to cPaletteWindow, whose cSwatches
 * draws it, edits it and gives it back at the end. WINDOW_MODIFIED in the window's state links the
 * two: edits set it, and Write saves when it is set and clears it after success.
 */
#include "tools/palette/palette_window.h"

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "intuition/dialog/message_box.h"
#include "intuition/input/keyboard.h"
#include "intuition/window/window_pass.h"
#include "tools/frame/paths.h"
#include "tools/palette/swatches.h"

namespace
{
class cPaletteWindow : public cToolWindow
{
public:
    t_Window* Open(t_Window* owner, const char* path, const T_RPOS& place, T_PALETTE* palette)
    {
        m_path = path;
        constexpr uint32_t LISTENS = cSwatches::MASK | IDCMP_KEY | IDCMP_REQUESTER_PREVIEW;
        if (!OpenWindow(BareNameOf(path), {.rect = place, .flags = WF_CHILD, .mask = LISTENS, .parent = owner}))
        {
            // The swatches haven't taken the palette over yet, so it must be given back here.
            RemoveResource(palette);
            return nullptr;
        }
        swatches.Open(this, palette, PALETTE_COLUMNS);
        return Window();
    }

    bool Save()
    {
        constexpr uint32_t TEXT_FAILURE = 12, TEXT_NOT_SAVED = 13;
        if (Write())
            return true;
        const cTexts texts("Palette");
        Tell(texts[TEXT_FAILURE], texts.With(TEXT_NOT_SAVED, m_path), BOX_ICON_ERROR);
        return false;
    }

    cSwatches swatches;

private:
    bool Write()
    {
        if ((Window()->state & WINDOW_MODIFIED) && !SaveResourceAs(swatches.Palette(), m_path.c_str()))
            return false;
        Window()->state &= ~uint32_t{WINDOW_MODIFIED};
        return true;
    }

    // All but two keys are meant for the owner, also while the palette is the active window.
    uint32_t OnKey(T_KEY_MSG* key)
    {
        // OnItem says yes to its own numbers even with nothing selected, so Delete and Space don't
        // go on to the owner. 0 is not one of its numbers.
        if (swatches.OnItem(key->key == KEY_DELETE ? SWATCH_DELETE : key->key == KEY_SPACE ? SWATCH_PICK : 0u))
            return 1;
        SetActiveWindow1(Window()->parent);
        return RouteKey(COMMAND_KEY, key);
    }

    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override
    {
        if (message == ACT_KEY)
            return OnKey(static_cast<T_KEY_MSG*>(data));

        // When the owner closes, the colour selector goes without an answer.
        if (message == ACT_REQUESTER_PREVIEW)
            Window()->state |= WINDOW_MODIFIED;
        return swatches.OnMessage(item, message, data);
    }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override { return swatches.OnItem(item); }

    void OnTerminate() override
    {
        // While the parent is open, a failed save keeps this window and its changes. Otherwise the
        // attempt is left to OnClosed.
        if (!IsWindowOpen(Window()->parent) || Save())
            RemoveWindow(Window());
    }

    // The window may go with its owner, and then nobody is left to be told: a failure is only logged.
    void OnClosed() override
    {
        // Must come before Close, which gives the palette back. After a successful Save the flag
        // is clear, so nothing is written twice.
        if (!Write())
            myprintf(0, "The palette %s could not be saved", m_path.c_str());
        swatches.Close();
    }

    std::string m_path;
};
}

t_Window* OpenPaletteWindow(t_Window* owner, const char* path, const T_RPOS& place, uint32_t colours)
{
    constexpr T_RGBA GREY = {96, 96, 96, 255};

    const bool exists  = FileExists(path);
    T_PALETTE* palette = exists ? OpenPalette(path) : NewPalette(path);
    if (!palette)
        return nullptr;
    // Five entries with eight asked for get three grey ones; a longer palette keeps its length.
    while (palette->entries.size() < colours)
        AddPaletteEntry(palette, GREY, "");
    t_Window* window = (new cPaletteWindow)->Open(owner, path, place, palette);
    // A new palette counts as changed, so it is written even if the user touches nothing.
    if (window && !exists)
        window->state |= WINDOW_MODIFIED;
    return window;
}

T_PALETTE* PaletteOfWindow(const t_Window* window)
{
    const cPaletteWindow* view = ToolOf<cPaletteWindow>(window);
    return view ? view->swatches.Palette() : nullptr;
}

bool SavePaletteWindow(t_Window* window)
{
    cPaletteWindow* view = ToolOf<cPaletteWindow>(window);
    return view && view->Save();
}
