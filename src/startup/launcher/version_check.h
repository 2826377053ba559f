// Asks the online script whether there is a newer version, and offers to get it.
#pragma once

// Needs the engine's base. True when the user went to get the newer version. Unless quiet, it also says that there is none.
bool CheckOnlineVersion(bool quiet);
