// The server's icons and the launch client's picture, drawn at whatever size is asked for.
#include <QPainter>

#include "server/windows/dialogs.h"

namespace
{
struct T_ICON_LOOK
{
    T_SERVER_ICON calm, alert;
    const char*   letters;
    QRgb          colour;
};

// Each look serves two icons, which differ only in the alert's dot. An icon that isn't listed here
// comes out of DrawServerIcon empty.
constexpr T_ICON_LOOK ICON_LOOKS[] = {
    {ICON_CONSOLE, ICON_CONSOLE_ALERT, "GS", 0x46566B},
    {ICON_AS,      ICON_AS_ALERT,      "AS", 0x6B4BA8},
    {ICON_LB,      ICON_LB_ALERT,      "LB", 0x1B7F79},
    {ICON_BROWSER, ICON_BROWSER_ALERT, "MB", 0x2563B0},
    {ICON_VENUE,   ICON_VENUE_ALERT,   "LM", 0x2E7D32},
};

// Leaves its font and pen set on the painter. The height is in pixels, so that the letters scale
// with the picture and not with the screen's resolution.
void DrawBoldText(QPainter* painter, const QRectF& area, double height, const char* text)
{
    QFont font = painter->font();
    font.setBold(true);
    font.setPixelSize(int(height));
    painter->setFont(font);
    painter->setPen(Qt::white);
    painter->drawText(area, Qt::AlignCenter, text);
}

QPixmap DrawBadge(const T_ICON_LOOK& look, bool alert, int size)
{
    QPixmap pixmap(size, size);
    // A new pixmap's content is undefined, and the rounded corners stay uncovered.
    pixmap.fill(Qt::transparent);
    QPainter painter(&pixmap);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(look.colour));
    painter.drawRoundedRect(pixmap.rect(), size * 0.2, size * 0.2);
    DrawBoldText(&painter, pixmap.rect(), size * 0.5, look.letters);
    if (alert)
    {
        painter.setPen(QPen(Qt::white, size / 24.0));
        painter.setBrush(QColor(0xE5322D));
        // At size 64 the dot's centre is at 52.5 and 11.5 with a radius of 10.2, so it sits in the
        // upper right corner.
        painter.drawEllipse(QPointF(size * 0.82, size * 0.18), size * 0.16, size * 0.16);
    }
    return pixmap;
}

// Paints only the light squares; the background shows through as the dark ones. Odd rows start one
// column later, and the last square may reach beyond the band's right edge.
void DrawChequeredBand(QPainter* painter, const QRectF& band)
{
    constexpr int ROWS = 3;

    const double side = band.height() / ROWS;
    for (int row = 0; row < ROWS; ++row)
        for (int column = row % 2; column * side < band.width(); column += 2)
            painter->fillRect(QRectF(band.left() + column * side, band.top() + row * side, side, side), QColor(0xD8DDE3));
}
}

QIcon DrawServerIcon(T_SERVER_ICON icon)
{
    QIcon drawn;
    // Each size is drawn on its own, since a scaled badge would blur its letters.
    for (const T_ICON_LOOK& look : ICON_LOOKS)
        if (icon == look.calm || icon == look.alert)
            for (const int size : {16, 24, 32, 64})
                drawn.addPixmap(DrawBadge(look, icon == look.alert, size));
    return drawn;
}

void DrawLaunchClientPicture(QPainter* painter, const QRectF& area)
{
    QLinearGradient night(area.topLeft(), area.bottomLeft());
    night.setColorAt(0, QColor(0x1C2735));
    night.setColorAt(1, QColor(0x080B10));
    painter->fillRect(area, night);

    // All measures are twelfths of the height. At 1080 a unit is 90: the letters are 180 high and
    // centred at 450, and the band runs from 630 to 720.
    const double unit = area.height() / 12;
    DrawBoldText(painter, area.adjusted(0, 0, 0, -2 * unit), 2 * unit, "OBRENN");
    DrawChequeredBand(painter, {area.left(), area.top() + 7 * unit, area.width(), unit});
}
