/*
 * Builds a truck's cab from a grid laid over the half with positive x; the other half is its
 * mirror image. Rows are heights of the outline, columns run from the rear along the side, round
 * the corner and on to the middle of the front. The constructor fills both, and PointAt turns a
 * crossing into a place. ForEachFace walks the grid and sorts its faces into body, black frame and
 * glass, for AddShell to show outside and AddLining to turn inwards. MakeFrontPanel works without
 * the grid and lays plates on the same front by OnFront.
 */
#include "cab.h"

#include <algorithm>
#include <cmath>
#include <numbers>

constexpr float DEGREE = std::numbers::pi_v<float> / 180;
constexpr float GASKET = 0.03f;             // black frame round the windows
constexpr float WINDOW_CORNER = 0.09f;      // how much of a window's corner is cut off

// The windscreen reaches round the cab's corners, or their width would hide every left bend from the driver. Degrees from the side.
constexpr float SCREEN_FRAME = 10, SCREEN_EDGE = 18, SCREEN_FULL_HEIGHT = 42;

cCab::cCab(const T_TRUCK& truck) : m_truck(truck)
{
    AddRows();
    AddColumns();
}

// --- The grid

void cCab::AddRows()
{
    // The description's edges keep their sharpness, while rows added for the windows get 0 from
    // OutlineAt. So a window's height never starts a new smoothing group.
    m_rows = m_truck.edges;
    for (const float height : {m_truck.sill - GASKET, m_truck.sill, m_truck.sill + WINDOW_CORNER, m_truck.lintel - WINDOW_CORNER,
                               m_truck.lintel, m_truck.lintel + GASKET})
        if (std::ranges::count(m_rows, height, &T_CAB_EDGE::height) == 0)      // between two rows at one height a pane would have none
            m_rows.push_back(OutlineAt(height));
    std::sort(m_rows.begin(), m_rows.end(), [](const T_CAB_EDGE& a, const T_CAB_EDGE& b) { return a.height < b.height; });
}

void cCab::AddColumns()
{
    const float front = CornerStart(OutlineAt(m_truck.sill)), rear = m_truck.doorWindowRear;
    for (const float y : {m_truck.cabRear, rear + GASKET, rear, rear - WINDOW_CORNER,
                          front + GASKET + WINDOW_CORNER, front + GASKET, front})
        m_columns.push_back({PART::SIDE, y});

    // What stands above the wheel ends there. Both ends of the arch stand twice: once down to the lower edge.
    for (T_COLUMN& column : m_columns)
        column.inArch = std::fabs(column.place - m_truck.frontAxle) < m_truck.arch;
    for (const float end : {m_truck.arch, -m_truck.arch})
        m_columns.push_back({PART::SIDE, m_truck.frontAxle + end});
    // Even steps of the angle, not of the length, put more columns near the arch's ends, where it
    // is steepest.
    for (int i = 0; i <= ARCH_STEPS; ++i)
        m_columns.push_back({PART::SIDE,
                             m_truck.frontAxle + m_truck.arch * std::cos(180 * DEGREE * static_cast<float>(i) / ARCH_STEPS), true});

    const float middle = m_truck.frontAxle;
    // From rear to front. Of two columns at one end of the arch, the one outside it comes first at
    // the rear and last at the front, so that the outline goes up from the lower edge, over the
    // wheel and down again.
    std::stable_sort(m_columns.begin(), m_columns.end(), [middle](const T_COLUMN& a, const T_COLUMN& b)
    {
        return a.place != b.place ? a.place > b.place : a.place > middle ? a.inArch < b.inArch : a.inArch > b.inArch;
    });
    // Neither 0 nor 90 degrees is needed: the side's last column already stands where the corner
    // begins, and the front's share 1 where it ends.
    for (const float degrees : {SCREEN_FRAME, SCREEN_EDGE, SCREEN_FULL_HEIGHT, 66.0f})
        m_columns.push_back({PART::CORNER, degrees});
    for (const float share : {1.0f, 0.8f, 0.6f, 0.3f, 0.0f})
        m_columns.push_back({PART::FRONT, share});
}

