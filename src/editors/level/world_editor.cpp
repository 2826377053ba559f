// The look of the level: sky and sun, fog, bloom, wind and waves.
#include <algorithm>

#include "editors/controls/editor.h"
#include "editors/editors.h"
#include "editors/level/wind_waves.h"
#include "game/game_base.h"
#include "intuition/selectors/file_selector.h"
#include "picasso/texture/card_texture.h"
#include "picasso/texture/texture.h"
#include "tools/controls/controls.h"
#include "tools/controls/resource_folders.h"
#include "tools/frame/paths.h"
#include "vision/render/background.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"
#include "vision/vision_base.h"
#include "vision/water/water.h"

namespace
{
// Selectors have the item of their control as their id.
enum T_WORLD_ITEM : uint32_t
{
    // The numbers start at 256 to stay clear of the water rows, which share the window and use 80
    // to 102.
    ITEM_SKY = 256, ITEM_FOG_TYPE, ITEM_FOG_DENSITY, ITEM_FOG_COLOUR, ITEM_BACK_COLOUR, ITEM_BACK_FOG_TYPE, ITEM_BACK_FOG_DENSITY,
    ITEM_BACK_FOG_COLOUR, ITEM_BLOOM, ITEM_SKY_BLOOM, ITEM_ENV_BLOOM, ITEM_SUN, ITEM_SUN_COLOUR, ITEM_SAVE,
};

// --- Fog

constexpr int32_t FOG_POSITIONS = 10000;

// A linear fog's slider is its end in metres. The others' is the density's fourth root, which gives thin fogs most of the way.
double FogPosition(const T_FOG& fog)
{
    // A density of 0.0001 has the fourth root 0.1 and so lies at 1000 of 10000. A negative density
    // counts as 0, since its root would not be a number.
    return fog.kind == FOG_KIND_RANGE ? fog.end : std::pow(std::max(fog.density, 0.0f), 0.25) * FOG_POSITIONS;
}

// The inverse of FogPosition: for a density fog, position 1000 gives 0.1 to the fourth power,
// 0.0001 again.
void SetFogPosition(T_FOG* fog, double position)
{
    // A kind below the first density kind is raised to it, so moving the slider also gives such a
    // fog a kind.
    fog->kind = std::max<uint32_t>(fog->kind, FOG_KIND_DENSITY);
    // The one that is added keeps a linear fog from being generated with 0 at the slider's left
    // end.
    GenerateFog(fog, 255, static_cast<float>(fog->kind == FOG_KIND_RANGE ? position + 1 : std::pow(position / FOG_POSITIONS, 4)));
}

// The fog stays as thick as it was, though the kinds mean different things by their value.
void SetFogKind(T_FOG* fog, uint32_t kind)
{
    constexpr T_FOG endsAtOneMetre = {.kind = FOG_KIND_RANGE, .end = 1.0f};
    // The density must be read before the kind is replaced below, because the same fields mean
    // something else under the new kind.
    const float     density = std::max(GetFogDensity(fog), 0.0f), oneMetre = GetFogDensity(&endsAtOneMetre);
    fog->kind = kind;
    // A linear fog's density is taken to fall in proportion to its end, so the density of a fog
    // that ends at one metre, divided by the wanted density, gives metres: a 500th of it gives
    // 500. The lower bound on the divisor limits the result to FOG_POSITIONS metres and keeps a
    // fog of no density from dividing by zero.
    GenerateFog(fog, 255, kind == FOG_KIND_RANGE ? oneMetre / std::max(density, oneMetre / FOG_POSITIONS) + 1.0f : density);
}

T_EDITOR_ROW FogKindRow(uint32_t item, const char* label, T_FOG* fog)
{
    // The choice goes through SetFogKind instead of being written to the fog, as the density or
    // end has to be converted with it.
    const auto write = [fog](double kind) { SetFogKind(fog, static_cast<uint32_t>(kind)); };
    return ChoiceRow(item, label, {"Exponential", "Exponential 2", "Linear"}, {static_cast<double>(fog->kind), write}).Offset(-1);
}

T_EDITOR_ROW FogDensityRow(uint32_t item, const char* label, T_FOG* fog)
{
    // The position is worked out when the row is built, and the setter converts it back by the
    // kind that the fog has at that moment.
    return SliderRow(item, label, {0, FOG_POSITIONS}, {FogPosition(*fog), [fog](double position) { SetFogPosition(fog, position); }});
}

// --- Textures

T_TEXTURE* SkyTextureOf(const t_backgnd* background)
{
    // The first vertex table of the sky stands for the whole dome. The background must not be
    // null, but it may lack a sky.
    const t_vt* dome = background->sky ? FirstOf(*background->sky->vertexTables) : nullptr;
    return dome ? dome->material->slots[SLOT_DIFFUSE] : nullptr;
}

// Equal layouts let TakePixels exchange the buffers and leave the texture's own description as it
// is.
bool HaveSameLayout(const T_TEXTURE* a, const T_TEXTURE* b)
{
    return a->width == b->width && a->height == b->height && a->mode == b->mode && a->firstLevel == b->firstLevel
        && a->dataSize == b->dataSize;
}

// What became of a file: it gave no texture, it was read but doesn't fit the texture in the scene,
// or its pixels are now shown.
enum T_TAKEN { TAKEN_NO_TEXTURE, TAKEN_OTHER_LAYOUT, TAKEN_PIXELS };

// Only the pixels of the texture change, so the materials that show it keep it. It may be null.
T_TAKEN TakePixels(T_TEXTURE* texture, const char* path)
{
    const cTextureSizeLimit limit;
    T_TEXTURE*              other = LoadTextureFile(path);
    if (!other)
        return TAKEN_NO_TEXTURE;
    // A null texture fits nothing, so a readable file then gives TAKEN_OTHER_LAYOUT.
    const bool fits = texture && HaveSameLayout(texture, other);
    if (fits)
    {
        // Swapping hands the old pixels and palette to the loaded texture, which takes them along
        // when it is freed below. Copying the pointers would leave both textures with the same
        // buffers.
        std::swap(texture->data, other->data);
        std::swap(texture->palette, other->palette);
        // The swap changes the pixels in memory; they still have to be uploaded to be seen.
        UploadTextureLevels(texture);
    }
    FreeTexture(other);
    return fits ? TAKEN_PIXELS : TAKEN_OTHER_LAYOUT;
}

std::string TexturesFolder() { return FullPath(Game_GetFolder("Resources\\Textures")); }

// As the level's script names it. Empty for a file that the game wouldn't find by that name.
std::string GameTextureName(const std::string& path)
{
    // The added backslash keeps out a neighbouring folder whose name merely begins with the same
    // letters. An empty path has no extension and so gives an empty name.
    const bool isFound = ExtensionOf(path) == "tex" && FullPath(path).starts_with(TexturesFolder() + '\\');
    return isFound ? NameBelow(path, "Textures") : "";
}

// A texture of the scene together with the level's string for it, handed out by TextureOf. The
// name is a pointer to the string so that a new choice can replace it.
struct T_WORLD_TEXTURE
{
    T_TEXTURE* texture;     // may be null
    STRING*    name;        // for the level's script; empty while the scene's own is used
};

// --- The editor

class cWorldEditor : public cEditor
{
public:
    t_Window* Open(t_Window* raceWindow)
    {
        // A scene without fog gets one here, as Rows shows the fog's rows for an existing fog. If
        // none can be made, those rows are left out and the rest still works.
        if (!m_scene->fog && (m_scene->fog = NewFog()))
            EnableSceneFog(m_scene);
        return OpenDocked(raceWindow, "World Editor", IDCMP_SELECTORS);
    }

private:
    T_EDITOR_ROWS Rows() override
    {
        // The background may be null. The sky, sun and background rows are then left out, which is
        // what lets ApplyColour and TextureOf use it without a check.
        t_backgnd*    background = m_scene->background;
        T_BLOOM&      bloom      = _VisionBase.postProcess.bloom;
        T_EDITOR_ROWS rows;
        if (background)
            rows.push_back(TextureRow(ITEM_SKY, "Sky Texture", "Open sky texture"));
        if (T_FOG* fog = m_scene->fog)
            AppendRows(rows, {
                FogKindRow(ITEM_FOG_TYPE, "Fog Type", fog),
                FogDensityRow(ITEM_FOG_DENSITY, "Fog Density", fog),
                ColourRow(ITEM_FOG_COLOUR, "Fog Colour", "Choose fog colour", fog->colour),
            });
        if (background)
            AppendRows(rows, BackgroundRows(background));
        AppendRows(rows, {
            GapRow(),
            SliderRow(ITEM_BLOOM, "Bloom Intensity", {0, 100}, &bloom.intensity, 100),
            SliderRow(ITEM_SKY_BLOOM, "Sky Bloom", {0, 100}, &bloom.sky, 100).Then([background]
            {
                // This row is there without a background too, so its callback has to check for
                // one.
                if (background)
                    SetBackGndSkyIllum(background, bloom.sky);
            }),
            SliderRow(ITEM_ENV_BLOOM, "Env Bloom", {0, 100}, &bloom.environment, 100),
        });
        if (background)
            AppendRows(rows, {
                TextureRow(ITEM_SUN, "Sun Texture", "Open sun texture"),
                ColourRow(ITEM_SUN_COLOUR, "Sun Colour", "Choose sun colour", GetConstantTRGBA(&background->colours[BACKGND_SUN])),
            });
        // A level without water passes null here and gets the same rows, disabled.
        AppendRows(rows, WindWavesPage(FindWaterSurface(m_scene)));
        AppendRows(rows, {GapRow(), ButtonRow(ITEM_SAVE, "Save", [] { ReportSave(Game_WriteLevelWorld(), "the level's world"); })});
        return rows;
    }

