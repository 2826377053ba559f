// A car's 3D model: what the physics takes from it, and the parts that move while the car is shown.
//
//     Read            the line "DISPLAY". Gives the car its model, scenes, collision shape and inertia
//     StorePosition   every step, on the control task
//     Display         every frame, after the wheels were put in their places
//
// The scene keeps its model untouched. Each car has a copy with materials of its own, so cars of one kind come and go in
// any order.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "vehicles/show/hand_over.h"
#include "vuzivov/vector.h"

class cCar;
struct t_object;
struct t_scene;
struct t_Script;
struct T_MATERIAL;

constexpr uint32_t MODEL_WHEELS = 4;
constexpr uint32_t MODEL_WINGS  = 6;
constexpr uint32_t MOST_PIPES   = 12;

// An exhaust, in the car's axes: flames come out of it, and the jet pushes along it.
struct T_PIPE
{
    fvector position;
    fvector direction;
};

// What the model says about an aerodynamic surface; in the order of the chassis's.
struct T_MODEL_WING
{
    bool    isGiven;
    float   area;           // m^2
    FMATRIX matrix;         // in the car's axes
};

// What moves with one wheel. Any part may be null.
struct T_WHEEL_PARTS
{
    t_object*   transT;             // a shaft that rises with the wheel
    t_object*   transW;             // one that also steers
    t_object*   axis;               // these four swing about their inner ends
    t_object*   armH;
    t_object*   armM;
    t_object*   armL;
    t_object*   damperH;            // the damper's half on the body
    t_object*   damperL;            // and that on the wheel
    t_object*   tubeL;              // a fork's lower tube
    t_object*   swingArm;
    T_MATERIAL* blur;               // covers the spokes of a fast wheel
    fvector     axisOffset;         // from the wheel, at rest; as the next
    fvector     damperOffset;
};

// What the parts show of one step.
struct T_PARTS_POSE
{
    struct T_WHEEL
    {
        FMATRIX pose;               // in the car's axes
        float   caster, camber;     // radians, as the next
        float   steering;           // with the toe
        float   spinRate;           // rad/s
    } wheels[MODEL_WHEELS];
    fvector  headTurn;              // radians about the three axes
    fvector  headShift;             // m
    uint32_t shade;                 // lights of the level that don't reach the car
};

class cCarDisplay
{
public:
    cCarDisplay() = default;
    ~cCarDisplay();
    cCarDisplay(const cCarDisplay&) = delete;
    cCarDisplay& operator=(const cCarDisplay&) = delete;

    void Read(cCar* car, t_Script* script);         // a car is bound once. Without its scene the model stays null
    void Write(t_Script* script) const;
    void StorePosition(const cCar* car);
    void Display();
    void ShowInside(bool isInside);                 // for a camera in the cab: its dashboard at the finest level

    T_MATERIAL* FindMaterial(const char* name) const;       // the car's own, to be dressed; null when it has none of that name

    t_object*     model = nullptr;                  // the same as the car's
    t_object*     head = nullptr;                   // of the driver; may be null
    fvector       headRest = {};                    // its place while nothing pulls at it
    uint32_t      wheelCount = 0;                   // that the model has
    uint32_t      frontWheelCount = 0;
    t_object*     wheel[MODEL_WHEELS] = {};         // by slot; children of the model
    T_MODEL_WING  wings[MODEL_WINGS] = {};
    T_PIPE        pipes[MOST_PIPES] = {};
    uint32_t      pipeCount = 0;                    // at least 1 in a bound car
    fvector       motorEmitter = {};                // where a broken motor burns
    T_WHEEL_PARTS parts[MODEL_WHEELS] = {};
    uint32_t      debugColour = 0;                  // 0xAARRGGBB, of its force arrows
    std::vector<T_MATERIAL*> materials;             // the model's own; they lie in the scene's list

private:
    void Bind(cCar* car);
    void OpenDashboard(cCar* car);
    bool CopyModel(cCar* car);
    void FindParts();
    void MeasureModel(cCar* car);
    void FindEmitters();
    void FindWings();
    void MoveHead(const T_PARTS_POSE& pose);
    void MoveWheelParts(uint32_t slot, const T_PARTS_POSE::T_WHEEL& pose);

    std::string    m_sceneName, m_dashboardName, m_dashboardName2, m_wingSceneName;
    t_scene*       m_scene = nullptr;               // shared by the cars of its kind
    t_scene*       m_dashboard = nullptr;           // its own: the instruments' places and pictures are this car's values
    t_object*      m_cabDashboard = nullptr;        // in the model; may be null
    cHandOver<T_PARTS_POSE> m_pose;
};
