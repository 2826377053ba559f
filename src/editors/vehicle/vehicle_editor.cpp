// The vehicle editor's window: which car, which page, loading and saving.
#include "dynamics/forced_engine.h"
#include "editors/controls/curves.h"
#include "editors/controls/editor.h"
#include "editors/editors.h"
#include "editors/vehicle/filter_tool.h"
#include "editors/vehicle/pages.h"
#include "game/game_base.h"
#include "game/level/level_windows.h"
#include "vehicles/world_cars.h"

// The first pass computes the curves and keeps them in the page's state; later passes show the
// same ones, so compute runs again only after RedrawsGraph's action or StartPage has dropped them.
T_EDITOR_ROW PageGraphRow(const T_VEHICLE_PAGE& page, const std::function<T_CURVES()>& compute)
{
    constexpr uint32_t item = 405;
    constexpr int32_t  height = 200;
    if (!page.state.curves)
        page.state.curves = std::make_shared<T_CURVES>(compute());
    return GraphRow(item, height, page.state.curves);
}

// For rows whose value shapes the graph. The action holds the state itself and not the page,
// because Rows builds the page as a temporary that is gone when the action runs.
T_ROW_ACTION RedrawsGraph(const T_VEHICLE_PAGE& page)
{
    return [&state = page.state] { state.curves = nullptr; };
}

namespace
{
enum T_VEHICLE_ITEM : uint32_t { ITEM_OBJECT = 1, ITEM_PAGE, ITEM_LOAD, ITEM_SAVE };

// The position in this table is the value of m_page: Rows takes both the names on offer and the
// function that builds the page from it, so a name and its function must stay in one entry.
constexpr struct
{
    const char* name;
    T_EDITOR_ROWS (*rows)(const T_VEHICLE_PAGE& page);
} PAGES[] = {
    {"Motor", MotorPage},       {"JetEngine", JetPage},             {"Transmission", TransmissionPage}, {"Chassis", ChassisPage},
    {"Steering", SteeringPage}, {"Aerodynamics", AerodynamicsPage}, {"Suspensions", SuspensionsPage},   {"Tires", TyresPage},
    {"Sound", SoundPage},       {"Auto Pilot", AutoPilotPage},      {"Feedback", FeedbackPage},         {"Radio", RadioPage},
};

std::vector<cCar*> RacingCars()
{
    std::vector<cCar*> cars;
    for (cCar* car : CarsOf(GameLink.raceWorld))
        cars.push_back(car);
    return cars;
}

std::string LevelSetupFolder()
{
    return CarScriptFolder() + TextOf(_GameBase.level.name);
}

class cVehicleEditor : public cEditor
{
public:
    t_Window* Open(t_Window* raceWindow) { return OpenDocked(raceWindow, "Vehicle Editor"); }

private:
    // Null once it has left the race: a restart or another player may take it away at any time.
    cCar* Car() const { return std::ranges::count(RacingCars(), m_car) > 0 ? m_car : nullptr; }

    // Settles which car is edited before anything else uses m_car, then starts afresh only if it
    // is another one than in the last pass. On the first pass m_shownCar is null, so the first car
    // also gets a full start.
    void Follow() override
    {
        if (!Car())
            m_car = FirstCarOf(GameLink.raceWorld);
        if (!m_car)
            return AskToClose();
        if (TakeTuningOff)
            TakeTuningOff(m_car);       // again and again: each start of the race tunes it
        if (std::exchange(m_shownCar, m_car) == m_car)
            return;
        // Open filter tools belong to the former car, and their lookup in EditFilter gives null
        // from now on.
        CloseFilterTools(Window());
        m_keptGains.fill(1.0f);
        const cPhysicsHold hold;
        StartPage();
    }

    // Drops what belongs to the former page, car or script: the graph's curves and the engine
    // values forced by the editor.
    void StartPage()
    {
        m_state      = {};
        ForcedEngine = {};
    }

    T_EDITOR_ROWS Rows() override
    {
        if (!Car())
            return {};
        T_ROW_NAMES pages;
        for (const auto& page : PAGES)
            pages.push_back(page.name);
        // Load and Save only ask here; the work follows in OnConfirmed, under the same item
        // number.
        T_EDITOR_ROWS rows = {
            CarRow(),
            ChoiceRow(ITEM_PAGE, "Handler", pages, &m_page).Then([this] { StartPage(); }),
            AskingButton(ITEM_LOAD, "Load", "Load Settings", "Are you really sure you want to erase these settings ?"),
            AskingButton(ITEM_SAVE, "Save", "Save Settings", "Are you really sure you want to save these settings?").Beside(),
            GapRow(),
        };
        AppendRows(rows, PAGES[m_page].rows({*m_car, m_state, m_keptGains, std::bind_front(&cVehicleEditor::EditFilter, this)}));
        return rows;
    }

    // Needs a car that is still in the race, which Rows has checked: otherwise the index would lie
    // one past the last name.
    T_EDITOR_ROW CarRow()
    {
        const std::vector<cCar*> cars = RacingCars();
        T_ROW_NAMES              names;
        for (const cCar* car : cars)
            names.push_back(TextOf(car->name));
        const auto index = static_cast<double>(std::ranges::find(cars, m_car) - cars.begin());
        // The action keeps its own copy of the list, so the chosen number means the car that was
        // shown under it. It only sets m_car: the next Follow sees the change, and replaces a car
        // that has left meanwhile.
        return ChoiceRow(ITEM_OBJECT, "Object", names, {index, [this, cars](double chosen) { m_car = cars[static_cast<size_t>(chosen)]; }});
    }

    void EditFilter(T_MOTION_FILTER channel, const char* name) const
    {
        // The tool gets a function instead of a pointer, so that it learns on each call whether
        // this car is still raced and still the one edited.
        const auto filter = [this, car = m_car, channel] { return Car() == car ? &car->feedback.motion.filters[channel] : nullptr; };
        OpenFilterTool(Window(), filter, name);
    }

    // --- Scripts

    void OnConfirmed(uint32_t id) override
    {
        // Asked again, as the car may have left while the question was open.
        if (cCar* car = Car(); car && id == ITEM_LOAD)
            Load(car);
        else if (car && id == ITEM_SAVE)
            ReportSave(Save(car), "the vehicle's scripts");
    }

    void Load(cCar* car)
    {
        const cPhysicsHold hold;
        car->LoadScript(LevelSetupFolder().c_str(), CAR_SCRIPT_SETUP);
        // The curves were computed from the values before the script.
        StartPage();
    }

    // The main script goes first; if it fails, the level's setup is not written and the result is
    // false.
    static bool Save(cCar* car)
    {
        const cPhysicsHold hold;
        return car->SaveScript(CarScriptFolder().c_str(), CAR_SCRIPT_MAIN) && car->SaveScript(LevelSetupFolder().c_str(), CAR_SCRIPT_SETUP);
    }

    void OnClosed() override
    {
        cEditor::OnClosed();
        const cPhysicsHold hold;
        // Without this, the forced values would outlive the editor.
        ForcedEngine = {};
    }

    cCar*                             m_car = nullptr;          // may be gone: ask Car
    const cCar*                       m_shownCar = nullptr;     // in the last pass
    uint32_t                          m_page = 0;
    T_PAGE_STATE                      m_state;
    std::array<float, MOTION_FILTERS> m_keptGains = {};
};
}

// Null without a car, since the first Follow would only ask the new window to close.
t_Window* OpenVehicleEditor(t_Window* raceWindow)
{
    return FirstCarOf(GameLink.raceWorld) ? (new cVehicleEditor)->Open(raceWindow) : nullptr;
}
