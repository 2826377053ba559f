// The parts of the Ferwick's tree, each with the descriptions of its entries. All are built with the engine held.
#pragma once

#include "tools/walker/walker.h"

struct t_object;

void AddAnchorBranch(cWalker& walker, const cBranch& top);
void AddObjectBranch(const cBranch& top);
void AddVertexHandlerBranch(const cBranch& top);
void AddResourceBranch(cWalker& walker, const cBranch& top);

// --- What hangs below them
void AddHandlers(cWalker& walker, const cBranch& parent, const t_List& handlers);      // with their windows and gadgets
void AddWindows(cWalker& walker, const cBranch& parent, const t_List& windows);
void AddGadgets(const cBranch& parent, const t_List& gadgets, t_Window* window);
void AddSceneContents(cWalker& walker, const cBranch& scene);
void AddGroupSounds(cWalker& walker, const cBranch& group);

T_ENTRY_ICON  ResourceIcon(const cBranch& branch, uint16_t type);
const t_List& MeshesOf(const t_object* object, int32_t level);      // of its current level when it has no such one

// --- Descriptions, by the resource's type
T_COLUMNS   DescribePicture(const t_Node* resource);
T_COLUMNS   DescribeSound(const t_Node* resource);
T_COLUMNS   DescribeSpatial(const t_Node* resource);
T_COLUMNS   DescribeSceneItem(const t_Node* item);
std::string DescribeVideoMemory();
std::string DescribePlayList();
