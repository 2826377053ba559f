// The small windows of a particle document. They follow its current element.
#include <algorithm>
#include <utility>

#include "intuition/intuition.h"
#include "picasso/picasso.h"
#include "plugins/particules/particle_document.h"
#include "tools/frame/texts.h"
#include "vision/sfx/sfx_base.h"

namespace
{
// Of a field that the control task reads. False when it has that value already.
template <class T>
bool Change(T& field, T value)
{
    // The lock covers just the exchange, so callers can tell the document of the change after it
    // is released.
    const cSemaphoreLock lock(&_SfxBase.lock);
    return std::exchange(field, value) != value;
}

// Base of the windows that show the current element. A derived class adds its gadgets once and
// refills them in Refresh, which must cope with there being no element.
class cElementWindow : public cToolWindow
{
public:
    template <class T>
    static void Show(cParticleDocument* document, const char* title, int32_t width, int32_t height)
    {
        constexpr uint32_t flags = WF_CLOSE | WF_TITLE | WF_MOVE | WF_BORDER | WF_CHILD | WF_CLIP_PARENT | WF_ALTF4;
        t_Window*          parent = document->Window();
        // One window of each kind per document: if the parent already has a child of type T, that
        // one is activated instead.
        if (const std::vector<T*> open = ToolsIn<T>(parent->children); !open.empty())
            return static_cast<void>(ISetActiveWindow(open.front()->Window()));

        cElementWindow* window = new T;
        // Set before anything else, since AddGadgets and Refresh reach the element through it.
        window->m_document = document;
        window->GrowWithFont();
        // Leaves 16 pixels to the parent's right edge: a parent 1000 wide and a window 357 wide
        // give 627 when the font adds nothing. In a narrow parent the result turns negative and is
        // held at 0.
        const int32_t left = parent->user.w - window->Grown(Area(0, 0, width)).w - 16;
        if (!window->OpenWindow(title, {.rect = Area(std::max(left, 0), 8, width, height), .flags = flags,
                                        .mask = IDCMP_INTERNAL_REBUILD, .iconBank = parent->iconBank, .parent = parent}))
            return;
        window->SetUserSize(width, height);
        // The gadgets come first, because Refresh looks them up by their items.
        window->AddGadgets();
        window->Refresh();
        WindowToFront(window->Window());
    }

protected:
    virtual void AddGadgets() = 0;
    virtual void Refresh() = 0;

    uint32_t OnMessage(uint32_t, uint32_t, void*) override
    {
        // The message needs no check, as the window's mask asks for rebuilds alone.
        Refresh();
        return 1;
    }

    // Asked anew each time and never stored, so the window follows the document. Null when no
    // element is current.
    t_Particule_base* System() const { return m_document->Current(); }

    cParticleDocument* m_document = nullptr;
};

// --- "Image Group control": which parts of the texture a particle shows over its life

class cImageGroup : public cElementWindow
{
    enum T_ITEM : uint32_t { ITEM_CUTS = 1, ITEM_FROM, ITEM_TO, ITEM_OK = 5, ITEM_CANCEL, ITEM_SPEED, ITEM_MODE, ITEM_VALUES = 0x100 };

    // Ties a gadget to the field it edits, so that filling, editing and cancelling can share one
    // loop over SETTINGS.
    struct T_SETTING
    {
        uint32_t                    item;
        const char*                 label;
        uint16_t t_Particule_base::*field;
    };
    // The mode must stay last: AddGadgets makes sliders of the first three rows and adds the drop
    // box by itself. m_before uses the same order.
    static constexpr T_SETTING SETTINGS[] = {{ITEM_FROM, "From", &t_Particule_base::animationFrom},
                                             {ITEM_TO, "To", &t_Particule_base::animationTo},
                                             {ITEM_SPEED, "Animation speed", &t_Particule_base::animationSpeed},
                                             {ITEM_MODE, nullptr, &t_Particule_base::animationMode}};

    void     AddGadgets() override;
    void     Refresh() override;
    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;
    void     DrawCuts(const T_RPOS& area) const;

    // Null without an element, without a texture or for a texture without cuts; callers need just
    // this one test.
    const T_TABLE* Cuts() const { return System() && System()->texture ? System()->texture->cuts : nullptr; }

