// The cameras beside the track. It edits the one that films; in a pause that is the one chosen from the list.
#include <cfloat>

#include "editors/controls/editor.h"
#include "editors/editors.h"
#include "editors/level/camera_moves.h"
#include "game/game_base.h"
#include "intuition/input/mouse.h"
#include "intuition/intuition_base.h"
#include "intuition/window/regions.h"
#include "vehicles/world_cars.h"
#include "vision/scene/animation.h"

namespace
{
enum T_CAMERA_ITEM : uint32_t
{
    ITEM_KIND = 1, ITEM_MAX_FOV = 2, ITEM_ZOOM = 3, ITEM_MIN_FOV = 5, ITEM_CAMERAS = 9, ITEM_FALSE_ZOOM = 10, ITEM_ANIM_SPEED = 13,
    ITEM_MOVE = 14, ITEM_SHARPNESS = 15, ITEM_SAVE_CARS = 32, ITEM_RESTORE_CARS = 33, ITEM_LAPS = 34, ITEM_APPLY_TO_ALL = 48,
    ITEM_DROP = 64, ITEM_PAUSE = 80, ITEM_SAVE = 96,
};

auto& Cameras()
{
    return _GameBase.level.cameras;
}

// Past one edge of the screen the pointer comes back at the other.
int16_t Wrapped(int16_t place, int32_t size)
{
    constexpr int32_t edge = 10;
    // On a screen 1920 wide, 5 becomes 1910 and 1915 becomes 10. Both landing places lie just
    // inside the limits, so a pointer that was put there isn't wrapped a second time.
    return static_cast<int16_t>(place < edge ? size - edge : place > size - edge ? edge : place);
}

class cCameraEditor : public cEditor
{
public:
    t_Window* Open(t_Window* raceWindow)
    {
        // Leaves before any car or view has been touched when the window can't be had.
        if (!OpenDocked(raceWindow, "Camera Editor"))
            return nullptr;
        // The hold lasts until Open returns, so the cars' flags and the view change while the
        // physics stands still.
        const cPhysicsHold hold;
        for (cCar* car : CarsOf(GameLink.raceWorld))
            car->flags |= DYNOBJ_AUTOPILOT;
        FilmWithLevelCameras();
        return Window();
    }

private:
    // Null in a level without cameras.
    T_LEVEL_CAMERA* Camera() const
    {
        // The camera that the view films with comes first. Without one it is the level's first
        // camera, so that the rows have something to edit.
        return View()->record ? View()->record : _GameBase.level.cameras.count == 0 ? nullptr : &Cameras()[0];
    }

    T_EDITOR_ROWS Rows() override
    {
        T_LEVEL_CAMERA* camera = Camera();
        // The rows need variables to be bound to. Without a camera these are the zeroed
        // m_noCamera's, and the loop below disables the rows.
        T_EDITOR_ROWS   rows   = CameraRows(camera ? *camera : m_noCamera);
        for (T_EDITOR_ROW& row : rows)
            row.EnabledIf(camera != nullptr);
        // Appended after that loop, so that each row sets its own condition: the pause and the
        // cars' places work without a camera too.
        AppendRows(rows, {
            ButtonRow(ITEM_SAVE_CARS, "Save car pos", [this] { WithOwnStartStates(ResetWorldObjects); }),
            ButtonRow(ITEM_RESTORE_CARS, "Restore car pos", [this] { RestoreCars(); }).EnabledIf(!m_states.empty()).Beside(),
            ButtonRow(ITEM_APPLY_TO_ALL, "Apply to all cameras", [this] { m_appliesToAll = !m_appliesToAll; }, m_appliesToAll),
            ButtonRow(ITEM_PAUSE, "Pause", [] { Game_SetPause(PAUSE_TOGGLE); }, Game_IsPaused()).Beside(),
            ButtonRow(ITEM_MOVE, "Move camera", [this] { TakeMouse(POINTER_MOVE); }, HasMouse()).EnabledIf(camera != nullptr),
            ButtonRow(ITEM_DROP, "Drop camera", [this] { Drop(); }).EnabledIf(camera != nullptr).Beside(),
            CameraList(camera),
        });
        return rows;
    }

    template <class T>
    T_ROW_ACTION SharedWithAll(const T_LEVEL_CAMERA& camera, T T_LEVEL_CAMERA::*field) const
    {
        // The flag is read when the action runs, not when the row is made. The action keeps a
        // reference to the camera, which must therefore outlive the row.
        return [this, &camera, field]
        {
            if (m_appliesToAll)
                for (T_LEVEL_CAMERA& other : Cameras())
                    other.*field = camera.*field;
        };
    }

