// Shows one box and ends with its answer.
#include <SDL2/SDL.h>
#include <signal.h>
#include <sys/prctl.h>

#include <algorithm>
#include <cstdlib>
#include <string>
#include <vector>

#include "host/box/font.h"
#include "host/process/box_program.h"

#include <SDL2/SDL_syswm.h>     // last, since the X library defines names such as None
#include <X11/Xatom.h>

namespace
{
constexpr SDL_Color PAPER = {0xF4, 0xF4, 0xF2, 255}, INK = {0x22, 0x26, 0x2A, 255}, FOOT = {0xE4, 0xE5, 0xE4, 255}, WHITE = {255, 255, 255, 255},
                    EDGE = {0x9A, 0x9E, 0xA2, 255}, CHOSEN = {0x2B, 0x5C, 0x8A, 255};

struct T_SIGN
{
    SDL_Color colour;
    char32_t  letter;
};
// A kind beyond the last entry shows the last sign, since main caps it.
constexpr T_SIGN SIGNS[] = {{CHOSEN, 'i'}, {CHOSEN, 'i'}, {{0xD0, 0x8A, 0x00, 255}, '!'}, {{0xB8, 0x2E, 0x2A, 255}, '!'}};       // by MessageIcon

// Sizes for a screen of 1080 lines, or as many columns when it stands upright.
constexpr int TEXT_SIZE = 15, SIGN_SIZE = 24, DISC_SIZE = 48, SIGN = 36, MARGIN = 20, TEXT_WIDTH = 520, BUTTON_WIDTH = 96,
              BUTTON_HEIGHT = 30, GAP = 10;

int ChooseScale()
{
    SDL_DisplayMode mode;
    // Whole steps only, so that edges stay sharp: 1080 and 1440 lines give 1, 1800 and 2160 give
    // 2, 2880 gives 3. Below 720 the division gives 0, which is raised to 1, as is a screen whose
    // mode can't be read.
    return SDL_GetDesktopDisplayMode(0, &mode) == 0 ? std::max(1, (std::min(mode.w, mode.h) + 360) / 1080) : 1;
}

class cBox
{
public:
    cBox(Window owner, const T_SIGN& sign, const char* title, const char* text, std::vector<std::string> buttons);
    size_t Ask();       // the number of the chosen button

private:
    enum class Outcome { Open, Answered };

    int     Scaled(int size) const { return size * m_scale; }
    void    BelongTo(Window owner);
    void    PlaceButtons();
    void    Fill(const SDL_Rect& area, SDL_Color colour);
    void    DrawSign();
    void    DrawButton(size_t number);
    void    Draw();
    size_t  ButtonAt(int x, int y) const;
    Outcome OnKey(SDL_Keycode key);
    Outcome OnEvent(const SDL_Event& event);

