#include "cab.h"

#include <algorithm>
#include <cmath>
#include <numbers>

constexpr float DEGREE = std::numbers::pi_v<float> / 180;
constexpr float GASKET = 0.03f;             // black frame round the windows
constexpr float WINDOW_CORNER = 0.09f;      // how much of a window's corner is cut off
constexpr float SCREEN_EDGE = 0.97f;        // of the windscreen, of the way to the corner of the cab

cCab::cCab(const T_TRUCK& truck) : m_truck(truck)
{
    AddRows();
    AddColumns();
}

// --- The grid

void cCab::AddRows()
{
    m_rows = m_truck.edges;
    for (const float height : {m_truck.sill - GASKET, m_truck.sill, m_truck.sill + WINDOW_CORNER, m_truck.lintel - WINDOW_CORNER,
                               m_truck.lintel, m_truck.lintel + GASKET})
        m_rows.push_back(OutlineAt(height));
    std::sort(m_rows.begin(), m_rows.end(), [](const T_CAB_EDGE& a, const T_CAB_EDGE& b) { return a.height < b.height; });
}

void cCab::AddColumns()
{
    const float front = CornerStart(OutlineAt(m_truck.sill)), rear = m_truck.doorWindowRear;
    for (const float y : {m_truck.cabRear, rear + GASKET, rear, rear - WINDOW_CORNER, front + GASKET + WINDOW_CORNER, front + GASKET, front})
        m_columns.push_back({PART::SIDE, y});

    // What stands above the wheel ends there. Both ends of the arch stand twice: once down to the lower edge.
    for (T_COLUMN& column : m_columns)
        column.inArch = std::fabs(column.place - m_truck.frontAxle) < m_truck.arch;
    for (const float end : {m_truck.arch, -m_truck.arch})
        m_columns.push_back({PART::SIDE, m_truck.frontAxle + end});
    for (float degrees = 0; degrees <= 180; degrees += 20)
        m_columns.push_back({PART::SIDE, m_truck.frontAxle + m_truck.arch * std::cos(degrees * DEGREE), true});

    const float middle = m_truck.frontAxle;
    std::stable_sort(m_columns.begin(), m_columns.end(), [middle](const T_COLUMN& a, const T_COLUMN& b)
    {
        return a.place != b.place ? a.place > b.place : a.place > middle ? a.inArch < b.inArch : a.inArch > b.inArch;
    });
    for (const float degrees : {30.0f, 60.0f})
        m_columns.push_back({PART::CORNER, degrees});
    for (const float share : {1.0f, SCREEN_EDGE, SCREEN_EDGE - WINDOW_CORNER, 0.6f, 0.3f, 0.0f})
        m_columns.push_back({PART::FRONT, share});
}

T_CAB_EDGE cCab::OutlineAt(float height) const
{
    const std::vector<T_CAB_EDGE>& edges = m_truck.edges;
    const auto above = std::clamp(std::find_if(edges.begin(), edges.end(), [height](const T_CAB_EDGE& edge) { return edge.height >= height; }),
                                  edges.begin() + 1, edges.end() - 1);
    const T_CAB_EDGE &a = above[-1], &b = above[0];
    const auto        mix = [share = (height - a.height) / (b.height - a.height)](float from, float to) { return from + (to - from) * share; };
    return {height, mix(a.front, b.front), mix(a.half, b.half), mix(a.corner, b.corner), 0};
}

fvector cCab::PointAt(const T_CAB_EDGE& edge, const T_COLUMN& column) const
{
    const float inner = edge.half - edge.corner, start = CornerStart(edge);
    if (column.part == PART::FRONT)
        return {inner * column.place, edge.front + m_truck.bulge * column.place * column.place, edge.height};
    if (column.part == PART::CORNER)
        return {inner + edge.corner * std::cos(column.place * DEGREE), start - edge.corner * std::sin(column.place * DEGREE), edge.height};

    // The lines lean with the front: those of the windows all along the door, the others before the wheel.
    const float hinge = edge.height > m_truck.sill ? m_truck.doorWindowRear : m_truck.frontAxle - m_truck.arch;
    float       y = column.place;
    if (y < hinge)
        y = hinge + (y - hinge) * (start - hinge) / (CornerStart(OutlineAt(m_truck.sill)) - hinge);
    if (!column.inArch)
        return {edge.half, y, edge.height};
    constexpr float axleHeight = 0.48f;
    const float     along = y - m_truck.frontAxle;
    const float     arch = axleHeight + std::sqrt(std::max(0.0f, m_truck.arch * m_truck.arch - along * along));
    return edge.height > arch ? fvector{edge.half, y, edge.height} : fvector{OutlineAt(arch).half, y, arch};
}