T_CAB_EDGE cCab::OutlineAt(float height) const
{
    const std::vector<T_CAB_EDGE>& edges = m_truck.edges;
    // The clamp leaves a pair of edges for any height, so there must be at least two, in rising
    // order. Heights outside them are extrapolated: with edges at 1 and 2, a height of 0.5 gives a
    // share of -0.5.
    const auto above = std::clamp(std::find_if(edges.begin(), edges.end(),
                                               [height](const T_CAB_EDGE& edge) { return edge.height >= height; }),
                                  edges.begin() + 1, edges.end() - 1);
    const T_CAB_EDGE &a = above[-1], &b = above[0];
    const auto        mix = [share = (height - a.height) / (b.height - a.height)](float from, float to)
    {
        return from + (to - from) * share;
    };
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
    // Stretches what lies before the hinge so that the foremost column lands on this row's corner.
    // With the hinge at 0, the corner at -1 on the sill and at -0.9 here, a column at -0.5 moves
    // to -0.45. At the sill itself the factor is 1, so changing the hinge there makes no step.
    if (y < hinge)
        y = hinge + (y - hinge) * (start - hinge) / (CornerStart(OutlineAt(m_truck.sill)) - hinge);
    if (!column.inArch)
        return {edge.half, y, edge.height};
    constexpr float axleHeight = 0.48f;
    const float     along = y - m_truck.frontAxle;
    // Points below the arch are lifted onto it, so faces wholly below shrink to nothing and leave
    // the wheel's opening. With an arch of 0.5, a point 0.3 from the axle is lifted to 0.48 + 0.4
    // = 0.88. The maximum keeps the root from a negative number just outside the arch.
    const float     arch = axleHeight + std::sqrt(std::max(0.0f, m_truck.arch * m_truck.arch - along * along));
    return edge.height > arch ? fvector{edge.half, y, edge.height} : fvector{OutlineAt(arch).half, y, arch};
}

fvector cCab::OnFront(float x, float height, float outwards) const
{
    const T_CAB_EDGE edge = OutlineAt(height);
    const float      inner = edge.half - edge.corner, beyond = std::fabs(x) - inner;
    const float      share = std::min(std::fabs(x) / inner, 1.0f);
    float            y = edge.front + m_truck.bulge * share * share;
    // Past the flat part the front follows the corner's quarter circle: with a corner of 0.2, a
    // point 0.12 beyond lies 0.04 further back. Beyond the corner's end the root stays 0.
    if (beyond > 0)
        y += edge.corner - std::sqrt(std::max(0.0f, edge.corner * edge.corner - beyond * beyond));
    return {x, y - outwards, height};
}

T_MODEL_MESH cCab::MakeFrontPanel(const T_FRONT_PANEL& panel, float outwards) const
{
    // The panel bends where the front does.
    std::vector<float> heights = {panel.bottom, panel.top};
    // Inserting before the last height keeps the top at the end, and the list rises because the
    // edges do.
    for (const T_CAB_EDGE& edge : m_truck.edges)
        if (edge.height > panel.bottom && edge.height < panel.top)
            heights.insert(heights.end() - 1, edge.height);

    constexpr float step = 0.18f;
    // A panel 0.5 wide gets 3 columns; a very narrow one still gets 1.
    const int       columns = std::max(1, static_cast<int>(std::lround((panel.lowRight - panel.lowLeft) / step)));
    const int       lines = static_cast<int>(heights.size()) - 1;
    const auto      place = [&](int column, int line, float out)
    {
        const float u = static_cast<float>(column) / static_cast<float>(columns),
                    v = (heights[line] - panel.bottom) / (panel.top - panel.bottom);
        const float left = std::lerp(panel.lowLeft, panel.highLeft, v), right = std::lerp(panel.lowRight, panel.highRight, v);
        return T_MODEL_VERTEX{OnFront(std::lerp(left, right, u), heights[line], out), u, 1 - v};
    };
    // The four rims run round the plate in one direction, low to the right, right upwards, high to
    // the left and left downwards, so that all look away from it. Their first row lies on the cab,
    // the second at the plate's face. The side towards the cab stays open.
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
        // Alternates between 1 and 2, so that rims which meet at a corner of the plate never share
        // a group.
        group = 3 - group;
    }
    return plate;
}

// --- Windows

float cCab::InsideWindow(float height) const
{
    // Metres from the nearer of sill and lintel, negative outside the window.
    return std::min(height - m_truck.sill, m_truck.lintel - height);
}

float cCab::InsideWindow(const T_COLUMN& column) const
{
    if (column.part == PART::SIDE)
        return std::min(m_truck.doorWindowRear - column.place, column.place - CornerStart(OutlineAt(m_truck.sill)) - GASKET);
    // WINDOW_CORNER means far enough inside for no cut. The windscreen's edge at 18 degrees counts
    // as 0, and its frame reaches out to 10 degrees.
    if (column.part == PART::FRONT || column.place >= SCREEN_FULL_HEIGHT)
        return WINDOW_CORNER;
    return column.place >= SCREEN_EDGE ? 0 : -GASKET;
}

