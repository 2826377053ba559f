// Those who keep pointers to windows enter themselves here for as long as they run, and hear of each window in this order.
#pragma once

struct t_Window;

enum T_WATCHER_PLACE
{
    WATCHER_TASK_BAR,
    WATCHER_REQUESTERS,
    WATCHER_APPLICATIONS,
    WATCHER_SESSION,
    WATCHER_PLACES,
};

// Each may be null.
struct T_WINDOW_WATCHER
{
    void (*opened)(t_Window* window);
    void (*closed)(t_Window* window);
    void (*frameBegins)();      // before any window is drawn
};
extern T_WINDOW_WATCHER WindowWatchers[WATCHER_PLACES];
