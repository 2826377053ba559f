// What the Ferwick's two pages for driving lines have in common: the entries, controls as rows, the camera and the handles.
// An item's number is the index of its track, its second number that of its turn; a truck's item has its node as object.
#pragma once

#include "tools/walker/page.h"
#include "tools/walker/track_controls.h"
#include "tools/walker/track_drawing.h"
#include "tools/walker/turn_curves.h"

class cCar;

std::string PlainTrackFile();       // of the loaded level: the path of its scene, without extension

// What is selected. Good while the display task does nothing else.
struct T_TRACK_CHOICE
{
    T_SPEED_CONFIG& Config() const { return turn ? turn->config : track->header; }

    T_TRACK* track;
    T_TURN*  turn;          // these two may be null
    cCar*    car;
    bool     isAllTracks;
};

class cTrackPage : public cWalkerPage
{
public:
    std::span<const T_TRACK_CONTROL> Rows() const { return m_controls; }
    std::optional<T_TRACK_CHOICE>    Choice() const;        // nothing without a track

protected:
    static constexpr int32_t ALL_TRACKS = -3;
    static constexpr int32_t STEPS_A_POINT = 10;        // of the position

    explicit cTrackPage(cWalker& walker) : cWalkerPage(walker, TRACK_PAGE) {}

    // False: the object is deleted.
    bool OpenTrackPage(int32_t infoLines, int32_t infoWidth, std::vector<T_TRACK_CONTROL> controls);

    // --- Rows
    T_TRACK_CONTROL DisplayBox(const char* text, uint32_t bit);

    // The field is the slider's position times the scale, plus the offset.
    static T_TRACK_CONTROL ConfigSlider(const char* text, uint32_t item, float T_SPEED_CONFIG::*field, int32_t max, float scale, float offset,
                                        std::function<void(const T_TRACK_CHOICE&, float T_SPEED_CONFIG::*)> changed);

    // --- Entries
    static std::span<T_TRACK> Tracks();                 // of the level; none without one
    cBranch AddTrack(const cBranch& parent, const std::string& name, int32_t index);       // with its turns, but for ALL_TRACKS
    void    AddCars(const cBranch& parent, bool withTurns);

    // --- The view
    uint32_t PointAtPosition(const T_TRACK_CHOICE& choice, float* fraction = nullptr) const;
    void     MovePosition(const T_TRACK_CHOICE& choice, int32_t steps);
    void     Zoom(int32_t pixels, float nearest);

    // The mouse takes the handle that it is on, and keeps it until LetGo. False when it has none: then it gets none until LetGo.
    bool DragHandle(const T_TRACK_CHOICE& choice, int32_t pixels);
    void LetGo() { m_grip = {}; }

    virtual T_COLUMNS Describe(const T_TRACK_CHOICE& choice) const = 0;
    virtual fvector   EyeOffset(const T_TRACK_CHOICE& choice) const = 0;      // from the target
    virtual void      DrawLines(const T_TRACK_CHOICE& choice) = 0;            // with the engine held, as the next
    virtual void      OnViewMouse(const T_TRACK_CHOICE& choice, uint32_t action) = 0;

    // --- The two halves of the settings
    void WritePlace(cRecordWriter& writer) const;
    void WriteCamera(cRecordWriter& writer) const;
    void ReadPlace(cByteReader& reader);
    void ReadCamera(cByteReader& reader, float nearest);

    std::string DescribeTrack(const T_TRACK_CHOICE& choice) const;      // with the point at the position
    fvector     OrbitOffset() const;
    bool        Shows(uint32_t bit) const { return m_display >> bit & 1; }

    void     OnSelect(const T_WALKER_ITEM& item) override;
    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;
    void     OnFontsChanged() override;
    void     Draw() override;

    // Bits of m_display
    enum : uint32_t { SHOW_SPEEDS, SHOW_SECTIONS, SHOW_CENTRE, SHOW_SIDES, SHOW_IDEAL_PATH, SHOW_WORLD = 7, SHOW_VEHICLES };

    uint32_t     m_display = 1 << SHOW_SPEEDS | 1 << SHOW_SIDES | 1 << SHOW_IDEAL_PATH | 1 << SHOW_VEHICLES;
    int32_t      m_trackIndex = -1;     // of the selection
    int32_t      m_position = 0;        // along the track in tenths of a point; with a turn the same range covers that alone
    float        m_pitch = -1.0f, m_yaw = 0, m_distance = 300;
    float        m_fieldOfView = 45;
    cTrackCanvas m_canvas;

private:
    struct T_GRIP
    {
        bool          isDecided = false;
        int32_t       turn = -1;
        T_TURN_HANDLE handle = TURN_HANDLES;
    };

    void          AddControls();
    T_WALKER_ITEM NewItem(int32_t track, int32_t turn);
    void          AddTurns(const cBranch& parent, const T_TRACK& track);
    T_GRIP        FindHandle(const T_TRACK* track) const;
    void          ShowControl(const T_TRACK_CONTROL& control, const T_TRACK_CHOICE& choice);
    void          DrawView(const T_WALKER_ITEM& item, const T_RPOS& area) override;

    std::vector<T_TRACK_CONTROL> m_controls;
    int32_t                      m_usualInfoWidth = 0;      // in the usual font
    T_GRIP                       m_grip;
    int32_t                      m_lastApex = -1;       // of the turn that was selected before
};
