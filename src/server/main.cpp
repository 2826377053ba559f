// The server program's entry.
#include "server/program.h"

int main(int count, char** words)
{
    MarvaneApp app;
    return MarvaneMain(app, {words + 1, words + count});
}
