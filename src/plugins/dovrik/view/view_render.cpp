// A viewport's picture, and what it says about the point under the mouse.
#include "intuition/intuition.h"
#include "picasso/picasso.h"
#include "plugins/dovrik/view/overlays.h"
#include "plugins/dovrik/view/world_view.h"
#include "plugins/dovrik/windows/panel.h"
#include "tools/frame/texts.h"
#include "vision/vision.h"
#include "vuzivov/matrix.h"

namespace
{
// Of the last render. The tools that list times keep pointers to them.
T_TIMEUNIT projectionTime, displayTime;

// While it lives, the scene's materials show only what the lighting mode asks for.
class cLightingMode
{
public:
    cLightingMode(t_scene* scene, uint8_t mode)
    {
        if (mode >= LIGHTING_BOTH)
            return;
        for (T_MATERIAL* material : scene->materials)
        {
            m_own.emplace_back(material, *material);
            if (mode == LIGHTING_NONE)      // the ambient colour shines without any light
                material->ambient = std::exchange(material->diffuse, {});
            if (mode == LIGHTING_SPECULAR)
                material->ambient = material->diffuse = {};
            else
                material->specularLevel = 0;
            CalcMaterialColours(material);
        }
    }

    ~cLightingMode()
    {
        for (const auto& [material, own] : m_own)
            *material = own;
    }

    cLightingMode(const cLightingMode&) = delete;
    cLightingMode& operator=(const cLightingMode&) = delete;

private:
    std::vector<std::pair<T_MATERIAL*, T_MATERIAL>> m_own;
};

void QueueObjects(t_scene* scene, const T_CAMERA& camera, uint32_t backgroundColour)
{
    // The engine keeps the sky on the ground, where an orbit high above would see it from outside.
    t_backgnd* const background = scene->background;
    if (background->sky)
        PositionOf(background->sky->relativeMatrix).z = PositionOf(camera.matrix).z;
    if (background->mode == SKY_DISABLED)
    {
        ClearScreen(backgroundColour);
        scene->background = nullptr;
    }
    RenderSceneObjects(scene);
    scene->background = background;
}

void HideSmoothGroups(t_scene* scene, uint32_t shown)
{
    ApplyFuncToObjectTree(&scene->root, [shown](const t_object* object)
    {
        for (t_vt* table : *object->vertexTables)
            if (table->smoothingMask && !(table->smoothingMask & shown))
                UnqueueVertexTable(table);
    });
}

// Objects may have been moved beyond what the camera was set up for. And from far away, a near plane close to the eye
// leaves too few depths to tell a road from its ground.
void SetDepthRange(T_CAMERA& camera, const T_VP_CONFIG& orbit, const t_object& root)
{
    constexpr float nearByDistance = 0.02f;
    fvector         centre;
    GetObjectWorldPos(&root, &centre);
    camera.farZ = std::max(camera.farZ, FDist(&centre, &PositionOf(camera.matrix)) + root.radius);
    if (orbit.viewKind != VIEW_CAMERA)
        camera.nearZ = std::min(std::max(camera.nearZ, orbit.distance * nearByDistance), camera.farZ / 2.0f);
}

// A fog is made for somebody inside the scene, and would hide all of it from an orbit kilometres out. So the orbit's
// centre never lies deeper in it than a thing at this distance does.
T_FOG FogOfView(const T_FOG* fog, const T_VP_CONFIG& orbit)
{
    constexpr float inside = 200.0f;        // metres
    const float     thinning = orbit.viewKind == VIEW_CAMERA ? 1.0f : inside / std::max(orbit.distance, inside);
    return {FOG_KIND_DENSITY, GetFogDensity(fog) * thinning, 0.0f, fog->colour};
}

// Readable on any picture.
void PrintLabel(int32_t x, int32_t y, const char* text)
{
    for (const int32_t shadow : {1, 0})
    {
        SetConsoleXY(x + shadow, y + shadow);
        SetConsoleColour(shadow ? COLOUR_BLACK : COLOUR_WHITE);
        Print("%s", text);
    }
}

std::string CornerColoursOf(const T_COLSCAN_INFO& hit)
{
    std::string text;
    for (uint32_t corner = 0; corner < 3; ++corner)
    {
        const uint8_t* bgra = FaceCorner(hit.vertexTable, hit.index, corner)->colour;
        text += Formatted("%s(%d,%d,%d)", corner ? "," : "", bgra[2], bgra[1], bgra[0]);
    }
    return text;
}

std::string Metric(float metres)
{
    constexpr const char* units[] = {"mm", "m", "km"};
    double                value = std::abs(metres) * 1000.0;
    size_t                unit = 0;
    for (; value > 1000.0 && unit < 2; ++unit)
        value /= 1000.0;
    return Formatted("%s%3.2f %s", metres < 0.0f ? "-" : "", value, units[unit]);
}
}

