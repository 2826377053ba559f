/*
 * Lets the operator edit one simulator type, session type or cabinet in a modal form. Each
 * function fills its fields from the object, runs the form, and writes back only after it was
 * accepted; false means that the object is unchanged. Types are referred to by their index in the
 * catalogue, so the catalogue must keep its order while a form is open.
 */
#include "server/windows/venue/catalogue_dialogs.h"

#include <QLabel>
#include <QRegularExpressionValidator>
#include <algorithm>

#include "server/launch_manager/director.h"
#include "server/windows/venue/controls.h"

namespace
{
constexpr size_t MOST_DURATION_ROWS = 5;

// The name is selected, so that typing replaces it.
QLineEdit* MakeNameField(uint32_t number, const std::string& name, int characters)
{
    auto* field = Numbered(number, new QLineEdit(name.c_str()));
    field->setMaxLength(characters);
    field->selectAll();
    return field;
}

// The validator lets through digits alone and also an empty field, which toUInt() reads as 0. With
// the 9 digits used for a price, the largest value is 999999999, which fits into 32 bits.
QLineEdit* MakeNumberField(uint32_t number, uint32_t value, int digits)
{
    auto* field = Numbered(number, new QLineEdit(QString::number(value)));
    field->setValidator(new QRegularExpressionValidator(QRegularExpression(QString("[0-9]{0,%1}").arg(digits)), field));
    return field;
}

// One name for each type, in the catalogue's order, so that a list's entry is the type's index.
T_CHOICES TypeNames(const T_CATALOGUE& catalogue)
{
    T_CHOICES names;
    for (const cSimulatorType& type : catalogue.simulatorTypes)
        names.push_back(type.name);
    return names;
}
}

bool EditSimulatorType(QWidget* owner, cSimulatorType* type)
{
    cFormDialog dialog(owner, Translated("Simulator Type", "Type de Simulateur"));
    QLineEdit*  name       = MakeNameField(1132, type->name, 63);
    QComboBox*  technology = MakeList(1600, {std::begin(TECHNOLOGY_NAMES), std::end(TECHNOLOGY_NAMES)}, type->technology);
    QComboBox*  intensity  = MakeList(1173, NumberChoices(0, MAX_DEMO_INTENSITY), type->demoIntensity);
    dialog.form->addRow(Translated("Name", "Nom"), name);
    dialog.form->addRow(GetServerText(TEXT_TECHNOLOGY), technology);
    dialog.form->addRow(Translated("Motion in demos", "Mouvement en démo"), intensity);
    if (!dialog.Run())
        return false;
    type->name          = name->text().toStdString();
    // The index is -1 when nothing is chosen; that becomes 0.
    type->technology    = uint32_t(std::max(technology->currentIndex(), 0));
    type->demoIntensity = uint32_t(std::max(intensity->currentIndex(), 0));
    return true;
}

// Each row gives its minutes to the type that is chosen in it; the last one for a type holds.
bool EditSessionType(QWidget* owner, const T_CATALOGUE& catalogue, cSessionType* formula)
{
    cFormDialog dialog(owner, GetServerText(TEXT_SESSION));
    QLineEdit*  name  = MakeNameField(1131, formula->name, 127);
    QLineEdit*  price = MakeNumberField(1130, formula->price, 9);
    dialog.form->addRow(Translated("Name", "Nom"), name);
    dialog.form->addRow(GetServerText(TEXT_PRICE), MakeRow({price, new QLabel(GetServerText(TEXT_CURRENCY))}));

    std::vector<std::pair<QComboBox*, QLineEdit*>> rows;
    // Row n starts with type n and its duration. Durations are kept in seconds and shown in whole
    // minutes: 5400 appears as 90, and is multiplied by 60 again on the way back.
    for (uint32_t row = 0; row < std::min(catalogue.simulatorTypes.size(), MOST_DURATION_ROWS); ++row)
    {
        rows.emplace_back(MakeList(1600 + row, TypeNames(catalogue), row), MakeNumberField(1610 + row, formula->durations[row] / 60, 5));
        dialog.form->addRow(rows.back().first, MakeRow({rows.back().second, new QLabel("mn")}));
    }
    if (!dialog.Run())
        return false;

    formula->name  = name->text().toStdString();
    formula->price = price->text().toUInt();
    // Goes from top to bottom, which lets the last row for a type win. A type that no row names
    // keeps its duration.
    for (const auto& [type, minutes] : rows)
        if (type->currentIndex() >= 0)
            formula->durations[size_t(type->currentIndex())] = minutes->text().toUInt() * 60;
    return true;
}

bool EditCabinet(QWidget* owner, const T_VENUE& venue, cCabinet* cabinet)
{
    cFormDialog dialog(owner, Translated("Simulator", "Simulateur"));
    QComboBox*  type = MakeList(1600, TypeNames(venue.catalogue), cabinet->type);
    dialog.form->addRow(GetServerText(TEXT_SIMULATOR_TYPE), type);

    uint32_t number     = 1175;
    // The boxes write into this copy, so that Cancel leaves the cabinet's own categories alone.
    auto     categories = cabinet->categories;
    for (const cCategory& category : venue.catalogue.categories)
    {
        // The id is copied because the function is called while the form runs, after this loop has
        // ended. The copy of the categories is still alive then.
        const auto offer = [&categories, id = category.id](uint32_t on) { categories[id] = on; };
        QCheckBox* box   = MakeBox(number, Literally(category.name), cabinet->Offers(category), offer);
        box->setEnabled(MayOfferCategory(venue, *cabinet, category));
        // Only the first box gets the label. The number goes up here, after the box was made with
        // it.
        dialog.form->addRow(number++ == 1175 ? Translated("Categories", "Catégories") : "", box);
    }
    if (!dialog.Run())
        return false;
    // Without a chosen type, the cabinet keeps the one it has.
    if (type->currentIndex() >= 0)
        cabinet->type = uint32_t(type->currentIndex());
    cabinet->categories = categories;
    return true;
}