    T_EDITOR_ROWS BackgroundRows(t_backgnd* background)
    {
        // This fog belongs to the background and is separate from the scene's, though both are
        // edited by the same kinds of rows.
        T_FOG* fog = &background->worldFog;
        return {
            GapRow(),
            ColourRow(ITEM_BACK_COLOUR, "Background Colour", "Choose background colour",
                      GetConstantTRGBA(&background->colours[BACKGND_LEVEL])),
            FogKindRow(ITEM_BACK_FOG_TYPE, "Background Fog type", fog),
            FogDensityRow(ITEM_BACK_FOG_DENSITY, "Background Fog Density", fog),
            ColourRow(ITEM_BACK_FOG_COLOUR, "Background Fog Colour", "Choose background fog colour", fog->colour),
        };
    }

    // --- Colours

    T_EDITOR_ROW ColourRow(uint32_t item, const char* label, const char* selectorTitle, uint32_t now)
    {
        // The colour is read from the scene the first time the item is shown. Later rebuilds find
        // the entry and ignore the value passed in, so an open selector keeps the colour it is
        // working on. The address stays valid for the swatch and the selector because a map
        // doesn't move its entries when others are added.
        const auto [entry, isNew] = m_colours.try_emplace(item);
        T_EDITED_COLOUR* colour   = &entry->second;
        if (isNew)
            colour->Set(now);
        return SwatchRow(item, label, colour, [=, this] { colour->OpenSelector(*this, item, selectorTitle); });
    }

