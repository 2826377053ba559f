// How much of the screen the advertisements beside a track covered, and for how long.
#pragma once

struct t_scene;
struct T_TEXTURE;

extern const char* AdvertFolder;        // textures made from pictures below it are advertisements

void ResetAdvertStatistics(t_scene* scene);
void ResumeAdvertStatistics();                          // the time since the last frame doesn't count
void AccumulateAdvertStatistics(t_scene* scene);        // after every drawn frame; shows in green what it counts
void DumpSceneStatistics(const t_scene* scene);         // into the log
bool IsAdvertTexture(const T_TEXTURE* texture);