    const t_Particule_base* m_shown = nullptr;                  // only to compare with
    uint16_t                m_before[std::size(SETTINGS)] = {}; // when it became the current one: for "Cancel"
};

void cImageGroup::AddGadgets()
{
    Add(GADGET_TYPE_USER, "Cuts", ITEM_CUTS, {8, 6, 341, 112},
        {.flags = GADGET_FLAGS_PASSIVE,
         .user_display = [](t_Window* window, t_gadget* gadget) { ToolOf<cImageGroup>(window)->DrawCuts(gadget->screen); }});
    int32_t y = 126;
    for (const T_SETTING& setting : std::span(SETTINGS).first(3))
    {
        const bool isSpeed = setting.item == ITEM_SPEED;
        AddLabel(*this, setting.label, 0, Area(8, y));
        // isSpeed doubles as the lower bound: 1 for the speed, 0 for the others. The 512 lasts for
        // the speed only, as Refresh sets the upper bound of "From" and "To" to the number of
        // cuts.
        AddSlider(*this, setting.label, setting.item, Area(116, y, 196), isSpeed, 512, isSpeed ? 4 : 1);
        AddLabel(*this, "", ITEM_VALUES + setting.item, Area(320, y, 30));
        y += 20;
    }
    AddDropBox(*this, "Mode", ITEM_MODE, {8, 191, 117}, {"None", "Once", "Loop", "Ping-Pong", "Random"});
    AddButton(*this, "Ok", ITEM_OK, {223, 190, 60, 20});
    AddButton(*this, "Cancel", ITEM_CANCEL, {289, 190, 60, 20});
}

void cImageGroup::Refresh()
{
    // The exchange yields the element shown before, so this is true just once after each change of
    // element.
    const bool isOther = std::exchange(m_shown, System()) != System();
    // "To" may equal the count, because DrawCuts stops before it.
    SliderOf(Gadget(ITEM_FROM))->max = SliderOf(Gadget(ITEM_TO))->max = Cuts() ? static_cast<int32_t>(Cuts()->count) : 0;
    SetEnabled(Gadget(ITEM_OK), Cuts());
    for (size_t i = 0; i < std::size(SETTINGS); ++i)
    {
        const uint32_t item = SETTINGS[i].item;
        const uint16_t value = System() ? System()->*SETTINGS[i].field : 0;
        // Remembered only when the element changes; a refresh after an edit must not replace the
        // values that "Cancel" brings back.
        m_before[i] = isOther ? value : m_before[i];
        SetEnabled(Gadget(item), Cuts());
        if (item == ITEM_MODE)
        {
            UpdateDropBox(Gadget(item), value);
            continue;
        }
        SetSlider(Gadget(item), value);
        SetGadgetText(Gadget(ITEM_VALUES + item), std::to_string(value).c_str());
    }
}

uint32_t cImageGroup::OnItem(uint32_t item, uint32_t, void* data)
{
    const auto* gadget = static_cast<const t_gadget*>(data);
    // Without a current element the loop does not run, and the buttons still close the window.
    for (size_t i = 0; i < std::size(SETTINGS) && System(); ++i)
    {
        // "Cancel" passes for every setting and restores them all; another item passes for its own
        // row alone. "Ok" matches none, as edits are written at once.
        if (item != SETTINGS[i].item && item != ITEM_CANCEL)
            continue;
        const uint32_t value = item == ITEM_CANCEL ? m_before[i] : item == ITEM_MODE ? ChoiceOf(gadget) : SliderOf(gadget)->value;
        if (Change(System()->*SETTINGS[i].field, static_cast<uint16_t>(value)))
            m_document->Changed();
    }
    if (item == ITEM_OK || item == ITEM_CANCEL)
        AskToClose();
    return 1;
}

// In rows, small enough for two of them.
void cImageGroup::DrawCuts(const T_RPOS& area) const
{
    DrawRectangle(area.x, area.y, area.w, area.h, m_document->look.colour | COLOUR_BLACK);
    if (!Cuts())
        return;

    T_TEXTURE* texture = System()->texture;
    float      x = area.x, y = area.y;
    // "From" is included and "To" is not: 2 to 5 with four cuts draws 2 and 3. "From" at or above
    // "To" draws nothing.
    for (uint32_t i = System()->animationFrom; i < std::min<uint32_t>(System()->animationTo, Cuts()->count); ++i)
    {
        // A copy, so that clearing the hot point below leaves the texture's own table as it is.
        T_TEX_CUT   cut = EntriesOf<T_TEX_CUT>(*Cuts())[i];
        const float width = (cut.u1 - cut.u0) * texture->width, height = (cut.v1 - cut.v0) * texture->height;
        // An area 112 high allows 56 for a row, so a cut of 128 pixels is scaled by 0.4375.
        // Smaller cuts are not enlarged, and the lower bound avoids a division by zero.
        const float scale = std::min(area.h / 2 / std::max(height, 1.0f), 1.0f);
        // A cut wider than the area stays at the start of its row; without the first test it would
        // leave an empty row before it.
        if (x > area.x && x + width * scale > area.x + area.w)
        {
            x = area.x;
            y += height * scale;
        }
        cut.hotX = cut.hotY = 0.0f;
        DrawTextureCutScaled(texture, &cut, x, y, scale);
        x += width * scale;
    }
}

// --- "Particule Attach": what a particle leaves behind it on its way, and at its end

class cAttach : public cElementWindow
{
    enum T_ITEM : uint32_t { ITEM_LIST = 1, ITEM_CONDITION = 3, ITEM_PERIOD = 6, ITEM_PERIOD_TEXT };

