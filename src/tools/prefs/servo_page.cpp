// Moves the servos of a radio-controlled model on the bench, without a race.
#include <array>
#include <atomic>

#include "dynamics/device/serial.h"
#include "exec/exec.h"
#include "intuition/intuition.h"
#include "picasso/text/text.h"
#include "tools/prefs/pages.h"

namespace
{
// Moves servos by hand: sliders set pulse widths, and a handler in the control list sends them to
// the model over a serial port. OnItem turns slider positions into m_pulses, Send transmits them
// and notes whether anything came back, and Draw reports the state of the port. The page holds
// _ExecBase.control whenever it changes the port, the pulses or the handler, as Send uses the same
// data. Closing removes the handler before the last frame goes out.
enum T_SERVO_ITEM : uint32_t { ITEM_PORT = 1, ITEM_CENTRE, ITEM_FIRST_SERVO };

// The position of a name gives both its slider's item number and its place in the frame sent:
// Steering is item 3, Pitch item 6. ITEM_FIRST_SERVO must therefore stay the last enumerator.
constexpr std::array SERVOS = {"Steering", "Throttle", "Roll", "Pitch"};
constexpr int32_t    PORTS  = 31;
constexpr int32_t    TRAVEL = 765;      // of a pulse, to each side: a race's with the usual gains

class cServoPage : public cToolPage
{
public:
    explicit cServoPage(cTool* panel) : m_panel(panel) {}

    void Open()
    {
        if (!OpenPage(m_panel, "Servos", PAGE_SERVOS, {24, 24, 340, 200}, NO_OWN_ICON))
            return;
        AddSlider("Port", ITEM_PORT, 1, PORTS, 1);
        for (uint32_t servo = 0; servo < SERVOS.size(); ++servo)
            AddSlider(SERVOS[servo], ITEM_FIRST_SERVO + servo, -TRAVEL, TRAVEL, 0);
        AddRow(GADGET_TYPE_BUTTON, "Centre", ITEM_CENTRE, {.flags = GADGET_FLAGS_AUTOSIZE});
        // Leaves a free row below the button, where Draw prints the state of the port.
        m_nextRow += LineHeight() + PAGE_GAP;
        FitToRows();
        // Matches the port slider's starting value of 1, and comes before the handler exists, so
        // the first Send finds the port already set up.
        OpenPort(1);

        // The lambda captures nothing, so it can serve as a plain function pointer; the page
        // reaches it through userData, which is the this passed below.
        const auto           send = [](t_Handler* handler) { static_cast<cServoPage*>(handler->userData)->Send(); };
        const cSemaphoreLock control(&_ExecBase.control);
        m_sender = NewHandler(&_IntBase.controlHandlers, nullptr, send, "Servos", CONTROL_DEVICES, sizeof(t_Handler), this);
    }

private:
    void AddSlider(const char* name, uint32_t item, int32_t least, int32_t most, int32_t value)
    {
        cGadgetRow row(this, PAGE_GAP, m_nextRow);
        row.Add(GADGET_TYPE_TEXT, name, 0, 70);
        row.Add(GADGET_TYPE_SLIDER, "", item, 230,
                {.mark_height = 9, .mark_width = 14, .init_val = value, .min = least, .max = most, .step = 1,
                 .flags = GADGET_FLAGS_HORIZONTAL | GADGET_FLAGS_REPORT_DRAG});
        m_nextRow += LineHeight() + PAGE_GAP;
    }

    void OpenPort(int32_t number)
    {
        const cSemaphoreLock control(&_ExecBase.control);
        m_isOpen   = SerialOpen(&m_port, static_cast<uint32_t>(number), RADIO_BAUD);
        m_answered = false;
    }

    // A model whose radio falls silent for long stops by itself.
    void Send()
    {
        uint8_t reply[SERIAL_BUFFER];
        // Any bytes count as an answer, whatever they say, and the mark stays until OpenPort
        // clears it for another port.
        if (SerialReadArrived(&m_port, reply, sizeof(reply)) > 0)
            m_answered = true;
        SerialSendServoFrame(&m_port, m_pulses.data(), m_pulses.size(), 0);
    }

    void Draw() override
    {
        StartPrinting(Window()->user.x + PAGE_GAP, Window()->user.y + m_nextRow - LineHeight() - PAGE_GAP);
        Print("Port %d: %s", SliderOf(Gadget(ITEM_PORT))->value,
              !m_isOpen    ? "there is none, or a race has it"
              : m_answered ? "the model answers"
                           : "the model is silent");
    }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        if (item == ITEM_PORT)
            OpenPort(SliderOf(Gadget(ITEM_PORT))->value);
        // Taken only now, after OpenPort has taken and released the same lock for itself.
        const cSemaphoreLock control(&_ExecBase.control);
        for (uint32_t servo = 0; servo < SERVOS.size(); ++servo)
        {
            T_SLIDER* slider = SliderOf(Gadget(ITEM_FIRST_SERVO + servo));
            if (item == ITEM_CENTRE)
                slider->value = 0;
            // Every pulse is worked out anew on each event: a slider at -200 gives a pulse 200
            // below SERVO_CENTRE, and after Centre all are equal to it.
            m_pulses[servo] = static_cast<uint16_t>(SERVO_CENTRE + slider->value);
        }
        return 1;
    }

    void OnClosed() override
    {
        // The order counts: the handler goes first, as it points to this page, then one last frame
        // brings the servos to the centre, and only then is the port closed.
        const cSemaphoreLock control(&_ExecBase.control);
        if (m_sender)
            DelHandler(m_sender);
        m_pulses.fill(SERVO_CENTRE);
        Send();
        SerialClose(&m_port);
    }

    cTool*                              m_panel;
    t_Handler*                          m_sender = nullptr;
    T_SERIAL_PORT                       m_port{};
    // Needs one entry for each servo; one left out would start at 0 instead of the centre.
    std::array<uint16_t, SERVOS.size()> m_pulses{SERVO_CENTRE, SERVO_CENTRE, SERVO_CENTRE, SERVO_CENTRE};
    bool                                m_isOpen = false;
    // Atomic because Draw reads it without taking the lock.
    std::atomic<bool>                   m_answered = false;
};
}

void ShowServoPage(cTool* panel)
{
    ShowPage<cServoPage>(panel, panel);
}
