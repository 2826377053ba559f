/*
 * Builds the numbered controls, layouts, row lists and small dialogs from which the venue's
 * windows are put together. ShowChoices and cRowList::Show compare what is shown with what is
 * wanted and rebuild on a difference, so a window can call them again at each refresh without
 * disturbing the operator. A cFormDialog takes its fields through form first and gets its buttons
 * in Run, as AskZonePassword does.
 */
#include "server/windows/venue/controls.h"

#include <QCollator>
#include <QHeaderView>
#include <QWheelEvent>
#include <algorithm>

#include "host/process/process.h"

namespace
{
constexpr int FORM_WIDTH   = 340;       // pixels
constexpr int TITLE_MARGIN = 16;

// Indexed by T_SIMULATOR_OPTION, so the rows must keep that order, with English before French as
// Translated takes them. A row too few still compiles and leaves null labels at the end.
constexpr const char* OPTION_LABELS[SIM_OPTION_COUNT][2] = {
    {"Category", "Catégorie"},     {"Track", "Circuit"},         {"Vehicle", "Véhicule"},  {"Skin", "Couleur"},
    {"Game Mode", "Mode de jeu"},  {"Difficulty", "Difficulté"}, {"Laps", "Tours"},        {"AI", "IA"},
    {"ASR", "ASR"},                {"ABS", "ABS"},               {"ESP", "ESP"},           {"ASC", "ASC"},
    {"View", "Vue"},               {"Checkpoints", "Points de passage"},                   {"Damages", "Dégâts"},
    {"Respawn", "Remise en piste"}, {"Manual gearbox", "Boîte manuelle"},                  {"Manual clutch", "Embrayage manuel"},
    {"Motion", "Mouvement"},
};

// Only an open list turns with the mouse wheel. Otherwise whoever scrolls past a panel would change its player, and take his time.
class cSteadyList : public QComboBox
{
    // Ignoring the event hands it on to the parent widget, so the area around the list can still
    // scroll.
    void wheelEvent(QWheelEvent* event) override { event->ignore(); }
};

QStringList Texts(const T_CHOICES& choices)
{
    QStringList texts;
    for (const std::string& choice : choices)
        texts.append(choice.c_str());
    return texts;
}
}

const char* OptionLabel(T_SIMULATOR_OPTION option)
{
    return Translated(OPTION_LABELS[option][0], OPTION_LABELS[option][1]);
}

QString Literally(const std::string& name)
{
    // Qt draws a doubled ampersand as one: "Red & Blue" becomes "Red && Blue" and is read as "Red
    // & Blue".
    return QString(name.c_str()).replace("&", "&&");
}

QPushButton* MakeButton(uint32_t number, const char* text, T_ACTION pressed)
{
    auto* button = Numbered(number, new QPushButton(text));
    button->setAutoDefault(true);       // Return presses the one with the focus
    // The connection lasts as long as the button, so whatever the action refers to must live as
    // long too.
    QObject::connect(button, &QPushButton::clicked, std::move(pressed));
    return button;
}

QCheckBox* MakeBox(uint32_t number, const QString& text, bool checked, T_ON_CHOICE clicked)
{
    auto* box = Numbered(number, new QCheckBox(text));
    box->setChecked(checked);
    // setChecked doesn't emit clicked, as it would toggled, so refreshing a box doesn't write its
    // value back. The callback gets 1 for ticked and 0 for not.
    QObject::connect(box, &QCheckBox::clicked, [=](bool on) { clicked(on); });
    return box;
}

QComboBox* MakeList(uint32_t number, const T_CHOICES& choices, uint32_t current, T_ON_CHOICE chosen)
{
    QComboBox* list = Numbered(number, new cSteadyList);
    list->setSizeAdjustPolicy(QComboBox::AdjustToContents);
    ShowChoices(list, choices, current);
    // Calling an empty std::function throws, so a list without a callback stays unconnected. The
    // activated signal comes from the operator's pick, not from setCurrentIndex, and also when he
    // picks the same entry again.
    if (chosen)
        QObject::connect(list, &QComboBox::activated, [=](int entry) { chosen(uint32_t(entry)); });
    return list;
}

QLineEdit* MakePasswordField(uint32_t number)
{
    auto* field = Numbered(number, new QLineEdit);
    field->setEchoMode(QLineEdit::Password);
    return field;
}

QGroupBox* MakeGroup(const char* title, QLayout* content)
{
    auto* group = new QGroupBox(title);
    group->setLayout(content);
    return group;
}

QBoxLayout* MakeRow(std::initializer_list<QWidget*> widgets)
{
    auto* row = new QHBoxLayout;
    // The widgets have no parent yet; they get one, which then deletes them, once the row is part
    // of a widget's layout.
    for (QWidget* widget : widgets)
        row->addWidget(widget);
    return row;
}

QBoxLayout* MakeColumn(QWidget* top, QLayout* bottom)
{
    auto* column = new QVBoxLayout;
    column->addWidget(top);
    column->addLayout(bottom);
    return column;
}

