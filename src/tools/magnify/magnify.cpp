// The magnifier: the screen round the pointer, enlarged.
#include <bit>

#include "intuition/intuition.h"
#include "picasso/card_options.h"
#include "picasso/picasso.h"
#include "tools/frame/frame.h"
#include "tools/frame/page.h"
#include "tools/tools.h"

namespace
{
// Copies a patch of the screen round the pointer into a texture and draws that enlarged in its own
// window. Open registers a display handler that calls Grab, which fills m_texture; Draw shows it
// once it is active on the card. OnClosed releases both.
constexpr int32_t ZOOM = 4;

class cMagnify : public cTool
{
public:
    t_Window* Open(const T_CREATE_APPLICATION* create)
    {
        if (!OpenTool(create, "Magnify", IDCMP_KEY))
            return nullptr;
        AddExitMenu(this);

        // Before the windows are drawn the back buffer still holds the whole last frame.
        m_grabber = NewHandler(_IntBase.displayHandlers, nullptr,
                               [](t_Handler* handler) { static_cast<cMagnify*>(handler->userData)->Grab(); },
                               "Magnify", DISPLAY_TOOLS, sizeof(t_Handler), this);
        OpenSetup("AppMagnify");
        RestoreWindows();
        return Window();
    }

private:
    // The size is fixed at creation, so another side needs another texture. m_texture may be null
    // afterwards, which Grab tests.
    void MakeTexture(uint32_t side)
    {
        if (m_texture)
            RemoveResource(m_texture);
        T_TEXTURE_INIT init = {.mode = MODE_SCREEN, .scale = 1.0f};
        CalcMipLevels(&init, side, side, 1);
        m_texture = static_cast<T_TEXTURE*>(CreateResource(&_PicassoBase->textures, "Magnify", &init, RES_OWN_NAME | RES_ON_CARD));
    }

    void Grab()
    {
        const T_RPOS& user = Window()->user;
        if ((Window()->state & (WINDOW_HIDDEN | WINDOW_COVERED)) || _PicassoBase->skipDrawing || user.w <= 0 || user.h <= 0)
            return;
        // Rounded up, so that a partly visible pixel at the edge is covered too: a user width of
        // 410 needs 103 screen pixels, and if that is the longer side the texture gets 128.
        const int32_t  w = (user.w + ZOOM - 1) / ZOOM, h = (user.h + ZOOM - 1) / ZOOM;
        const uint32_t side = std::bit_ceil(static_cast<uint32_t>(std::max(w, h)));
        if (!m_texture || m_texture->width != side)
            MakeTexture(side);

        int16_t x, y;
        GetMouseXY(&x, &y);
        // Centred on the pointer, then pushed back inside the screen: with w 103 and ScreenMaxX
        // 1920, x 1900 gives 1817 instead of 1849, and x 10 gives 0.
        const T_RPOS corner = Area(std::max(std::min(x - w / 2, ScreenMaxX - w), 0), std::max(std::min(y - h / 2, ScreenMaxY - h), 0));
        if (!m_texture || !GrabTexture(m_texture, &corner))
            return;
        // A texture already on the card only needs its new content; a new one is activated after
        // its first grab.
        if (m_texture->flags & RES_ACTIVE)
            UploadTextureLevels(m_texture);
        else if (!ActivateResource(m_texture))
            m_texture = nullptr;        // what the card refuses is removed
    }

    void Draw() override
    {
        if (m_texture && (m_texture->flags & RES_ACTIVE))
            DrawTextureScaled(m_texture, Window()->user.x, Window()->user.y, ZOOM);
    }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        if (item == ITEM_ONLY_EXIT)
            AskToClose();
        return 1;
    }

    void OnClosed() override
    {
        // The handler goes first, as its Grab uses the texture and the window.
        if (m_grabber)
            ReleaseHandler(m_grabber);
        if (m_texture)
            RemoveResource(m_texture);
        cTool::OnClosed();
    }

    t_Handler* m_grabber = nullptr;
    T_TEXTURE* m_texture = nullptr;
};
}

t_Window* OpenMagnifyWindow(T_CREATE_APPLICATION* create)
{
    return (new cMagnify)->Open(create);
}
