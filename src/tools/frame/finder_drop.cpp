#include "tools/frame/finder_drop.h"

#include "intuition/window/window.h"
#include "tools/frame/paths.h"

std::string DroppedPath(uint32_t item, const void* data)
{
    const auto* drop = static_cast<const T_FINDER_DROP*>(data);
    return item == DROPPED_FILE && drop ? ChildPath(drop->folder, drop->name) : std::string();
}

void SendDroppedFiles(t_Window* window, const std::vector<std::string>& paths)
{
    constexpr size_t CASCADE = 16, STEPS = 16;

    for (size_t i = 0; i < paths.size() && IsWindowOpen(window); ++i)
    {
        const std::string folder = FolderOf(paths[i]), name = NameOf(paths[i]);
        const auto        offset = static_cast<int16_t>(i % STEPS * CASCADE);
        T_FINDER_DROP     drop   = {folder.c_str(), name.c_str(), static_cast<uint32_t>(paths.size()), DROP_OPEN, offset, offset};
        SendWindowMessage(window, DROPPED_FILE, ACT_RECEIVE_OBJECT, &drop);
    }
}
