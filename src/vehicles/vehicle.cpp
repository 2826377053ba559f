/*
 * Binds a vehicle to a device found by name, and moves the vehicle between dynamics worlds.
 * InsertVehicleInWorld decides whether a move is due and takes the model to the new world's scene,
 * or to displayScene if that world has none; LinkVehicle then moves the existing node or has one
 * made.
 */
#include "vehicles/vehicle.h"

#include "dynamics/device/device.h"
#include "dynamics/world.h"
#include "vision/scene/scene.h"

// --- Its device

cVehicleDevice::~cVehicleDevice()
{
    if (device)
        device->driver(device, DEVICE_RESET);
}

void cVehicleDevice::Attach(const char* name)
{
    AttachVehicleDevice(name);
}

t_device* cVehicleDevice::AttachVehicleDevice(const char* name)
{
    if (!name)
        return device;
    device = FindDevice(name);
    if (device)
        SetVehicleDeviceMode(device->classId);
    return device;
}

// --- Its world

void cVehicle::LinkVehicle(T_DYNAMICS_SCENE* world)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    if (node)
    {
        UnlinkObject(node);
        RelinkObject(world, node);
        return;
    }

    // A vehicle knows better than the world when it is at rest.
    const T_SLEEP_SETTINGS sleep = body->sleep;
    if (LinkObject(world, this))
        node->type = OBJECT_KIND_VEHICLE;
    body->sleep = sleep;
}

void cVehicle::InsertVehicleInWorld(T_DYNAMICS_SCENE* world, T_DYNAMICS_SCENE* previous)
{
    const T_DYNAMICS_SCENE* present = node ? node->scene : nullptr;
    // With previous given, a vehicle that has meanwhile left that world stays where it is.
    if (present == world || (previous && present != previous))
        return;
    // LinkVehicle takes the same lock again, so the lock must let its own thread in twice.
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    t_scene* scene = world->scene ? world->scene : displayScene;
    if (model && scene)
        MoveObjectToScene(model, scene);
    LinkVehicle(world);
}