    // Members are made in this order, and later ones need earlier ones: the fonts take their size
    // from the scale, and the lines are wrapped with the font.
    const int                m_scale = ChooseScale();
    const cBoxFont           m_font{TEXT_SIZE * m_scale}, m_signFont{SIGN_SIZE * m_scale}, m_discFont{DISC_SIZE * m_scale};
    const T_SIGN             m_sign;
    std::vector<std::string> m_lines, m_buttons;
    std::vector<SDL_Rect>    m_places;          // of the buttons
    int                      m_width = 0, m_height = 0;
    // Enter alone picks the first button. SIZE_MAX is no button's number, so a release without a
    // press before it answers nothing.
    size_t                   m_chosen = 0, m_pressed = SIZE_MAX;
    SDL_Window*              m_window = nullptr;
};

cBox::cBox(Window owner, const T_SIGN& sign, const char* title, const char* text, std::vector<std::string> buttons)
    : m_sign(sign), m_lines(m_font.Wrap(text, Scaled(TEXT_WIDTH))), m_buttons(std::move(buttons))
{
    int widest = 0;
    for (const std::string& line : m_lines)
        widest = std::max(widest, m_font.Width(line));
    const int height = std::max(static_cast<int>(m_lines.size()) * m_font.LineHeight(), Scaled(SIGN));
    const int needed = static_cast<int>(m_buttons.size()) * Scaled(BUTTON_WIDTH + GAP);
    // At scale 1, a text 300 wide needs 3 * 20 + 36 + 300 = 396, and one button 106 + 40 = 146, so
    // the text decides. Four buttons need 464 and widen the box.
    m_width          = std::max(Scaled(3 * MARGIN + SIGN) + widest, needed + Scaled(2 * MARGIN));
    m_height         = Scaled(2 * MARGIN) + height + Scaled(BUTTON_HEIGHT + 2 * GAP);
    PlaceButtons();
    // Hidden until Ask, so that BelongTo can set its properties before the window manager sees the
    // window.
    m_window = SDL_CreateWindow(title, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, m_width, m_height,
                                SDL_WINDOW_ALWAYS_ON_TOP | SDL_WINDOW_HIDDEN);
    BelongTo(owner);
}

// A click on the owner's window then brings up the box, and gives it the keyboard.
void cBox::BelongTo(Window owner)
{
    SDL_SysWMinfo system;
    SDL_VERSION(&system.version);
    // Window numbers and these properties mean something only to X11; elsewhere the box stands on
    // its own. The version has to be filled in before SDL answers.
    if (owner == 0 || !SDL_GetWindowWMInfo(m_window, &system) || system.subsystem != SDL_SYSWM_X11)
        return;
    Display* const display = system.info.x11.display;
    const Atom     modal   = XInternAtom(display, "_NET_WM_STATE_MODAL", false);
    XSetTransientForHint(display, system.info.x11.window, owner);
    // Appending keeps the states that are already set, such as staying on top. Xlib reads 32-bit
    // items as an array of longs, which is what an Atom is, also where a long has 64 bits.
    XChangeProperty(display, system.info.x11.window, XInternAtom(display, "_NET_WM_STATE", false), XA_ATOM, 32, PropModeAppend,
                    reinterpret_cast<const unsigned char*>(&modal), 1);
}

void cBox::PlaceButtons()
{
    const int width = Scaled(BUTTON_WIDTH), step = width + Scaled(GAP);
    // Each step holds a gap behind its button, and the last gap isn't wanted, hence the one added
    // back. One button in a box 396 wide starts at 396 - 20 + 10 - 106 = 280 and ends at 376, a
    // margin from the edge.
    int       x     = m_width - Scaled(MARGIN) + Scaled(GAP) - static_cast<int>(m_buttons.size()) * step;
    for (size_t i = 0; i < m_buttons.size(); ++i, x += step)
        m_places.push_back({x, m_height - Scaled(BUTTON_HEIGHT + GAP), width, Scaled(BUTTON_HEIGHT)});
}

// --- Drawing

void cBox::Fill(const SDL_Rect& area, SDL_Color colour)
{
    SDL_Surface* surface = SDL_GetWindowSurface(m_window);
    SDL_FillRect(surface, &area, SDL_MapRGB(surface->format, colour.r, colour.g, colour.b));
}

void cBox::DrawSign()
{
    constexpr char32_t DISC   = U'\u25CF';
    const SDL_Point    middle = {Scaled(MARGIN + SIGN / 2), Scaled(MARGIN + SIGN / 2)};
    SDL_Surface*       target = SDL_GetWindowSurface(m_window);
    m_discFont.DrawSign(target, middle, DISC, m_sign.colour);
    m_signFont.DrawSign(target, middle, m_sign.letter, WHITE);
}

void cBox::DrawButton(size_t number)
{
    const SDL_Rect& place  = m_places[number];
    const bool      chosen = number == m_chosen;
    const int       edge   = m_scale;
    // The chosen button stays filled; the others are filled with the edge colour and then covered
    // with white, but for a frame as thick as the scale.
    Fill(place, chosen ? CHOSEN : EDGE);
    if (!chosen)
        Fill({place.x + edge, place.y + edge, place.w - 2 * edge, place.h - 2 * edge}, WHITE);
    m_font.Draw(SDL_GetWindowSurface(m_window), place.x + (place.w - m_font.Width(m_buttons[number])) / 2,
                place.y + (place.h - m_font.LineHeight()) / 2, m_buttons[number], chosen ? WHITE : INK);
}

void cBox::Draw()
{
    // The foot begins one gap above the buttons. It needs at least one of them, which main makes
    // sure of. In a box 126 high they begin at 86, and the foot at 76.
    const int foot = m_places[0].y - Scaled(GAP);
    Fill({0, 0, m_width, foot}, PAPER);
    Fill({0, foot, m_width, m_height - foot}, FOOT);
    DrawSign();
    // A text lower than the sign is centred beside it: one line of 18 beside 36 starts 9 below the
    // margin. A higher one starts at the margin.
    int y = Scaled(MARGIN) + std::max(0, Scaled(SIGN) - static_cast<int>(m_lines.size()) * m_font.LineHeight()) / 2;
    for (const std::string& line : m_lines)
    {
        m_font.Draw(SDL_GetWindowSurface(m_window), Scaled(2 * MARGIN + SIGN), y, line, INK);
        y += m_font.LineHeight();
    }
    for (size_t i = 0; i < m_buttons.size(); ++i)
        DrawButton(i);
    SDL_UpdateWindowSurface(m_window);
}

// --- Answers

size_t cBox::ButtonAt(int x, int y) const
{
    const SDL_Point point = {x, y};
    // Beside the buttons the search ends behind the last place, so the answer is the number of
    // buttons, which callers take for none.
    return static_cast<size_t>(std::ranges::find_if(m_places, [&](const SDL_Rect& place) { return SDL_PointInRect(&point, &place); })
                               - m_places.begin());
}

cBox::Outcome cBox::OnKey(SDL_Keycode key)
{
    const size_t count = m_buttons.size();
    switch (key)
    {
    case SDLK_RETURN:
    case SDLK_KP_ENTER:
    case SDLK_SPACE:
        return Outcome::Answered;
    case SDLK_ESCAPE:
        // The last button stands for giving up, here and when the window is closed.
        m_chosen = count - 1;
        return Outcome::Answered;
    case SDLK_TAB:
    case SDLK_RIGHT:
        m_chosen = (m_chosen + 1) % count;
        break;
    case SDLK_LEFT:
        // The count is added first because the number is unsigned: from 0 of three buttons, 0 + 3
        // - 1 leads to 2.
        m_chosen = (m_chosen + count - 1) % count;
        break;
    }
    Draw();
    return Outcome::Open;
}

cBox::Outcome cBox::OnEvent(const SDL_Event& event)
{
    switch (event.type)
    {
    case SDL_QUIT:
        return OnKey(SDLK_ESCAPE);
    case SDL_WINDOWEVENT:
        // Nothing is drawn before the first of these events, which follows once the window is
        // shown.
        if (event.window.event == SDL_WINDOWEVENT_EXPOSED)
            Draw();
        break;
    case SDL_KEYDOWN:
        if (!event.key.repeat)      // a key that was held before the box came is no answer
            return OnKey(event.key.keysym.sym);
        break;
    case SDL_MOUSEBUTTONDOWN:
        m_pressed = ButtonAt(event.button.x, event.button.y);
        if (m_pressed < m_buttons.size())
            m_chosen = m_pressed;
        Draw();
        break;
    case SDL_MOUSEBUTTONUP:
        // A click counts only if it ends on the button where it began, so that the user can still
        // slide off and let go elsewhere.
        if (m_pressed < m_buttons.size() && ButtonAt(event.button.x, event.button.y) == m_pressed)
            return Outcome::Answered;
        break;
    }
    return Outcome::Open;
}

size_t cBox::Ask()
{
    // The drawing code uses the surface without asking, so a window that has none must end here.
    // SIZE_MAX becomes a failure in main, distinct from each button.
    if (!m_window || !SDL_GetWindowSurface(m_window))
        return SIZE_MAX;
    SDL_ShowWindow(m_window);
    SDL_RaiseWindow(m_window);
    SDL_Event event;
    while (SDL_WaitEvent(&event))
        if (OnEvent(event) == Outcome::Answered)
            return m_chosen;
    // Waiting failed, which is answered as Escape would be.
    return m_buttons.size() - 1;
}
}

