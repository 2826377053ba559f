#include "tools/frame/finder_drop.h"

#include "intuition/window/window.h"
#include "tools/frame/paths.h"

std::string DroppedPath(uint32_t item, const void* data)
{
    const auto* drop = static_cast<const T_FINDER_DROP*>(data);
    return item == DROPPED_FILE && drop ? ChildPath(drop->folder, drop->name) : std::string();
}

static uint32_t SendDrop(t_Window* window, uint32_t message, const std::string& path, size_t count = 1, int16_t offset = 0)
{
    const std::string folder = FolderOf(path), name = NameOf(path);
    T_FINDER_DROP     drop   = {folder.c_str(), name.c_str(), static_cast<uint32_t>(count), DROP_OPEN, offset, offset};
    return SendWindowMessage(window, DROPPED_FILE, message, &drop);
}

// A window that isn't asked takes any.
bool MayDropFile(t_Window* window, const std::string& path)
{
    return !(window->mask & IDCMP_QUERY_OBJECT) || SendDrop(window, ACT_QUERY_OBJECT, path) != 0;
}

void SendDroppedFiles(t_Window* window, const std::vector<std::string>& paths)
{
    constexpr size_t CASCADE = 16, STEPS = 16;

    for (size_t i = 0; i < paths.size() && IsWindowOpen(window); ++i)
        SendDrop(window, ACT_RECEIVE_OBJECT, paths[i], paths.size(), static_cast<int16_t>(i % STEPS * CASCADE));
}
