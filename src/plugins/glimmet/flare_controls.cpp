// The pane of a lens-flare document. Its sizes are pixels: a slider's 4096 is the width of the picture.
#include "intuition/intuition.h"
#include "picasso/picasso.h"
#include "plugins/glimmet/flare_document.h"
#include "tools/frame/page.h"

namespace
{
// ITEM_SLOT starts a run of MAX_GLIMMET_IMAGES numbers, which has room for 48 before it meets
// ITEM_HALO. The sliders below use 65, 66, 68 and 81 to 84, so new items must avoid those as well.
enum T_ITEM : uint32_t { ITEM_SLOT = 16, ITEM_HALO = 64, ITEM_BANK = 67, ITEM_COLOUR = 80, ITEM_DETAIL = 85 };
enum T_SECTION : uint32_t { SECTION_HALO, SECTION_ELEMENT, SECTION_LIST };

// Eight times scale 1, as 32768 / 4096 is 8.
constexpr int32_t LARGEST = 32768;
constexpr float   UNIT = 1.0f / 4096, POSITION_UNIT = 1.0f / 256;

// Null without a bank, which WidthOf accepts.
const T_TEXTURE* PictureOf(const T_GLIMMET* flare, uint32_t frame)
{
    return flare->bank ? SetBankActiveTexture(flare->bank, frame) : nullptr;
}
}

float cFlareDocument::WidthOf(const T_TEXTURE* picture)
{
    constexpr float usual = 128.0f;
    return picture ? picture->width : usual;
}

// The sliders get pointers into the flare and the methods take no copy, so the flare must stay in
// place while its controls are in use.
void cFlareDocument::ListHaloControls(T_GLIMMET* flare)
{
    const auto fileButton = [this](const char* label, uint32_t item, const STRING& name)
    {
        m_pane.Label(label);
        // The text is set after this call, not in the callback that adds the button, so it follows
        // the current name either way.
        t_gadget* button = m_pane.Control(item, [&](const T_RPOS& area)
        {
            return Add(GADGET_TYPE_BUTTON, "", item, Area(area.x, area.y, area.w, LineHeight() + 6),
                       {.hover_text = "Select the texture for the halo."});
        });
        SetGadgetText(button, *TextOf(name) ? name.text : "No Filename");
    };

    // Points at the alpha byte within the packed colour, so the slider leaves red, green and blue
    // alone.
    uint8_t* haloAlpha = &reinterpret_cast<T_COLOUR*>(&flare->haloColour)->a;
    fileButton("Halo sprite", ITEM_HALO, flare->haloName);
    // With a halo 256 pixels wide, 2048 on the slider stands for 2048 * 256 / 4096 = 128 pixels.
    m_pane.Slider({65, "Halo Scale", "Scale for the Halo", 0, LARGEST, WidthOf(flare->halo) * UNIT, 64}, &flare->haloSize);
    m_pane.Slider({66, "Halo Alpha", "Set the transparency for the halo texture", 0, 255}, haloAlpha);
    m_pane.Slider({68, "Halo Rotation", "Set the rotation speed for the Halo", 0, LARGEST, UNIT, 64}, &flare->haloRotation);
    fileButton("Flare sprite", ITEM_BANK, flare->bankName);
}

// One for each image, and the one behind them makes a new one.
void cFlareDocument::ListSlots(const T_GLIMMET* flare)
{
    constexpr uint32_t grey  = 0xFF808080;
    const auto         width = static_cast<int16_t>(GetFontStringWidth(_IntBase.prefs.gadgetFont, "00") + 12);
    for (uint32_t slot = 0; slot < MAX_GLIMMET_IMAGES; ++slot)
    {
        // The comparison includes the free slot: with three images, the buttons 1 to 4 can be
        // pressed.
        m_pane.Enable(m_current && slot <= flare->imageCount);
        t_gadget* button = m_pane.Cell(ITEM_SLOT + slot, width, [&](const T_RPOS& area)
        {
            return AddButton(*this, std::to_string(slot + 1).c_str(), ITEM_SLOT + slot, Area(area.x, area.y, width, LineHeight() + 5));
        });
        // Tested before the image is read, so leftovers behind the last image don't count. Free
        // and switched-off slots both look grey.
        const bool isUsed = slot < flare->imageCount;
        SetGadgetColours(button, button->colour[0], isUsed && flare->images[slot].number != DETAIL_OFF ? COLOUR_BLACK : grey);
        SetPressed(button, isUsed && slot == m_image);
    }
}

