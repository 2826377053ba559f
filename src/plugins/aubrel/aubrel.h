// Aubrel, the sound tool: a tree of all that the sound system holds, and a pane that shows, plays and changes the chosen one.
#pragma once

#include <memory>

#include "tools/frame/frame.h"
#include "tools/sound/sound_interface.h"

enum T_SOUND_KIND : uint32_t        // stored: the numbers are fixed
{
    KIND_NONE, KIND_SAMPLE, KIND_BANK, KIND_STREAM, KIND_STREAM_BANK, KIND_VOICE,
};

// One use of a sound: its owner may give it back at any time.
using T_SOUND_USE = std::shared_ptr<cSound>;
T_SOUND_USE TakeUse(cSound* sound);     // that the caller has; null for null, as the next
T_SOUND_USE AddUse(cSound* sound);

struct T_CHOICE
{
    uint32_t    kind = KIND_NONE;
    T_SOUND_USE sound;          // what sliders and buttons work on
    uint32_t    voice = 0;
};

// The values, sliders, buttons and wave of the choice.
class cInfoPane
{
public:
    void Open(cToolWindow* view);       // also again, after its gadgets have gone
    void LayOut();
    void Show(const T_CHOICE& choice);
    void Refresh();                     // once a display pass
    bool OnItem(uint32_t item);

    const T_CHOICE& Choice() const { return m_choice; }

private:
    static void DrawCursor(t_Window* window, t_gadget* graph);

    void ShowSound(cSound* sound);
    void ShowValues();
    void Slide(uint32_t item);

    cToolWindow*           m_view = nullptr;
    T_CHOICE               m_choice;
    T_SOUND_USE            m_shown;             // of a bank its first member, of a voice what it plays
    std::vector<t_gadget*> m_values;            // by row
    t_gadget*              m_graph = nullptr;
    uint32_t               m_lastSlider = 0;
    int32_t                m_lastValue = 0;
};

class cAubrel : public cTool
{
public:
    t_Window* Open(const T_CREATE_APPLICATION* create);
    void      OpenFile(const std::string& path);
    void      NewBank(const std::string& name);

    cSpuReverb reverb;

private:
    void AddControls();
    void ReadSettings(cByteReader record);
    void WriteSettings(cRecordWriter& record) override;
    void OpenSubWindow(uint16_t number) override;
    void OnClosed() override;
    void OnFontsChanged() override;
    void Draw() override { m_pane.Refresh(); }

    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override;
    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;

    void FillTree();
    void Select(const T_CHOICE& choice);
    void OnTree(uint32_t action);
    void OpenSelector(uint32_t item, const char* title);
    void OnSelector(uint32_t item, uint32_t message, const T_FILE_SELECTOR* selector);
    void SaveSample();

    cInfoPane                m_pane;
    t_gadget*                m_tree = nullptr;
    std::vector<T_SOUND_USE> m_own;             // opened or made here; they last as long as the tool
    std::string              m_sampleFolder;
    uint32_t                 m_filterIndex = 0;
    bool                     m_isSelecting = false;
    T_CHOICE                 m_beforeSelector;
};

constexpr uint16_t REVERB_WINDOW = 1;           // its number in the setup

void OpenReverbWindow(cAubrel* tool);
void OpenNewBankWindow(cAubrel* tool);
