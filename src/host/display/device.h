// The display device under the 2D and 3D layers: states, textures, buffers, programs, drawing, the presented picture.
//
// MakeDisplayDevice at program start, Open for a screen mode, Close and Open again to change it; what was created on the card
// stays over all of that until it is released. Row 0 is the top row everywhere, a pixel's centre lies on whole coordinates.
//
// Any thread may load at any time: create, lock, fill and release textures, buffers, layouts and programs. States, scenes,
// drawing and reading back belong to one thread at a time, as the caller's lock orders. The card follows the thread by itself:
// one that drew gives it up after the scene when another asks, and before it sleeps or waits for anything.
#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

#include "host/display/adapters.h"
#include "host/display/formats.h"
#include "host/display/resources.h"
#include "host/display/states.h"

enum class DisplayBackend
{
    Automatic,      // the card, or nothing on a machine without any display
    Card,
    Null,           // draws nothing; textures and buffers keep their content
};

struct T_DEVICE_PARAMETERS
{
    uint32_t    width, height;
    uint32_t    format;             // T_CARD_FORMAT of the back buffer
    uint32_t    depthFormat;        // 0 for none
    uint32_t    samples;            // a pixel; 0 or 1 for no multisampling
    uint32_t    interval;           // screen refreshes a picture stays at least; 0 for at once
    bool        windowed;           // else the window covers the screen
};

struct T_GAMMA_RAMP
{
    uint16_t    red[256], green[256], blue[256];
};

struct T_CARD_VIEWPORT
{
    int32_t     x, y, w, h;         // cut to the render target
    float       nearDepth, farDepth;
};

// Since the device was made; the numbers begin again when they are full.
struct T_DRAWN_COUNTS
{
    uint32_t    points, lines, triangles, pictures;
};

enum T_CLEAR : uint32_t { CLEAR_COLOUR = 1, CLEAR_DEPTH = 2 };

// One call as a test sees it. Floats are given by their bits.
enum class DeviceCall : uint8_t
{
    RenderState, RenderValue, StageState, BumpMatrix, SamplerState, MipBias, Transform, Material, Light, LightEnable, Texture,
    VertexFormat, VertexLayout, VertexProgram, FragmentProgram, VertexConstants, FragmentConstants, VertexBuffer, IndexBuffer,
    Viewport, RenderTarget, DepthTarget, Clear, Draw, DrawIndexed, DrawMemory, BeginScene, EndScene, Present, Gamma,
};
struct T_DEVICE_CALL
{
    DeviceCall              call;
    uint32_t                stage;      // texture stage, sampler, light, render target or first register
    uint32_t                which;      // the state; a draw's primitive kind
    uint32_t                value;      // what it became; a draw's primitives
    std::vector<uint8_t>    vertices;   // DrawMemory
};

struct T_DEVICE_STATES;     // host/display/device_states.h
struct T_SURFACE_LOCK;
class cCard;                // host/display/card.h
class cCardBackend;         // host/display/backend.h

class cDisplayDevice
{
public:
    cDisplayDevice(std::unique_ptr<cCardBackend> backend, std::vector<T_DISPLAY_ADAPTER> adapters);
    ~cDisplayDevice();

    // --- Adapters
    const std::vector<T_DISPLAY_ADAPTER>& Adapters() const { return m_adapters; }
    void ReplaceAdapters(std::vector<T_DISPLAY_ADAPTER> adapters);      // for tests

    // --- The screen. Open and Reset put all states back to their defaults; neither touches the window's place in windowed mode.
    T_DEVICE_RESULT Open(uint32_t adapter, uint32_t cardType, const T_DEVICE_PARAMETERS& parameters);
    void            Close();
    bool            IsOpen() const;
    const T_CARD_CAPS& Caps() const;                                    // of the opened adapter and card type
    const T_DEVICE_PARAMETERS& Parameters() const;
    uint32_t        TextureMemory() const;                              // bytes for textures, buffers and targets together

