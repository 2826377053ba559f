/*
 * Builds a dialog from a layout table and keeps it in step with a form that holds the state. Each
 * title and control registers a function through Show, which runs it at once and stores it;
 * Refresh runs them all again. What the user does goes to the form first, and the refresh then
 * shows what the form made of it. The stored functions and signal handlers refer to rows of the
 * table, so the table must outlive the dialog.
 */
#include "startup/config/config_dialog.h"

#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <QPushButton>
#include <QRadioButton>

#include "host/process/process.h"
#include "startup/launcher/launcher_settings.h"
#include "startup/launcher/version_check.h"

// In characters. With equal labels the controls of all groups stand under each other.
constexpr int WIDE_COMBO = 22, NARROW_COMBO = 14;
constexpr int WIDE_LABEL = 17, NARROW_LABEL = 11;

cConfigDialog::cConfigDialog(cConfigForm* form) : m_form(form)
{
    const T_CONFIG_LAYOUT& layout = GetConfigLayout(form->IsForDeveloper());
    Show([this, &layout] { setWindowTitle(TextOf(layout.title)); });

    auto* columns = new QHBoxLayout;
    for (const T_CONFIG_GROUP& group : layout.groups)
    {
        // A group may open the next column but not skip one: for columns 0, 0, 1 the third group
        // finds a count of 1 and adds the second column. After a gap itemAt would give null.
        if (group.column == columns->count())
            columns->addLayout(new QVBoxLayout);
        columns->itemAt(group.column)->layout()->addWidget(MakeGroup(group));
    }

    auto* buttons = new QHBoxLayout;
    buttons->addStretch();
    for (const T_CONFIG_ROW& row : layout.buttons)
        buttons->addWidget(MakeButton(row));

    auto* whole = new QVBoxLayout(this);
    whole->addLayout(columns);
    whole->addLayout(buttons);
    // The user can't resize the window, but it follows its contents when a refresh changes the
    // texts.
    whole->setSizeConstraint(QLayout::SetFixedSize);
    // Found by object name among the dialog's children, which the buttons become only when their
    // layout is added above. The first button of the table has to be a push button.
    findChild<QPushButton*>(QString::number(layout.buttons[0].control))->setDefault(true);
}

// --- Controls

QWidget* cConfigDialog::MakeGroup(const T_CONFIG_GROUP& group)
{
    auto* box  = new QGroupBox(this);
    auto* rows = new QFormLayout(box);
    Show([this, box, &group] { box->setTitle(TextOf(group.title)); });

    // Made at the first radio button, so that all of a group share one row.
    QHBoxLayout* radios = nullptr;
    for (const T_CONFIG_ROW& row : group.rows)
    {
        if (row.kind == ControlKind::Combo || row.kind == ControlKind::EditableCombo)
            AddCombo(rows, row);
        else if (row.kind != ControlKind::Radio)
            rows->addRow(MakeButton(row));
        else
        {
            if (!radios)
                rows->addRow(" ", radios = new QHBoxLayout);
            radios->addWidget(MakeButton(row));
        }
    }
    return box;
}

void cConfigDialog::AddCombo(QFormLayout* rows, const T_CONFIG_ROW& row)
{
    auto* label = new QLabel;
    auto* combo = new QComboBox;
    label->setMinimumWidth(fontMetrics().horizontalAdvance('n') * (m_form->IsForDeveloper() ? NARROW_LABEL : WIDE_LABEL));
    combo->setObjectName(QString::number(row.control));
    // The width comes from the set number of characters and not from the longest entry, so new
    // lists don't shift the layout.
    combo->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    combo->setMinimumContentsLength(row.control == CONFIG_ADAPTER ? WIDE_COMBO : NARROW_COMBO);
    rows->addRow(label, combo);

    // This signal comes only from a choice by the user. Setting the index in a refresh doesn't
    // raise it, so the two can't call each other endlessly.
    connect(combo, &QComboBox::activated, this, [this, &row](int index) { m_form->Choose(row.control, index); Refresh(); });
    if (row.kind == ControlKind::EditableCombo)
    {
        combo->setEditable(true);
        // Typed text is neither added to the list nor completed from it; it reaches the form as it
        // was typed.
        combo->setInsertPolicy(QComboBox::NoInsert);
        combo->setCompleter(nullptr);
        connect(combo->lineEdit(), &QLineEdit::editingFinished, this, [this, &row, field = combo->lineEdit()]
        {
            // Editing also finishes when the field just loses the focus. Without a change by the
            // user there is nothing to enter.
            if (!field->isModified())
                return;
            field->setModified(false);      // a message box takes the focus, and the editing finishes once more
            m_form->Enter(row.control, field->text().toStdString());
            Refresh();
        });
    }

    Show([this, label, combo, &row]
    {
        const T_CONFIG_LIST list = m_form->GetList(row.control);
        combo->clear();
        for (const std::string& choice : list.choices)
            combo->addItem(QString::fromStdString(choice));
        // Refilling the list loses the selection, so it is set afterwards, and the tool tip after
        // that, since it takes the current text.
        combo->setCurrentIndex(list.active);
        combo->setToolTip(combo->currentText());
        combo->setEnabled(m_form->IsEnabled(row.control));
        label->setEnabled(combo->isEnabled());
        label->setText(TextOf(row.label));
    });
}

