// What a vehicle's script and scene say about it, before any car is made.
#include "dynamics/vehicle_engine.h"
#include "exec/exec.h"
#include "exec/script/script_user.h"
#include "game/level/game_vehicles.h"
#include "game/system/game_system.h"
#include "vision/scene/scene.h"

constexpr T_VAL2STRING TYPE_NAMES[] = {{VEHICLE_CAR, "CAR"},   {VEHICLE_BIKE, "BIKE"},             {VEHICLE_TRUCK, "TRUCK"},
                                       {VEHICLE_BOAT, "BOAT"}, {VEHICLE_HELICOPTER, "HELICOPTER"}, {VEHICLE_PLANE, "PLANE"}, {}};

t_Script* Game_OpenVehicleScript(const char* name)
{
    return Game_OpenScript(FormatText("Vehicules\\%s.ini", name));
}

// A vehicle without a script, or whose script has no TYPE line, counts as a car.
T_VEHICLE_TYPE Game_ReadVehicleType(const char* name)
{
    T_VEHICLE_TYPE type   = VEHICLE_CAR;
    t_Script*      script = Game_OpenVehicleScript(name);
    if (!script)
        return type;
    // The callback captures nothing, so it reaches the local result through this pointer. The
    // script is removed before the function returns, while the variable still exists.
    script->user1 = reinterpret_cast<uintptr_t>(&type);
    ReadScriptCommand(script, "Vehicule", "TYPE", [](uint16_t, t_sList* fields)
    {
        T_FIELD_CURSOR cursor = FirstField(fields);
        auto*          result = UserOf<T_VEHICLE_TYPE>(cursor);
        *result               = static_cast<T_VEHICLE_TYPE>(GetScriptValue(TYPE_NAMES, &cursor));
    }, 1);
    RemoveResource(script);
    return type;
}

// A jet counts only if its idle torque is above zero. With no script to read, the defaults of
// InitEngineParams decide.
bool Game_ReadHasJet(const char* name)
{
    T_ENGINE jet;
    InitEngineParams(&jet);
    if (t_Script* script = Game_OpenVehicleScript(name))
    {
        RegisterEngineHandlers(&jet, script, "JET");
        RemoveResource(script);
    }
    return jet.idleTorque > 0.0f;
}

// Looks for "Body" in the whole tree before it tries "Body01". Failing both, it takes the root's
// child with the most faces, the first of equals: of 1200, 3400 and 3400 the second object. Null
// if the root has no children.
t_object* Game_FindVehicleBody(t_scene* scene)
{
    for (const char* name : {"Body", "Body01"})
        if (T_RESOURCE* body = FindResourceInTree(scene->root.subResources.head, name))
            return static_cast<t_object*>(body);
    myprintf(3, "Could not find Body object in scene %s, the name must be Body for this object", scene->name);
    t_object* largest = nullptr;
    for (t_object* object : ChildrenOf(&scene->root))
        if (!largest || object->faceCount > largest->faceCount)
            largest = object;
    return largest;
}