    void     AddGadgets() override;
    void     Refresh() override;
    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;
    void     ChooseTarget(const T_LISTBOX_ENTRY* entry);

    // The choice indexes the attach array directly, so the texts of the drop box must keep the
    // order of its slots.
    uint32_t Slot() const { return ChoiceOf(Gadget(ITEM_CONDITION)); }
};

void cAttach::AddGadgets()
{
    AddLabel(*this, "Attach to", 0, {6, 4});
    AddListBox(*this, "Elements", ITEM_LIST, {6, 21, 140, 173});
    AddLabel(*this, "Condition", 0, {154, 4});
    AddDropBox(*this, "Condition", ITEM_CONDITION, {154, 21, 150}, {"Periodic", "Life end"});
    AddLabel(*this, "", ITEM_PERIOD_TEXT, {154, 50, 150});
    AddSlider(*this, "Period launch time", ITEM_PERIOD, {154, 67, 150}, 0, 128);
}

void cAttach::Refresh()
{
    t_gadget*     list = Gadget(ITEM_LIST);
    const int32_t period = System() ? System()->attach[ATTACH_TRAIL].value : 0;
    // The list is rebuilt below; without these two it would lose its scroll position and current
    // line at each click.
    const int32_t top = ListBoxOf(list)->top, current = ListBoxOf(list)->current;
    EmptyListBox(list);
    // The element itself is left out, and without a current element the list stays empty.
    for (t_Particule_base* other : NodesOf<t_Particule_base>(m_document->Systems()))
        if (System() && other != System())
            SetMarked(AddListLine(*this, list, TextOf(other->name), NO_ICON, other), other == System()->attach[Slot()].system);
    ListBoxOf(list)->top = top;
    ListBoxOf(list)->current = current;

    SetSlider(Gadget(ITEM_PERIOD), static_cast<float>(period));
    // Only the trail slot has a period to set.
    SetEnabled(Gadget(ITEM_PERIOD), System() && Slot() == ATTACH_TRAIL);
    SetGadgetText(Gadget(ITEM_PERIOD_TEXT), Formatted("Period launch time: %d", period).c_str());
}

// Follows the attachments depth first and stops at null or at the system sought. It ends only if
// the links above hold no loop, which ChooseTarget makes sure of by asking before it links.
bool Emits(const t_Particule_base* source, const t_Particule_base* system)
{
    const auto goesOn = [system](const T_PARTICULE_ATTACH& slot) { return Emits(slot.system, system); };
    return source && (source == system || std::ranges::any_of(source->attach, goesOn));
}

// A system that leads back to itself would emit without end, and the loader drops such a link.
void cAttach::ChooseTarget(const T_LISTBOX_ENTRY* entry)
{
    // Clicking a marked line deselects it, and the null target then clears the slot.
    auto* target = entry->flags & ENTRY_SELECTED ? reinterpret_cast<t_Particule_base*>(entry->userWord) : nullptr;
    // If A already leads to B, choosing A as the target of B finds B in A's slot and is refused
    // with nothing changed.
    if (Emits(target, System()))
        return m_document->Tell("Attach", FillIn("The targets of '%s' lead back to this element.", TextOf(target->name)), BOX_ICON_WARNING);

    T_PARTICULE_ATTACH& slot = System()->attach[Slot()];
    Change(slot.system, target);
    // Name and pointer must agree: the clipboard finds attachments again by name. A cleared slot
    // gets an empty one.
    AllocString(&slot.name, target ? TextOf(target->name) : "");
    m_document->SetModified();
}

uint32_t cAttach::OnItem(uint32_t item, uint32_t, void*)
{
    const int32_t period = SliderOf(Gadget(ITEM_PERIOD))->value;
    if (const T_LISTBOX_ENTRY* entry = GetListBoxCurrentEntry(Gadget(ITEM_LIST)); item == ITEM_LIST && entry)
        ChooseTarget(entry);
    else if (item == ITEM_PERIOD && System() && Change(System()->attach[ATTACH_TRAIL].value, period))
        m_document->SetModified();
    // Needed even when nothing was written: another condition marks another target, and a refused
    // choice must lose its mark.
    Refresh();
    return 1;
}

// --- The alpha of a colour state. The popup goes when it loses the focus.

class cAlphaPopup : public cToolWindow
{
public:
    cAlphaPopup(cParticleDocument* document, uint32_t state) : m_document(document), m_state(state) {}

