// The small patterns "Helper_Checker" and "Helper_Dot", made with the first device.
#pragma once

void ReleaseHelperTextures();
