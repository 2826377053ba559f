// The director's window: the catalogue, the venue's settings, its logs and the passwords.
#include <QEventLoop>
#include <QTimer>

#include "dynamics/device/device.h"
#include "exec/core/log.h"
#include "server/launch_manager/director.h"
#include "server/launch_manager/reports.h"
#include "server/launch_manager/venue_manager.h"
#include "server/main_dialog.h"
#include "server/windows/venue/catalogue_dialogs.h"
#include "server/windows/venue/controls.h"

namespace
{
constexpr uint32_t FREQUENCY_STEP = 5;      // minutes
constexpr int      LIST_WIDTH     = 340;    // pixels

const char* AddLabel() { return Translated("Add", "Ajouter"); }

// Entry n stands for (n + 1) * step minutes: a step of 5 up to 30 gives six texts, from "5 mn" to
// "30 mn". The step must not be 0, or the loop wouldn't end.
T_CHOICES MinuteChoices(uint32_t step, uint32_t last)
{
    T_CHOICES choices;
    for (uint32_t minutes = step; minutes <= last; minutes += step)
        choices.push_back(FormatText("%u mn", minutes));
    return choices;
}

// The window is drawn meanwhile, but takes no input.
void Wait(uint32_t milliseconds)
{
    // A nested event loop, ended by the timer. Qt holds back clicks and keys that arrive meanwhile
    // and delivers them later, so they aren't lost.
    QEventLoop loop;
    QTimer::singleShot(int(milliseconds), &loop, &QEventLoop::quit);
    loop.exec(QEventLoop::ExcludeUserInputEvents);
}

// Works directly on the venue: each group's controls write into m_venue when the operator picks
// something, and Save hands the venue and the two password fields to SaveAdministration. The three
// lists show the catalogue and are filled by Show, which must run after each change to it. Show
// uses the lists and Add buttons that the Make functions create, so the constructor builds
// everything before it calls Show.
class cDirectorDialog : public cMainDialog
{
public:
    cDirectorDialog(MarvaneApp& app, T_VENUE& venue);

private:
    // The buttons below one of the three lists, whose keys are positions in the catalogue.
    struct T_LIST_BUTTONS
    {
        // Made by the caller, since it differs: Add for simulator types and session types, Detect
        // for cabinets.
        QPushButton* first;
        uint32_t     removeNumber, editNumber;
        void (*remove)(T_VENUE& venue, uint32_t position);
        T_ON_CHOICE edit;
    };

    QWidget* MakeListGroup(const char* title, cRowList* list, const T_LIST_BUTTONS& buttons);
    QWidget* MakeSimulatorTypes();
    QWidget* MakeSessionTypes();
    QWidget* MakeCabinets();
    QWidget* MakePasswords();
    QWidget* MakeHours();
    QWidget* MakeDemo();
    QWidget* MakeController();
    QWidget* MakeFlagBox(uint32_t number, const char* text, CashierFlags flag);
    QWidget* MakeCashier();
    QWidget* MakeParking();
    QWidget* MakeLog(const char* title, uint32_t firstReport, void (*write)(T_VENUE&, T_REPORT_DETAIL), uint32_t resetNumber,
                     void (*reset)(T_VENUE&));
    QLayout* MakeLastButtons(MarvaneApp& app);

    void Detect();
    bool Save();
    void Show();

