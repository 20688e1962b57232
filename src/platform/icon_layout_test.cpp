#include "platform/icon_layout.h"

#include <gtest/gtest.h>

#include <string>

namespace {

constexpr const char* places = R"([xfdesktop-version-4.10.3+-rcfile_format]
4.10.3+=true

[/]
row=0
col=0

[/home/lin/Desktop/half.txt]
row=4

[/home/lin/Desktop/notes.txt]
row=2
col=2

[/home/lin/Desktop/beyond the edge.txt]
row=2
col=90
)";

std::string settings(const std::string& icons) {
    return R"(<channel name="xfce4-desktop"><property name="backdrop"><property name="style" type="int" value="0"/>
        </property><property name="desktop-icons" type="empty">)" +
           icons + "</property></channel>";
}

// A screen of 1920 x 1080 without panels.
constexpr PixelBox room{8, 8, 1912, 1072};

}  // namespace

// The boxes were measured on screenshots.
TEST(IconLayout, FindsTheIconsOfAGrid) {
    const IconLayout usual = xfdesktop_layout(places, "", room);
    EXPECT_EQ(usual.icons, (std::vector<PixelBox>{{49, 25, 97, 73}, {257, 233, 305, 281}}));
    EXPECT_EQ(usual.grid.count, 2);
    EXPECT_EQ(usual.grid.spacing_x, 104);

    const IconLayout large =
        xfdesktop_layout(places, settings(R"(<property name="icon-size" type="uint" value="64"/>)"), room);
    EXPECT_EQ(large.icons, (std::vector<PixelBox>{{52, 24, 116, 88}, {321, 327, 385, 391}}));
    EXPECT_EQ(large.grid.spacing_y, 151);
}

TEST(IconLayout, FindsTheIconsOfEachMonitorThatIsThere) {
    constexpr const char* file = R"(configs:
- level: 1
  monitors:
  - id: "380c"
    geometry:
      x: 3840
      y: 0
      width: 1920
      height: 1080
  icons:
    "/home/lin":
      row: 0
      col: 0
- level: 0
  monitors:
  - id: "d916"
    geometry:
      x: 0
      y: 0
      width: 3840
      height: 2160
  icons:
    "/home/lin":
      row: 1
      col: 3
)";
    const auto places = [](int width) {
        return xfdesktop_layout_of_monitors(file, "", {0, 0, width, 2160}, {0, 27, width, 2160}).icons;
    };
    const PixelBox first{346, 153, 394, 201};
    EXPECT_EQ(places(3840), std::vector{first});
    EXPECT_EQ(places(5760), (std::vector{PixelBox{3881, 43, 3929, 91}, first}));
}

TEST(IconLayout, KnowsADesktopWithoutIcons) {
    const IconLayout none =
        xfdesktop_layout(places, settings(R"(<property name="style" type="int" value="0"/>)"), room);
    EXPECT_FALSE(none.grid.visible);
    EXPECT_TRUE(none.icons.empty());
}

TEST(IconLayout, FindsTheIconsThatWereMoved) {
    const IconLayout layout = pcmanfm_layout("[*]\nsort=mtime;ascending;\n[folder]\nx=322\ny=242\n", 5, room);
    EXPECT_EQ(layout.icons, (std::vector<PixelBox>{{356, 248, 404, 296}}));
    EXPECT_EQ(layout.grid.count, 5);
}
