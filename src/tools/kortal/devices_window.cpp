// The input devices: what the chosen one reads, and two sliders that try its forces.
#include "dynamics/device/device.h"
#include "exec/exec.h"
#include "intuition/intuition.h"
#include "picasso/text/text.h"
#include "tools/kortal/kortal.h"

namespace
{
// Texts 1 to 3 belong to the first three axes, which Draw reaches as TEXT_FIRST_AXIS + index. That
// is why the buttons' text is numbered 4.
enum T_DEVICE_TEXT : uint32_t { TEXT_DEVICE, TEXT_FIRST_AXIS, TEXT_BUTTONS = 4, TEXT_TITLE };
enum T_DEVICE_ITEM : uint32_t { ITEM_DEVICES = 1, ITEM_FORCE, ITEM_VIBRATION };

constexpr int32_t SLIDER_END = 40000;

// The chosen device is kept by name and looked up again at each use, so one that has gone is
// simply not found and no old pointer is left behind.
class cDevices : public cToolPage
{
public:
    explicit cDevices(cTool* kortal) : m_kortal(kortal) {}

    void Open()
    {
        if (!OpenPage(m_kortal, m_texts[TEXT_TITLE], KORTAL_DEVICES, {32, 8, 320, 330}, ICON_KORTAL,
                      IDCMP_WINDOW_RESIZE, PAGE_FLAGS | WF_RESIZE))
            return;
        // Each turn moves m_nextRow down by at least 20 (16 + 4). After the loop it marks the end
        // of the sliders, and Draw starts printing from there.
        for (const auto& [item, text] : {std::pair{ITEM_FORCE, "FeedBack Force"}, {ITEM_VIBRATION, "Vibration freq"}})
        {
            Add(GADGET_TYPE_SLIDER, "", item, Area(PAGE_GAP, m_nextRow, 140, 16),
                {.mark_height = 10, .mark_width = 12, .max = SLIDER_END, .step = 10,
                 .flags = GADGET_FLAGS_HORIZONTAL | GADGET_FLAGS_REPORT_DRAG, .hover_text = text});
            Add(GADGET_TYPE_TEXT, text, 0, Area(140 + 2 * PAGE_GAP, m_nextRow + 1));
            m_nextRow += std::max(16, LineHeight()) + 4;
        }
        m_list = Add(GADGET_TYPE_LIST_BOX, "Devices", ITEM_DEVICES, Area(PAGE_GAP, PAGE_GAP, InnerWidth(), 7 * LineHeight()),
                     {.init_val = -1, .flags = GADGET_FLAGS_FROM_BOTTOM, .action = ACT_LMOUSE_UP});
        RefreshListBoxEntries(&_DeviceBase.devices, m_list);
    }

private:
    // An empty name stands for no choice. The result can be null, so callers test it.
    t_device* Device() const { return m_chosen.empty() ? nullptr : FindDevice(m_chosen.c_str()); }

    // The chosen device is read even when nobody plays with it, and left as it was found.
    void Choose(const char* name)
    {
        const cSemaphoreLock lock(&_ExecBase.control);
        // The old device is put back before m_chosen changes, because Device() finds it by that
        // name. Choosing the same device again also passes through here, so forces tried with the
        // sliders return to their earlier values.
        if (t_device* device = Device())
        {
            device->forceInput = m_forcesBefore;
            RefreshDevice(device);
            SetDevicePolled(device, m_wasPolled);
        }
        m_chosen = name;
        if (t_device* device = Device())
        {
            m_forcesBefore = device->forceInput;
            // Read before polling is switched on; afterwards it would be true for any device, and
            // the device would stay polled when it is let go.
            m_wasPolled    = (device->flags & DEVICE_POLLED) != 0;
            SetDevicePolled(device, true);
        }
    }

    void Draw() override
    {
        const cSemaphoreLock lock(&_ExecBase.control);
        const t_device*      device = Device();
        if (!device)
            return;
        // An axis the device does not have reads as 0, so with an axisCount of 2 the third value
        // and those after it print 0 and the array is not read past its count.
        const auto           axis   = [&](uint32_t index) { return index < device->axisCount ? device->axes[index].value : 0; };
        const T_FORCE_INPUT& forces = device->forceInput;
        const T_RPOS&        user   = Window()->user;
        StartPrinting(user.x + PAGE_GAP, user.y + m_nextRow + 4);
        Print("%s %s Used [%d]\n", m_texts[TEXT_DEVICE], device->name, m_wasPolled);
        for (uint32_t index = 0; index < 3; ++index)
            Print("%s\n", m_texts.With(TEXT_FIRST_AXIS + index, std::to_string(axis(index))).c_str());
        Print("U :%d\nV :%d\nW :%d\nFx :%d\nSx :%d\n", axis(3), axis(4), axis(5), forces.noise.x, forces.constantForce.x);
        StartPrinting(user.x + user.w / 2, user.y + m_nextRow + 4 + LineHeight());
        Print("Dx :%d\nVx :%d\nCx :%d\nCfx:%d\n", forces.damping.x, forces.vibration.x, forces.spring.x, forces.vibrationPeriod.x);
        Print("%s\n", m_texts.With(TEXT_BUTTONS, Formatted("%08X", device->buttons)).c_str());
    }

    uint32_t OnMessage(uint32_t, uint32_t message, void*) override
    {
        // m_list is null until Open has added the list. The width stays at least 1, however narrow
        // the window gets.
        if (message == ACT_WINDOW_RESIZE && m_list)
            ResizeGadget(m_list, std::max(InnerWidth(), 1), m_list->base.h);
        return 1;
    }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        if (const T_LISTBOX_ENTRY* entry = item == ITEM_DEVICES ? GetListBoxCurrentEntry(m_list) : nullptr)
            Choose(entry->name);
        const cSemaphoreLock lock(&_ExecBase.control);
        t_device*            device = Device();
        // Multiplied before dividing to keep the fraction: a slider at 10000 gives a quarter of
        // FULL_FORCE, where dividing whole numbers first would give 0.
        if (device && item == ITEM_FORCE)
            device->forceInput.constantForce.x = SliderOf(Gadget(item))->value * FULL_FORCE / SLIDER_END;
        if (device && item == ITEM_VIBRATION)
        {
            device->forceInput.vibrationPeriod.x = SliderOf(Gadget(item))->value;
            // The slider sets the period alone. The strength is half of the full force for a
            // period above 0, and 0 switches the vibration off.
            device->forceInput.vibration.x       = device->forceInput.vibrationPeriod.x > 0 ? FULL_FORCE / 2 : 0;
        }
        return 1;
    }

    // The empty name finds no new device, so just the first half of Choose has an effect: the
    // device gets its forces and its polling back.
    void OnClosed() override { Choose(""); }

    cTool*        m_kortal;
    const cTexts  m_texts{"Kortal", "Device"};
    t_gadget*     m_list = nullptr;
    std::string   m_chosen;
    bool          m_wasPolled = false;
    // This and m_wasPolled belong to the device named in m_chosen, and are replaced together with
    // it.
    T_FORCE_INPUT m_forcesBefore{};
};
}

void ShowDevices(cTool* kortal)
{
    ShowPage<cDevices>(kortal, kortal);
}
