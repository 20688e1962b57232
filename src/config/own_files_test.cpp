#include "platform/temporary_folder.h"

#include <optional>

// Every test starts without files of the program, and none touches those of whoever runs it.

namespace {

class OwnFiles : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override { folder.emplace(); }
    void OnTestEnd(const testing::TestInfo&) override { folder.reset(); }

    std::optional<TemporaryFolder> folder;
};

[[maybe_unused]] const bool installed = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new OwnFiles);
    return true;
}();

}  // namespace
