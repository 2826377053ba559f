// The panels of the window "Remote Control". They keep nothing: after every command and refresh they show the venue anew.
#pragma once

#include <QLabel>

#include "server/windows/venue/controls.h"

// The options of one slot, and buttons.
class cPanel : public QGroupBox
{
public:
    virtual void Show() = 0;

protected:
    // `changed` shows all panels.
    cPanel(T_VENUE& venue, cSimulatorSlot& slot, T_ACTION changed) : m_venue(venue), m_slot(slot), m_changed(std::move(changed))
    {
        setFocusPolicy(Qt::ClickFocus);     // or it would hand the focus on to its first button
    }

    using T_OPTIONS = std::initializer_list<T_SIMULATOR_OPTION>;

    QLayout*     MakeOptions(T_OPTIONS lists, T_OPTIONS boxes);     // in two columns
    QPushButton* MakeCommand(uint32_t number, const char* text, T_ACTION command);
    void         ShowOptions();
    void         FocusOptions();        // the race is what is chosen next

    T_VENUE&        m_venue;
    cSimulatorSlot& m_slot;
    const T_ACTION  m_changed;

private:
    virtual void SetOption(T_SIMULATOR_OPTION option, uint32_t value) = 0;

    std::vector<std::pair<T_SIMULATOR_OPTION, QComboBox*>> m_lists;
    std::vector<std::pair<T_SIMULATOR_OPTION, QCheckBox*>> m_boxes;
};

class cSimulatorPanel : public cPanel
{
public:
    cSimulatorPanel(T_VENUE& venue, cSimulatorSlot& slot, T_ACTION changed);
    void Show() override;

private:
    void     SetOption(T_SIMULATOR_OPTION option, uint32_t value) override;
    QLayout* MakeStatus();
    QLayout* MakePlayerRow();
    QLayout* MakeButtons();

    QLabel *     m_state, *m_time;
    QComboBox*   m_player;
    QCheckBox*   m_autoDemo;
    QPushButton *m_launch, *m_restart, *m_pause, *m_quit;
};

class cMultiplayerPanel : public cPanel
{
public:
    cMultiplayerPanel(T_VENUE& venue, T_ACTION changed);
    void Show() override;

private:
    void     SetOption(T_SIMULATOR_OPTION option, uint32_t value) override;
    QLayout* MakeSimulators();
    QLayout* MakeGroups();
    QLayout* MakePlayers();
    QLayout* MakeVenueButtons();
    QWidget* MakeHotKeyField();
    void     ShowPlayers();
    void     CreditSelectedPlayer();

    std::vector<cSimulatorSlot*> SelectedSlots(const cRowList* list);
    cPlayer*                     SelectedPlayer() const;

    cRowList *                m_simulators, *m_groups, *m_players;
    std::vector<QPushButton*> m_groupButtons;
};
