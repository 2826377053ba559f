/*
 * Lets the desk run the venue through two kinds of panel: one for a single simulator, one for
 * groups, players and the venue as a whole. Both build their option controls with
 * cPanel::MakeOptions, and each decides in its own SetOption where a picked value goes. Most
 * clicks pass to a function of the launch manager and then call m_changed. The way back is Show,
 * which copies the venue's state into the controls; many of them are made empty and mean nothing
 * until it has run.
 */
#include "server/windows/venue/panels.h"

#include "server/launch_manager/credits.h"
#include "server/launch_manager/group.h"
#include "server/launch_manager/hosts.h"
#include "server/launch_manager/players.h"
#include "server/launch_manager/reports.h"
#include "server/launch_manager/simulator_control.h"

namespace
{
// Control numbers by T_SIMULATOR_OPTION, in the same order as the labels in OptionLabel. An entry
// too few would compile and give the last option number 0.
constexpr uint32_t OPTION_CONTROLS[SIM_OPTION_COUNT] = {1100, 1101, 1102, 1103, 1104, 1105, 1106, 1107, 1114, 1117,
                                                        1118, 1120, 1109, 1112, 1116, 1113, 1119, 1115, 1081};

constexpr double STATUS_SCALE = 1.5;    // of its letters: it is read from across the desk
constexpr int    ROW_SPACING  = 4;      // pixels
constexpr int    LIST_HEIGHT  = 100;

const char* RestartLabel() { return Translated("Restart", "Recommencer"); }
const char* QuitLabel() { return Translated("Quit", "Quitter"); }

QLabel* MakeStatusLabel(uint32_t number, Qt::Alignment side)
{
    auto* label = Numbered(number, new QLabel);
    QFont font  = label->font();
    // Relative to the font in use, so it follows the system's setting: 10 points become 15.
    font.setPointSizeF(font.pointSizeF() * STATUS_SCALE);
    font.setBold(true);
    label->setFont(font);
    label->setAlignment(side | Qt::AlignVCenter);
    return label;
}

cRowList* MakeStateList(uint32_t number, T_SERVER_TEXT title)
{
    auto* list = new cRowList(number, {{GetServerText(title), 120}, {GetServerText(TEXT_STATE), 102}});
    list->setMinimumHeight(LIST_HEIGHT);
    // The height Qt would suggest is ignored, so the list takes what the panel has left, down to
    // LIST_HEIGHT.
    list->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Ignored);
    return list;
}
}

// --- Any panel

QLayout* cPanel::MakeOptions(T_OPTIONS lists, T_OPTIONS boxes)
{
    // Makes one callback per option, which holds a copy of it. It runs when the operator picks
    // something, after the derived panel is complete, so it reaches that panel's SetOption. The
    // value is stored before m_changed tells of it.
    const auto setter = [this](T_SIMULATOR_OPTION option) { return [=, this](uint32_t value) { SetOption(option, value), m_changed(); }; };
    auto*      grid   = new QGridLayout;
    int        place  = 0;
    for (const T_SIMULATOR_OPTION option : lists)
    {
        m_lists.emplace_back(option, MakeList(OPTION_CONTROLS[option], {}, 0, setter(option)));
        // Two options share a row, each with a label and a list, which makes four columns. Place 3
        // gives row 1, with the label in column 2 and the list in column 3.
        grid->addWidget(new QLabel(OptionLabel(option)), place / 2, place % 2 * 2);
        grid->addWidget(m_lists.back().second, place / 2, place % 2 * 2 + 1);
        ++place;
    }
    // Rounds up to an even place, so that the boxes start on a row of their own: 7 lists continue
    // at place 8, in row 4, while 14 need no gap.
    place += place % 2;
    for (const T_SIMULATOR_OPTION option : boxes)
    {
        m_boxes.emplace_back(option, MakeBox(OPTION_CONTROLS[option], OptionLabel(option), false, setter(option)));
        // A box carries its own text and so spans both the label's and the list's column.
        grid->addWidget(m_boxes.back().second, place / 2, place % 2 * 2, 1, 2);
        ++place;
    }
    grid->setVerticalSpacing(ROW_SPACING);
    grid->setColumnStretch(1, 1);
    grid->setColumnStretch(3, 1);
    return grid;
}

QPushButton* cPanel::MakeCommand(uint32_t number, const char* text, T_ACTION command)
{
    // The command comes first, so that m_changed finds its result.
    return MakeButton(number, text, [=, this] { command(), m_changed(); });
}

void cPanel::FocusOptions()
{
    // Goes by what ShowOptions enabled last. If no list is enabled, the focus stays where it is.
    const auto first = std::ranges::find_if(m_lists, [](const auto& row) { return row.second->isEnabled(); });
    if (first != m_lists.end())
        first->second->setFocus();
}

