// What drawing leaves on the screen, pixel by pixel.
#include "picasso_context.h"

namespace
{
class cDrawTest : public cPicassoTest
{
};

TEST_F(cDrawTest, RectangleCoversItsPixelsAndNoMore)
{
    Draw([] { DrawRectangle(10, 20, 5, 4, 0xFFFF8040); });
    EXPECT_EQ(PixelAt(10, 20), 0xFF8040u);
    EXPECT_EQ(PixelAt(14, 23), 0xFF8040u);
    EXPECT_EQ(PixelAt(9, 20), 0u);
    EXPECT_EQ(PixelAt(15, 20), 0u);
    EXPECT_EQ(PixelAt(10, 19), 0u);
    EXPECT_EQ(PixelAt(10, 24), 0u);
}
}
