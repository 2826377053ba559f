// The rules of the launcher's two dialogs: what each control shows of LauncherSettings, and what using it changes there.
// A dialog only shows the form again after each thing that its user did.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "picasso/display/display.h"

enum T_CONFIG_CONTROL : uint32_t
{
    CONFIG_OK = 1, CONFIG_CANCEL = 2,
    CONFIG_EXEC_MEMORY = 1000, CONFIG_MAIN_RAM = 1002, CONFIG_SOUND_RAM, CONFIG_DEBUG_RAM,
    CONFIG_SEMAPHORES = 1006, CONFIG_MEMORY_DEBUGGING, CONFIG_CALL_STACK, CONFIG_MEMORY_COLOURING, CONFIG_TRAPS, CONFIG_SENTINELS,
    CONFIG_PATH = 1012, CONFIG_SOUND_DEVICE, CONFIG_LOG_MODE, CONFIG_NO_LOGOS, CONFIG_LOG_LEVEL, CONFIG_MAP_FILE,
    CONFIG_RESOLUTION = 1019, CONFIG_DEBUG_VERSION, CONFIG_LOCK_SESSIONS,
    CONFIG_SYNC = 1023, CONFIG_FULL_SCREEN, CONFIG_SHADER_MODEL,
    CONFIG_MULTI_TASK = 1027, CONFIG_CAPTURE, CONFIG_ADAPTER, CONFIG_DEVICE, CONFIG_ANTI_ALIASING,
    CONFIG_16_BITS = 1038, CONFIG_32_BITS, CONFIG_USER,
    CONFIG_LAUNCH = 1057, CONFIG_CHECK_NOW, CONFIG_CHECK_AT_START, CONFIG_LANGUAGE,
};

struct T_CONFIG_LIST
{
    std::vector<std::string> choices;
    int32_t                  active;
};

class cConfigForm
{
public:
    // Fits the settings to what these adapters can do.
    cConfigForm(std::vector<T_ADAPTOR> adapters, bool forDeveloper);

    bool          IsForDeveloper() const { return m_forDeveloper; }
    T_CONFIG_LIST GetList(T_CONFIG_CONTROL combo) const;
    bool          IsChecked(T_CONFIG_CONTROL box) const;
    bool          IsEnabled(T_CONFIG_CONTROL control) const;

    void Click(T_CONFIG_CONTROL box);
    void Choose(T_CONFIG_CONTROL combo, int32_t index);
    void Enter(T_CONFIG_CONTROL combo, std::string text);       // becomes one more choice; the active one stays

private:
    const T_ADAPTOR_DEVICE* ChosenDevice() const;
    void                    FillAdapters();
    void                    FillShaderModels();
    uint32_t                FillResolutions();
    void                    FitToDisplay();

    std::vector<T_ADAPTOR>   m_adapters;
    std::vector<std::string> m_shaderModels;        // those of the stored ones that the adapter has
    bool                     m_forDeveloper;
};