void cPanel::ShowOptions()
{
    for (const auto& [option, list] : m_lists)
    {
        // The choices are asked for each time, as they depend on the venue and the slot and not on
        // the option alone. A stored value beyond them leaves the list blank instead of showing a
        // wrong entry.
        ShowChoices(list, OptionChoices(m_venue, m_slot, option), m_slot.options[option]);
        list->setEnabled(IsOptionEnabled(m_venue, m_slot, option));
    }
    for (const auto& [option, box] : m_boxes)
    {
        // Doesn't emit clicked, so showing a value doesn't store it again.
        box->setChecked(m_slot.options[option] != 0);
        box->setEnabled(IsOptionEnabled(m_venue, m_slot, option));
    }
}

// --- A simulator's

cSimulatorPanel::cSimulatorPanel(T_VENUE& venue, cSimulatorSlot& slot, T_ACTION changed) : cPanel(venue, slot, std::move(changed))
{
    Numbered(1500, this)->setTitle(Literally(slot.name));
    auto* column = new QVBoxLayout(this);
    column->addLayout(MakeStatus());
    column->addLayout(MakePlayerRow());
    // The order is that of the grid, read row by row: Category with Laps beside it, then Track
    // with AI, then Vehicle with Skin. Inserting one option shifts those after it to the other
    // side.
    column->addLayout(MakeOptions({SIM_CATEGORY, SIM_LAPS, SIM_TRACK, SIM_AI_COUNT, SIM_VEHICLE, SIM_SKIN, SIM_GAME_MODE, SIM_ASR,
                                   SIM_DIFFICULTY, SIM_ABS, SIM_CAMERA, SIM_ESP, SIM_MOTION, SIM_ASC},
                                  {SIM_DAMAGES, SIM_RESPAWN, SIM_MANUAL_GEARBOX, SIM_MANUAL_CLUTCH}));
    column->addLayout(MakeButtons());
}

void cSimulatorPanel::SetOption(T_SIMULATOR_OPTION option, uint32_t value)
{
    SetSimulatorOption(m_venue, m_slot, option, value);
}

QLayout* cSimulatorPanel::MakeStatus()
{
    m_state = MakeStatusLabel(1514, Qt::AlignLeft);
    m_time  = MakeStatusLabel(1510, Qt::AlignRight);
    return MakeRow({m_state, m_time});
}

QLayout* cSimulatorPanel::MakePlayerRow()
{
    QPushButton* button = MakeButton(1125, Translated("Player", "Joueur"), [this]
    {
        SelectPlayerForPanel(m_venue, m_slot);
        m_changed();
        FocusOptions();     // the next Return would sell once more
    });
    // The entry is a position in the list that Show builds, with "unknown" at 0, so PlayerAtEntry
    // has to turn it into a player.
    m_player = MakeList(1150, {}, 0, [this](uint32_t entry) { ChoosePlayer(m_venue, m_slot, PlayerAtEntry(m_venue, entry)), m_changed(); });
    // Replaces the policy set by MakeList, under which a long nickname would widen the whole
    // panel.
    m_player->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);

    // The driver's name can't be changed while he drives, but it must be readable above all then.
    QPalette colours = m_player->palette();
    // Copies the colours of an active control to the disabled state. Both roles are set, since it
    // depends on the style which of them draws a list's text.
    for (const QPalette::ColorRole role : {QPalette::ButtonText, QPalette::Text})
        colours.setColor(QPalette::Disabled, role, colours.color(QPalette::Active, role));
    m_player->setPalette(colours);

    QBoxLayout* row = MakeRow({button, m_player});
    row->setStretch(1, 1);
    return row;
}

QLayout* cSimulatorPanel::MakeButtons()
{
    // For commands that take the venue and this panel's slot, so that a plain function is enough
    // for each button.
    const auto make = [this](uint32_t number, const char* text, void (*command)(T_VENUE&, cSimulatorSlot&))
    { return MakeCommand(number, text, [=, this] { command(m_venue, m_slot); }); };

    m_launch   = make(1110, Translated("Launch Game", "Lancer le jeu"), LaunchSolo);
    // Stored directly in the slot, without m_changed. The tick is read from the slot here; Show
    // merely enables or disables the box.
    m_autoDemo = MakeBox(1174, Translated("Auto Demo", "Démo auto"), m_slot.autoDemo, [this](uint32_t on) { m_slot.autoDemo = on; });
    m_restart  = make(1121, RestartLabel(), RestartSimulator);
    m_pause    = make(1122, "Pause", PauseSimulator);
    m_quit     = make(1124, QuitLabel(), QuitSimulator);

    auto* grid = new QGridLayout;
    grid->addWidget(m_launch, 0, 0, 1, 2);
    grid->addWidget(m_autoDemo, 0, 2);
    grid->addWidget(m_restart, 1, 0);
    grid->addWidget(m_pause, 1, 1);
    grid->addWidget(m_quit, 1, 2);
    return grid;
}