    T_VENUE&     m_venue;
    // Must stay below m_venue: members are initialised in the order of their declaration, and this
    // one refers into it.
    T_CATALOGUE& m_catalogue = m_venue.catalogue;
    cRowList *   m_types, *m_formulas, *m_cabinets;
    QPushButton *m_addType, *m_addFormula, *m_detect;
    QLineEdit *  m_directorPassword, *m_adminPassword;
};

cDirectorDialog::cDirectorDialog(MarvaneApp& app, T_VENUE& venue)
    : cMainDialog(app, Translated("Administration (Manager)", "Administration (Direction)")), m_venue(venue)
{
    auto* column = new QVBoxLayout(this);
    // The stretch of 1 gives the spare height of the window to the lists; the rows below keep
    // their own.
    column->addLayout(MakeRow({MakeSimulatorTypes(), MakeSessionTypes(), MakeCabinets()}), 1);
    column->addLayout(MakeRow({MakeHours(), MakeCashier(), MakeParking(), MakeDemo()}));
    column->addLayout(MakeRow({
        MakeLog(Translated("Activity Log", "Journal d'activité"), 8, WriteActivityReports, 5, ResetActivityLog),
        MakeLog(Translated("Cashier Log", "Journal de caisse"), 11, WriteCreditReports, 14, ResetCashierLog),
    }));
    QBoxLayout* last = MakeRow({MakePasswords()});
    if (GetServerLanguage() == LANGUAGE_ID_FRENCH)
        last->addWidget(MakeController());
    column->addLayout(last);
    column->addLayout(MakeLastButtons(app));
    Show();
    // Runs from the event loop once the constructor is done, so that detection, which waits,
    // doesn't hold up the making of the window. With this as context, the call is dropped if the
    // dialog is gone by then.
    QTimer::singleShot(0, this, [this] { Detect(); });
}

// --- The catalogue

QWidget* cDirectorDialog::MakeListGroup(const char* title, cRowList* list, const T_LIST_BUTTONS& buttons)
{
    // Capturing by = copies the buttons structure as well, although it is a reference here. That
    // is needed: the callers pass a temporary, which is gone long before the first click.
    const auto remove = [=, this]
    {
        // The cabinets' list lets several rows be selected; with two of them marked, Remove and
        // Properties do nothing.
        const std::optional<uintptr_t> position = list->OnlySelected();
        if (!position || !m_venue.desk.Ask(FormatText(GetServerText(TEXT_ASK_REMOVE), "")))
            return;
        buttons.remove(m_venue, uint32_t(*position));
        // The keys are positions, so after a removal the same key may stand for another record. A
        // selection that Show restored by key could then mark the wrong row, and the next Remove
        // would take it.
        list->clearSelection();
        m_formulas->clearSelection();       // they move with a type's removal too
        Show();
    };
    const auto edit = [=, this]
    {
        if (const std::optional<uintptr_t> position = list->OnlySelected())
            buttons.edit(uint32_t(*position));
        // Renaming a record can change its place in the sorted list as well as its text, so the
        // lists are filled anew.
        Show();
    };
    list->OnActivated(edit);
    list->setMinimumWidth(LIST_WIDTH);
    return MakeGroup(title, MakeColumn(list, MakeRow({buttons.first,
                                                      MakeButton(buttons.editNumber, Translated("Properties", "Propriétés"), edit),
                                                      MakeButton(buttons.removeNumber, Translated("Remove", "Supprimer"), remove)})));
}

QWidget* cDirectorDialog::MakeSimulatorTypes()
{
    m_types   = new cRowList(1127, {{GetServerText(TEXT_SIMULATOR_TYPE), 130}, {GetServerText(TEXT_TECHNOLOGY), 100}},
                             cRowList::SingleSelection);
    m_addType = MakeButton(128, AddLabel(), [this]
    {
        // The new type is a local until OK is pressed, so Cancel leaves the catalogue as it was.
        if (cSimulatorType type; EditSimulatorType(this, &type))
            NewSimulatorType(m_venue, type);
        Show();
    });
    // Passes the record inside the catalogue, not a copy. The result isn't needed, because
    // MakeListGroup refreshes the lists either way.
    const auto edit = [this](uint32_t position) { EditSimulatorType(this, &m_catalogue.simulatorTypes[position]); };
    return MakeListGroup(Translated("Simulator Types", "Types de simulateur"), m_types, {m_addType, 130, 133, RemoveSimulatorType, edit});
}

QWidget* cDirectorDialog::MakeSessionTypes()
{
    m_formulas   = new cRowList(1126, {{GetServerText(TEXT_SESSION_TYPE), 130}, {GetServerText(TEXT_DURATION), 70},
                                       {GetServerText(TEXT_PRICE), 65}}, cRowList::SingleSelection);
    m_addFormula = MakeButton(129, AddLabel(), [this]
    {
        if (cSessionType formula; EditSessionType(this, m_catalogue, &formula))
            m_catalogue.AddSessionType(formula);
        Show();
    });
    // The catalogue goes along as const, while the formula to change is one of its own records.
    const auto edit = [this](uint32_t position) { EditSessionType(this, m_catalogue, &m_catalogue.sessionTypes[position]); };
    return MakeListGroup(Translated("Session Types", "Types de session"), m_formulas, {m_addFormula, 131, 132, RemoveSessionType, edit});
}

QWidget* cDirectorDialog::MakeCabinets()
{
    m_cabinets = new cRowList(1049, {{GetServerText(TEXT_COMPUTER_NAME), 120}, {GetServerText(TEXT_TYPE), 90},
                                     {GetServerText(TEXT_STATE), 90}});
    m_detect   = MakeButton(134, Translated("Detect", "Détecter"), [this] { Detect(); });
    const auto edit = [this](uint32_t position) { EditCabinet(this, m_venue, &m_catalogue.cabinets[position]); };
    return MakeListGroup(Translated("Simulators", "Simulateurs"), m_cabinets, {m_detect, 136, 135, RemoveCabinet, edit});
}

void cDirectorDialog::Detect()
{
    // Both are locked until the end, because Detect runs the event loop through Wait and must not
    // be entered again from its own button, nor a cabinet edited halfway.
    m_detect->setEnabled(false);
    m_cabinets->setEnabled(false);
    // Emptying the list also forgets its selection, so that no position from before the detection
    // is restored after it.
    m_cabinets->Show({});
    DetectSimulators(m_venue, Wait);
    m_detect->setEnabled(true);
    m_cabinets->setEnabled(true);
    Show();
}

void cDirectorDialog::Show()
{
    std::vector<cRowList::T_ROW> types, formulas, cabinets;
    // types.size() is read before the row is added, so the first type gets key 0, the next 1.
    // Sorting moves the rows but not their keys: with "Zeta" at 0 and "Alpha" at 1, Alpha is shown
    // first and still has key 1. A technology outside the table is shown as unknown instead of
    // being looked up.
    for (const cSimulatorType& type : m_catalogue.simulatorTypes)
        types.push_back({types.size(), {type.name, type.technology < MOTION_TECHNOLOGY_COUNT ? TECHNOLOGY_NAMES[type.technology]
                                                                                             : GetServerText(TEXT_UNKNOWN)}});
    // Whole minutes, rounded down: 630 seconds are shown as "10 mn". The width of 2 pads small
    // numbers, so 5 becomes " 5 mn".
    for (const cSessionType& formula : m_catalogue.sessionTypes)
        formulas.push_back({formulas.size(), {formula.name, FormatText("%2u mn", TotalSeconds(formula.durations) / 60),
                                              FormatText("%2u %s", formula.price, GetServerText(TEXT_CURRENCY))}});
    for (const cCabinet& cabinet : m_catalogue.cabinets)
        cabinets.push_back({cabinets.size(), {cabinet.name, NameAt(m_catalogue.simulatorTypes, cabinet.type),
                                              GetServerText(cabinet.detected ? TEXT_CONNECTED : TEXT_DISCONNECTED)}});
    // At the limit Add is greyed out, and a removal enables it again through the same call.
    m_addType->setEnabled(types.size() < MAX_SIMULATOR_TYPES);
    m_addFormula->setEnabled(formulas.size() < MAX_SESSION_TYPES);
    m_types->ShowSorted(types);
    m_formulas->ShowSorted(formulas);
    m_cabinets->ShowSorted(cabinets);
}

// --- Settings

QWidget* cDirectorDialog::MakePasswords()
{
    auto* form = new QFormLayout;
    // No callback here: the two fields are read when Save runs.
    form->addRow(Translated("Director", "Direction"), m_directorPassword = MakePasswordField(1101));
    form->addRow(Translated("Administrator", "Administrateur"), m_adminPassword = MakePasswordField(1109));
    return MakeGroup(Translated("New passwords (empty: unchanged)", "Nouveaux mots de passe (vide : inchangé)"), form);
}

QWidget* cDirectorDialog::MakeHours()
{
    // The entry is stored as the hour itself, which works because the choices begin at 0; a list
    // starting at 1 would need an offset. The pointer leads into the venue's settings, so a pick
    // is stored there at once.
    const auto hours = [](uint32_t number, uint32_t* hour)
    { return MakeList(number, NumberChoices(0, 23), *hour, [hour](uint32_t entry) { *hour = entry; }); };

    auto* form = new QFormLayout;
    form->addRow(Translated("Start", "Début"), hours(1102, &m_venue.settings.startHour));
    form->addRow(Translated("Finish", "Fin"), hours(1103, &m_venue.settings.finishHour));
    return MakeGroup(Translated("Opening hours", "Heures d'ouverture"), form);
}

QWidget* cDirectorDialog::MakeDemo()
{
    T_CHOICES frequencies = MinuteChoices(FREQUENCY_STEP, 30);
    // With "disabled" in front, an entry times FREQUENCY_STEP is the frequency: entry 0 gives 0,
    // entry 3 gives 15 minutes and entry 6 gives 30.
    frequencies.insert(frequencies.begin(), GetServerText(TEXT_DISABLED));
    const T_VENUE_SETTINGS& settings = m_venue.settings;
    // Both list callbacks keep a copy of this and run long after MakeDemo has returned. The
    // reference capture works because settings itself refers into the venue; a local of this
    // function must not be used in here.
    const auto              set      = [&, this](uint32_t frequency, uint32_t duration)
    {
        SetDemo(m_venue, frequency, duration);
        // The duration is read back from the settings after SetDemo, so the list shows what is
        // stored and not merely what was picked. Setting the index doesn't emit activated, so this
        // can't call itself. demoDuration is the entry, not the minutes: 4 is shown as "5 mn".
        FindControl<QComboBox>(this, 1110)->setCurrentIndex(int(settings.demoDuration));
    };

    auto* form = new QFormLayout;
    form->addRow(Translated("Frequency", "Fréquence"), MakeList(1172, frequencies, settings.demoFrequency / FREQUENCY_STEP,
                 [set, &settings](uint32_t entry) { set(entry * FREQUENCY_STEP, settings.demoDuration); }));
    form->addRow(GetServerText(TEXT_DURATION), MakeList(1110, MinuteChoices(1, 10), settings.demoDuration,
                 [set, &settings](uint32_t entry) { set(settings.demoFrequency, entry); }));
    return MakeGroup(Translated("Automatic demo", "Démo automatique"), form);
}

QWidget* cDirectorDialog::MakeController()
{
    T_CHOICES names;
    uint32_t  current = 0;
    // Devices without flags are left out, so an entry of the list isn't a position in the device
    // base.
    for (const t_device* device : _DeviceBase.devices)
        if (device->flags != 0)
        {
            // Before the push, names.size() is the entry this device is about to get. If two names
            // match, the later one is selected; if none does, the first entry is.
            current = SameName(device->name, m_venue.settings.controller) ? uint32_t(names.size()) : current;
            names.push_back(device->name);
        }
    // Keeps its own copy of the names, since the local list is gone when the operator picks, and
    // stores the name rather than the entry.
    const auto choose = [this, names](uint32_t entry) { m_venue.settings.controller = names[entry]; };
    return MakeGroup("Contrôleur", MakeRow({MakeList(1180, names, current, choose)}));
}

QWidget* cDirectorDialog::MakeFlagBox(uint32_t number, const char* text, CashierFlags flag)
{
    uint32_t* flags = &m_venue.settings.cashierFlags;
    // Changes one bit and leaves the others, because four boxes share the same word: with 5 stored
    // and a flag of 4, clearing gives 1 and setting gives 5 again.
    return MakeBox(number, text, m_venue.Has(flag), [=](uint32_t on) { *flags = on ? *flags | flag : *flags & ~flag; });
}

QWidget* cDirectorDialog::MakeCashier()
{
    auto* column = new QVBoxLayout;
    column->addWidget(MakeFlagBox(1170, Translated("Keep remaining time", "Conserver le temps restant"), CASHIER_KEEP_TIME));
    column->addWidget(MakeFlagBox(1171, Translated("Multiple Sessions", "Sessions multiples"), CASHIER_MULTIPLE_SESSIONS));
    return MakeGroup(Translated("Cashier", "Caisse"), column);
}

QWidget* cDirectorDialog::MakeParking()
{
    auto* column = new QVBoxLayout;
    column->addWidget(MakeFlagBox(1178, Translated("If race finished", "Si la course est finie"), CASHIER_PARK_AT_FINISH));
    column->addWidget(MakeFlagBox(1179, Translated("If session finished", "Si la session est finie"), CASHIER_PARK_AT_TIME_OUT));
    return MakeGroup(Translated("Automatic parking", "Parking automatique"), column);
}

// --- Logs, and leaving

QWidget* cDirectorDialog::MakeLog(const char* title, uint32_t firstReport, void (*write)(T_VENUE&, T_REPORT_DETAIL), uint32_t resetNumber,
                                  void (*reset)(T_VENUE&))
{
    // The detail is added to the first number, so the three buttons of a log take their numbers
    // from the values of T_REPORT_DETAIL. This lambda may capture by reference, as it is used
    // within this function; the inner one outlives it and copies.
    const auto report = [&](T_REPORT_DETAIL detail, const char* text)
    { return MakeButton(firstReport + detail, text, [=, this] { write(m_venue, detail); }); };

    return MakeGroup(title, MakeRow({report(REPORT_RECORDS, Translated("Full Log", "Journal complet")),
                                     report(REPORT_DETAILED_SUMMARY, Translated("Detailed Summary", "Résumé détaillé")),
                                     report(REPORT_SUMMARY, Translated("Summary", "Résumé")),
                                     MakeButton(resetNumber, Translated("Reset", "Effacer"), [=, this] { reset(m_venue); })}));
}

bool cDirectorDialog::Save()
{
    // The fields are passed even when empty, which by their title means unchanged.
    const bool saved = SaveAdministration(m_venue, m_directorPassword->text().toStdString(), m_adminPassword->text().toStdString());
    m_cabinets->clearSelection();       // they have been sorted
    Show();
    return saved;
}

QLayout* cDirectorDialog::MakeLastButtons(MarvaneApp& app)
{
    const auto  leave = [&app] { OnMainDialogClose(app); };
    // Save and Quit leaves the window open when Save gives false, so the director can still
    // correct or repeat it.
    QBoxLayout* row   = MakeRow({
        MakeButton(3, Translated("Save", "Enregistrer"), [this] { Save(); }),
        MakeButton(1, Translated("Save and Quit", "Enregistrer et quitter"), [=, this] { if (Save()) leave(); }),
        MakeButton(2, Translated("Cancel", "Annuler"), leave),
    });
    // The stretch before the first button pushes the row to the right.
    row->insertStretch(0);
    return row;
}
}

QWidget* MakeDirectorDialog(MarvaneApp& app)
{
    // The password comes first, so without it no window is built and no detection starts. The
    // caller must expect null, both for Cancel and for a wrong password.
    return AskZonePassword(DIRECTOR_ZONE) ? new cDirectorDialog(app, VenueManagerOf(app).venue) : nullptr;
}