void cFlareDocument::ListImageControls(T_GLIMMET* flare)
{
    // Without an image the controls are bound to a blank one, so their pointers are never null.
    // Image() also brings m_image into range before ListSlots compares with it.
    T_GLIMMET_IMAGE* image = Image() ? Image() : &m_none.images[0];
    const T_TEXTURE* picture = PictureOf(flare, image->frame);
    const auto       pictures = static_cast<int32_t>(flare->bank ? flare->bank->textures.count : 0);

    ListSlots(flare);
    // ListSlots leaves the pane enabled or disabled by its last slot, so this must be set again.
    m_pane.Enable(Image());
    m_pane.Label("Element Colour");
    // A colour that OnColour has just copied into the image is equal already and is not set again.
    if (m_colour.Packed() != image->colour)
        m_colour.Set(image->colour);
    m_pane.Control(ITEM_COLOUR, [this](const T_RPOS& area)
    {
        return m_colour.AddSwatch(*this, "Element Colour", ITEM_COLOUR, Area(area.x, area.y, area.w, 16));
    });

    m_pane.Slider({81, "Element Alpha", "Set the transparency for the element", 0, 255}, &image->alpha);
    m_pane.Slider({82, "Element Scale", "Set the scale for the element", 0, LARGEST, WidthOf(picture) * UNIT, 64}, &image->size);
    m_pane.Slider({83, "Element Position", "Set the position for the element", 0, 255, POSITION_UNIT}, &image->position);
    m_pane.Slider({84, "Element Image", "Set the image for the element", 0, pictures}, &image->frame);

    m_pane.Label("Level Of detail");
    t_gadget* levels = m_pane.Cell(ITEM_DETAIL, 128, [this](const T_RPOS& area)
    {
        return AddDropBox(*this, "Level Of detail", ITEM_DETAIL, area, {"Off", "Low", "Medium", "High"});
    });
    // The entries stand in the order of T_FLARE_DETAIL, so the detail serves as the index.
    UpdateDropBox(levels, image->number);
}

void cFlareDocument::ListControls()
{
    T_GLIMMET* flare = m_current ? Current() : &m_none;

    NameControl();
    if (Section(SECTION_LIST, "Flare Listbox"))
        ListControl("List of Lens Flares", 0);
    // Comes after the name and the list, which it must not disable: they are needed to get a
    // current flare.
    m_pane.Enable(m_current);
    if (Section(SECTION_HALO, "Halo and Flare Control"))
        ListHaloControls(flare);
    if (Section(SECTION_ELEMENT, "Element Control"))
    {
        m_pane.Gap();
        ListImageControls(flare);
    }
}

// --- The slots

void cFlareDocument::ChooseSlot(uint32_t slot)
{
    // Needs a current flare; the slots are disabled without one.
    T_GLIMMET* flare = Current();
    if (slot > flare->imageCount)
        return;
    // Before m_image changes: OnColour writes to the current image, so a selector left open would
    // colour the newly chosen one.
    CancelSelectors();
    m_image = slot;

    T_GLIMMET_IMAGE& image = flare->images[slot];
    if (slot == flare->imageCount)
    {
        // Starts switched off on purpose: the test below then switches it on and marks the script
        // modified, just as for an old image that was off. Slot 2 starts with picture 2, at
        // position 50 / 256, about 0.2.
        image = {.colour = COLOUR_WHITE, .alpha = 128, .frame = static_cast<uint16_t>(slot), .number = DETAIL_OFF,
                 .position = 50 * POSITION_UNIT, .size = WidthOf(PictureOf(flare, slot))};
        ++flare->imageCount;
    }
    if (image.number == DETAIL_OFF)
    {
        image.number = DETAIL_HIGH;
        SetModified();
    }
    ShowControls();
}

// On the free slot the last image goes; anywhere else the current one is switched off.
void cFlareDocument::DeleteSlot(uint32_t slot)
{
    if (!Image())
        return;
    CancelSelectors();
    const bool isFree = slot == Current()->imageCount;
    if (isFree)
        --Current()->imageCount;
    else
        Image()->number = DETAIL_OFF;
    // The choice moves one back. From the first image it goes to the second, or stays when the
    // free slot was used; Image() corrects a number past the end.
    m_image = m_image > 0 ? m_image - 1 : !isFree;
    Changed();
}

uint32_t cFlareDocument::OnMessage(uint32_t item, uint32_t message, void* data)
{
    const t_gadget* focus = message == ACT_KEY && item == KEY_DELETE ? GetKeyGadget(Window()) : nullptr;
    // The subtraction is unsigned: an item below ITEM_SLOT wraps to a huge number and fails the
    // same test.
    if (!focus || focus->itemCode - ITEM_SLOT >= MAX_GLIMMET_IMAGES)
        return cScriptDocument::OnMessage(item, message, data);
    DeleteSlot(focus->itemCode - ITEM_SLOT);
    return 1;
}

// --- The other controls

void cFlareDocument::OnColour(uint32_t)
{
    // A colour can arrive when no image is left to take it.
    if (Image())
        Image()->colour = m_colour.Packed();
}

void cFlareDocument::OnControl(uint32_t item, uint32_t action, const t_gadget* gadget)
{
    if (item - ITEM_SLOT < MAX_GLIMMET_IMAGES)
        ChooseSlot(item - ITEM_SLOT);
    else if (item == ITEM_HALO)
        ChooseTexture(ID_HALO, "Open Halo texture");
    else if (item == ITEM_BANK)
        ChooseBank(ID_BANK, "Open Flare texture");
    // The controls below belong to an image, while those above work without one.
    if (!Image())
        return;

    if (item == ITEM_COLOUR && action != ACT_LMOUSE_DROP)
    {
        m_colour.OpenSelector(*this, ID_COLOUR, "Choose element colour");
    }
    else if (item == ITEM_COLOUR)
    {
        // A drop on the swatch opens no selector; the colour goes straight into the image.
        OnColour(ID_COLOUR);
        Changed();
    }
    else if (item == ITEM_DETAIL && ChoiceOf(gadget) != Image()->number)
    {
        // Reached only with a different choice, so picking the same detail again does not count as
        // a change.
        Image()->number = static_cast<uint16_t>(ChoiceOf(gadget));
        Changed();
    }
}
