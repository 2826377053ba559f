#include "tools/frame/finder_drop.h"

#include "tools/frame/paths.h"

std::string DroppedPath(uint32_t item, const void* data)
{
    const auto* drop = static_cast<const T_FINDER_DROP*>(data);
    return item == DROPPED_FILE && drop ? JoinPath(drop->folder, drop->name) : std::string();
}
