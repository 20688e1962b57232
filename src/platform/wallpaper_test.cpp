/*
 * Sets a picture on a running desktop with one monitor, then goes back to "xfce", the name under
 * which the desktop's own picture is read and set.
 */
#include "platform/wallpaper.h"

#include "platform/timers.h"

#include <gtest/gtest.h>

// Wants a private Xfce desktop: it changes the picture.
TEST(XfceDesktop, ShowsItsOwnPictureAgain) {
    static char name[] = "quillaby";
    static char* arguments[] = {name, nullptr};
    int count = 1;
    ASSERT_TRUE(start_platform(count, arguments));
    ASSERT_TRUE(set_wallpaper("", "xfce"));  // nobody has chosen one
    const auto monitors = wallpaper_monitors();
    ASSERT_EQ(monitors.size(), 1u);
    EXPECT_EQ(get_wallpaper(monitors[0]), "xfce");

    EXPECT_TRUE(set_wallpaper("", "/home/me/day.jpg"));
    EXPECT_EQ(get_wallpaper(monitors[0]), "/home/me/day.jpg");
    // Set by the monitor's name but read back with the empty one: both must agree.
    EXPECT_TRUE(set_wallpaper(monitors[0], "xfce"));
    EXPECT_EQ(get_wallpaper(""), "xfce");
}