    void ApplyColour(uint32_t item, const T_EDITED_COLOUR& colour) const
    {
        t_backgnd* background = m_scene->background;
        // The item decides where the colour goes. A fog takes it packed, while the sun and the
        // level's background take its components and need the light applied again afterwards.
        if (item == ITEM_FOG_COLOUR || item == ITEM_BACK_FOG_COLOUR)
            (item == ITEM_FOG_COLOUR ? m_scene->fog : &background->worldFog)->colour = colour.Packed();
        else
        {
            background->colours[item == ITEM_SUN_COLOUR ? BACKGND_SUN : BACKGND_LEVEL] = colour.rgb;
            ApplyLightToBackGnd(background);
        }
    }

    // --- Textures

    T_WORLD_TEXTURE TextureOf(uint32_t item) const
    {
        T_LEVEL_WORLD& world = _GameBase.level.world;
        if (item == ITEM_SKY)
            return {SkyTextureOf(m_scene->background), &world.skyTexture};
        // Any item but the sky counts as the sun, so callers must pass one of these two.
        return {m_scene->background->sunTexture, &world.sunTexture};
    }

    T_EDITOR_ROW TextureRow(uint32_t item, const char* label, const char* selectorTitle)
    {
        const auto [texture, name] = TextureOf(item);
        // The level's own name is shown if it has one, otherwise the name of the scene's texture.
        // Without a texture the name is shown even if it is empty.
        const std::string shown    = *TextOf(*name) || !texture ? TextOf(*name) : texture->name;
        return ButtonRow(item, label, [=, this] { OpenTextureSelector(item, selectorTitle); }).Text([shown](int32_t) { return shown; });
    }

