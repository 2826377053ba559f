/*
 * Paints a leafy tree, a pine and the edge of a forest as cut-outs, with an alpha of 0 wherever no
 * plant is. The leafy crown is a list of clusters grown once before painting and searched for each
 * spot; the pine and the forest come straight from formulas. Nearer things are tested first and
 * the first hit wins, so the order of clusters and rows stands in for depth. Light falls from the
 * upper left on crowns, pine branches and trunks.
 */
#include <algorithm>
#include <cmath>
#include <vector>

#include "pictures.h"

namespace
{
// A ball of leaves in front of others.
struct T_CLUSTER
{
    float x, y, radius;         // in widths of the picture, from its foot's middle, upwards
    // The light it starts with: higher is brighter, about 0.1 low at the back to 0.9 high in
    // front.
    float shade;
};

constexpr T_SHADES BARK = {0x2E251C, 0x6B5A45};
constexpr float LIGHT_X = -0.55f, LIGHT_Y = 0.8f;       // the sun stands at the upper left

T_FCOLOUR Hole(const T_SHADES& colours)          // the colour counts where pixels mix
{
    T_FCOLOUR colour = Mix(Colour(colours.dark), Colour(colours.light), 0.35f);
    // Exactly 0, because PaintTree compares with it to find the gaps where the trunk may show.
    colour.a = 0;
    return colour;
}

T_FCOLOUR Leaf(const T_SHADES& colours, float light, float u, float v)
{
    const float leaves = Clouds(u, v, {64, 128}, 2, 301);
    return Mix(Colour(colours.dark), Colour(colours.light), std::clamp(light + 0.9f * (leaves - 0.5f), 0.0f, 1.0f));
}

// A crown of clusters, the nearest first: they cover each other, and lower ones lie in the shade.
std::vector<T_CLUSTER> GrowCrown(uint32_t seed)
{
    constexpr int   count = 90;
    constexpr float middle = 1.2f, halfWidth = 0.33f, halfHeight = 0.6f;
    std::vector<T_CLUSTER> crown;
    for (int i = 0; i < count; ++i)
    {
        // The root spreads clusters evenly over the disc: a quarter of them falls within half the
        // radius, which is a quarter of the area. Without it they would crowd in the middle.
        const float angle = 6.2831853f * Random(i, 0, seed), away = std::sqrt(Random(i, 1, seed));
        const float x = std::cos(angle) * away, y = std::sin(angle) * away;
        // Falls from 1 for the first cluster to 1/90 for the last, so those at the back are
        // darker.
        const float near = 1 - static_cast<float>(i) / count;
        crown.push_back({x * halfWidth * (1 - 0.25f * y), middle + y * halfHeight, 0.075f + 0.07f * Random(i, 2, seed),
                         0.35f + 0.25f * y + 0.3f * near});
    }
    return crown;
}

T_FCOLOUR CrownAt(const std::vector<T_CLUSTER>& crown, const T_SHADES& leaves, float x, float y, const T_SPOT& spot)
{
    // Scales the radius of whichever cluster is tested here, which turns the round outlines into
    // ragged ones.
    const float fringe = 0.75f + 0.5f * Clouds(spot.u, spot.v, {28, 56}, 3, 302);
    for (const T_CLUSTER& cluster : crown)
    {
        const float dx = (x - cluster.x) / cluster.radius, dy = (y - cluster.y) / cluster.radius;
        // Squares are compared to spare a root. The offset from the cluster's middle brightens its
        // upper left side and darkens the opposite one, which makes it look round.
        if (dx * dx + dy * dy < fringe * fringe)
            return Leaf(leaves, cluster.shade + 0.28f * (dx * LIGHT_X + dy * LIGHT_Y), spot.u, spot.v);
    }
    return Hole(leaves);
}

bool IsTrunk(float x, float y, float width, float height)
{
    // The width is measured from the middle to one side and shrinks from 1.3 times at the foot to
    // 0.5 times at the top. The sine lets the trunk sway.
    return y < height && std::abs(x - 0.03f * std::sin(y * 7)) < width * (1.3f - 0.8f * y / height);
}

T_FCOLOUR Trunk(float x, float width, const T_SPOT& spot)
{
    const float grain = Clouds(spot.u, spot.v, {48, 24}, 3, 303);
    return Mix(Colour(BARK.dark), Colour(BARK.light), std::clamp(0.45f - 0.5f * x / width + 0.6f * (grain - 0.5f), 0.0f, 1.0f));
}
}

cPainting PaintTree(const T_TRACK_PLAN& track)
{
    const std::vector<T_CLUSTER> crown = GrowCrown(7);
    return cPainting(256, 512).Paint([&](const T_SPOT& spot)
    {
        constexpr float width = 0.035f, height = 1.1f;
        // The picture is twice as high as wide, so y runs from 0 at the foot to 2 and has the same
        // scale as x.
        const float     x = spot.u - 0.5f, y = 2 * (1 - spot.v);
        const T_FCOLOUR leaves = CrownAt(crown, track.look.leaves, x, y, spot);
        // Leaves go before the trunk, which ends at 1.1, inside the crown, and shows only below it
        // and through gaps.
        return leaves.a == 0 && IsTrunk(x, y, width, height) ? Trunk(x, width, spot) : leaves;
    });
}

