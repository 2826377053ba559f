// The operator's window: a panel for each simulator, the multiplayer panel beside them, and the dialog that sells time.
#include <QLabel>
#include <QScreen>
#include <QScrollArea>
#include <QScrollBar>

#include "server/launch_manager/players.h"
#include "server/launch_manager/venue_manager.h"
#include "server/windows/venue/panels.h"

namespace
{
constexpr int PANELS_IN_A_ROW = 4;

// Of the formula that is chosen.
QLabel* MakePriceLabel(const QComboBox* formula, const T_CATALOGUE& catalogue, const T_OFFER& offer)
{
    auto*      label = new QLabel;
    const auto show  = [&, label](int entry)
    {
        if (entry >= 0)
        {
            const auto& session = catalogue.sessionTypes[offer.formulas[size_t(entry)]];
            label->setText(QString("%1 %2").arg(session.price).arg(GetServerText(TEXT_CURRENCY)));
        }
    };
    QObject::connect(formula, &QComboBox::currentIndexChanged, label, show);
    show(formula->currentIndex());
    return label;
}

std::optional<T_SALE> RunPlayerDialog(QWidget* owner, const T_CATALOGUE& catalogue, const T_OFFER& offer)
{
    cFormDialog dialog(owner, Translated("Player", "Joueur"));
    auto*       nickname = Numbered(1155, new QLineEdit(offer.nickname.c_str()));
    nickname->setPlaceholderText(GetServerText(TEXT_ENTER_NICKNAME));
    nickname->setEnabled(offer.nickname.empty());
    if (offer.nickname.empty())
        nickname->setMaxLength(NICKNAME_LENGTH);

    T_CHOICES names;
    for (const uint32_t formula : offer.formulas)
        names.push_back(catalogue.sessionTypes[formula].name);
    QComboBox* formula = MakeList(1169, names, 0);

    dialog.form->addRow(GetServerText(TEXT_PLAYER_NAME), nickname);
    dialog.form->addRow(GetServerText(TEXT_SESSION_TYPE), formula);
    dialog.form->addRow(GetServerText(TEXT_PRICE), MakePriceLabel(formula, catalogue, offer));
    if (!dialog.Run(!names.empty()))
        return std::nullopt;
    return T_SALE{nickname->text().trimmed().toStdString(), offer.formulas[size_t(formula->currentIndex())]};
}

class cRemoteControl : public cMainDialog
{
public:
    cRemoteControl(MarvaneApp& app, T_VENUE& venue);

    void Show()
    {
        // A button that is disabled passes the keyboard on to the next control, which may be another customer's, and scrolls there:
        // the next click would be his, too.
        const QPoint   place = m_simulators->widget()->pos();
        const QWidget* used  = focusWidget();
        const auto     owner = std::ranges::find_if(m_panels, [used](const cPanel* panel) { return panel->isAncestorOf(used); });
        for (cPanel* panel : m_panels)
            panel->Show();
        if (owner != m_panels.end() && !(*owner)->isAncestorOf(focusWidget()))
            (*owner)->setFocus();
        m_simulators->horizontalScrollBar()->setValue(-place.x());
        m_simulators->verticalScrollBar()->setValue(-place.y());
    }

private:
    QWidget* MakeSimulatorPanels(T_VENUE& venue);
    void     FitScreen(const QSize& wanted);

    // Filled before any layout measures it.
    cPanel* Adopt(cPanel* panel)
    {
        panel->Show();
        return m_panels.emplace_back(panel);
    }

    std::vector<cPanel*> m_panels;
    QScrollArea*         m_simulators = new QScrollArea;
};

// On a screen that is too small for them the simulators scroll; the rest stays in sight.
cRemoteControl::cRemoteControl(MarvaneApp& app, T_VENUE& venue) : cMainDialog(app, "Remote Control")
{
    m_simulators->setFrameShape(QFrame::NoFrame);
    m_simulators->setFocusPolicy(Qt::NoFocus);
    m_simulators->setWidgetResizable(true);
    m_simulators->setWidget(MakeSimulatorPanels(venue));
    cPanel* multiplayer = Adopt(new cMultiplayerPanel(venue, [this] { Show(); }));
    QBoxLayout* row     = MakeRow({m_simulators, multiplayer});
    row->setStretch(0, 1);
    setLayout(row);

    // With room for either scroll bar, so that the one for a narrow screen doesn't cover the lowest buttons.
    const QSize panels = m_simulators->widget()->sizeHint(), side = multiplayer->sizeHint();
    const int   bar    = m_simulators->verticalScrollBar()->sizeHint().width();
    const QSize content(panels.width() + bar + row->spacing() + side.width(), std::max(panels.height() + bar, side.height()));
    FitScreen(content.grownBy(row->contentsMargins()));
}

// How high a title bar is, only the desktop knows: it also finds the room for a window that may be too large with one.
void cRemoteControl::FitScreen(const QSize& wanted)
{
    constexpr int HIGHEST_FRAME = 60;

    const QSize available = screen()->availableSize();
    resize(wanted.boundedTo(available));
    if (wanted.width() > available.width() || wanted.height() + HIGHEST_FRAME > available.height())
        setWindowState(Qt::WindowMaximized);
}

QWidget* cRemoteControl::MakeSimulatorPanels(T_VENUE& venue)
{
    auto* area = new QWidget;
    auto* grid = new QGridLayout(area);
    grid->setContentsMargins({});
    for (cSimulatorSlot& slot : venue.Panels())
        grid->addWidget(Adopt(new cSimulatorPanel(venue, slot, [this] { Show(); })), int(slot.number) / PANELS_IN_A_ROW,
                        int(slot.number) % PANELS_IN_A_ROW);
    if (venue.panelCount == 0)
        grid->addWidget(new QLabel(Translated("No simulator is known yet.\nThe director detects them.",
                                              "Aucun simulateur n'est connu.\nLa direction les détecte.")));
    grid->setRowStretch(grid->rowCount(), 1);
    return area;
}
}

QWidget* MakeRemoteControl(MarvaneApp& app)
{
    cVenueManager& manager = VenueManagerOf(app);
    T_VENUE&       venue   = manager.venue;
    OpenPanels(venue);
    auto* window = new cRemoteControl(app, venue);
    manager.StartRefresh({.show    = [window] { window->Show(); },
                          .askSale = [window, &venue](const T_OFFER& offer) { return RunPlayerDialog(window, venue.catalogue, offer); }});
    return window;
}