    T_EDITOR_ROWS CameraRows(T_LEVEL_CAMERA& camera)
    {
        using C = T_LEVEL_CAMERA;
        // Fields of view are kept in thousandths of a degree: 45000 shows as 45. The two sliders'
        // ranges meet at that value, so neither can carry the minimum past the maximum.
        const T_ROW_TEXT degrees = ScaledText("%1.0f °", 1000);
        const T_ROW_NAMES laps   = {"Always", "Only on lap 1", "Odd laps", "Even laps", "Once only", "Never", "After Start"};
        // The list counts from 0 and the kinds from LEVEL_CAMERA_STATIC, hence the offset. A new
        // kind is filmed with at once to show its effect. The animation's speed is in hundredths,
        // so 450 plays at 4.5; it and the sharpness are not shared with the other cameras.
        return {
            ChoiceRow(ITEM_KIND, "Type", {"Static", "Rotation", "Follow Object"}, &camera.kind).Offset(-LEVEL_CAMERA_STATIC)
                .Then(SharedWithAll(camera, &C::kind)).Then([this, &camera] { FilmWith(&camera); }),
            ChoiceRow(ITEM_ZOOM, "Zoom", {"Off", "Small", "Normal", "Full", "Cut"}, &camera.zoom).Then(SharedWithAll(camera, &C::zoom)),
            ChoiceRow(ITEM_LAPS, "Lap control", laps, &camera.lapControl).Then(SharedWithAll(camera, &C::lapControl)),
            SliderRow(ITEM_MIN_FOV, "Min fov", {5000, 45000, 1000}, &camera.minFov).Text(degrees).Then(SharedWithAll(camera, &C::minFov)),
            SliderRow(ITEM_MAX_FOV, "Max fov", {45000, 120000, 1000}, &camera.maxFov).Text(degrees).Then(SharedWithAll(camera, &C::maxFov)),
            SliderRow(ITEM_ANIM_SPEED, "Anim Speed", {1, 450}, &camera.animSpeed)
                .Then([&camera] { SetAnimValue(camera.object, static_cast<float>(camera.animSpeed) / 100.0f); }),
            SliderRow(ITEM_SHARPNESS, "Sharpness", {10, 100}, &camera.sharpness, 10),
            CheckRow(ITEM_FALSE_ZOOM, "False Zoom", &camera.falseZoom).Then(SharedWithAll(camera, &C::falseZoom)),
            AskingButton(ITEM_SAVE, "Save", "Save Cameras", "Are you really sure you want to save these Camera settings?").Beside(),
        };
    }

    T_EDITOR_ROW CameraList(const T_LEVEL_CAMERA* current)
    {
        T_ROW_NAMES names;
        for (const T_LEVEL_CAMERA& camera : Cameras())
            names.push_back(std::string(camera.object->name) + (camera.object->animation ? " (Anim)" : ""));
        const auto choose = [this](double index) { FilmWith(&Cameras()[static_cast<size_t>(index)]); };
        // Cameras are numbered from 1 and the list from 0: number 3 marks entry 2, and no camera
        // gives -1. Choosing an entry writes no value but switches the view, from which Camera()
        // then takes the new one.
        return ListRow(ITEM_CAMERAS, names, {current ? current->number - 1.0 : -1.0, choose});
    }

    // The item needn't be looked at, since only the Save button asks before it acts.
    void OnConfirmed(uint32_t) override { ReportSave(Game_WriteLevelCameras(), "the level's cameras"); }

    // --- The view

    void FilmWithLevelCameras() const { Game_SetViewportView(View(), VIEW_WORLD, CAMERA_WORLD, View()->cameraSet); }

    // At a cut the view would choose for itself.
    void FilmWith(T_LEVEL_CAMERA* camera) const
    {
        // A camera without a point on the track leaves the view as it is.
        if (!camera->point)
            return;
        Game_SetReplayCamera(View(), camera);
        View()->isCut = false;
    }

    void Follow() override
    {
        // Done at each call while the race runs, so a camera chosen during a pause gives way to
        // the level's own choice afterwards.
        if (!Game_IsPaused())
            FilmWithLevelCameras();
        // Once the mouse is no longer captured, the release that would end the move may not arrive
        // here, so the move is ended without it.
        if (!HasMouse())
            m_move = nullptr;
        if (m_move)
            FollowPointer();
    }

    // A restart has given the driver his truck back, and he can't steer it by the cameras beside the track.
    void OnClosed() override
    {
        cEditor::OnClosed();
        T_PLAYER* player = _GameBase.players.active[View()->slot];
        // In a replay, after the end of the driver's race or without a car, the view stays with
        // the cameras beside the track.
        if (player && player->car && !IsRaceOverFor(player->car) && !HasGameFlag(GAME_REPLAYING))
            Game_ResetViewCamera(View(), player);
    }

    // --- Moving a camera