QWidget* cConfigDialog::MakeButton(const T_CONFIG_ROW& row)
{
    QAbstractButton* button = nullptr;
    switch (row.kind)
    {
    case ControlKind::CheckBox: button = new QCheckBox; break;
    case ControlKind::Radio:    button = new QRadioButton; break;
    default:                    button = new QPushButton; break;
    }
    button->setObjectName(QString::number(row.control));
    // Raised by a click but not by setChecked, so a refresh presses nothing. A check box toggles
    // itself first; the refresh after Press then sets it to the form's state.
    connect(button, &QAbstractButton::clicked, this, [this, &row] { Press(row.control); });
    Show([this, button, &row]
    {
        button->setText(TextOf(row.label));
        button->setChecked(m_form->IsChecked(row.control));
        button->setEnabled(m_form->IsEnabled(row.control));
    });
    return button;
}

// In a field it ends the typing. Nothing is launched by it, least of all after a text that was refused.
void cConfigDialog::keyPressEvent(QKeyEvent* event)
{
    const auto* combo   = qobject_cast<QComboBox*>(focusWidget());
    const bool  isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    // QDialog would answer Enter by clicking the default button, so the key is kept from it while
    // an editable combo box has the focus.
    if (!isEnter || !combo || !combo->isEditable())
        QDialog::keyPressEvent(event);
}

void cConfigDialog::Press(T_CONFIG_CONTROL control)
{
    switch (control)
    {
    case CONFIG_LAUNCH:
    case CONFIG_OK:
        WriteLauncherSettings();
        // The result tells whether to launch, not whether settings were written: OK writes them
        // too, yet ends as Rejected.
        return done(control == CONFIG_LAUNCH ? Accepted : Rejected);
    case CONFIG_CANCEL:
        return reject();
    case CONFIG_CHECK_NOW:
        // Closes the dialog without writing the settings when the check returns true; otherwise it
        // stays open.
        if (CheckOnlineVersion(false))
            reject();
        return;
    default:
        m_form->Click(control);
        // Shows everything anew, since one click may change the state of other controls.
        return Refresh();
    }
}

// --- Showing the form

void cConfigDialog::Show(std::function<void()> part)
{
    part();
    m_parts.push_back(std::move(part));
}

void cConfigDialog::Refresh()
{
    // In the order in which they were registered. A part must not call Show, which would grow the
    // vector during this loop.
    for (const auto& part : m_parts)
        part();
}

// In English where the dialog doesn't speak the language.
const char* cConfigDialog::TextOf(const T_CONFIG_LABEL& label) const
{
    // An index beyond the texts falls back to text 0: with 5 texts, language 6 gives the first. A
    // negative one does too, as it turns into a huge size_t.
    const auto language = static_cast<size_t>(LauncherSettings.languages.active);
    return label.texts[m_form->IsForDeveloper() || language >= std::size(label.texts) ? 0 : language];
}

// --- Message boxes

static MessageAnswer ShowBox(const char* title, const char* text, MessageButtons buttons, MessageIcon icon)
{
    const bool  asks    = buttons == MessageButtons::YesNo;
    const auto  sign    = asks ? QMessageBox::Question : icon == MessageIcon::Error ? QMessageBox::Critical : QMessageBox::Information;
    const auto  answers = asks ? QMessageBox::Yes | QMessageBox::No : QMessageBox::StandardButtons(QMessageBox::Ok);
    QMessageBox box(sign, title, text, answers, QApplication::activeWindow());
    // Otherwise Qt guesses the format, and a text that looks like markup would be shown as such.
    box.setTextFormat(Qt::PlainText);
    // Whatever ends a question other than Yes, such as closing the box, counts as No.
    const bool isYes = box.exec() == QMessageBox::Yes;
    return !asks ? MessageAnswer::Ok : isYes ? MessageAnswer::Yes : MessageAnswer::No;
}

// From then on message boxes are Qt widgets, which need a QApplication to exist when one is shown.
void UseDialogsForMessageBoxes()
{
    SetMessageBoxFunction(ShowBox);
}
