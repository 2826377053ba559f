// An occluder hides what lies behind it. Before a view is drawn, BuildPlanes fits its hidden volume to the eye; then
// spheres and boxes are tested against that volume.
#pragma once

#include <cstdint>
#include <vector>

#include "exec/memory/memory.h"
#include "vuzivov/vector.h"

struct t_object;

// As the objects' visibility codes have it.
enum T_OCCLUSION : uint32_t
{
    OCCLUSION_VISIBLE = 0,
    OCCLUSION_PARTLY  = 63,
    OCCLUSION_HIDDEN  = 64,
};

class Occluder : public cPoolObject
{
public:
    virtual ~Occluder() = default;
    virtual bool        Init(const t_object* owner) = 0;
    virtual void        BuildPlanes(const fvector* eye) = 0;
    virtual T_OCCLUSION TestSphere(const fvector* centre, float radius) const = 0;
    virtual bool        TestObject(const t_object* object) const = 0;     // true when its whole bounding box is hidden
    virtual void        Draw() const = 0;
};

// A closed mesh, seen from outside.
class Hull
{
public:
    struct T_EDGE
    {
        uint16_t from, to;
    };
    struct T_TRIANGLE
    {
        uint16_t corners[3];
    };

    bool Init(const t_object* hullOwner);       // from the triangles of the owner; false without any

    std::vector<fvector> WorldVertices() const;

    const t_object*         owner = nullptr;
    std::vector<T_TRIANGLE> triangles;
    std::vector<fvector>    vertices;           // in the owner's space, which for a Frozen one is the world
};

class HullOccluder final : public Occluder
{
public:
    bool        Init(const t_object* owner) override;
    void        BuildPlanes(const fvector* eye) override;
    T_OCCLUSION TestSphere(const fvector* centre, float radius) const override;
    bool        TestObject(const t_object* object) const override;
    void        Draw() const override;

private:
    void ToggleEdge(uint16_t from, uint16_t to);

    Hull    m_hull;
    fvector m_centre = {};                      // of the owner, in the world
    std::vector<FPLANE>       m_planes;         // the hidden volume lies behind all of them; none: it is empty
    std::vector<Hull::T_EDGE> m_silhouette;     // of the last eye
};
