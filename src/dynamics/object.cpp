/*
 * Ties a body, a shape and a model together and keeps them in step. The setters pass the matrix on
 * to the shape, from the body if there is one and otherwise from the model. Each step the body's
 * pose goes into one of two slots, and Interpolate blends the two into the model's matrix for a
 * frame. Saving, loading and measuring the state must agree on the same parts in the same order.
 */
#include "dynamics/object.h"

#include "dynamics/scene.h"
#include "dynamics/world.h"
#include "vision/scene/object.h"
#include "vuzivov/matrix.h"
#include "vuzivov/quaternion.h"

// --- Parts

cObject::cObject(const char* objectName, T_RIGID_BODY* newBody, cGeom* newShape, t_object* newModel)
{
    AllocString(&name, objectName);
    SetObjectBody(this, newBody);
    SetObjectShape(this, newShape);
    // The model comes last: a shape without a body gets its matrix only here, and needs to be in
    // place by then.
    SetObjectDisplay(this, newModel);
}

cObject::~cObject()
{
    if (node)
    {
        // The list must let go of the node before its memory is freed. The model is not owned and
        // stays.
        UnlinkObject(node);
        FreeMem(node);
    }
    delete body;
    delete shape;
    FreeString(&name);
}

void SetObjectBody(cObject* object, T_RIGID_BODY* body)
{
    object->body = body;
    if (object->shape && body)
        object->shape->SetMatrix(&body->worldMatrix);
}

void SetObjectShape(cObject* object, cGeom* shape)
{
    object->shape = shape;
    if (!shape)
        return;
    if (object->body)
        shape->SetMatrix(&object->body->worldMatrix);
    shape->SetOwner(object);
    if (object->model)
        shape->InitFromObject(object->model);
}

void SetObjectDisplay(cObject* object, t_object* model)
{
    object->model = model;
    if (!object->shape || !model)
        return;
    if (!object->body)      // a Frozen object's geometry lies in the world already
        object->shape->SetMatrix(model->objectFlags & OBJ_FROZEN ? GetIdentityMatrix() : &model->relativeMatrix);
    object->shape->InitFromObject(model);
}

// --- Behaviour of every object

void cObject::Reset()
{
    if (body)
    {
        ResetBodyMotion(body);
        // Both poses are set, or the next frames would slide the model from its old place to the
        // new one.
        poses[0] = poses[1] = {body->mQ, body->mQuat};
    }
    if (shape)
        shape->ResetHistory();
    forces.clear();
}

void cObject::Control()
{
    // Repeated at each call, so that a fixed body that was woken in between sleeps again.
    if (flags & DYNOBJ_FIXED && body)
        body->mFlags &= ~BODY_AWAKE;
}

// --- State: flags, state word, body, shape

uint32_t cObject::GetStateSize()
{
    return 2 * sizeof(uint16_t) + (body ? BodyStateSize() : 0) + (shape ? shape->GetStateSize() : 0);
}

void cObject::SaveState(cByteWriter& stream)
{
    stream.Write(flags);
    stream.Write(stateWord);
    if (body)
        SaveBodyState(body, stream);
    if (shape)
        shape->SaveState(stream);
}

void cObject::LoadState(cByteReader& stream)
{
    // Settings keep their present value and only the masked bits come from the stream: flags 0x81
    // with a stored 0x0B become 0x8B.
    flags = static_cast<uint16_t>((flags & ~DYNOBJ_STATE_MASK) | (stream.Read<uint16_t>() & DYNOBJ_STATE_MASK));
    stateWord = stream.Read<uint16_t>();
    if (body)
        LoadBodyState(body, stream);
    if (shape)
        shape->LoadState(stream);
}

void SaveObjectStartState(cObject* object)
{
    object->startState.resize(object->GetStateSize());
    cByteWriter stream(object->startState.data(), object->startState.size());
    object->SaveState(stream);
}

void RestoreObjectStartState(cObject* object)
{
    // Only the size is compared. An object without a saved state has size 0, which never matches
    // here because the two words alone take 4 bytes.
    if (object->startState.size() != object->GetStateSize())
        return;
    cByteReader stream(object->startState.data(), object->startState.size());
    object->LoadState(stream);
}

// --- Display

void cObject::StorePosition()
{
    // Writes the slot that poseIndex doesn't name and leaves the index itself alone.
    if (body)
        poses[1 - DynamicsWorld->poseIndex] = {body->mQ, body->mQuat};
}

void cObject::Interpolate(uint32_t newest, float factor)
{
    if (!body || !model)
        return;
    const T_POSE& from = poses[1 - newest];
    const T_POSE& to = poses[newest];
    FQUATERNION orientation;
    SlerpFQuaternion(&from.orientation, &to.orientation, factor, &orientation);
    NormaliseFQuaternion(&orientation, &orientation);
    QuatToFMatrix(&orientation, &model->relativeMatrix);
    // The weights add up to 1, also beyond the newest pose: with factor 1.5, positions 10 and 12
    // give 10 * -0.5 + 12 * 1.5 = 13.
    LoadAverage(&from.position, &to.position, 1.0f - factor, factor, &PositionOf(model->relativeMatrix));
}

void cObject::RecordForce(const fvector& point, const fvector& force)
{
    constexpr size_t most = 1000;
    constexpr float  metresPerNewton = 0.00025f;
    // 4000 N make an arrow of 1 m. Once the list is full, further forces are left out of the
    // display, which bounds its memory.
    if (DynamicsWorld->debugFlags & DYN_SHOW_FORCES && forces.size() < most)
        forces.push_back({point, point + force * metresPerNewton});
}