    // Needs a current element, whose alpha gives the slider its start value.
    void Open(const T_RPOS& swatch)
    {
        constexpr int32_t width = 168, height = 26;
        // Below the swatch if there is room, else above it. With ScreenMaxY 1079, a swatch at 1050
        // that is 16 high would put the popup's end at 1092, so it opens at 1050 - 26 = 1024.
        const int32_t     below = swatch.y + swatch.h, y = below + height > ScreenMaxY ? swatch.y - height : below;
        GrowWithFont();
        if (!OpenWindow("Popup gad", {.rect = Area(std::max(swatch.x - width / 2, 0), y, width, height),
                                      .flags = WF_BORDER | WF_CHILD | WF_IN_FRONT | WF_DEPENDANT, .mask = IDCMP_LOOSE_CONTEXT,
                                      .parent = m_document->Window()}))
            return;
        SetSlider(AddSlider(*this, "Temp Gad", ITEM_ALPHA, {2, 2, 128}, 0, 255),
                  static_cast<float>(m_document->Current()->colourWords[m_state] >> 24));
        FreeString(&Gadget(ITEM_ALPHA)->hoverText);
        // Alpha() reads the slider, so the label has to come after the slider was set.
        AddLabel(*this, std::to_string(Alpha()).c_str(), ITEM_TEXT, {134, 2, 26});
    }

private:
    enum T_ITEM : uint32_t { ITEM_ALPHA = 1, ITEM_TEXT };

    uint8_t Alpha() const { return static_cast<uint8_t>(SliderOf(Gadget(ITEM_ALPHA))->value); }

    uint32_t OnItem(uint32_t, uint32_t, void*) override
    {
        SetGadgetText(Gadget(ITEM_TEXT), std::to_string(Alpha()).c_str());
        // Passed on at each report of the slider; SetAlpha drops values that change nothing.
        m_document->SetAlpha(m_state, Alpha());
        return 1;
    }

    uint32_t OnMessage(uint32_t, uint32_t, void*) override
    {
        // The mask asks only for the loss of the focus, so any message here means that the popup
        // should go.
        RemoveWindow(Window());
        return 1;
    }

    cParticleDocument* m_document;
    uint32_t           m_state;
};
}

void OpenImageGroupWindow(cParticleDocument* document)
{
    // The size follows from the gadgets: the cuts end at 8 + 341 = 349 and leave 8 at the right,
    // the buttons end at 210 and leave 6 below.
    cElementWindow::Show<cImageGroup>(document, "Image Group control", 357, 216);
}

void OpenAttachWindow(cParticleDocument* document)
{
    cElementWindow::Show<cAttach>(document, "Particule Attach", 310, 200);
}

void OpenAlphaPopup(cParticleDocument* document, uint32_t state, const T_RPOS& swatch)
{
    (new cAlphaPopup(document, state))->Open(swatch);
}
