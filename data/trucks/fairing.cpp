/*
 * Builds the panels behind the cab from cross-sections. The constructor collects the places along
 * y where the shape changes and sorts them from the tail to the cab; Add makes a section at each
 * and joins neighbours point by point, then closes both ends. This works because every section has
 * the same nine points in the same order, even where the wheel arch cuts into it.
 */
#include "fairing.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "wheel.h"

constexpr float PI = std::numbers::pi_v<float>;
constexpr float INNER = 0.62f;              // x of the fairings' inner side
constexpr float FLOOR = 0.70f;              // height where their inner side ends

// The outer side from the lower edge up.
struct T_SKIRT_POINT { float x, z; };
constexpr T_SKIRT_POINT SKIRT[] = {{1.18f, 0.25f}, {1.235f, 0.31f}, {1.25f, 0.60f}};

// The search leaves out the first and last point, so there is a point on both sides of the result,
// and the clamp holds heights beyond the skirt at its end. For 0.46 the share is 0.15 / 0.29,
// about 0.52, which gives an x of 1.243.
float FairingSideAt(float height)
{
    const auto* above = std::find_if(std::begin(SKIRT) + 1, std::end(SKIRT) - 1,
                                     [height](const T_SKIRT_POINT& point) { return point.z >= height; });
    const float share = std::clamp((height - above[-1].z) / (above->z - above[-1].z), 0.0f, 1.0f);
    return std::lerp(above[-1].x, above->x, share);
}

float DeckHeightAt(const T_TRUCK& truck, float y)
{
    const std::vector<T_DECK_POINT>& deck = truck.deck;
    // The clamp keeps both neighbours inside the list. A y before the first point or behind the
    // last continues the nearest slope.
    const auto behind = std::clamp(std::find_if(deck.begin(), deck.end(), [y](const T_DECK_POINT& point) { return point.y >= y; }),
                                   deck.begin() + 1, deck.end() - 1);
    const T_DECK_POINT &a = behind[-1], &b = behind[0];
    return std::lerp(a.height, b.height, (y - a.y) / (b.y - a.y));
}

namespace
{
class cFairing
{
public:
    explicit cFairing(const T_TRUCK& truck) : m_truck(truck)
    {
        // The arch's two ends are entered here as plain columns and again below as part of the
        // arch. The pair at one y makes the upright step between the lower edge and the arch.
        m_columns = {{truck.cabRear + 0.05f}, {truck.tail}, {truck.rearAxle + truck.arch}, {truck.rearAxle - truck.arch}};
        // Deck points outside the fairing would stretch it beyond its ends.
        for (const T_DECK_POINT& point : truck.deck)
            if (point.y > truck.cabRear + 0.05f && point.y < truck.tail)
                m_columns.push_back({point.y});
        for (int i = 0; i <= ARCH_STEPS; ++i)
            m_columns.push_back({truck.rearAxle + truck.arch * std::cos(PI * static_cast<float>(i) / ARCH_STEPS), true});
        // Larger y first. Where two columns share a y, the one in the arch must be the nearer to
        // the wheel: second at the rear end, first at the front end. Otherwise the arch's end
        // would be joined to the wrong neighbour.
        const auto isBehind = [middle = truck.rearAxle](const T_COLUMN& a, const T_COLUMN& b)
        { return a.y != b.y ? a.y > b.y : a.y > middle ? a.inArch < b.inArch : a.inArch > b.inArch; };
        std::sort(m_columns.begin(), m_columns.end(), isBehind);
    }

    void Add(cBodyMesh* body, const T_TRUCK_MATERIALS& materials) const
    {
        const uint8_t outside = body->NewSurface(), inside = body->NewSurface();
        for (size_t column = 0; column + 1 < m_columns.size(); ++column)
        {
            // Both columns stand at one place, so panels between them would have no length.
            if (m_columns[column].y == m_columns[column + 1].y)
                continue;           // the end of the arch
            const std::vector<fvector> rear = SectionAt(m_columns[column]), front = SectionAt(m_columns[column + 1]);
            // The last strip is the inner wall, from the deck down to FLOOR.
            for (size_t i = 0; i + 1 < rear.size(); ++i)
                body->AddPanelPair({rear[i], rear[i + 1], front[i + 1], front[i]}, i == rear.size() - 2 ? materials.black : materials.body,
                                   i < OUTER ? outside : inside);
        }
        AddEnd(body, materials.body, SectionAt(m_columns.front()), true);
        AddEnd(body, materials.black, SectionAt(m_columns.back()), false);
    }

private:
    struct T_COLUMN
    {
        float y;
        bool  inArch = false;
    };

    // Seven points of SectionAt, three from SKIRT and four below the deck's edge, make six strips.
    // Change this along with them.
    static constexpr size_t OUTER = 6;          // strips from the lower edge to the top

    static void AddEnd(cBodyMesh* body, uint16_t material, const std::vector<fvector>& section, bool isTail)
    {
        const uint8_t end = body->NewSurface();
        for (size_t i = 0; i < OUTER; ++i)
        {
            // Each strip of the outline is carried straight across to the inner side. The two ends
            // face opposite ways, hence the two orders of corners.
            const fvector inner = {INNER, section[i].y, section[i].z}, above = {INNER, section[i].y, section[i + 1].z};
            if (isTail)
                body->AddPanelPair({section[i], inner, above, section[i + 1]}, material, end);
            else
                body->AddPanelPair({inner, section[i], section[i + 1], above}, material, end);
        }
    }

    // In the arch this is a half circle of radius arch, standing on the height WHEEL_RADIUS; max
    // catches a root of slightly less than 0 at its ends. Ahead of the wheel 0 lies below the
    // whole skirt and cuts nothing.
    float LowerEdgeAt(const T_COLUMN& column) const
    {
        const float along = column.y - m_truck.rearAxle;
        if (column.inArch)
            return WHEEL_RADIUS + std::sqrt(std::max(0.0f, m_truck.arch * m_truck.arch - along * along));
        return along > 0 ? BEHIND_WHEEL : 0;
    }

    // From the lower edge outside over the top to the inner side.
    std::vector<fvector> SectionAt(const T_COLUMN& column) const
    {
        const float deck = DeckHeightAt(m_truck, column.y), lowest = LowerEdgeAt(column);
        std::vector<fvector> section;
        for (const T_SKIRT_POINT& point : SKIRT)
            section.push_back({point.x, column.y, point.z});
        section.insert(section.end(), {{1.25f, column.y, deck - 0.09f}, {1.235f, column.y, deck - 0.035f}, {1.20f, column.y, deck - 0.008f},
                                       {1.15f, column.y, deck}});
        // Points below the edge are moved onto it, not removed, to keep the count. Behind the
        // wheel the lower two, at 0.25 and 0.31, both land at 0.46. The inner side is added
        // afterwards and so is not raised.
        for (fvector& point : section)
            if (point.z < lowest)
                point = {FairingSideAt(lowest), column.y, lowest};
        section.push_back({INNER, column.y, deck});
        section.push_back({INNER, column.y, FLOOR});
        return section;
    }

    // A reference: the truck must outlive the fairing, which AddFairing drops at once.
    const T_TRUCK&        m_truck;
    std::vector<T_COLUMN> m_columns;        // from the tail to the cab
};
}

void AddFairing(cBodyMesh* body, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    cFairing(truck).Add(body, materials);
}