int main(int count, char** words)
{
    constexpr int OWNER = 1, KIND = 2, TITLE = 3, TEXT = 4, BUTTONS = 5;

    prctl(PR_SET_PDEATHSIG, SIGKILL);       // nobody is left to hear the answer
    // The window's surface is then shown without a renderer behind it.
    SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
    // The click that brings the box to the front also presses the button under it.
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
    // Words from the fifth on are buttons, so this also guarantees that there is one.
    if (count <= BUTTONS || SDL_Init(SDL_INIT_VIDEO) != 0)
        return EXIT_FAILURE;
    const size_t kind   = std::min<size_t>(strtoul(words[KIND], nullptr, 10), std::size(SIGNS) - 1);
    // A decimal number; 0, which is also what a word without digits gives, stands for no owner.
    const Window owner  = strtoul(words[OWNER], nullptr, 10);
    const size_t answer = cBox(owner, SIGNS[kind], words[TITLE], words[TEXT], {words + BUTTONS, words + count}).Ask();
    SDL_Quit();
    // The answer travels in the exit status, counted up from BOX_ANSWERED: the first button gives
    // that value itself, the third gives 2 more.
    return answer == SIZE_MAX ? EXIT_FAILURE : BOX_ANSWERED + static_cast<int>(answer);
}
