/*
 * Loads and saves a script's flares, gives them their textures and draws the preview. The base
 * class holds the flares and the current one; m_image is an index into its images and is read
 * through Image(), which keeps it in range. Dragging in the preview stores the sun relative to the
 * preview's area, and DrawPreview turns that into screen positions for the sun, the flare and the
 * outline of the current image. Detail and outline are settings of the view: changing them leaves
 * the script as it is.
 */
#include "plugins/glimmet/flare_document.h"

#include <algorithm>
#include <utility>

#include "intuition/intuition.h"
#include "picasso/picasso.h"
#include "tools/controls/resource_folders.h"
#include "vision/scene/context.h"

cFlareDocument::cFlareDocument(cScriptEditor* editor, T_TEXTURE* sun)
    : cScriptDocument(editor, DestroyGlimmet, {.colour = 0xFF1E3A66, .sections = 7}), m_sun(sun)
{
}

void cFlareDocument::Read(const std::string& path)
{
    LoadGlimmets(m_editor->State(), path.c_str(), &m_elements);
}

bool cFlareDocument::WriteScript(const std::string& path)
{
    return SaveGlimmets(path.c_str(), &m_elements);
}

t_Node* cFlareDocument::NewElement(const char* name)
{
    T_GLIMMET* flare = NewGlimmet(&m_elements, name);
    // Null is passed on when no flare could be made. Without a halo texture, scale 1 is the usual
    // width of 128.
    if (flare)
        flare->haloSize = WidthOf(nullptr);
    return flare;
}

STRING* cFlareDocument::NameOfElement(t_Node* element)
{
    return &static_cast<T_GLIMMET*>(element)->name;
}

T_GLIMMET_IMAGE* cFlareDocument::Image()
{
    const uint32_t count = m_current ? Current()->imageCount : 0;
    // With three images, 5 becomes 2. Without images the maximum makes it 0, where 0 - 1 would
    // wrap round.
    m_image = std::min(m_image, std::max(count, 1u) - 1);
    return count ? &Current()->images[m_image] : nullptr;
}

template <class T>
static bool Replace(t_List* list, const std::string& path, T** resource)
{
    // The new resource is opened before the old one is removed, so a file that fails to open
    // leaves the flare as it was.
    T* opened = OpenResourceAs<T>(list, path.c_str(), OPEN_TO_DRAW | RES_FULL_PATH);
    if (opened && *resource)
        RemoveResource(*resource);
    *resource = opened ? opened : *resource;
    return opened;
}

bool cFlareDocument::TakeFile(uint32_t id, const std::string& path, const std::string& name)
{
    T_GLIMMET* flare = Current();
    const bool isOpen = id == ID_HALO ? Replace(&_PicassoBase->textures, path, &flare->halo)
                                      : Replace(&_PicassoBase->textureBanks, path, &flare->bank);
    // The name changes only together with its resource, so the script never names a file that
    // could not be opened.
    if (isOpen)
        AllocString(id == ID_HALO ? &flare->haloName : &flare->bankName, name.c_str());
    return isOpen;
}

void cFlareDocument::RunCommand(uint32_t item)
{
    if (item == FLARE_EDIT_INFO)
        look.showsEditInfo = !look.showsEditInfo;
    else if (item > FLARE_DETAIL && item < FLARE_EDIT_INFO)
        detail = static_cast<uint16_t>(item - FLARE_DETAIL);
}

// --- The preview

constexpr int32_t SUN_MARGIN = 4;       // pixels that it keeps from the edge

uint32_t cFlareDocument::OnItem(uint32_t item, uint32_t action, void* data)
{
    if (item != ITEM_PREVIEW)
        return cScriptDocument::OnItem(item, action, data);

    const T_RPOS& area = m_preview->screen;
    // In an area 200 wide the sun stays between 4 and 196. The margin is applied last and so wins
    // in an area too small for both limits, a case that std::clamp does not allow.
    look.sunX = static_cast<int16_t>(std::max(std::min(Window()->mouseX - area.x, area.w - SUN_MARGIN), SUN_MARGIN));
    look.sunY = static_cast<int16_t>(std::max(std::min(Window()->mouseY - area.y, area.h - SUN_MARGIN), SUN_MARGIN));
    return 1;
}

// The engine draws every image of a flare: it gets a copy without those that the detail leaves out.
void cFlareDocument::DrawFlare(const T_RPOS& visible, const fvector& sun) const
{
    T_GLIMMET  shown = *Current();
    const auto isLeftOut = [this](const T_GLIMMET_IMAGE& image)
    {
        // A number above DETAIL_HIGH counts as DETAIL_HIGH. At DETAIL_MEDIUM, low and medium
        // images stay and high ones go.
        return image.number == DETAIL_OFF || std::min<uint16_t>(image.number, DETAIL_HIGH) > detail;
    };
    // The kept images move to the front in their old order: of low, high, off and medium, two
    // remain at DETAIL_MEDIUM.
    shown.imageCount = static_cast<uint32_t>(std::remove_if(shown.images, shown.images + shown.imageCount, isLeftOut) - shown.images);

    T_CAMERA view = {};
    RposToRect(&visible, &view.viewport);
    SetCameraViewport(&view);
    T_GLIMMET_CONTROL control = {.sunPosition = &sun, .current = &shown, .colour = COLOUR_WHITE, .testMode = GLIMMET_TEST_NONE, .images = 1,
                                 .visibility = 255};
    DisplayGlimmet(&control);
}

void cFlareDocument::MarkImage(const T_RPOS& visible, const fvector& sun)
{
    const T_GLIMMET_IMAGE* image = Image();
    // Image() is null without a current flare, so the second test never reads through a null one.
    if (!image || !Current()->bank)
        return;
    const fvector middle = {visible.x + visible.w / 2.0f, visible.y + visible.h / 2.0f, sun.z};
    // Position 0 is the sun, 0.5 the middle, 1 the point opposite. With the sun at 100, the middle
    // at 300 and position 0.75, the centre is 100 + 200 * 1.5 = 400.
    const fvector centre = sun + (middle - sun) * (2.0f * image->position);
    // Clamped while still a float, since converting one that doesn't fit the integer is undefined.
    const auto    pixels = [](float value) { return static_cast<int32_t>(std::clamp<float>(value, INT16_MIN, INT16_MAX)); };
    const float   size = image->size;
    DrawOutLineBox(pixels(centre.x - size / 2), pixels(centre.y - size / 2), pixels(size), pixels(size), COLOUR_WHITE);
}

void cFlareDocument::DrawPreview(const T_RPOS& visible)
{
    constexpr float depth = 10000.0f;
    const T_RPOS&   area = m_preview->screen;
    // The area may have shrunk since the drag. The sun is pulled in for drawing alone, and look
    // keeps its place for when the area grows again.
    const fvector   sun = {static_cast<float>(area.x + std::min<int32_t>(look.sunX, area.w - SUN_MARGIN)),
                           static_cast<float>(area.y + std::min<int32_t>(look.sunY, area.h - SUN_MARGIN)), depth};
    if (m_sun)
    {
        DrawTexture(m_sun, sun.x - m_sun->width / 2, sun.y - m_sun->height / 2);
        // Flushes the sun before the flare is drawn, which keeps the two in order.
        FlushDrawBuffers(nullptr, nullptr, true);
    }
    if (m_current)
        DrawFlare(visible, sun);
    if (look.showsEditInfo)
        MarkImage(visible, sun);
}
