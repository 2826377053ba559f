// A dynamics object: whatever takes part in the physics. It ties together up to three parts: a body that the world
// moves, a shape that collides, and a 3D object that shows it. Derived classes put their behaviour into the operations,
// which the world calls in a fixed order:
//
//     substep   AutoPilot of all, Control of all, collision, OnContact, integration
//     step      Refresh, StorePosition
//     frame     Interpolate, Display (display task)
#pragma once

#include <cstdint>
#include <vector>

#include "dynamics/body.h"
#include "dynamics/geometry/geom.h"
#include "exec/core/list.h"
#include "exec/core/text.h"
#include "exec/memory/memory.h"

class cObject;
struct t_object;
struct t_Script;
struct T_DYNAMICS_SCENE;

enum T_DYNAMICS_OBJECT_FLAGS : uint16_t
{
    DYNOBJ_FIXED      = 0x1,        // neither gravity nor integration
    DYNOBJ_STATIC     = 0x2,        // two static objects never collide
    DYNOBJ_NO_REPLAY  = 0x4,        // left out of replay snapshots
    DYNOBJ_AUTOPILOT  = 0x8,        // these two: the autopilot drives
    DYNOBJ_AUTOPILOT2 = 0x40,
    DYNOBJ_MIRROR     = 0x80,       // has a mirror to draw
    DYNOBJ_STATE_MASK = 0x4E,       // saved with the state; the others are settings
};

// An object's place in its scene's list.
struct T_OBJECT_NODE : t_Node
{
    cObject*          object;
    T_DYNAMICS_SCENE* scene;        // null while it is in no list
};

struct T_POSE
{
    fvector     position;
    FQUATERNION orientation;
};

// A force shown by the debug display, in the body's axes.
struct T_FORCE_ARROW
{
    fvector start, end;
};

class cObject : public cPoolObject, public cGeomOwner
{
public:
    // Takes over the body and the shape. The shape follows the body, or else the 3D object.
    explicit cObject(const char* name, T_RIGID_BODY* body = nullptr, cGeom* shape = nullptr, t_object* model = nullptr);
    ~cObject() override;            // also leaves its scene
    cObject(const cObject&) = delete;
    cObject& operator=(const cObject&) = delete;

    virtual void     Reset();                                   // at rest where it stands
    virtual void     InitHandlers(t_Script* script) {}          // reads the settings that the script has for it
    virtual void     WriteHandlers(t_Script* script) {}
    virtual void     AutoPilot() {}
    virtual void     Control();
    virtual void     Refresh() {}
    virtual void     Display() {}
    virtual uint32_t GetStateSize();
    virtual void     SaveState(cByteWriter& stream);
    virtual void     LoadState(cByteReader& stream);
    virtual void     UpdateEffectsBudget() {}
    virtual void     ResetWheels() {}
    virtual void     StorePosition();                           // into the older of the two poses
    virtual void     Interpolate(uint32_t newest, float factor);    // 0 the older pose, 1 the newest, up to 2 beyond it

    void RecordForce(const fvector& point, const fvector& force) override;

    STRING         name = {};
    uint16_t       stateWord = 0;           // the derived class's
    uint16_t       flags = 0;               // T_DYNAMICS_OBJECT_FLAGS
    cGeom*         shape = nullptr;         // owned; may be null, as body and model
    t_object*      model = nullptr;
    T_OBJECT_NODE* node = nullptr;          // null until it is linked
    T_POSE         poses[2] = {};
    std::vector<uint8_t>       startState;  // empty until it was saved
    std::vector<T_FORCE_ARROW> forces;      // of this substep, while the debug display asks for them
};

void SetObjectBody(cObject* object, T_RIGID_BODY* body);
void SetObjectShape(cObject* object, cGeom* shape);
void SetObjectDisplay(cObject* object, t_object* model);

void SaveObjectStartState(cObject* object);
void RestoreObjectStartState(cObject* object);      // an object that has none, or has other parts now, stays as it is
