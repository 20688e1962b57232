#include "platform/frame_memory.h"

#include "platform/frame_block.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/socket.h>
#include <unistd.h>

#include <map>
#include <new>

namespace {

using Blocks = std::map<const void*, std::shared_ptr<FrameBlock>>;  // by address

Locked<Blocks>& blocks() {
    static auto* all = new Locked<Blocks>;  // frames may outlive everything else
    return *all;
}

// Memory can only be handed over on the same machine.
bool server_is_local(xcb_connection_t* x) {
    sockaddr_storage address{};
    socklen_t size = sizeof address;
    return getsockname(xcb_get_file_descriptor(x), reinterpret_cast<sockaddr*>(&address), &size) == 0 &&
           address.ss_family == AF_UNIX;
}

bool server_takes_files(xcb_connection_t* x) {
    const auto* extension = xcb_get_extension_data(x, &xcb_shm_id);
    if (extension == nullptr || extension->present == 0 || !server_is_local(x)) return false;
    XAsked<xcb_shm_query_version_reply> asked(x, xcb_shm_query_version(x));
    const auto* version = asked.get();
    return version != nullptr && version->major_version * 100 + version->minor_version >= 102;
}

}  // namespace

FrameBlock::FrameBlock(size_t bytes) : bytes_(bytes), file_(memfd_create("quillaby frame", MFD_CLOEXEC)) {
    memory_ = MAP_FAILED;
    if (file_ >= 0 && ftruncate(file_, static_cast<off_t>(bytes)) == 0)
        memory_ = mmap(nullptr, bytes, PROT_READ | PROT_WRITE, MAP_SHARED, file_, 0);
    if (memory_ != MAP_FAILED) return;
    if (file_ >= 0) close(file_);
    throw std::bad_alloc();
}

FrameBlock::~FrameBlock() {
    if (segment_ != 0) {
        xcb_shm_detach(server_, segment_);
        xcb_flush(server_);
    }
    munmap(memory_, bytes_);
    close(file_);
}

xcb_shm_seg_t FrameBlock::segment() {
    if (server_ != nullptr) return segment_;
    server_ = x_events();
    if (server_ == nullptr || !server_takes_files(server_)) return 0;
    const xcb_shm_seg_t wanted = xcb_generate_id(server_);
    const int sent = fcntl(file_, F_DUPFD_CLOEXEC, 0);  // closed once it is sent
    const XReply<xcb_generic_error_t> error(
        xcb_request_check(server_, xcb_shm_attach_fd_checked(server_, wanted, sent, 1)));
    if (!error) segment_ = wanted;
    return segment_;
}

void* take_frame_memory(size_t bytes) {
    auto block = std::make_shared<FrameBlock>(bytes);
    void* memory = block->memory();
    const std::lock_guard lock(blocks().mutex);
    blocks().value[memory] = std::move(block);
    return memory;
}

void give_back_frame_memory(void* memory) {
    const std::lock_guard lock(blocks().mutex);
    blocks().value.erase(memory);
}

std::shared_ptr<FrameBlock> frame_block(const uint32_t* pixels) {
    const std::lock_guard lock(blocks().mutex);
    const auto found = blocks().value.find(pixels);
    return found != blocks().value.end() ? found->second : nullptr;
}