    // --- Loss. A lost device draws nothing. Reset refuses while anything of the default pool is left.
    T_DEVICE_RESULT Test();
    T_DEVICE_RESULT Reset(const T_DEVICE_PARAMETERS& parameters);
    void            Lose(uint32_t testsUntilReady = 1);                 // for tests: Test answers "lost" so many times, then "not reset"

    // --- Frames. The back buffer keeps its content over Present.
    bool            BeginScene();
    void            EndScene();
    T_DEVICE_RESULT Present();
    void            SetGammaRamp(const T_GAMMA_RAMP* ramp);             // shows from the next Present; null: colours as they are

    // --- States
    void SetRenderState(RenderState state, uint32_t value);
    void SetRenderValue(RenderValue state, float value);
    void SetStageState(uint32_t stage, StageState state, uint32_t value);
    void SetBumpMatrix(uint32_t stage, float m00, float m01, float m10, float m11);
    void SetSamplerState(uint32_t sampler, SamplerState state, uint32_t value);
    void SetMipBias(uint32_t sampler, float levels);
    void SetTransform(Transform which, const float* matrix);            // 16 floats by rows, for row vectors
    void SetMaterial(const T_CARD_MATERIAL& material);
    void SetLight(uint32_t light, const T_CARD_LIGHT& values);
    void EnableLight(uint32_t light, bool on);
    void SetViewport(const T_CARD_VIEWPORT& viewport);
    const T_DEVICE_STATES& States() const { return *m_states; }

    // --- Textures. A level's rows are packed: pitch = CardRowBytes.
    void            FitTexture(T_CARD_TEXTURE_INFO* info) const;        // to the nearest size, levels and format that the card takes
    T_DEVICE_RESULT CreateTexture(const T_CARD_TEXTURE_INFO& info, T_CARD_TEXTURE** texture);
    void            ReleaseTexture(T_CARD_TEXTURE* texture);            // also takes it off its samplers and targets
    const T_CARD_TEXTURE_INFO& TextureInfo(const T_CARD_TEXTURE* texture) const;
    void            MakeMipLevels(T_CARD_TEXTURE* texture);
    void            SetTexture(uint32_t sampler, T_CARD_TEXTURE* texture);

    // --- Surfaces. One lock a surface at a time; no rectangle means the whole of it. Compressed textures are for writing:
    // without a graphics card they are kept unpacked and can't be read.
    T_DEVICE_RESULT LockSurface(const T_CARD_SURFACE& surface, const T_CARD_RECT* rectangle, uint32_t flags, T_LOCKED_PIXELS* locked);
    void            UnlockSurface(const T_CARD_SURFACE& surface);
    uint32_t        SurfaceFormat(const T_CARD_SURFACE& surface) const;
    T_DEVICE_RESULT SetRenderTarget(uint32_t slot, const T_CARD_SURFACE& surface);      // slot 0 sets the viewport to all of it
    T_DEVICE_RESULT SetDepthTarget(const T_CARD_SURFACE& surface);
    void            Clear(uint32_t what, uint32_t colour, float depth);   // T_CLEAR, within the viewport; targets 1 and 2 become 0

    // --- Buffers. Indexes have 16 bits.
    T_DEVICE_RESULT CreateVertexBuffer(uint32_t bytes, uint32_t usage, uint32_t pool, T_CARD_BUFFER** buffer);
    T_DEVICE_RESULT CreateIndexBuffer(uint32_t bytes, uint32_t usage, uint32_t pool, T_CARD_BUFFER** buffer);
    void            ReleaseBuffer(T_CARD_BUFFER* buffer);
    uint32_t        BufferBytes(const T_CARD_BUFFER* buffer) const;
    void*           LockBuffer(T_CARD_BUFFER* buffer, uint32_t offset, uint32_t bytes, uint32_t flags);     // bytes 0: to its end
    void            UnlockBuffer(T_CARD_BUFFER* buffer);
    void            SetVertexBuffer(T_CARD_BUFFER* buffer, uint32_t stride);
    void            SetIndexBuffer(T_CARD_BUFFER* buffer);

