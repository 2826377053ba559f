// "Multiple": all controllers as one, their axes behind each other and their buttons together.
#pragma once

#include <cstdint>
#include <vector>

struct t_device;

// The merged device's buttons stand behind the axes of this many controllers, so that another one moves none of them.
constexpr uint32_t MERGED_CONTROLLERS = 8;

std::vector<const t_device*> ListMergedControllers();       // in the order of their axes