void ShowChoices(QComboBox* list, const T_CHOICES& choices, uint32_t current)
{
    QStringList shown;
    for (int entry = 0; entry < list->count(); ++entry)
        shown.append(list->itemText(entry));
    if (const QStringList texts = Texts(choices); texts != shown)
    {
        list->clear();
        list->addItems(texts);
        list->setMinimumWidth(list->sizeHint().width());    // its own minimum is still that of its first entries
    }
    // Compared while still unsigned: with 3 choices, a current of 2 selects the last entry, and 5
    // becomes -1, which leaves the list blank. This also corrects the entry that Qt selects by
    // itself after a refill.
    if (const int entry = current < choices.size() ? int(current) : -1; entry != list->currentIndex())
        list->setCurrentIndex(entry);
}

// --- Rows

cRowList::cRowList(uint32_t number, const std::vector<T_COLUMN>& columns, SelectionMode mode)
{
    Numbered(number, this);
    setRootIsDecorated(false);
    setAllColumnsShowFocus(true);
    setAlternatingRowColors(true);
    setSelectionMode(mode);
    header()->setSectionsMovable(false);
    setColumnCount(int(columns.size()));
    for (int column = 0; column < columnCount(); ++column)
    {
        const QString title = columns[column].title.c_str();
        headerItem()->setText(column, title);
        // The title is kept readable in both languages: a width of 70 with a title 60 pixels wide
        // gives 76, with one of 40 it stays 70.
        setColumnWidth(column, std::max(columns[column].width, fontMetrics().horizontalAdvance(title) + TITLE_MARGIN));
    }
}

void cRowList::Show(const std::vector<T_ROW>& rows)
{
    // The same keys in the same order mean that the items can stay, and with them selection, focus
    // and scroll position. A key added, gone or moved rebuilds the whole list.
    if (!std::ranges::equal(rows, m_keys, {}, &T_ROW::key))
    {
        // Read before clear(), because Selected() pairs the items with m_keys by position.
        const std::vector<uintptr_t> selected = Selected();
        clear();
        m_keys.clear();
        for (const T_ROW& row : rows)
        {
            m_keys.push_back(row.key);
            (new QTreeWidgetItem(this))->setSelected(std::ranges::count(selected, row.key));
        }
    }
    // Done in both cases, since texts such as a state or a time change while the keys don't. Cells
    // that a row doesn't give keep their former text.
    for (size_t row = 0; row < rows.size(); ++row)
        for (size_t column = 0; column < rows[row].cells.size(); ++column)
            topLevelItem(int(row))->setText(int(column), rows[row].cells[column].c_str());
}

// Where a reader looks for them: by bytes, "Élodie" would follow "Zoe".
void cRowList::ShowSorted(std::vector<T_ROW> rows)
{
    QCollator order(QLocale(Translated("en", "fr")));
    order.setCaseSensitivity(Qt::CaseInsensitive);
    // Stable, so that rows with equal names keep the caller's order and don't change places
    // between refreshes. A row needs at least one cell here.
    std::ranges::stable_sort(rows, order, [](const T_ROW& row) { return QString(row.cells[0].c_str()); });
    Show(rows);
}

// Afterwards, since the action may delete the row that is being clicked.
void cRowList::OnActivated(T_ACTION action)
{
    connect(this, &QAbstractItemView::activated, this, std::move(action), Qt::QueuedConnection);
}

std::vector<uintptr_t> cRowList::Selected() const
{
    std::vector<uintptr_t> keys;
    for (size_t row = 0; row < m_keys.size(); ++row)
        if (topLevelItem(int(row))->isSelected())
            keys.push_back(m_keys[row]);
    return keys;
}

std::optional<uintptr_t> cRowList::OnlySelected() const
{
    const std::vector<uintptr_t> keys = Selected();
    // Several selected rows count as none, so that an action meant for one record doesn't pick one
    // of them by itself.
    return keys.size() == 1 ? std::optional(keys[0]) : std::nullopt;
}

// --- Small dialogs

cFormDialog::cFormDialog(QWidget* owner, const char* title) : QDialog(owner)
{
    setWindowTitle(title);
    setMinimumWidth(FORM_WIDTH);
    (new QVBoxLayout(this))->addLayout(form);
}

// The buttons are made last, so that the first field has the focus.
bool cFormDialog::Run(bool mayAccept)
{
    QPushButton* ok      = MakeButton(1, "OK", [this] { accept(); });
    QBoxLayout*  buttons = MakeRow({ok, MakeButton(2, Translated("Cancel", "Annuler"), [this] { reject(); })});
    buttons->insertStretch(0);
    // The cast holds because the constructor installed a QVBoxLayout.
    static_cast<QBoxLayout*>(layout())->addLayout(buttons);
    ok->setEnabled(mayAccept);
    ok->setDefault(true);
    // Escape and closing the window count as Cancel.
    return exec() == Accepted;
}

bool AskZonePassword(const T_ZONE& zone)
{
    cFormDialog dialog(nullptr, Translated("Secured Zone", "Zone Sécurisée"));
    QLineEdit*  password = MakePasswordField(1108);
    dialog.form->addRow(Translated("Password", "Mot de passe"), password);
    if (!dialog.Run())
        return false;
    const bool matches = CheckZonePassword(zone, password->text().toStdString());
    // Cancel has already returned without a message; this one tells a wrong password apart from
    // it.
    if (!matches)
        ShowMessageBox(GetServerText(TEXT_ERROR), GetServerText(TEXT_BAD_PASSWORD), MessageButtons::Ok, MessageIcon::Error);
    return matches;
}
