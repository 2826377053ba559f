// The administrator's window: which categories and tracks the venue offers, and which options the operators can't change.
#include <QLabel>
#include <QStyle>

#include "exec/core/log.h"
#include "server/launch_manager/option_locks.h"
#include "server/launch_manager/venue_files.h"
#include "server/launch_manager/venue_manager.h"
#include "server/main_dialog.h"
#include "server/windows/venue/controls.h"

namespace
{
constexpr int LOCKS_IN_A_ROW = 3;

// The number is that of the option's list in the window. The order fills the grid row by row.
constexpr std::pair<T_SIMULATOR_OPTION, uint32_t> LOCK_LISTS[] = {
    {SIM_SKIN, 1103},        {SIM_DIFFICULTY, 1150},     {SIM_CAMERA, 1109},
    {SIM_LAPS, 1106},        {SIM_AI_COUNT, 1107},       {SIM_MOTION, 1081},
    {SIM_CHECKPOINTS, 1149}, {SIM_RESPAWN, 1108},        {SIM_DAMAGES, 1110},
    {SIM_ASR, 1114},         {SIM_ABS, 1117},            {SIM_ESP, 1118},
    {SIM_ASC, 1120},         {SIM_MANUAL_GEARBOX, 1111}, {SIM_MANUAL_CLUTCH, 1121},
};

const char* LockLabel(T_SIMULATOR_OPTION option)
{
    return option == SIM_MANUAL_GEARBOX  ? Translated("Gearbox", "Boîte")
           : option == SIM_MANUAL_CLUTCH ? Translated("Clutch", "Embrayage")
                                         : OptionLabel(option);
}

// Two lists, of the disabled items and of the enabled ones, and the arrows that move rows between them. A row's key is its item.
class cEnablingLists : public QHBoxLayout
{
public:
    struct T_SIDE
    {
        uint32_t    listNumber;
        const char* title;
        uint32_t    arrowNumber;        // of the one that moves its rows away
    };

    cEnablingLists(const T_SIDE& disabled, const T_SIDE& enabled, T_ACTION changed);

    void Show(const std::vector<cNamedItem*>& items);

    cRowList* lists[2];                 // by "enabled"
};

// Both sides are built by the same loop, where "on" tells which list it is. The function "changed"
// is called after each move and has to show the lists again, as the move itself only alters the
// items.
cEnablingLists::cEnablingLists(const T_SIDE& disabled, const T_SIDE& enabled, T_ACTION changed)
{
    auto* arrows = new QVBoxLayout;
    for (const bool on : {false, true})
    {
        const T_SIDE& side = on ? enabled : disabled;
        cRowList*     list = lists[on] = new cRowList(side.listNumber, {{side.title, 0}});
        // Captures by copy, since it runs long after the constructor's variables are gone. A row's
        // key is turned back into its item, and the item gets the state opposite to its list's.
        // The refill waits until all selected items are done.
        const auto    move = [=]
        {
            for (const uintptr_t item : list->Selected())
                reinterpret_cast<cNamedItem*>(item)->enabled = !on;
            changed();
        };
        list->OnActivated(move);
        arrows->addWidget(MakeButton(side.arrowNumber, on ? "<--" : "-->", move));
    }
    // Stretches at both ends keep the arrows in the middle of the height.
    arrows->insertStretch(0);
    arrows->addStretch();
    addWidget(lists[false]);
    addLayout(arrows);
    addWidget(lists[true]);
}

// Sorts the items into the two lists by their present state. The rows keep the items' addresses as
// keys, so the items must not move in memory while they are shown.
void cEnablingLists::Show(const std::vector<cNamedItem*>& items)
{
    for (const bool on : {false, true})
    {
        std::vector<cRowList::T_ROW> rows;
        for (const cNamedItem* item : items)
            if (item->enabled == on)
                rows.push_back({reinterpret_cast<uintptr_t>(item), {FormatText("%02u - %s", item->id, item->name.c_str())}});
        lists[on]->Show(rows);
        const QIcon icon = lists[on]->style()->standardIcon(on ? QStyle::SP_DialogApplyButton : QStyle::SP_DialogCancelButton);
        for (int row = 0; row < lists[on]->topLevelItemCount(); ++row)
            lists[on]->topLevelItem(row)->setIcon(0, icon);
    }
}

// The pointers lead into the caller's own container, and hold until it is resized or destroyed.
std::vector<cNamedItem*> Pointers(auto& items)
{
    std::vector<cNamedItem*> pointers;
    for (cNamedItem& item : items)
        pointers.push_back(&item);
    return pointers;
}

// The controls change the venue directly: arrows set an item's "enabled", and the lists of forced
// options set its locks. After a change of items or of the shown category, Show() brings all
// controls in line with the venue again. Only the first button calls SaveCategories.
class cAdminDialog : public cMainDialog
{
public:
    cAdminDialog(MarvaneApp& app, T_VENUE& venue);

private:
    QWidget* MakeCategories();
    QWidget* MakeTracks();
    QWidget* MakeLocks();
    void     Show();

