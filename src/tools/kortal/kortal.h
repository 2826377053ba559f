// Kortal watches the engine: graphs of counters, times and values, and windows on versions, memory, devices and sound.
#pragma once

#include "tools/frame/frame.h"
#include "tools/frame/page.h"
#include "tools/kortal/settings.h"

// Of the bank "AppKortalIcons".
enum T_KORTAL_ICON : int16_t
{
    ICON_KORTAL, ICON_CHIP, ICON_SCREEN, ICON_GRAPH, ICON_WINDOW, ICON_HANDLER, ICON_CLOCK,
};

void ShowVersions(cTool* kortal);
void ShowMemoryExplorer(cTool* kortal, T_KORTAL_SETTINGS* settings);
void ShowDevices(cTool* kortal);
void OpenSoundWindow(cTool* kortal, T_KORTAL_SETTINGS* settings);      // one more; none without a sound card

struct T_GRAPH;

// The graphs that it shows are those of its set in the settings, in the same order.
class cGraphWindow : public cToolPage
{
public:
    cGraphWindow(cTool* kortal, T_KORTAL_SETTINGS* settings, uint16_t kind);
    void Open();

    uint16_t           Kind() const { return m_kind; }
    T_GRAPH_SET&       Set() const { return m_settings->SetOf(m_kind); }
    T_KORTAL_SETTINGS& Settings() const { return *m_settings; }
    const t_List&      Graphs() const { return m_graphs; }

    void AddGraph(const T_GRAPH_SPEC& spec);        // unless it has that source already
    void DropGraph(const T_GRAPH_SPEC& spec);
    void ResetGraphs();

    // Children of this window, which go with it.
    void PickSources();
    void PickGraphsToRemove();
    void PickAverage();

    uint32_t averagedSamples = 5;

private:
    void     MakeGraph(const T_GRAPH_SPEC& spec);
    void     ReadSources();
    void     DrawStrip() const;
    int32_t  GraphAt(int32_t x, int32_t y) const;       // -1: none
    T_GRAPH* GraphOf(size_t index) const;
    void     Draw() override;
    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override;
    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;
    void     OnTerminate() override;
    void     OnClosed() override;

    static void TakeRoomForStrip(t_Window* window, t_Handler* part, T_RPOS* rect);
    static void DrawLabel(t_Window* window, T_GRAPH* graph, int16_t width);

    cTool*             m_kortal;
    T_KORTAL_SETTINGS* m_settings;
    uint16_t           m_kind;          // T_KORTAL_WINDOW
    t_List             m_graphs;
    size_t             m_current = 0;
    T_RPOS             m_strip{};
};
