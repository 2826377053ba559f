// The pane of a particle document. Its numbers are seconds and metres.
#include "intuition/intuition.h"
#include "plugins/particules/particle_document.h"
#include "tools/frame/texts.h"
#include "vision/sfx/sfx_base.h"

namespace
{
// The swatches take ITEM_STATE plus the state, so six states fill 34 to 39 and end just below 40,
// the slider of the start size. OnControl claims 22 and 34 to 39 for itself, so a new row must
// stay clear of them.
enum T_ITEM : uint32_t { ITEM_BLEND = 22, ITEM_STATE = 34 };
enum T_SECTION : uint32_t { SECTION_LIFE, SECTION_AIR, SECTION_EMIT, SECTION_SIZE, SECTION_COLOURS };

// The top byte of a packed colour: 0x80336699 has alpha 0x80 and colour 0x336699.
constexpr uint32_t ALPHA_BITS = 0xFF000000;

// The rows are bound to the fields of the given system by address, so a slider works on the
// element itself and needs the lock that TakeSlider holds.
void ListLife(cControlPane& pane, t_Particule_base* system)
{
    pane.Slider({3, "Number of particules", "Number of particules in an element", 0, 512}, &system->particles);
    pane.Slider({30, "Lifetime", "Duration of all the particules in the element", 0, 2048, 0.01f}, &system->lifetime);
    pane.Slider({81, "Random Lifetime", "Random variation for each particule", -128, 128, 0.02f}, &system->randomLifetime);
}

void ListAir(cControlPane& pane, t_Particule_base* system)
{
    pane.Slider({50, "Air friction", "Particules air friction", 0, 255, 1.0f / 256}, &system->airFriction);
    pane.Slider({26, "Weight", "Weight of the the particule", -128, 127, 0.1f}, &system->weight);
    pane.Slider({28, "Random Weight", "Random weight variation for each particule", -128, 127, 0.1f}, &system->randomWeight);
}

void ListEmission(cControlPane& pane, t_Particule_base* system)
{
    // The first label stands for all three axes; the next two rows have only their hover text.
    pane.Slider({5, "Emit X,Y,Z", "Emit X", -255, 255, 0.1f}, &system->emission.x);
    pane.Slider({6, nullptr, "Emit Y", -255, 255, 0.1f}, &system->emission.y);
    pane.Slider({7, nullptr, "Emit Z", -255, 255, 0.1f}, &system->emission.z);
    pane.Slider({8, "Random Emit X,Y,Z", "Random Emit X", -255, 255, 0.1f}, &system->emissionSpread.x);
    pane.Slider({9, nullptr, "Random Emit Y", -255, 255, 0.1f}, &system->emissionSpread.y);
    pane.Slider({10, nullptr, "Random Emit Z", -255, 255, 0.1f}, &system->emissionSpread.z);
}

void ListSize(cControlPane& pane, t_Particule_base* system)
{
    pane.Slider({40, "Start Size", "Initial size", 1, 10000, 0.01f}, &system->startSize);
    pane.Slider({42, "End Size", "End size", 1, 1024, 0.01f}, &system->endSize);
    pane.Slider({44, "Start Rotation", "Start rotation speed", -128, 127, 32.0f}, &system->startRotation);
    pane.Slider({46, "End Rotation", "End rotation speed", -128, 127, 32.0f}, &system->endRotation);
    pane.Slider({48, "Random Rotation", "Random rotation speed", -128, 127, 0.05f}, &system->randomRotation);
}
}

// Brings the drop box and the swatches in line with the system on each listing, whether their
// gadgets are new or not.
void cParticleDocument::ListColourControls(t_Particule_base* system)
{
    constexpr int16_t swatch = 22;

    m_pane.Label("Blend");
    t_gadget* blend = m_pane.Control(ITEM_BLEND, [this](const T_RPOS& area)
    {
        return AddDropBox(*this, "Blend mode", ITEM_BLEND, area, {"Constant Alpha", "Texture Alpha"});
    });
    UpdateDropBox(blend, system->blend);
    m_pane.Slider({32, "Number of states", "Number of colour animation states", 1, PARTICULE_COLOURS}, &system->colourStates);

    for (uint32_t state = 0; state < STATES; ++state)
    {
        // m_colours is the editor's own copy of the colours. It is set again only where the
        // system's word differs, for example after another element became the current one.
        if (m_colours[state].Packed() != system->colourWords[state])
            m_colours[state].Set(system->colourWords[state]);
        // The lambda borrows the loop's state by reference, so it is good only while Cell runs.
        m_pane.Cell(ITEM_STATE + state, swatch, [&](const T_RPOS& area)
        {
            return m_colours[state].AddSwatch(*this, Formatted("Colour for state %u", state + 1).c_str(), ITEM_STATE + state,
                                              Area(area.x, area.y + 2, swatch, 16));
        });
    }
}