    void OpenTextureSelector(uint32_t item, const char* title) const
    {
        // Kept in a variable because the init structure below points into its characters until the
        // selector has been made.
        const std::string           folder = TexturesFolder();
        const T_FILE_REQUESTER_INIT init   = {.owner = Window(), .id = item, .title = title, .okText = "Ok", .cancelText = "Cancel",
                                              .folder = folder.c_str(), .defaultPattern = "*.tex"};
        // A second press of the button doesn't open another selector for the same item.
        if (!FindRequester(Window(), item))
            NewFileSelector(&init);
    }

    // The texture's file is that of the pixels which were chosen last: a preview goes back to it.
    void OnTextureSelector(uint32_t item, uint32_t message, const T_FILE_SELECTOR* selector)
    {
        const auto [texture, name] = TextureOf(item);
        // A message that is neither a preview nor an OK, or that comes without a file name, leaves
        // the path empty. The name is then empty too, nothing is taken, and the pixels of the
        // texture's file are loaded again: this is how a cancelled preview is undone.
        const bool        isChoice = (message == ACT_REQUESTER_PREVIEW || message == ACT_REQUESTER_OK) && *selector->fileName;
        const std::string path     = isChoice ? JoinPath(selector->folder, selector->fileName) : "";
        const std::string newName  = GameTextureName(path);
        const T_TAKEN     taken    = newName.empty() ? TAKEN_NO_TEXTURE : TakePixels(texture, path.c_str());
        if (taken != TAKEN_PIXELS && texture)
            TakePixels(texture, TextOf(texture->file));
        // A preview ends here, with its pixels on show but neither the level's name nor the
        // texture's file changed.
        if (message != ACT_REQUESTER_OK || !isChoice)
            return;
        // Either the file lies outside the folder or it couldn't be read. The level keeps the name
        // it had.
        if (taken == TAKEN_NO_TEXTURE)
        {
            Report("Not taken", "Choose a texture below " + TexturesFolder() + ".");
            return;
        }
        // A file of another layout is named for the script as well, although the scene goes on
        // showing the old pixels.
        AllocString(name, newName.c_str());
        // The file moves on only with the pixels, so that the next preview returns to what is
        // really shown. The texture can't be null here, since pixels were taken.
        if (taken == TAKEN_PIXELS)
            AllocString(&texture->file, path.c_str());
    }

    // A colour selector that is cancelled has put its first colour back.
    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override
    {
        if (!IsSelectorMessage(message))
            return cEditor::OnMessage(item, message, data);
        // Colour items are recognised by having an entry, which ColourRow made when it built their
        // row.
        if (const auto colour = m_colours.find(item); colour != m_colours.end())
            ApplyColour(item, colour->second);
        else if (item == ITEM_SKY || item == ITEM_SUN)
            OnTextureSelector(item, message, static_cast<const T_FILE_SELECTOR*>(data));
        return 1;
    }

    t_scene*                            m_scene = _GameBase.level.scene;
    std::map<uint32_t, T_EDITED_COLOUR> m_colours;      // by item
};
}

t_Window* OpenWorldEditor(t_Window* raceWindow)
{
    return (new cWorldEditor)->Open(raceWindow);
}
