// The pages of the vehicle editor: each is a table of rows over one car. All of this runs with the physics held.
#pragma once

#include <array>

#include "editors/controls/row.h"
#include "vehicles/seat/motion_filters.h"

class cCar;

enum T_VEHICLE_GRAPH : uint32_t
{
    GRAPH_SIDE_FORCE,           // by slip angle, with the aligning torque
    GRAPH_BY_LOAD,              // the same for eight loads,
    GRAPH_BY_SLIP_RATIO,        // and for eight slip ratios
    GRAPH_BY_SLIP_ANGLE,        // by slip ratio, for eight slip angles
    GRAPH_TRACTION,
};

// What the pages keep that isn't the car's. It starts anew with each page.
struct T_PAGE_STATE
{
    std::shared_ptr<const T_CURVES> curves;     // null: the page computes them again
    uint32_t tyreGraph = GRAPH_SIDE_FORCE;
    uint32_t wing      = 0;                     // whose curves are shown
    int32_t  overlap   = 100;                   // rpm, of the sound's bands
    int32_t  forcedRpm = 0;
};

struct T_VEHICLE_PAGE
{
    cCar&         car;
    T_PAGE_STATE& state;
    std::array<float, MOTION_FILTERS>& keptGains;                           // that a channel gets back when it is enabled
    std::function<void(T_MOTION_FILTER channel, const char* name)> openFilterTool;
};

// --- drive_pages.cpp
T_EDITOR_ROWS MotorPage(const T_VEHICLE_PAGE& page);
T_EDITOR_ROWS JetPage(const T_VEHICLE_PAGE& page);
T_EDITOR_ROWS TransmissionPage(const T_VEHICLE_PAGE& page);

// --- chassis_pages.cpp
T_EDITOR_ROWS ChassisPage(const T_VEHICLE_PAGE& page);
T_EDITOR_ROWS SteeringPage(const T_VEHICLE_PAGE& page);
T_EDITOR_ROWS AerodynamicsPage(const T_VEHICLE_PAGE& page);
T_EDITOR_ROWS SuspensionsPage(const T_VEHICLE_PAGE& page);
T_EDITOR_ROWS TyresPage(const T_VEHICLE_PAGE& page);

// --- driver_pages.cpp
T_EDITOR_ROWS SoundPage(const T_VEHICLE_PAGE& page);
T_EDITOR_ROWS AutoPilotPage(const T_VEHICLE_PAGE& page);
T_EDITOR_ROWS FeedbackPage(const T_VEHICLE_PAGE& page);
T_EDITOR_ROWS RadioPage(const T_VEHICLE_PAGE& page);

// --- vehicle_editor.cpp. The page's graph, computed when it has no curves.
T_EDITOR_ROW PageGraphRow(const T_VEHICLE_PAGE& page, const std::function<T_CURVES()>& compute);
T_ROW_ACTION RedrawsGraph(const T_VEHICLE_PAGE& page);