void cSimulatorPanel::Show()
{
    // "Unknown" takes entry 0, so the first player is entry 1. PlayerEntry and PlayerAtEntry must
    // count the same way, or a pick would give the session to someone else.
    T_CHOICES players = {GetServerText(TEXT_UNKNOWN)};
    for (const cPlayer& player : m_venue.players)
        players.push_back(player.nickname);
    ShowChoices(m_player, players, PlayerEntry(m_venue, m_slot.player));
    ShowOptions();

    m_state->setText(PanelStateText(m_slot));
    m_time->setText(TimeText(TimeLeft(m_slot)).c_str());
    // With no player in the venue the list holds "unknown" alone, and there is nothing to choose.
    m_player->setEnabled(CanChoosePlayer(m_slot) && players.size() > 1);
    m_launch->setEnabled(m_slot.controls.launch);
    m_autoDemo->setEnabled(m_slot.controls.launch);
    m_restart->setEnabled(CanRestart(m_slot));
    m_pause->setEnabled(CanPause(m_slot));
    m_quit->setEnabled(CanQuit(m_slot));
}

// --- The one for groups, players and the whole venue

cMultiplayerPanel::cMultiplayerPanel(T_VENUE& venue, T_ACTION changed) : cPanel(venue, venue.slots[MULTIPLAYER_SLOT], std::move(changed))
{
    setTitle(Translated("Multiplayer", "Multijoueur"));
    auto* column = new QVBoxLayout(this);
    column->addLayout(MakeOptions({SIM_CATEGORY, SIM_LAPS, SIM_TRACK, SIM_AI_COUNT, SIM_VEHICLE, SIM_DIFFICULTY, SIM_GAME_MODE},
                                  {SIM_DAMAGES, SIM_RESPAWN}));
    column->addLayout(MakeSimulators(), 1);
    column->addLayout(MakeGroups());
    column->addLayout(MakePlayers(), 1);
    column->addLayout(MakeVenueButtons());
}

void cMultiplayerPanel::SetOption(T_SIMULATOR_OPTION option, uint32_t value)
{
    // The selected simulators go along with the value, so what is marked in the list matters when
    // an option is picked.
    SetGroupOption(m_venue, option, value, SelectedSlots(m_simulators));
}

QLayout* cMultiplayerPanel::MakeSimulators()
{
    m_simulators = MakeStateList(1049, TEXT_COMPUTER_NAME);
    m_simulators->OnActivated([this] { CreditSelectedPlayer(); });
    return MakeColumn(m_simulators, MakeRow({MakeCommand(1111, Translated("Start Multi Session", "Lancer la session multijoueur"), [this]
    {
        // The selection is kept when the session doesn't start, so the operator can try again
        // without marking the simulators anew.
        if (StartMultiSession(m_venue, SelectedSlots(m_simulators)))
            m_simulators->clearSelection();
    })}));
}

QLayout* cMultiplayerPanel::MakeGroups()
{
    const auto make = [this](uint32_t number, const char* text, T_GROUP_COMMAND command)
    {
        // The selected groups are read at the click, not when the button is made. The buttons are
        // also kept in m_groupButtons, since Show enables them together.
        m_groupButtons.push_back(MakeCommand(number, text, [=, this] { GroupCommand(m_venue, command, SelectedSlots(m_groups)); }));
        return m_groupButtons.back();
    };
    m_groups = MakeStateList(1050, TEXT_SESSION);
    m_groups->OnActivated([this] { CreditSelectedPlayer(); });
    return MakeColumn(m_groups, MakeRow({make(1121, RestartLabel(), GROUP_RESTART), make(1122, "Pause", GROUP_PAUSE),
                                         make(1124, QuitLabel(), GROUP_QUIT)}));
}

