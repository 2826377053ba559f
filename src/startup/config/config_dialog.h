// The window of a configuration form. Each control has its number as its object name.
#pragma once

#include <QDialog>
#include <functional>
#include <vector>

#include "startup/config/config_layout.h"

class QFormLayout;

// Accepted: its user chose "Launch". It has written the settings unless he cancelled.
class cConfigDialog : public QDialog
{
public:
    explicit cConfigDialog(cConfigForm* form);

private:
    void        keyPressEvent(QKeyEvent* event) override;
    QWidget*    MakeGroup(const T_CONFIG_GROUP& group);
    void        AddCombo(QFormLayout* rows, const T_CONFIG_ROW& row);
    QWidget*    MakeButton(const T_CONFIG_ROW& row);
    void        Press(T_CONFIG_CONTROL control);
    void        Show(std::function<void()> part);
    void        Refresh();
    const char* TextOf(const T_CONFIG_LABEL& label) const;

    cConfigForm*                       m_form;
    std::vector<std::function<void()>> m_parts;     // each shows one thing as the form has it now
};

void UseDialogsForMessageBoxes();
