/*
 * Finds the file that belongs to a resource name, and the bare name within a path. ResourcePath
 * puts a relative name into the handler's folder and, if that is relative too, behind the current
 * folder, then settles the extension. The current folder belongs to the thread: a cResourceFolder
 * sets it while it lives and then restores the one it found, so these objects must end in reverse
 * order.
 */
#include "exec/resource/resource_path.h"

#include <cstring>

#include "exec/file/file.h"
#include "exec/resource/resource.h"

static thread_local const char* s_folder;       // null: the system path

const char* GetResourceFolder()
{
    return s_folder ? s_folder : TextOf(_ResourceBase.systemPath);
}

cResourceFolder::cResourceFolder(const char* folder) : m_outer(s_folder)
{
    if (!folder)
        return;
    m_folder = MakePath(folder)->text;
    // Points into m_folder, so the object must stay where it is while its folder is in force.
    s_folder = m_folder.c_str();
}

cResourceFolder::~cResourceFolder()
{
    s_folder = m_outer;
}

static bool IsFullPath(const std::string& path)
{
    return path.starts_with("\\\\") || path.starts_with("/") || (path.size() > 1 && path[1] == ':');
}

std::string BareResourceName(const std::string& path)
{
    std::string name = path;
    StripPathAndExt(name.data(), path.c_str());
    // The buffer was as long as the whole path; this cuts it at the terminator of the shorter
    // name.
    name.resize(strlen(name.c_str()));
    return name;
}

// What follows a point, unless it belongs to the name, as in "Sunset 1.5": then the file has the type's extension behind it.
static bool HasExtension(const std::string& path, const std::string& withTypes)
{
    // If neither file exists, what follows the point counts as the extension, so a new "Stone.tga"
    // keeps its name.
    return ExtensionExists(path.c_str()) && (FileExists(path.c_str()) || !FileExists(withTypes.c_str()));
}

std::string ResourcePath(const T_RESOURCE_HANDLER* handler, const char* name, uint32_t flags)
{
    std::string       path   = name;
    const std::string folder = TextOf(handler->folder);
    if (!(flags & RES_FULL_PATH) && !IsFullPath(path) && !folder.empty())
    {
        path = MakeFilename(folder.c_str(), name)->text;
        // Joined without a separator, so the current folder must end in one.
        if (!IsFullPath(folder))
            path = GetResourceFolder() + path;
    }
    const std::string withTypes = path + handler->extension;
    return HasExtension(path, withTypes) ? path : withTypes;
}