// Without a current element the rows show m_none and the pane is disabled, so the list functions
// need no test for null.
void cParticleDocument::ListControls()
{
    t_Particule_base* system = m_current ? Current() : &m_none;

    NameControl();
    ListControl("Particule list", LIST_MULTIPLE);
    m_pane.Enable(m_current);
    m_pane.Slider({23, "Chuck time", "Time in milliseconds that an element is launched.", 50, 4000, 1.0f, 10}, &system->chuckTime);
    if (Section(SECTION_LIFE, "Number of particules/LifeTime"))
        ListLife(m_pane, system);
    if (Section(SECTION_COLOURS, "Blend and Colour States"))
        ListColourControls(system);
    if (Section(SECTION_AIR, "Air friction/Weight"))
        ListAir(m_pane, system);
    if (Section(SECTION_EMIT, "Emit And Random Emit"))
        ListEmission(m_pane, system);
    if (Section(SECTION_SIZE, "Size and Rotation"))
        ListSize(m_pane, system);
}

// --- Colours

void cParticleDocument::SetColour(uint32_t state, uint32_t colour)
{
    // The packed word and its RGBA form describe one colour and must change together under the
    // lock. Needs a current element.
    const cSemaphoreLock lock(&_SfxBase.lock);
    Current()->colourWords[state] = colour;
    IntToRGBA(colour, &Current()->colours[state]);
}

void cParticleDocument::SetAlpha(uint32_t state, uint8_t alpha)
{
    // The popup reports its slider even when the value is the same; an equal alpha must not mark
    // the document as changed.
    if (!m_current || alpha == Current()->colourWords[state] >> 24)
        return;
    // Alpha 0x80 on 0xFF336699 gives 0x80336699. The byte is widened first, as a plain shift would
    // work on a signed int and reach its sign bit.
    SetColour(state, (Current()->colourWords[state] & ~ALPHA_BITS) | uint32_t{alpha} << 24);
    Changed();
}

void cParticleDocument::OnColour(uint32_t id)
{
    // An id below ID_COLOUR wraps to a huge number and fails the test. The selector's colour is
    // taken, but the alpha stays the system's own.
    if (const uint32_t state = id - ID_COLOUR; state < STATES)
        SetColour(state, (Current()->colourWords[state] & ALPHA_BITS) | (m_colours[state].Packed() & ~ALPHA_BITS));
}

void cParticleDocument::OnControl(uint32_t item, uint32_t action, const t_gadget* gadget)
{
    // Unsigned on purpose: item 22 minus 34 wraps far above STATES, so one comparison rejects
    // items on both sides of the swatches.
    const uint32_t state = item - ITEM_STATE;
    if (item == ITEM_BLEND && ChoiceOf(gadget) != Current()->blend)
    {
        const cSemaphoreLock lock(&_SfxBase.lock);
        SetParticuleBlendMode(Current(), ChoiceOf(gadget));
        Changed();
    }
    else if (state < STATES && action == ACT_LMOUSE_DROP)
    {
        // A dropped colour is taken whole, with its alpha, unlike one from the selector.
        SetColour(state, m_colours[state].Packed());
        Changed();
    }
    else if (state < STATES && action == ACT_RMOUSE_UP)
    {
        OpenAlphaPopup(this, state, gadget->screen);
    }
    else if (state < STATES)
    {
        // OnColour subtracts ID_COLOUR again: state 2 goes out as 5 and comes back as 2.
        m_colours[state].OpenSelector(*this, ID_COLOUR + state, "Choose state colour");
    }
}