fvector cCab::OnFront(float x, float height, float outwards) const
{
    const T_CAB_EDGE edge = OutlineAt(height);
    const float      inner = edge.half - edge.corner, beyond = std::fabs(x) - inner;
    const float      share = std::min(std::fabs(x) / inner, 1.0f);
    float            y = edge.front + m_truck.bulge * share * share;
    if (beyond > 0)
        y += edge.corner - std::sqrt(std::max(0.0f, edge.corner * edge.corner - beyond * beyond));
    return {x, y - outwards, height};
}

T_MODEL_MESH cCab::MakeFrontPanel(const T_FRONT_PANEL& panel, float outwards) const
{
    // It bends where the front does.
    std::vector<float> heights = {panel.bottom, panel.top};
    for (const T_CAB_EDGE& edge : m_truck.edges)
        if (edge.height > panel.bottom && edge.height < panel.top)
            heights.insert(heights.end() - 1, edge.height);

    constexpr float step = 0.18f;
    const int       columns = std::max(1, static_cast<int>(std::lround((panel.lowRight - panel.lowLeft) / step)));
    const int       lines = static_cast<int>(heights.size()) - 1;
    const auto      place = [&](int column, int line, float out)
    {
        const float u = static_cast<float>(column) / static_cast<float>(columns), v = (heights[line] - panel.bottom) / (panel.top - panel.bottom);
        const float left = std::lerp(panel.lowLeft, panel.highLeft, v), right = std::lerp(panel.lowRight, panel.highRight, v);
        return T_MODEL_VERTEX{OnFront(std::lerp(left, right, u), heights[line], out), u, 1 - v};
    };
    std::vector<std::vector<T_MODEL_VERTEX>> face(lines + 1), low(2), high(2), left(2), right(2);
    for (int line = 0; line <= lines; ++line)
    {
        for (int column = 0; column <= columns; ++column)
            face[line].push_back(place(column, line, outwards));
        left[0].push_back(place(0, lines - line, 0));
        left[1].push_back(place(0, lines - line, outwards));
        right[0].push_back(place(columns, line, 0));
        right[1].push_back(place(columns, line, outwards));
    }
    for (int column = 0; column <= columns; ++column)
    {
        low[0].push_back(place(column, 0, 0));
        low[1].push_back(place(column, 0, outwards));
        high[0].push_back(place(columns - column, lines, 0));
        high[1].push_back(place(columns - column, lines, outwards));
    }
    T_MODEL_MESH plate = MakeSurface(face);
    uint8_t      group = 1;
    for (const auto& edge : {low, right, high, left})
    {
        T_MODEL_MESH side = MakeSurface(edge);
        for (T_MODEL_FACE& sideFace : side.faces)
            sideFace.smoothing = group;
        plate.Add(side);
        group = 3 - group;
    }
    return plate;
}

// --- Windows

cCab::STRIP cCab::PlaceInOpening(float place, float from, float to)
{
    if (place < from - GASKET || place > to + GASKET)
        return STRIP::WALL;
    if (place < from || place > to)
        return STRIP::FRAME;
    if (place < from + WINDOW_CORNER)
        return STRIP::FIRST;
    return place > to - WINDOW_CORNER ? STRIP::LAST : STRIP::MIDDLE;
}

cCab::STRIP cCab::PlaceOfRow(size_t row) const
{
    return PlaceInOpening((m_rows[row].height + m_rows[row + 1].height) / 2, m_truck.sill, m_truck.lintel);
}

cCab::STRIP cCab::PlaceOfColumn(size_t column) const
{
    const T_COLUMN &a = m_columns[column], &b = m_columns[column + 1];
    if (a.part == PART::SIDE && b.part == PART::SIDE)
        return PlaceInOpening(-(a.place + b.place) / 2, -m_truck.doorWindowRear, -CornerStart(OutlineAt(m_truck.sill)) - GASKET);
    if (b.part != PART::FRONT)
        return STRIP::WALL;
    constexpr float endless = 2;
    return a.part == PART::CORNER ? STRIP::FRAME : PlaceInOpening(1 - (a.place + b.place) / 2, 1 - SCREEN_EDGE, endless);
}