    T_VENUE&                m_venue;
    // Initialised from m_venue, which must therefore be declared before it.
    std::vector<cCategory>& m_all   = m_venue.catalogue.categories;
    // An index into m_all, not the category's id.
    uint32_t                m_shown = 0;        // the category whose tracks and cameras are
    cEnablingLists *        m_categories, *m_tracks;
};

cAdminDialog::cAdminDialog(MarvaneApp& app, T_VENUE& venue) : cMainDialog(app, "Administration"), m_venue(venue)
{
    auto* column = new QVBoxLayout(this);
    column->addWidget(MakeCategories(), 1);
    column->addWidget(MakeTracks(), 1);
    column->addWidget(MakeLocks());

    const auto  leave   = [&app] { OnMainDialogClose(app); };
    // When saving fails, the window stays open. Both buttons leave by the same way as closing the
    // window does.
    QBoxLayout* buttons = MakeRow({
        MakeButton(1, Translated("Save and Quit", "Enregistrer et quitter"), [=, this] { if (SaveCategories(m_venue)) leave(); }),
        MakeButton(2, Translated("Cancel", "Annuler"), leave),
    });
    buttons->insertStretch(0);
    column->addLayout(buttons);
    // Has to come last: it uses both pairs of lists, and finds the combo boxes by number, which
    // works only once the layout has made them children of this window.
    Show();
}

QWidget* cAdminDialog::MakeCategories()
{
    m_categories = new cEnablingLists({1138, Translated("Disabled Categories", "Catégories désactivées"), 1148},
                                      {1140, Translated("Enabled Categories", "Catégories activées"), 1052}, [this] { Show(); });
    // A click on a single category makes it the shown one. With none or several selected, the
    // shown one stays.
    for (cRowList* list : m_categories->lists)
        connect(list, &QAbstractItemView::clicked, [=, this]
        {
            // The key is the address of the cNamedItem part, so the cast goes through that type
            // before it reaches cCategory. The distance from the first element is the index: the
            // third category gives 2.
            if (const std::optional<uintptr_t> item = list->OnlySelected())
                m_shown = uint32_t(static_cast<cCategory*>(reinterpret_cast<cNamedItem*>(*item)) - m_all.data());
            Show();
        });
    return MakeGroup(Translated("Categories", "Catégories"), m_categories);
}

QWidget* cAdminDialog::MakeTracks()
{
    // The names stand in the order of m_all, so the entry chosen is the index that m_shown needs.
    T_CHOICES names;
    for (const cCategory& category : m_all)
        names.push_back(category.name);
    QComboBox* shown = MakeList(1147, names, 0, [this](uint32_t entry) { m_shown = entry, Show(); });
    m_tracks         = new cEnablingLists({1137, Translated("Disabled Tracks", "Circuits désactivés"), 1053},
                                          {1139, Translated("Enabled Tracks", "Circuits activés"), 1054}, [this] { Show(); });
    return MakeGroup(Translated("Tracks", "Circuits"), MakeColumn(shown, m_tracks));
}

QWidget* cAdminDialog::MakeLocks()
{
    auto* grid  = new QGridLayout;
    int   place = 0;
    for (const auto& [option, number] : LOCK_LISTS)
    {
        // Each option takes two columns, its label and its list. Place 4 gives row 1 and column 2,
        // with the list in column 3.
        const int row = place / LOCKS_IN_A_ROW, column = place % LOCKS_IN_A_ROW * 2;
        grid->addWidget(new QLabel(LockLabel(option)), row, column);
        // Made without entries; Show() fills it, as the choices depend on the shown category.
        grid->addWidget(MakeList(number, {}, 0, [lock = &m_venue.locks[option]](uint32_t entry) { *lock = entry; }), row, column + 1);
        grid->setColumnStretch(column + 1, 1);
        ++place;
    }
    return MakeGroup(Translated("Forced options", "Options imposées"), grid);
}

void cAdminDialog::Show()
{
    // Null when the venue has no categories. The list of tracks is then empty.
    cCategory* category = m_shown < m_all.size() ? &m_all[m_shown] : nullptr;
    m_categories->Show(Pointers(m_all));
    m_tracks->Show(category ? Pointers(category->tracks) : std::vector<cNamedItem*>{});
    // Keeps this list in step when the category was chosen by a click above.
    FindControl<QComboBox>(this, 1147)->setCurrentIndex(int(m_shown));
    for (const auto& [option, number] : LOCK_LISTS)
    {
        const T_CHOICES choices = LockChoices(m_venue, category, option);
        // The number of choices can differ between categories, so the lock is capped at the last
        // one: a lock of 5 among 4 choices is shown as entry 3.
        ShowChoices(FindControl<QComboBox>(this, number), choices, std::min(m_venue.locks[option], uint32_t(choices.size() - 1)));
    }
}
}

QWidget* MakeAdminDialog(MarvaneApp& app)
{
    // The password comes first, and without it no window is built. The window keeps a reference to
    // the venue, which must outlive it.
    return AskZonePassword(ADMIN_ZONE) ? new cAdminDialog(app, VenueManagerOf(app).venue) : nullptr;
}
