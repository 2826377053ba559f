/*
 * Adds up how large and how long the textures of the advert folder appear on the screen, in the
 * advertExposure of each material. ResetAdvertStatistics clears the sums and starts the stopwatch;
 * after a frame AccumulateAdvertStatistics stops it, weighs the triangles it can count by the
 * elapsed seconds and starts it again. DumpSceneStatistics joins materials with the same advert
 * and logs the totals.
 */
#include "vision/view/advert_statistics.h"

#include <algorithm>
#include <cstring>
#include <string>
#include <vector>

#include "exec/Platform/time.h"
#include "exec/core/log.h"
#include "picasso/display/clip.h"
#include "picasso/draw/draw.h"
#include "picasso/texture/texture.h"
#include "vision/render/render.h"
#include "vision/scene/context.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"
#include "vuzivov/matrix.h"
#include "vuzivov/projection.h"

const char* AdvertFolder = "X:\\Adverts";

// One for all scenes: each call of AccumulateAdvertStatistics takes the time since the last start,
// whichever scene that was for.
static T_TIMEUNIT stopwatch;    // runs from frame to frame

bool IsAdvertTexture(const T_TEXTURE* texture)
{
    if (!texture || !texture->ownName.text)
        return false;
    // substr stops at the end of a shorter name, which then simply fails to match.
    const std::string start = std::string(texture->ownName.text).substr(0, strlen(AdvertFolder));
    return CompareNoCase(start.c_str(), AdvertFolder) == 0;
}

void ResetAdvertStatistics(t_scene* scene)
{
    for (T_MATERIAL* material : scene->materials)
        material->advertExposure = 0.0f;
    ResumeAdvertStatistics();
}

void ResumeAdvertStatistics()
{
    StartTimeUnit(&stopwatch);
}

// --- Counting

// Twice the area of a triangle on the screen that faces the viewer, pixels. 0 when it isn't wholly in view.
static float MeasureTriangle(const fvector corners[3])
{
    T_VERTICE projected[3] = {};
    for (int i = 0; i < 3; ++i)
    {
        T_VERTICE& corner = projected[i];
        corner.position = corners[i];
        VRotTransPers(&corner);
        // At or behind the eye a screen position means nothing. One such corner, or one outside
        // the clip rectangle, drops the whole triangle; nothing is cut to fit.
        if (corner.rhw <= 0.0f || corner.screenX < ClipRectangle.x0 || corner.screenX > ClipRectangle.x1 ||
            corner.screenY < ClipRectangle.y0 ||
            corner.screenY > ClipRectangle.y1)
            return 0.0f;
    }
    const auto& [a, b, c] = projected;
    // With a (0,0), b (0,10) and c (10,0) this gives 10 * 10 - 0 = 100. With b and c exchanged it
    // is -100, a triangle facing away, and becomes 0.
    return std::max((c.screenX - a.screenX) * (b.screenY - a.screenY) - (b.screenX - a.screenX) * (c.screenY - a.screenY), 0.0f);
}

static float MeasureTable(const t_vt* table, const FMATRIX& world)
{
    constexpr uint32_t green = 0xFF00FF00;
    float              pixels = 0.0f;
    // Without faces or triangles the loop never starts and the result is 0.
    for (uint32_t face = 0; table->faces && HasTriangles(table->format) && face < table->faceCount; ++face)
    {
        fvector corners[3];
        for (uint32_t i = 0; i < 3; ++i)
            ApplyFMatrixFV(&world, &FaceCorner(table, face, i)->point->position, &corners[i]);
        const float area = MeasureTriangle(corners);
        if (area > 0.0f)
            Draw3DTriangle(&corners[0], &corners[1], &corners[2], green);
        pixels += area;
    }
    return pixels;
}

void AccumulateAdvertStatistics(t_scene* scene)
{
    const float seconds = StopTimeUnit(&stopwatch) * 0.000001f;
    const float screen = static_cast<float>(ClipRectangle.x1) * static_cast<float>(ClipRectangle.y1);
    // MeasureTable hands over corners already in world space, so only the view's part of the
    // transformation belongs here.
    total_mat = ViewState.worldToScreen;
    ApplyFuncToObjectTree(&scene->root, [&](const t_object* object)
    {
        if (!IsObjectDrawn(scene, object))
            return;
        // The points of a frozen object are taken as world positions already.
        const FMATRIX& world = object->objectFlags & OBJ_FROZEN ? *GetIdentityMatrix() : object->absoluteMatrix;
        // For example, 30720 pixels with x1 = 640 and y1 = 480 over half a second add 30720 /
        // 307200 * 0.5 = 0.05.
        for (const t_vt* table : *object->vertexTables)
            if (IsAdvertTexture(table->material->stages[0]))
                table->material->advertExposure += MeasureTable(table, world) / screen * seconds;
    });
    Flush3DPrimitives();
    // Started only now, so the time spent on measuring and drawing counts for no frame.
    StartTimeUnit(&stopwatch);
}

// --- The report

void DumpSceneStatistics(const t_scene* scene)
{
    // Once the list is full further adverts are left out, but those in it still grow.
    constexpr size_t mostAdverts = 64;
    struct T_TOTAL
    {
        const T_TEXTURE* advert;
        float            exposure;
    };
    std::vector<T_TOTAL> totals;
    for (const T_MATERIAL* material : scene->materials)
    {
        const T_TEXTURE* advert = material->slots[SLOT_DIFFUSE];
        // The same test on the first stage as when counting; the diffuse slot then tells which
        // advert it is and gives its name.
        if (!IsAdvertTexture(material->stages[0]) || !advert)
            continue;
        const auto known = std::find_if(totals.begin(), totals.end(), [=](const T_TOTAL& total) { return total.advert == advert; });
        if (known != totals.end())
            known->exposure += material->advertExposure;
        else if (totals.size() < mostAdverts)
            totals.push_back({advert, material->advertExposure});
    }
    myprintf(1, "Scene Statistics ----- %s", scene->name);
    for (const T_TOTAL& total : totals)
        myprintf(1, "Advert --- %s %3.1f", total.advert->name, total.exposure);
}
