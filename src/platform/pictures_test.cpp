/*
 * Writes small picture files into a temporary folder and checks what load_picture makes of them:
 * which part it keeps, how it scales, and that bad sizes and unreadable files give an empty
 * result.
 */
#include "platform/pictures.h"

#include "platform/temporary_folder.h"

using namespace std::string_literals;

TEST(Pictures, TakesTheMiddleAndCoversWhatIsBelow) {
    const TemporaryFolder folder;
    std::string stripes = "P6\n40 10\n255\n";  // red, green, blue: 10, 20 and 10 px wide
    for (int i = 0; i < 400; ++i) stripes += i % 40 < 10 ? "\xff\0\0"s : i % 40 < 30 ? "\0\xff\0"s : "\0\0\xff"s;
    folder.write("stripes.ppm", stripes);
    const std::string path = folder.path("stripes.ppm");
    // The proportion 2:1 leaves 20 of the 40 columns, 10 to 29, which are exactly the green ones.
    EXPECT_EQ(load_picture(path, 8, 4), std::vector<uint32_t>(32, 0xff00ff00));
    // 4:1 is the picture's own proportion: nothing is cropped, and each pixel covers 10 columns.
    EXPECT_EQ(load_picture(path, 4, 1), (std::vector<uint32_t>{0xffff0000, 0xff00ff00, 0xff00ff00, 0xff0000ff}));

    for (const int size : {0, 1025}) EXPECT_TRUE(load_picture(path, size, 4).empty());
    EXPECT_TRUE(load_picture(folder.path("").string(), 8, 4).empty());
    folder.write("text.jpg", "no picture");
    EXPECT_TRUE(load_picture(folder.path("text.jpg").string(), 8, 4).empty());
}