    void Drop() const
    {
        constexpr float belowCar = 2.0f;
        const cPhysicsHold hold;
        // With the car's body at a height of 50 the camera comes no lower than 48, even where the
        // ground beneath it is deeper. Without a car there is no limit.
        DropCamera(Camera(), View()->car ? View()->car->body->mQ.z - belowCar : -FLT_MAX);
    }

    void OnCapturedMouse(const T_MOUSE_MSG& mouse) override
    {
        const bool movesTarget = mouse.qualifiers & QUALIFIER_CTRL;
        const bool isRelease   = mouse.action & (ACT_LMOUSE_UP | ACT_RMOUSE_UP);
        const bool isOnButton  = PointBoxColl(&Control(ITEM_MOVE)->screen, mouse.x, mouse.y);
        // Giving the mouse back doesn't return from here, so a release over the button also ends
        // the move below.
        if (mouse.action == ACT_LMOUSE_DBL || (isRelease && isOnButton))
            GiveMouseBack();
        if (isRelease)
            m_move = nullptr;
        // A second button pressed during a move doesn't change its kind, though the release of
        // either button ends it.
        if (m_move || !(mouse.action & (ACT_LMOUSE_DOWN | ACT_RMOUSE_DOWN)))
            return;
        // The way is measured from the place of the press, so the camera doesn't jump when the
        // move begins.
        m_pointer = {mouse.x, mouse.y};
        m_isInPlane = mouse.action == ACT_LMOUSE_DOWN;
        // The left button moves within the screen's plane, the right one along the line of sight.
        // Ctrl held at the press moves the target instead of the camera, and the choice lasts
        // until the release.
        m_move = m_isInPlane ? (movesTarget ? MoveTargetInPlane : MoveCameraInPlane)
                             : (movesTarget ? MoveTargetForward : MoveCameraForward);
    }

    void FollowPointer()
    {
        // Negative, so the camera goes against the pointer and the picture seems to be dragged
        // along: 50 pixels to the right give -1 metre.
        constexpr float      metresPerPixel = -0.02f;
        const T_SCREEN_DESC& screen = CurrentScreen()->desc;
        T_POINT              now;
        GetMouseXY(&now.x, &now.y);

        // The host may still report a place from before the pointer was put elsewhere.
        const int32_t dx = now.x - m_pointer.x, dy = now.y - m_pointer.y;
        // A step of half the screen or more is taken for a stale report. If the pointer was put
        // from 1915 to 10 on a width of 1920 and 1915 is reported again, the step of 1905 is
        // dropped.
        if ((dx != 0 || dy != 0) && abs(dx) < screen.width / 2 && abs(dy) < screen.height / 2)
            m_move(Camera(), View()->context.camera.matrix,
                   {static_cast<float>(dx) * metresPerPixel, static_cast<float>(dy) * metresPerPixel});

        // The place after wrapping is kept, so the jump to the other edge doesn't count as
        // movement. Moves along the line of sight use only the vertical way, so for them the
        // pointer isn't wrapped sideways.
        m_pointer = {m_isInPlane ? Wrapped(now.x, screen.width) : now.x, Wrapped(now.y, screen.height)};
        if (m_pointer.x != now.x || m_pointer.y != now.y)
            SetMouseXY(m_pointer.x, m_pointer.y);
    }

    // --- The cars' places

    // The objects' own start states are those that a restart goes back to, and must stay.
    void WithOwnStartStates(void (*operation)(T_DYNAMICS_SCENE* world))
    {
        // Held over both exchanges, so that the physics doesn't run while the objects carry the
        // editor's states.
        const cPhysicsHold hold;
        const auto         exchange = [this]
        {
            // Swapping lets the operation work on the editor's states as if they were the objects'
            // own. What it writes to startState lands in m_states at the second swap, which also
            // brings the original back. An object met for the first time gets an empty entry.
            for (const T_OBJECT_NODE* node : GameLink.raceWorld->objects)
                node->object->startState.swap(m_states[node->object]);
        };
        exchange();
        operation(GameLink.raceWorld);
        exchange();
    }

    void RestoreCars()
    {
        WithOwnStartStates(CallWorldObjects);
        // Comes after the cars have been put back, so that these cameras go by the new places.
        Game_UpdateAutoCameras();
    }

    T_LEVEL_CAMERA m_noCamera = {};
    bool           m_appliesToAll = false;
    T_CAMERA_MOVE  m_move = nullptr;        // while a button is held
    bool           m_isInPlane = false;
    T_POINT        m_pointer = {};          // at the last move
    // Empty until "Save car pos" has run once, and until then "Restore car pos" is disabled.
    std::map<const cObject*, std::vector<uint8_t>> m_states;
};
}

t_Window* Game_OpenCameraEditorWindow(t_Window* raceWindow)
{
    return (new cCameraEditor)->Open(raceWindow);
}
