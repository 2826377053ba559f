// A body's collision skin made of points: each is tested on its own against the static triangles, boxes and the water.
#pragma once

#include <vector>

#include "dynamics/contact.h"
#include "dynamics/geometry/geom_box.h"
#include "vision/collision/collision_query.h"

class cGeomGrid;

class cGeomPointSet : public cGeomOOBB
{
public:
    cGeomPointSet(t_object* object, uint32_t capacity);     // a point for each vertex; a null object gives none
    cGeomPointSet(const cGeomPointSet& other);
    ~cGeomPointSet() override;
    cGeom* Clone() const override { return new cGeomPointSet(*this); }

    void CollectTriangles(const cGeom* other) override;
    void Prefetch() const override;
    void UpdateWorld() override;
    void ResetHistory() override;

    void SetTriangleCount(uint32_t count) override;

    bool CollideSphere(cGeom* other) override { return false; }
    bool CollideBox(cGeom* other) override;
    bool CollideAggregate(cGeom* other) override { return other->CollidePointSet(this); }
    bool CollideGrid(cGeom* other) override;
    bool CollideOctree(cGeom* other) override;

    uint32_t GetStateSize() const override;
    void SaveState(cByteWriter& stream) const override;
    void LoadState(cByteReader& stream) override;
    void CompareState(cByteReader& current, cByteReader& recorded) const override;

    std::vector<T_PROBE> points;

protected:
    // The ground's triangles stay for the whole step, so the water has a list of its own.
    T_TRIANGLE_LIST* EmptyWaterTriangles();
    T_TRIANGLE_LIST  waterTriangles = {};

private:
    bool ReportTouches(const T_TRIANGLE_LIST& list, const fvector& triangleOffset = {});       // of every point

    bool            m_hasProbed = false;    // the ground, since the points moved
    T_CONTACT_RANGE m_groundContacts = {};  // that it gave
};

// The place of the first triangle in the list that the point lies behind, at most 2 m, or has crossed; the list's count when
// there is none. Fills the point's depth. The triangles are moved by the offset.
inline uint32_t FindTouch(T_PROBE* point, const T_TRIANGLE_LIST& list, const fvector& offset = {})
{
    const fvector  now = point->mWorldPos - offset, before = point->mLastWorldPos - offset;
    const uint32_t place = IsAbove(list, now, before) ? list.count : FindTouchedTriangle(list, now, before, &point->depth);
    if (place == list.count)
        point->depth = PROBE_MISSED;
    return place;
}

// The same, with the contact frame.
const T_COLLISION_TRIANGLE* ProbeTriangles(T_PROBE* point, const T_TRIANGLE_LIST& list, FMATRIX* frame, const fvector* offset);

// Whether the point lies inside the box, whose inverse matrix is given. Fills the contact frame of the nearest of its four
// upright faces and the point's depth.
bool ProbeBox(T_PROBE* point, const cGeomOOBB* box, const FMATRIX& intoBox, FMATRIX* frame);
