// The shell of a truck's cab: outlines at several heights with a skin between them, cut out for windows and wheels.
#pragma once

#include <vector>

#include "body_mesh.h"
#include "description.h"
#include "materials.h"

constexpr float CABIN_FLOOR = 1.08f;        // over wheels and engine

// A piece of the front, seen from before the truck: x of its lower and upper corners, to the left negative.
struct T_FRONT_PANEL
{
    float bottom, lowLeft, lowRight;
    float top, highLeft, highRight;
};

class cCab
{
public:
    explicit cCab(const T_TRUCK& truck);

    void AddShell(cBodyMesh* body, const T_TRUCK_MATERIALS& materials) const;
    void AddLining(cBodyMesh* body, const T_TRUCK_MATERIALS& materials) const;      // what is seen of it from inside

    // The outline at a height, and a place on the front.
    T_CAB_EDGE OutlineAt(float height) const;
    fvector    OnFront(float x, float height, float outwards = 0) const;

    // A plate that lies on the front and stands out so far. It shows a whole picture.
    T_MODEL_MESH MakeFrontPanel(const T_FRONT_PANEL& panel, float outwards) const;

private:
    enum class PART { SIDE, CORNER, FRONT };

    // A line up the cab, from the rear edge of the side to the middle of the front.
    struct T_COLUMN
    {
        PART  part;
        float place;            // SIDE: y. CORNER: degrees from the side. FRONT: share of the way from the middle to the corner
        bool  inArch = false;   // ends above the wheel
    };

    void    AddRows();
    void    AddColumns();
    float   CornerStart(const T_CAB_EDGE& edge) const { return edge.front + m_truck.bulge + edge.corner; }
    fvector PointAt(const T_CAB_EDGE& edge, const T_COLUMN& column) const;
    fvector PointAt(size_t row, size_t column) const { return PointAt(m_rows[row], m_columns[column]); }

    // How far inside the edges of a window; negative in the wall. The window beside a column is meant.
    float InsideWindow(float height) const;
    float InsideWindow(const T_COLUMN& column) const;

    template <class Function>
    void ForEachFace(const T_TRUCK_MATERIALS& materials, const Function& add) const;

    const T_TRUCK&          m_truck;
    std::vector<T_CAB_EDGE> m_rows;
    std::vector<T_COLUMN>   m_columns;
};