// Layers of hanging branches, wider towards the foot.
cPainting PaintPine(const T_TRACK_PLAN& track)
{
    return cPainting(256, 512).Paint([&](const T_SPOT& spot)
    {
        constexpr float layers = 11, foot = 0.16f, top = 1.96f, width = 0.02f;
        // It is 1 at the foot and 0 at the tip, so it shrinks on the way up: at a height of 1.06
        // it is 0.5.
        const float     x = spot.u - 0.5f, y = 2 * (1 - spot.v), rise = (top - y) / (top - foot);
        const float     fringe = Clouds(spot.u, spot.v, {40, 60}, 3, 311);
        // The whole part of hang counts layers from the tip down; layer is the place within one, 0
        // at its upper edge and near 1 at its lower. The limit of 0.05 keeps the division finite
        // at the tip.
        const float     hang = rise * layers + 0.8f * std::abs(x) / std::max(rise, 0.05f) + 0.5f * fringe, layer = hang - std::floor(hang);
        // Each layer widens from 0.62 to its full width downwards, which gives the stepped
        // outline. A negative rise must not reach pow: with a broken exponent it yields no number.
        const float     half = 0.43f * std::pow(std::max(rise, 0.0f), 0.85f) * (0.62f + 0.38f * layer) * (0.75f + 0.5f * fringe);
        if (rise > 0 && y > foot && std::abs(x) < half)
        {
            const float clumps = Clouds(spot.u, spot.v, {9, 22}, 3, 312);
            // The bounds are reversed, so snow lies on the upper part of a layer and thins out
            // below.
            const float snow = track.look.isWinter * 0.95f * Ramp(0.62f, 0.3f, layer + 0.5f * (fringe - 0.5f) + 1.3f * (clumps - 0.5f));
            return DustWithSnow(Leaf(NEEDLES, 0.62f - 0.55f * layer - 0.5f * x / half * 0.5f, spot.u, spot.v), snow);
        }
        return IsTrunk(x, y, width, 0.5f) ? Trunk(x, width, spot) : Hole(NEEDLES);
    });
}

namespace
{
// --- The edge of a forest: rows of crowns, the farther ones higher and paler

struct T_FOREST_TREE
{
    float height;               // its top at this place, in heights of the picture; below 0 beside the crown
    float middle;               // how near its own middle is, 0 to 1
    float shade;
    bool  isPine;
};

T_FOREST_TREE ForestTreeAt(float u, int row, int32_t column, int32_t columns, float pines)
{
    // Wrapping the column gives the trees beyond one side the numbers of those at the other, so
    // the picture joins up: with 17 columns, -1 becomes 16. The place below uses the unwrapped
    // column, or such a tree would jump across.
    const auto  number = static_cast<uint32_t>((column + columns) % columns) * 16 + static_cast<uint32_t>(row) * 7919;
    const bool  isPine = Random(number) < 0.75f * pines;
    const float place = static_cast<float>(column) + 0.2f + 0.6f * Random(number + 1), half = isPine ? 0.6f : 0.95f;
    const float aside = std::abs(u * static_cast<float>(columns) - place) / half;
    const float top = 0.34f + 0.17f * static_cast<float>(row) + (isPine ? 0.16f : 0.1f) * Random(number + 2);
    // Pines slope in straight lines; other crowns follow an arc. Beside the crown the root's
    // argument would be negative, hence the limit.
    const float drop = isPine ? 0.55f * aside : 0.3f * (1 - std::sqrt(std::max(1 - aside * aside, 0.0f)));
    return {aside < 1 ? top - drop : -1, 1 - std::min(aside, 1.0f), Random(number + 3), isPine};
}
}

cPainting PaintForest(const T_TRACK_PLAN& track)
{
    return cPainting(1024, 256).Paint([&](const T_SPOT& spot)
    {
        constexpr int rows = 4, columns[rows] = {17, 21, 26, 31};
        const float   y = 1 - spot.v, fringe = 0.07f * (Clouds(spot.u, spot.v, {80, 20}, 3, 321) - 0.5f);
        const float   leaves = Clouds(spot.u, spot.v, {160, 40}, 2, 322), clumps = Clouds(spot.u, spot.v, {56, 14}, 2, 323);
        for (int row = 0; row < rows; ++row)
        {
            const auto cell = static_cast<int32_t>(spot.u * static_cast<float>(columns[row]));
            // A middle lies 0.2 to 0.8 into its cell and a crown reaches at most 0.95 to each
            // side, so it never passes the neighbouring cells. A wider crown would need a longer
            // search.
            for (int32_t column = cell - 1; column <= cell + 1; ++column)
            {
                const T_FOREST_TREE tree = ForestTreeAt(spot.u, row, column, columns[row], track.look.pines);
                if (y > tree.height + fringe)
                    continue;
                const float light = 0.1f + 0.2f * tree.shade + 0.35f * Ramp(tree.height - 0.28f, tree.height, y) + 0.15f * tree.middle +
                                    0.5f * (clumps - 0.4f) + 0.4f * (leaves - 0.5f);
                const T_SHADES& colours = tree.isPine ? NEEDLES : track.look.leaves;
                const T_FCOLOUR leaf = Mix(Colour(colours.dark), Colour(colours.light), std::clamp(light, 0.0f, 1.0f));
                const T_FCOLOUR snowy = DustWithSnow(leaf, track.look.isWinter * Ramp(0.4f, 0.8f, light));
                // Haze grows by 7 % a row, from none in front to 21 % at the back.
                return Mix(snowy, Colour(track.look.haze), 0.07f * static_cast<float>(row));
            }
        }
        return Hole(NEEDLES);
    });
}
