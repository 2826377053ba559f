// Small services that every part of the game uses.
#include <algorithm>
#include <string>

#include "exec/Platform/main_thread.h"
#include "exec/exec.h"
#include "game/game_base.h"
#include "intuition/application/application.h"
#include "picasso/picasso_base.h"

constexpr uint32_t CONTROL_HANDLERS_RUN = 0x1;      // of MainLoop.controlSwitch

const char* Game_GetFolder(const char* folder)
{
    // Without an application, as before a start or after the stop, the path is built from the
    // general resource folder.
    return GameLink.application ? GetAppResourceFolder(GameLink.application, folder) : MakePath(GetResourceFolder(), folder)->text;
}

t_Script* Game_OpenScript(const char* name)
{
    const std::string file = name;      // it may lie in a buffer that the next call uses
    const std::string path = Game_GetFolder("Resources\\Scripts") + file;
    return FileExists(path.c_str()) ? OpenScript(path.c_str(), EXPORTED_SCRIPT) : nullptr;
}

const char* Game_GetCountryName(uint32_t number)
{
    return GetFieldInMText(&_GameBase.system.countries, number);
}

uint8_t Game_RequestExit(bool endScreens, bool save)
{
    const auto request = static_cast<uint8_t>(EXIT_GAME | (endScreens ? EXIT_END_SCREENS : 0) | (save ? EXIT_SAVE : 0));
    // Replaces an earlier request whole; the bits of the two aren't joined.
    _GameBase.system.exitRequest = request;
    return request;
}

// With bits 0x3, a word of 0x1 has only one of them and becomes 0x3, giving true; the next call
// clears both and gives false.
bool Game_ChangeAndSet(uint32_t* word, uint32_t bits)
{
    *word = (*word & bits) == bits ? *word & ~bits : *word | bits;
    return (*word & bits) == bits;
}

cControlPause::cControlPause()
{
    const cSemaphoreLock lock(&_ExecBase.control);      // waits for the end of a pass
    // fetch_and returns the value from before. In a nested pause the inner one finds the bit off
    // already, so only the outer one switches the handlers on again.
    m_ran = MainLoop.controlSwitch.fetch_and(~CONTROL_HANDLERS_RUN) & CONTROL_HANDLERS_RUN;
}

cControlPause::~cControlPause()
{
    if (m_ran)
        MainLoop.controlSwitch |= CONTROL_HANDLERS_RUN;
}

cTextureSizeLimit::cTextureSizeLimit() : m_before(_PicassoBase->maxTextureSize)
{
    // Needs a local player. A nested limit can only lower the size, and each destructor puts back
    // what it found.
    _PicassoBase->maxTextureSize = std::min(m_before, Game_LocalPlayer()->graphics.textureSize);
}

cTextureSizeLimit::~cTextureSizeLimit()
{
    _PicassoBase->maxTextureSize = m_before;
}