void cWorldView::Render()
{
    t_scene*           scene = m_tool.Scene();
    T_3D_CONTEXT*      context = &m_viewport->context;
    const T_VP_CONFIG& orbit = Config().orbit;
    const bool         isWire = m_tool.HasFlag(WORLD_WIRE_FRAME);

    const cLightingMode lighting(scene, orbit.lightingMode);
    const int16_t       lodBias = std::exchange(_VisionBase.lodBias, orbit.lodBias);
    if (isWire)
        ForceSceneInWireFrame(scene);

    StartTimeUnit(&projectionTime);
    SetDepthRange(context->camera, orbit, scene->root);
    m_fog = FogOfView(scene->fog, orbit);
    context->fog = &m_fog;
    SetDepthBufferMode(DEPTH_W);
    SetActive3DContext(context);
    SetSceneAnimRunning(scene, m_tool.HasFlag(WORLD_ANIMATE));
    ProjectScene(scene);
    QueueObjects(scene, context->camera, m_tool.config.backgroundColour);
    if (WorldToolChoosesSmoothGroups(m_tool))
        HideSmoothGroups(scene, m_tool.config.smoothMask);
    StopTimeUnit(&projectionTime);

    StartTimeUnit(&displayTime);
    RefreshVertexHandlers(scene, false);
    DisplaySceneParticules(scene);
    StopTimeUnit(&displayTime);

    SetDepthBufferMode(DEPTH_OFF);
    SetActive3DContext(context);
    UpdateSceneGlimmet(scene);
    WorldToolDrawOverlays(m_tool, context->camera);
    if (scene->background->mode >= BACKGND_FLAT)        // the others have no sun
        DrawSceneGlimmet(scene);

    if (isWire)
        RestoreSceneTriangleModes(scene);
    _VisionBase.lodBias = lodBias;
    ApplySceneFog(nullptr);
    AddUserTimeObject(&projectionTime.elapsed, "RotTransPers");
    AddUserTimeObject(&displayTime.elapsed, "(Clipping)+Sending");
}

const char* cWorldView::Name() const
{
    constexpr const char* names[] = {"Front", "Left", "Right", "Top", "Bottom", "Behind", "Perspective", "User"};
    const uint16_t        kind = Config().orbit.viewKind;
    return kind < VIEW_CAMERA ? names[kind] : StepListEntries(&m_tool.Scene()->contexts, Config().camera)->name;
}

void cWorldView::Display(const T_RPOS& area)
{
    if (!m_tool.Scene())
        return DrawRectangle(area.x, area.y, area.w, area.h, SchemeColour(COLOUR_MENU_TEXTAPPLICATIONBACK));

    if (m_tool.HasFlag(WORLD_ANIMATE) && Config().orbit.viewKind == VIEW_CAMERA)
        ShowScene();
    else if (m_tool.HasFlag(WORLD_ANIMATE))
        Redraw();
    Set3DContextFromRpos(&area, &m_viewport->context);
    m_picture.Show(Window(), area, [this] { Render(); });

    const bool isCurrent = m_tool.config.currentView == m_number;
    const bool isPointedAt = CurrentScreen()->windowHandler->underMouse == Window();
    if (isCurrent && !Config().isMaximised)
        DrawOutLineBox(area.x, area.y, area.w, area.h, 0xFFF7C13C);
    PrintLabel(area.x + 3, area.y + 2, Name());
    if (isPointedAt)
    {
        UpdateHover();
        DrawHover();
    }
    if (isPointedAt || (isCurrent && !ToolOf<cWorldView>(CurrentScreen()->windowHandler->underMouse)))
        ShowStatus();
}

// --- Under the pointer

// A pick walks over every triangle: only when somebody wants it, and not while the view is dragged.
void cWorldView::UpdateHover()
{
    const uint16_t mode = m_tool.config.mode;
    const bool     isWanted = mode == MODE_SELECT_OBJECT || mode == MODE_SELECT_TRIANGLE || Config().orbit.viewKind < VIEW_PERSPECTIVE;
    const int16_t  x = Window()->mouseX, y = Window()->mouseY;
    if (!isWanted || Window()->held || (m_hover && m_hover->x == x && m_hover->y == y))
        return;
    const cDrawing3D keepsClip;
    Pick(x, y, &m_hover.emplace());
}

void cWorldView::DrawHover()
{
    if (!m_hover || !m_hover->object)
        return;

    const int32_t x = m_hover->x + 2, y = m_hover->y - 20;
    if (m_tool.config.mode == MODE_SELECT_OBJECT)
        PrintLabel(x, y, m_hover->object->name);
    if (m_tool.config.mode != MODE_SELECT_TRIANGLE)
        return;
    {
        const cDrawing3D drawing;
        SetActive3DContext(&m_viewport->context);
        WorldToolOutlineTriangle(*m_hover, COLOUR_WHITE);
    }
    PrintLabel(x, y, CornerColoursOf(*m_hover).c_str());
}

void cWorldView::ShowStatus() const
{
    const T_VP_CONFIG& orbit = Config().orbit;
    const uint32_t     projection = projectionTime.elapsed / 1000, display = displayTime.elapsed / 1000;
    char               load[64];
    m_tool.ShowStatus(0, Formatted("CPU: %3u ms (3D: %3u, D: %3u)   Load: %s\t%1.3f %1.3f", projection + display, projection, display,
                                   TimeUnit(m_tool.Edited()->loadTime, load), orbit.distance, orbit.fieldOfView));

    const bool     showsPoint = orbit.viewKind < VIEW_PERSPECTIVE && m_hover && m_hover->object;
    const fvector& point = showsPoint ? m_hover->position : PositionOf(m_viewport->context.camera.matrix);
    m_tool.ShowStatus(1, "X: " + Metric(point.x));
    m_tool.ShowStatus(2, "Y: " + Metric(point.y));
    m_tool.ShowStatus(3, "Z: " + Metric(point.z));
}
