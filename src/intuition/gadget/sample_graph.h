// Waveforms of a sample buffer with scales, selection and zoom. The graph only reads the buffer.
#pragma once

#include "exec/core/text.h"
#include "intuition/gadget/gadget.h"

enum T_SAMPLE_TYPE : uint32_t
{
    SAMPLE_U8, SAMPLE_U16, SAMPLE_S32, SAMPLE_S8, SAMPLE_S16, SAMPLE_S32_2, SAMPLE_FLOAT,
};

enum T_SAMPLE_GRAPH_FLAGS : uint32_t
{
    GRAPH_TRIGGER         = 0x1,        // starts at the first rising zero crossing
    GRAPH_TRIGGER_FALLING = 0x2,        // with it: at the first falling one
    GRAPH_REDRAW          = 0x4,
    GRAPH_SCROLLED        = 0x8,
};

enum T_SAMPLE_GRAPH_MODE : uint32_t
{
    GRAPH_MODE_VALUES  = 0,             // by sample number
    GRAPH_MODE_SOUND   = 1,             // by time, as the next
    GRAPH_MODE_SOUND_2 = 2,
    GRAPH_MODE_START   = 4,
};

enum T_SAMPLE_GRAPH_OPTIONS : uint32_t  // beside T_GADGET_OPTIONS
{
    GRAPH_OPTION_LOGARITHMIC = 0x20000000,
    GRAPH_OPTION_DECIBELS    = 0x80000000,
};

constexpr uint32_t MAX_GRAPH_CHANNELS = 8;

// What one column of pixels shows of a channel.
struct T_SAMPLE_COLUMN
{
    int32_t highest, lowest;
};

struct T_SAMPLE_GRAPH
{
    uint32_t         flags;             // T_SAMPLE_GRAPH_FLAGS
    uint32_t         mode;              // T_SAMPLE_GRAPH_MODE
    uint32_t         background;
    uint32_t         channelColour[MAX_GRAPH_CHANNELS];
    uint32_t         scaleColour;
    uint32_t         selectionColour;   // of the waveform inside the selection
    uint32_t         scaleBackground;
    t_GadgetRefresh  refresh;
    t_GadgetDisplay  after;
    const void*      samples;           // the application's; channels side by side. After a change: GRAPH_REDRAW
    uint32_t         size;              // bytes
    uint32_t         type;              // T_SAMPLE_TYPE
    uint32_t         stride;            // bytes
    uint32_t         channels;
    T_SAMPLE_COLUMN* columns[MAX_GRAPH_CHANNELS];
    uint32_t         columnCount;       // of each channel
    uint32_t         samplesPerPixel;
    int32_t          min, max;          // values; equal: what the sample type holds
    int32_t          centre;            // value in the middle of the view
    int32_t          peak;              // largest absolute value of the last drawing
    int32_t          peakSample;
    int32_t          selectionStart, selectionEnd, selectionAnchor;     // samples; -1: none
    STRING           unit;              // behind the labels of the scales
    float            factor;            // from values to labels
    int32_t          savedPosition;     // column and samplesPerPixel before everything was shown
    uint32_t         savedZoom;
    int16_t          dragX, dragY;      // pointer at the last step of a drag
    t_gadget         position;          // scroll bars: first visible column,
    t_gadget         zoom;              // samplesPerPixel as a power of 2, rounded up,
    t_gadget         amplitude;         // and magnification of the values
};

inline T_SAMPLE_GRAPH* SampleGraphOf(const t_gadget* gadget)
{
    return static_cast<T_SAMPLE_GRAPH*>(gadget->data);
}

t_Node* InitSampleGraph(t_gadget* gadget, const T_GADGETOBJECTINIT* init);
int32_t ReadGraphSample(uint32_t type, const void* address);
void    SetGraphChannels(t_gadget* gadget, uint32_t count);
void    ZoomInGraph(t_gadget* gadget);          // to the selection
void    ZoomOutGraph(t_gadget* gadget);         // one step
void    ZoomExtendGraph(t_gadget* gadget);      // to everything
void    DrawGraphCursor(const t_gadget* gadget, uint32_t sample, uint32_t colour);     // for the after function