// --- The skin

template <class Function>
void cCab::ForEachFace(const T_TRUCK_MATERIALS& materials, const Function& add) const
{
    constexpr uint8_t groups = 4;
    uint8_t           smoothing = 0;
    for (size_t row = 0; row + 1 < m_rows.size(); ++row)
    {
        if (m_rows[row].sharp > 0)
            smoothing = (smoothing + 1) % groups;
        const STRIP high = PlaceOfRow(row);
        for (size_t column = 0; column + 1 < m_columns.size(); ++column)
        {
            const fvector a = PointAt(row, column), b = PointAt(row + 1, column), c = PointAt(row + 1, column + 1), d = PointAt(row, column + 1);
            const STRIP   wide = PlaceOfColumn(column);
            const bool    atRowEnd = high == STRIP::FIRST || high == STRIP::LAST, atColumnEnd = wide == STRIP::FIRST || wide == STRIP::LAST;
            if (high == STRIP::WALL || wide == STRIP::WALL)
                add({a, b, c, d}, materials.body, smoothing);
            else if (high == STRIP::FRAME || wide == STRIP::FRAME)
                add({a, b, c, d}, materials.black, smoothing);
            else if (!atRowEnd || !atColumnEnd)
                add({a, b, c, d}, materials.glass, smoothing);
            else if ((high == STRIP::FIRST) == (wide == STRIP::FIRST))
            {
                const bool isFirst = high == STRIP::FIRST;
                add({a, b, d}, isFirst ? materials.black : materials.glass, smoothing);
                add({b, c, d}, isFirst ? materials.glass : materials.black, smoothing);
            }
            else
            {
                const bool isFirst = high == STRIP::FIRST;
                add({a, b, c}, isFirst ? materials.glass : materials.black, smoothing);
                add({a, c, d}, isFirst ? materials.black : materials.glass, smoothing);
            }
        }
    }
}

void cCab::AddShell(cBodyMesh* body, const T_TRUCK_MATERIALS& materials) const
{
    constexpr uint8_t rear = 5, roof = 0;
    ForEachFace(materials, [body](const std::vector<fvector>& corners, uint16_t material, uint8_t smoothing)
                { body->AddPanelPair(corners, material, smoothing); });

    const size_t top = m_rows.size() - 1;
    for (size_t column = 0; column + 1 < m_columns.size(); ++column)
    {
        const fvector a = PointAt(top, column), b = PointAt(top, column + 1);
        body->AddPanel({a, MirrorPoint(a), MirrorPoint(b), b}, materials.body, roof);
    }
    for (size_t row = 0; row < top; ++row)
    {
        const fvector a = PointAt(row, 0), b = PointAt(row + 1, 0);
        body->AddPanel({a, MirrorPoint(a), MirrorPoint(b), b}, materials.body, rear);
    }
}

void cCab::AddLining(cBodyMesh* body, const T_TRUCK_MATERIALS& materials) const
{
    constexpr uint8_t rear = 5, roof = 4;
    const auto add = [&](std::vector<fvector> corners, uint16_t material, uint8_t smoothing)
    {
        if (material == materials.glass || std::any_of(corners.begin(), corners.end(), [](const fvector& corner) { return corner.z < CABIN_FLOOR; }))
            return;
        std::reverse(corners.begin(), corners.end());
        body->AddPanelPair(corners, materials.cabin, smoothing);
    };
    ForEachFace(materials, add);

    const size_t top = m_rows.size() - 1;
    for (size_t column = 0; column + 1 < m_columns.size(); ++column)
    {
        const fvector a = PointAt(top, column), b = PointAt(top, column + 1);
        body->AddPanel({b, MirrorPoint(b), MirrorPoint(a), a}, materials.cabin, roof);
    }
    const T_CAB_EDGE low = OutlineAt(CABIN_FLOOR), high = OutlineAt(m_truck.lintel);
    const fvector    a = {low.half, m_truck.cabRear, CABIN_FLOOR}, b = {high.half, m_truck.cabRear, high.height}, c = PointAt(top, 0);
    body->AddPanel({b, MirrorPoint(b), MirrorPoint(a), a}, materials.cabin, rear);
    body->AddPanel({c, MirrorPoint(c), MirrorPoint(b), b}, materials.cabin, rear);
}
