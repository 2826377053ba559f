// Composes a skin on the card: the body's colour, motif and grain, then the stickers, then base picture and light map.
// Without a graphics card the whole picture takes several frames' time, so only what has changed is drawn again.
#pragma once

#include <string>
#include <vector>

#include "exec/core/types.h"
#include "game/skin/skin.h"

struct T_PROGRAM_RESOURCE;

class cSkinComposer
{
public:
    explicit cSkinComposer(bool mayUsePrograms = true);     // the fixed function gives the same colours
    ~cSkinComposer();
    cSkinComposer(const cSkinComposer&) = delete;
    cSkinComposer& operator=(const cSkinComposer&) = delete;

    // Of a skin whose pictures are loaded. The selected sticker gets a frame. False without targets or device.
    bool       BuildSkin(T_SKIN* skin, const T_SKIN_STICKER* selected = nullptr);
    T_TEXTURE* Picture() const { return m_finalTarget; }    // may be null
    void       ForgetPicture() { m_paint = {}; }            // the targets have lost it

private:
    struct T_PAINT                      // all that lies below or above the stickers
    {
        std::string pictures;           // their names; empty while nothing is drawn
        uint32_t    body, motif;
        uint8_t     colourGain, alphaGain;
        float       grainScale;

        bool operator==(const T_PAINT&) const = default;
    };

    struct T_DRAWN_STICKER
    {
        std::string         picture;
        T_STICKER_VALUES    values;
        bool                isFramed;
        std::vector<T_RPOS> areas;      // pixels of the targets
    };

    std::vector<T_RPOS> NoteChanges(const T_SKIN* skin, const T_SKIN_STICKER* selected);       // the areas to draw
    void                DrawPaint(const T_SKIN* skin) const;
    void                DrawStickers(const T_SKIN* skin, const T_SKIN_STICKER* selected, const T_RPOS& area) const;
    void                DrawFinish(const T_SKIN* skin) const;
    void                Cover(T_TEXTURE* texture, uint32_t colour, uint32_t blend, float repeats = 1) const;

    int16_t             m_side;                     // of both targets, pixels
    T_TEXTURE*          m_tempTarget;               // paint and stickers
    T_TEXTURE*          m_finalTarget;
    T_TEXTURE*          m_white;                    // stand in for missing pictures
    T_TEXTURE*          m_clear;
    T_PROGRAM_RESOURCE* m_buildProgram = nullptr;   // null: the fixed function, as for the next
    T_PROGRAM_RESOURCE* m_finalProgram = nullptr;

    T_PAINT                      m_paint = {};      // what the targets show
    std::vector<T_DRAWN_STICKER> m_stickers;
};
