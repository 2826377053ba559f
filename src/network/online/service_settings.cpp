#include "network/online/service_settings.h"

#include "exec/core/log.h"
#include "exec/exec_base.h"
#include "exec/file/file.h"
#include "exec/script/script.h"
#include "exec/script/script_user.h"
#include "host/threads/clock.h"

namespace
{
enum T_COMMAND : uint16_t
{
    COMMAND_ADDRESS,
    COMMAND_PORT,
    COMMAND_VERSION,
    COMMAND_UPDATE,
};

constexpr T_SCRIPT_COMMAND COMMANDS[] = {
    {"ADRESS", COMMAND_ADDRESS, 1}, {"PORT", COMMAND_PORT, 1}, {"VERSION", COMMAND_VERSION, 4}, {"UPDATE", COMMAND_UPDATE, 6}, {},
};

uint32_t ReadVersion(T_FIELD_CURSOR* cursor)
{
    uint32_t version = 0;
    for (const int shift : {24, 16, 8, 0})
        version |= uint32_t(GetScriptNumber(cursor)) << shift;
    return version;
}

// The script may have come over plain HTTP, and the location will be opened: nothing but the web is let through.
std::string ReadUpdateLocation(T_FIELD_CURSOR* cursor)
{
    ReadVersion(cursor);
    std::string location = GetScriptString(cursor);
    location += std::to_string(_ExecBase.language) + "/" + GetScriptString(cursor);
    return location.starts_with("http://") || location.starts_with("https://") ? location : "";
}

void ReadCommand(uint16_t id, t_sList* fields)
{
    T_FIELD_CURSOR cursor   = FirstField(fields);
    auto*          settings = UserOf<T_SERVICE_SETTINGS>(cursor);
    switch (id)
    {
    case COMMAND_ADDRESS: settings->address = GetScriptString(&cursor); break;
    case COMMAND_PORT:    settings->port = uint16_t(GetScriptNumber(&cursor)); break;
    case COMMAND_VERSION: settings->version = ReadVersion(&cursor); break;
    case COMMAND_UPDATE:  settings->updateLocation = ReadUpdateLocation(&cursor); break;
    }
}

t_Script* FetchScript(const T_ONLINE_LOCATION& location)
{
    const uint32_t                   start = GetHostMilliseconds();
    const std::optional<std::string> text  = cHTTPClient(location.port).Get(location.host, location.script);
    if (!text)
        return nullptr;
    myprintf(3, "Got Online script in %u ms ", GetHostMilliseconds() - start);
    return OpenScript(location.script, 0, text->data(), uint32_t(text->size()));
}
}

bool OnlineScript(T_SERVICE_SETTINGS* settings, const T_ONLINE_LOCATION& location)
{
    const std::string path   = std::string(MakePathFromResources("Auth")->text) + location.script;
    t_Script*         script = PlainFileExists(path.c_str()) ? OpenScript(path.c_str()) : FetchScript(location);
    if (!script)
    {
        myprintf(0, "Could not read Online script");
        return false;
    }
    script->user1 = reinterpret_cast<uintptr_t>(settings);
    for (const char* section : {"SERVER", "UPDATE"})
        ReadScriptCommands(script, section, COMMANDS, ReadCommand);
    RemoveResource(script);
    return true;
}
