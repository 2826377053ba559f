// The reverb of the level's zones. While the race runs it shows the zone that is heard; it saves as it closes.
#include "editors/controls/editor.h"
#include "editors/editors.h"
#include "game/game_base.h"
#include "sound/acoustics.h"
#include "sound/sound_manager.h"

namespace
{
enum T_ACOUSTIC_ITEM : uint32_t { ITEM_ZONES = 9, ITEM_SLIDERS = 128 };

// Writes the field itself under the sound lock. It has the same signature as the other setters, so
// that the table can treat this value like the rest.
void SetZoneRolloff(T_SOUND_ACOUSTICS* preset, float value)
{
    const cSoundLock lock;
    preset->zoneRolloff = value;
}

struct T_REVERB_ROW
{
    const char* label;
    // The sliders count in whole thousandths and the sound data in floats, so Decay Time's 100 to
    // 20000 stands for 0.1 to 20.0.
    T_ROW_RANGE range;      // thousandths
    // Only read, to show the value. Changes go through the setter beside it.
    float T_SOUND_ACOUSTICS::*value;
    void (*set)(T_SOUND_ACOUSTICS* preset, float value);
};

using A = T_SOUND_ACOUSTICS;
constexpr T_REVERB_ROW REVERB_ROWS[] = {
    {"Env. density", {0, 1000, 10}, &A::density, SetAcousticDensity},
    {"Env. diffusion", {0, 1000, 10}, &A::diffusion, SetAcousticDiffusion},
    {"Gain", {0, 1000, 10}, &A::gain, SetAcousticGain},
    {"Gain HF", {0, 1000, 10}, &A::gainHF, SetAcousticGainHF},
    {"Decay Time", {100, 20000, 10}, &A::decayTime, SetAcousticDecayTime},
    {"Decay HF Ratio", {100, 2000, 10}, &A::decayHFRatio, SetAcousticDecayHFRatio},
    {"Reflections Gain", {0, 3160, 10}, &A::reflectionsGain, SetAcousticReflectionsGain},
    {"Reflections Delay", {0, 300, 10}, &A::reflectionsDelay, SetAcousticReflectionsDelay},
    {"Late Reverb Gain", {0, 10000, 10}, &A::lateReverbGain, SetAcousticLateReverbGain},
    {"Late Reverb Delay", {0, 100, 10}, &A::lateReverbDelay, SetAcousticLateReverbDelay},
    {"Air Absorb Gain HF", {892, 1000, 1}, &A::airAbsorptionGainHF, SetAcousticAirAbsorptionGainHF},
    {"Room RollOff", {0, 10000, 10}, &A::roomRolloffFactor, SetAcousticRoomRolloffFactor},
    {"Outside RollOff", {0, 10000, 10}, &A::zoneRolloff, SetZoneRolloff},
};

auto& Zones()
{
    return _GameBase.level.reverbZones;
}

// -1 for none.
int32_t HeardZone()
{
    const cSoundLock lock;
    for (int32_t index = 0; const T_REVERB_ZONE& zone : Zones())
    {
        // Zones are told apart by the address of their preset, so of two zones that share one the
        // first is reported.
        if (zone.preset == SoundManager.activeAcoustics)
            return index;
        ++index;
    }
    return -1;
}

class cAcousticEditor : public cEditor
{
public:
    t_Window* Open(t_Window* raceWindow) { return OpenDocked(raceWindow, "Acoustic Editor"); }

private:
    T_EDITOR_ROWS Rows() override
    {
        // Without a zone the rows are still made, so the window keeps its shape. They show 0 and
        // are disabled, as their setters would have no preset to write to.
        T_SOUND_ACOUSTICS* preset = m_zone >= 0 ? Zones()[m_zone].preset : nullptr;
        T_EDITOR_ROWS      rows;
        for (uint32_t item = ITEM_SLIDERS; const T_REVERB_ROW& row : REVERB_ROWS)
        {
            // The setter keeps the preset's pointer by value and the table's row by reference,
            // which holds because REVERB_ROWS lives as long as the program.
            const T_ROW_VALUE value(preset ? preset->*row.value : 0.0f,
                                    [preset, &row](double number) { row.set(preset, static_cast<float>(number)); });
            rows.push_back(SliderRow(item++, row.label, row.range, value, 1000).Text(ScaledText("%1.3f", 1000))
                               .Then([this] { m_isChanged = true; }).EnabledIf(preset != nullptr));
        }

        T_ROW_NAMES names;
        for (const T_REVERB_ZONE& zone : Zones())
            names.push_back(zone.object->name);
        // The list writes the chosen index to m_zone, from which LookAtZone takes the camera.
        AppendRows(rows, {GapRow(), ListRow(ITEM_ZONES, names, &m_zone).Then([this] { LookAtZone(); })});
        return rows;
    }

    void Follow() override
    {
        // In a pause the zone chosen from the list stays. Once the race runs again, the heard zone
        // replaces it and the driver gets his view back.
        if (Game_IsPaused())
            return;
        m_zone = HeardZone();
        GiveViewBack();
    }

    // Through the camera that has the zone's number.
    void LookAtZone()
    {
        const auto& cameras = _GameBase.level.cameras;
        // As an unsigned number -1 becomes 4294967295, so this one comparison turns away both "no
        // zone" and a zone without a camera of its number.
        if (static_cast<uint32_t>(m_zone) >= cameras.count || !cameras[m_zone].point)
            return;
        m_hasPlayersView = View()->view == VIEW_PLAYER;
        Game_SetReplayCamera(View(), &cameras[m_zone]);
    }

    void GiveViewBack()
    {
        // The exchange clears the flag as it reads it, so the view is reset once and not at each
        // call of Follow.
        if (std::exchange(m_hasPlayersView, false))
            Game_ResetViewCamera(View(), _GameBase.players.active[View()->slot]);
    }

    void OnClosed() override
    {
        cEditor::OnClosed();
        GiveViewBack();
        // The file is left alone unless a slider has been moved.
        if (m_isChanged)
            ReportSave(Game_WriteLevelReverb(), "the level's reverb");
    }

    // Looked up at construction, as in a pause Follow returns before it would set the zone.
    int32_t m_zone           = HeardZone();
    bool    m_isChanged      = false;
    bool    m_hasPlayersView = false;       // he drove with one of the truck's cameras
};
}

t_Window* OpenAcousticEditor(t_Window* raceWindow)
{
    return (new cAcousticEditor)->Open(raceWindow);
}
