// Resources from the folder of an application's own.
#include <cstdio>
#include <cstring>
#include <string>

#include "exec/exec.h"
#include "intuition/application/application.h"

// Null, which changes nothing, without a state or a folder of its own.
static const char* FolderOf(const APPLICATION_STATE* state)
{
    const char* folder = state ? TextOf(state->resourceFolder) : "";
    return *folder ? MakePathFromRoot(folder)->text : nullptr;
}

void SetApplicationResourcePath(APPLICATION_STATE* state, const char* folder)
{
    AllocString(&state->resourceFolder, folder);
}

T_RESOURCE* OpenAppResource(APPLICATION_STATE* state, t_List* list, const char* name, uint32_t flags, uintptr_t argument)
{
    const cResourceFolder folder(FolderOf(state));
    return OpenResource(list, name, flags, argument);
}

uintptr_t SaveAppResource(APPLICATION_STATE* state, T_RESOURCE* resource)
{
    const cResourceFolder folder(FolderOf(state));
    return SaveResource(resource);
}

bool AppResourceExists(APPLICATION_STATE* state, t_List* list, const char* name, uint32_t flags)
{
    const cResourceFolder folder(FolderOf(state));
    return ResourceExists(list, name, flags);
}

const char* GetAppResourceFolder(APPLICATION_STATE* state, const char* folder)
{
    return MakePath(TextOf(_ResourceBase.rootPath), TextOf(state->resourceFolder), folder)->text;
}

bool AppInstallMTextFromScript(APPLICATION_STATE* state, T_MTEXT* texts, const char* section, const char* name)
{
    const char* folder = GetAppResourceFolder(state, "Resources\\Scripts");
    return InstallMTextFromScript(texts, MakeFilename(folder, FormatText("%s.xml", name))->text, section);
}

// "...\\HVN\\" gives "HVN\\".
static std::string LastFolder(const std::string& path)
{
    const size_t end   = path.find_last_not_of("\\/");
    const size_t start = path.find_last_of("\\/", end);
    return end == std::string::npos ? "" : path.substr(start == std::string::npos ? 0 : start + 1);
}

// Of the application that the file belongs to; empty for a file that lies elsewhere.
static std::string ApplicationFolder(const char* path)
{
    std::string folder(strlen(path) + 1, 0);
    return CutPathAtComponent(folder.data(), path, "Resources") >= 0 ? LastFolder(folder.c_str()) : "";
}

void AppFolderFromPath(char* out, uint32_t size, const char* path)
{
    std::string folder = ApplicationFolder(path);
    if (folder.empty())
    {
        folder.resize(strlen(path) + 1);
        XGetPath(folder.data(), path);
    }
    snprintf(out, size, "%s", folder.c_str());
}

void SetAppPathFromName(APPLICATION_STATE* state, const char* path)
{
    SetApplicationResourcePath(state, ApplicationFolder(path).c_str());
}