QLayout* cMultiplayerPanel::MakePlayers()
{
    std::vector<cRowList::T_COLUMN> columns = {{GetServerText(TEXT_PLAYER_NAME), 120}};
    // One column per simulator type, fixed when the panel is built. ShowPlayers adds its cells in
    // the same order, after the nickname.
    for (const cSimulatorType& type : m_venue.catalogue.simulatorTypes)
        columns.push_back({type.name, 100});
    m_players = new cRowList(1051, columns);
    m_players->setMinimumHeight(LIST_HEIGHT);
    m_players->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Ignored);
    m_players->OnActivated([this] { CreditSelectedPlayer(); });

    const auto add    = [this] { if (NewPlayer(m_venue, ANY_SIMULATOR_TYPE)) m_players->clearSelection(); };
    // Does nothing when no player or more than one is selected, as SelectedPlayer then gives null.
    const auto remove = [this] { if (cPlayer* player = SelectedPlayer()) RemovePlayer(m_venue, *player); };
    return MakeColumn(m_players, MakeRow({
        MakeCommand(1151, Translated("Add", "Ajouter"), add),
        MakeCommand(1154, Translated("Add Credit", "Créditer"), [this] { CreditSelectedPlayer(); }),
        MakeCommand(1152, Translated("Remove", "Supprimer"), remove),
        MakeCommand(1153, Translated("Remove All", "Tout supprimer"), [this] { RemoveAllPlayers(m_venue); }),
    }));
}

QLayout* cMultiplayerPanel::MakeVenueButtons()
{
    const auto make = [this](uint32_t number, const char* text, void (*command)(T_VENUE&))
    { return MakeCommand(number, text, [=, this] { command(m_venue); }); };

    auto* rows = new QVBoxLayout;
    rows->addLayout(MakeRow({make(1077, Translated("Power on all", "Tout allumer"), PowerOnAll),
                             make(1076, Translated("Shutdown all", "Tout éteindre"), ShutdownAll),
                             make(1075, Translated("Update", "Mettre à jour"), UpdateAll)}));
    rows->addLayout(MakeRow({make(1176, Translated("Cashier Log", "Journal de caisse"), WriteCreditDayReport), MakeHotKeyField()}));
    return rows;
}

QWidget* cMultiplayerPanel::MakeHotKeyField()
{
    auto* field = Numbered(1177, new QLineEdit);
    field->setPlaceholderText(Translated("Hot keys", "Raccourcis"));
    field->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    // textEdited reports typing but not clear(), so emptying the field in here doesn't call this
    // again.
    connect(field, &QLineEdit::textEdited, [=, this](const QString& text)
    {
        // Taken out before the field is cleared. One character counts: pasting "abc" acts as "a".
        const std::string key = text.left(1).toStdString();
        field->clear();
        OnHotKey(m_venue, key);
        m_changed();
    });
    return field;
}

std::vector<cSimulatorSlot*> cMultiplayerPanel::SelectedSlots(const cRowList* list)
{
    T_SLOTS slots;
    // In both lists the key is the slot's number, which must be its index in m_venue.slots.
    for (const uintptr_t number : list->Selected())
        slots.push_back(&m_venue.slots[number]);
    return slots;
}

cPlayer* cMultiplayerPanel::SelectedPlayer() const
{
    // The key is the player's address, and 0, for none or several selected, becomes a null
    // pointer. A player must therefore stay at his address for as long as his row is shown.
    return reinterpret_cast<cPlayer*>(m_players->OnlySelected().value_or(0));
}

void cMultiplayerPanel::CreditSelectedPlayer()
{
    if (cPlayer* player = SelectedPlayer())
        CreditPlayer(m_venue, *player, ANY_SIMULATOR_TYPE);
    // Done even if no credit was given, so that a second double click or Return doesn't credit the
    // same player again.
    m_players->clearSelection();
    m_changed();
}

void cMultiplayerPanel::ShowPlayers()
{
    std::vector<cRowList::T_ROW> rows;
    for (const cPlayer& player : m_venue.players)
    {
        // The address tells players with the same nickname apart, and keeps the right one selected
        // when the sorted rows move.
        rows.push_back({reinterpret_cast<uintptr_t>(&player), {player.nickname}});
        // credit is indexed by the type's position in the catalogue. A credit of 0 is shown as
        // dashes, so that it stands out from a remaining time.
        for (size_t type = 0; type < m_venue.catalogue.simulatorTypes.size(); ++type)
            rows.back().cells.push_back(player.credit[type] ? TimeText(player.credit[type]) : "-----");
    }
    m_players->ShowSorted(std::move(rows));
}

void cMultiplayerPanel::Show()
{
    std::vector<cRowList::T_ROW> simulators, groups;
    // Keyed by slot number, so a simulator stays selected across refreshes while its state text
    // changes, and until it is no longer connected.
    for (const cSimulatorSlot* slot : ConnectedSimulators(m_venue))
        simulators.push_back({slot->number, {slot->name, ListStateText(*slot)}});
    for (const cSimulatorSlot* host : GroupHosts(m_venue))
        groups.push_back({host->number, {host->name, Translated("Hosting", "Hébergement")}});
    m_simulators->Show(simulators);
    m_groups->Show(groups);
    // Depends on whether there is a group at all, not on whether one is selected.
    for (QPushButton* button : m_groupButtons)
        button->setEnabled(!groups.empty());
    ShowOptions();
    ShowPlayers();
}