    // --- Vertex layouts: a fixed format, or a layout of its own for vertex programs. The later call holds.
    T_VERTEX_LAYOUT* CreateVertexLayout(const T_VERTEX_ELEMENT* elements, uint32_t count);
    void            ReleaseVertexLayout(T_VERTEX_LAYOUT* layout);
    void            SetVertexFormat(uint32_t fixedFormat);
    void            SetVertexLayout(T_VERTEX_LAYOUT* layout);

    // --- Programs, from the assembler's code. Null binds the fixed functions.
    T_DEVICE_RESULT CreateVertexProgram(const void* code, size_t bytes, T_CARD_PROGRAM** program);
    T_DEVICE_RESULT CreateFragmentProgram(const void* code, size_t bytes, T_CARD_PROGRAM** program);
    void            ReleaseProgram(T_CARD_PROGRAM* program);
    void            SetVertexProgram(T_CARD_PROGRAM* program);
    void            SetFragmentProgram(T_CARD_PROGRAM* program);
    void            SetVertexConstants(uint32_t first, const float* values, uint32_t registers);        // 4 floats a register
    void            SetFragmentConstants(uint32_t first, const float* values, uint32_t registers);

    // --- Drawing
    void Draw(uint32_t primitive, uint32_t firstVertex, uint32_t primitives);
    void DrawIndexed(uint32_t primitive, uint32_t baseVertex, uint32_t minIndex, uint32_t vertices, uint32_t firstIndex,
                     uint32_t primitives);
    void DrawMemory(uint32_t primitive, uint32_t primitives, const void* vertices, uint32_t stride);
    const T_DRAWN_COUNTS& Drawn() const { return m_drawn; }

    // --- For tests: every call that sets or draws something is added to the record; null stops that.
    void Record(std::vector<T_DEVICE_CALL>* calls) { m_record = calls; }

private:
    void Note(DeviceCall call, uint32_t stage = 0, uint32_t which = 0, uint32_t value = 0);
    bool Reserve(uint64_t bytes, uint32_t pool);
    void GiveBack(uint64_t bytes, uint32_t pool);
    struct T_SURFACE_SIZE { uint32_t w, h; };
    T_SURFACE_SIZE SurfaceSize(const T_CARD_SURFACE& surface) const;
    bool NeedsReading(const T_CARD_SURFACE& surface, uint32_t flags);
    void StartAnew(const T_DEVICE_PARAMETERS& parameters);
    T_DEVICE_RESULT CreateProgram(const void* code, size_t bytes, bool isVertex, T_CARD_PROGRAM** program);
    T_DEVICE_RESULT CreateBuffer(uint32_t bytes, uint32_t pool, T_CARD_BUFFER** buffer);
    void Draw(const struct T_DRAW_CALL& call);

    enum class Loss : uint8_t { None, Lost, NotReset };

    std::vector<T_DISPLAY_ADAPTER>      m_adapters;
    std::unique_ptr<T_DEVICE_STATES>    m_states;
    std::unique_ptr<cCard>              m_card;
    T_DEVICE_PARAMETERS                 m_parameters{};
    T_CARD_CAPS                         m_caps{};
    bool                                m_isOpen = false;
    std::atomic<Loss>                   m_loss   = Loss::None;
    std::atomic<uint32_t>               m_testsUntilReady = 0;
    std::unique_ptr<T_GAMMA_RAMP>       m_gamma;
    T_DRAWN_COUNTS                      m_drawn{};

    std::mutex                          m_locksGuard;
    std::vector<T_SURFACE_LOCK>         m_locks;
    std::atomic<uint64_t>               m_usedBytes          = 0;
    std::atomic<uint32_t>               m_defaultPoolObjects = 0;
    std::vector<T_DEVICE_CALL>*         m_record             = nullptr;
};

// Main thread, after OpenHostWindow. Null when the asked back end can't start.
std::unique_ptr<cDisplayDevice> MakeDisplayDevice(DisplayBackend backend);
