// Several shapes on one body. The aggregate gathers the static triangles once for all of them.
#pragma once

#include <vector>

#include "dynamics/geometry/geom_box.h"

// Offers a group of shapes through the interface of a single one, so that callers need not know
// how many there are. It inherits the box for its extents, which serve the search for triangles,
// while the collision tests go to the children.
class cGeomAggregate : public cGeomOOBB
{
public:
    cGeomAggregate(uint32_t count, uint32_t capacity);          // the creator fills every place with SetChild
    cGeomAggregate(t_object* object, uint32_t capacity);        // takes the shapes of the object's children
    ~cGeomAggregate() override;
    cGeom* Clone() const override { return new cGeomAggregate(*this); }

    void EmptyTriangles() override;
    void CollectTriangles(const cGeom* other) override;
    void UpdateWorld() override;
    void ResetHistory() override;

    bool CollideSphere(cGeom* other) override;
    bool CollideType1(cGeom* other) override;
    bool CollideBox(cGeom* other) override;
    bool CollideCylinder(cGeom* other) override;
    // Cones take the children's CollideType1, not their CollideCone.
    bool CollideCone(cGeom* other) override { return CollideType1(other); }
    bool CollideHull(cGeom* other) override;
    bool CollideAggregate(cGeom* other) override;
    bool CollideMesh(cGeom* other) override;
    bool CollideGrid(cGeom* other) override;
    bool CollideOctree(cGeom* other) override;
    bool CollidePointSet(cGeom* other) override;

    // Passes over the version of cGeomOOBB, so halfExtents stays as it is and is not taken from
    // the object.
    void InitFromObject(const t_object* object) override { cGeom::InitFromObject(object); }
    void SetOwner(cGeomOwner* newOwner) override;
    void SetMatrix(const FMATRIX* newMatrix) override;

    uint32_t GetStateSize() const override;
    void SaveState(cByteWriter& stream) const override;
    void LoadState(cByteReader& stream) override;
    void CompareState(cByteReader& current, cByteReader& recorded) const override;

    // The shape must come from new, since the destructor deletes it, and index must lie below the
    // count given to the constructor.
    void SetChild(uint32_t index, cGeom* shape) { children[index] = shape; }

    std::vector<cGeom*> children;       // owned

private:
    // Private, so that copies are made through Clone.
    cGeomAggregate(const cGeomAggregate& other);
    bool CollideChildren(bool (cGeom::*operation)(cGeom*), cGeom* other);
};
