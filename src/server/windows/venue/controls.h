// What the venue's windows are made of. A control calls back only when the operator changes it, never when it is filled.
#pragma once

#include <QBoxLayout>
#include <QCheckBox>
#include <QComboBox>
#include <QDialog>
#include <QFormLayout>
#include <QGroupBox>
#include <QLineEdit>
#include <QPushButton>
#include <QTreeWidget>
#include <functional>

#include "server/launch_manager/panel.h"
#include "server/launch_manager/passwords.h"
#include "server/windows/dialogs.h"

using T_ACTION    = std::function<void()>;
using T_ON_CHOICE = std::function<void(uint32_t)>;

const char* OptionLabel(T_SIMULATOR_OPTION option);
QString     Literally(const std::string& name);     // for a title or a box, where "&" would mark a key

QPushButton* MakeButton(uint32_t number, const char* text, T_ACTION pressed);
QCheckBox*   MakeBox(uint32_t number, const QString& text, bool checked, T_ON_CHOICE clicked);
QComboBox*   MakeList(uint32_t number, const T_CHOICES& choices, uint32_t current, T_ON_CHOICE chosen = {});
QLineEdit*   MakePasswordField(uint32_t number);
QGroupBox*   MakeGroup(const char* title, QLayout* content);
QBoxLayout*  MakeRow(std::initializer_list<QWidget*> widgets);
QBoxLayout*  MakeColumn(QWidget* top, QLayout* bottom);

// A list that is open stays as it is, unless something has changed. A position beyond it selects nothing.
void ShowChoices(QComboBox* list, const T_CHOICES& choices, uint32_t current);

// Rows of texts. Each has a key, by which it stays selected when others come and go.
class cRowList : public QTreeWidget
{
public:
    struct T_COLUMN
    {
        std::string title;
        int         width;      // pixels, at least
    };

    struct T_ROW
    {
        uintptr_t key;
        T_CHOICES cells;
    };

    cRowList(uint32_t number, const std::vector<T_COLUMN>& columns, SelectionMode mode = ExtendedSelection);

    void Show(const std::vector<T_ROW>& rows);
    void ShowSorted(std::vector<T_ROW> rows);       // by the first column
    void OnActivated(T_ACTION action);              // a double click, or Return

    std::vector<uintptr_t>   Selected() const;      // in the order of the rows
    std::optional<uintptr_t> OnlySelected() const;

private:
    std::vector<uintptr_t> m_keys;
};

// Labelled fields above OK and Cancel.
class cFormDialog : public QDialog
{
public:
    cFormDialog(QWidget* owner, const char* title);

    bool Run(bool mayAccept = true);        // once; true for OK

    QFormLayout* const form = new QFormLayout;
};

bool AskZonePassword(const T_ZONE& zone);           // there is no second try