// --- The skin

// Glass, and the frame that fills the window's corners: "cut" is the part of the height that it takes at both sides.
template <class Function>
static void AddPane(const std::vector<fvector>& pane, bool isLow, float cutRear, float cutFront,
                    const T_TRUCK_MATERIALS& materials, const Function& add)
{
    if (cutRear == 0 && cutFront == 0)
        return add(pane, materials.glass);
    const auto    between = [](const fvector& low, const fvector& high, float share) { return low + (high - low) * share; };
    // The cut is measured from the sill for low panes and from the lintel for high ones, hence 1
    // minus it there.
    const fvector rear = between(pane[0], pane[1], isLow ? cutRear : 1 - cutRear),
                  front = between(pane[3], pane[2], isLow ? cutFront : 1 - cutFront);
    add({pane[0], rear, front, pane[3]}, isLow ? materials.black : materials.glass);
    add({rear, pane[1], pane[2], front}, isLow ? materials.glass : materials.black);
}

// Calls add with the corners, material and smoothing group of each face, counter-clockwise seen
// from outside. A face is judged by its outermost edge: more than GASKET outside the window it is
// body, less than that black, and inside it glass. A sharp row gives the strip above it the next
// of the groups 0 to 3.
template <class Function>
void cCab::ForEachFace(const T_TRUCK_MATERIALS& materials, const Function& add) const
{
    constexpr uint8_t groups = 4;
    // Edges of the frame and the glass fall right on the limits -GASKET and 0. Without this
    // allowance rounding could push a face into the wrong material.
    constexpr float   exact = 1e-4f;
    uint8_t           smoothing = 0;
    for (size_t row = 0; row + 1 < m_rows.size(); ++row)
    {
        if (m_rows[row].sharp > 0)
            smoothing = (smoothing + 1) % groups;
        const auto  addSmooth = [&](const std::vector<fvector>& corners, uint16_t material) { add(corners, material, smoothing); };
        const float low = m_rows[row].height, high = m_rows[row + 1].height,
                    insideRow = std::min(InsideWindow(low), InsideWindow(high)) + exact;
        const bool  isLow = low < (m_truck.sill + m_truck.lintel) / 2;
        const auto  cutAt = [&](float inside)
        {
            // At the window's edge the frame takes the full 0.09 of height, and 0.09 further
            // inside nothing. The clamp gives 0 for rows that lie beyond the cut.
            const float height = WINDOW_CORNER - inside;
            return std::clamp((isLow ? m_truck.sill + height - low : high - m_truck.lintel + height) / (high - low), 0.0f, 1.0f);
        };
        for (size_t column = 0; column + 1 < m_columns.size(); ++column)
        {
            if (m_columns[column].place == m_columns[column + 1].place)
                continue;           // the end of the arch
            const std::vector<fvector> corners = {PointAt(row, column), PointAt(row + 1, column), PointAt(row + 1, column + 1),
                                                  PointAt(row, column + 1)};
            const float rear = InsideWindow(m_columns[column]), front = InsideWindow(m_columns[column + 1]);
            const float inside = std::min({insideRow, rear + exact, front + exact});
            if (inside < -GASKET)
                addSmooth(corners, materials.body);
            else if (inside < 0)
                addSmooth(corners, materials.black);
            else
                AddPane(corners, isLow, cutAt(rear), cutAt(front), materials, addSmooth);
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
        // Each strip of the roof spans the cab from a point to its mirror image, so it needs no
        // pair.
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
        // Glass is left out to keep the windows open from inside; body and black frame alike
        // become the cabin's material.
        if (material == materials.glass ||
            std::all_of(corners.begin(), corners.end(), [](const fvector& corner) { return corner.z < CABIN_FLOOR; }))
            return;             // else it reaches below the floor, and leaves no gap beside it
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
    // The rear wall ignores the rows: one panel goes straight from the floor to the lintel's
    // height, another from there to the roof.
    const T_CAB_EDGE low = OutlineAt(CABIN_FLOOR), high = OutlineAt(m_truck.lintel);
    const fvector    a = {low.half, m_truck.cabRear, CABIN_FLOOR}, b = {high.half, m_truck.cabRear, high.height}, c = PointAt(top, 0);
    body->AddPanel({b, MirrorPoint(b), MirrorPoint(a), a}, materials.cabin, rear);
    body->AddPanel({c, MirrorPoint(c), MirrorPoint(b), b}, materials.cabin, rear);
}
