// Called wherever this layer lets a thread wait.
#pragma once

void AnnounceHostWait();
