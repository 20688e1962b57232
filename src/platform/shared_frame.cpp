/*
 * Holds one frame in memory that the X server can map, so a redraw sends a short request instead
 * of the pixels. resize() makes the memory and offers it to the server, copy() fills a box from a
 * picture, and put() shows that box in a window. Without a segment put() sends the same pixels
 * through the connection. Since the server reads shared memory some time after the request, put()
 * leaves a question behind in reading_, and copy() and release() wait for its answer before they
 * touch the memory.
 */
#include "platform/shared_frame.h"

#include "base/num.h"

#include <sys/mman.h>
#include <sys/socket.h>
#include <unistd.h>
#include <xcb/shm.h>
#include <algorithm>

namespace {

// Memory can only be handed over on the same machine.
bool server_is_local(xcb_connection_t* x) {
    sockaddr_storage address{};
    socklen_t size = sizeof address;
    return getsockname(xcb_get_file_descriptor(x), reinterpret_cast<sockaddr*>(&address), &size) == 0 &&
           address.ss_family == AF_UNIX;
}

uint32_t attach(xcb_connection_t* x, int file) {
    const auto* extension = xcb_get_extension_data(x, &xcb_shm_id);
    if (extension == nullptr || extension->present == 0 || !server_is_local(x)) return 0;
    XAsked<xcb_shm_query_version_reply> asked(x, xcb_shm_query_version(x));
    const auto* version = asked.get();
    // Passing a file descriptor came with version 1.2 of the extension, which gives 1 * 100 + 2 =
    // 102 here.
    if (version == nullptr || version->major_version * 100 + version->minor_version < 102) return 0;
    const uint32_t segment = xcb_generate_id(x);
    // xcb closes the descriptor it sends, so it gets a duplicate and resize() can still close its
    // own. The check waits for the server, so a refusal turns into 0 before put() could use the
    // segment.
    const XReply<xcb_generic_error_t> error(xcb_request_check(x, xcb_shm_attach_fd_checked(x, segment, dup(file), 1)));
    return error ? 0 : segment;
}

}  // namespace

SharedFrame::~SharedFrame() {
    release();
}

void SharedFrame::release() {
    wait_for_server();
    if (segment_ != 0) xcb_shm_detach(x_events(), segment_);
    if (!pixels_.empty()) munmap(pixels_.data(), pixels_.size_bytes());
    segment_ = 0;
    pixels_ = {};
}

bool SharedFrame::resize(int width, int height) {
    release();
    const size_t count = static_cast<size_t>(width) * static_cast<size_t>(height);
    const int file = memfd_create("quillaby frame", MFD_CLOEXEC);
    // release() has emptied pixels_ by now, so fits() stays false whatever the old width and
    // height say.
    if (file < 0) return false;
    if (count > 0 && ftruncate(file, static_cast<off_t>(count * 4)) == 0) {
        void* memory = mmap(nullptr, count * 4, PROT_READ | PROT_WRITE, MAP_SHARED, file, 0);
        if (memory != MAP_FAILED) {
            pixels_ = {static_cast<uint32_t*>(memory), count};
            segment_ = attach(x_events(), file);
        }
    }
    // The mapping keeps the memory alive without the descriptor.
    close(file);
    width_ = width;
    height_ = height;
    return !pixels_.empty();
}

void SharedFrame::wait_for_server() {
    if (reading_) reading_->get();
    reading_.reset();
}

void SharedFrame::copy(const Picture& picture, const PixelBox& box) {
    wait_for_server();
    const size_t stride = static_cast<size_t>(width_);
    const size_t left = static_cast<size_t>(box.x0);
    const size_t count = static_cast<size_t>(box.x1 - box.x0);
    for (int y = box.y0; y < box.y1; ++y) {
        // One offset serves both sides, so the picture must be as wide as the frame: at width 100,
        // x0 = 10 and y = 2 both start at pixel 210.
        const size_t start = static_cast<size_t>(y) * stride + left;
        std::copy_n(picture.pixels.data() + start, count, pixels_.data() + start);
    }
}

void SharedFrame::put(xcb_window_t window, xcb_gcontext_t gc, const PixelBox& box) {
    xcb_connection_t* x = x_events();
    const auto width = to_whole<uint16_t>(width_);
    const auto height = to_whole<uint16_t>(height_);
    const auto left = static_cast<int16_t>(box.x0);
    const auto top = static_cast<int16_t>(box.y0);
    if (segment_ != 0) {
        xcb_shm_put_image(x, window, gc, width, height, static_cast<uint16_t>(left), static_cast<uint16_t>(top),
                          static_cast<uint16_t>(box.x1 - box.x0), static_cast<uint16_t>(box.y1 - box.y0), left, top, 32,
                          XCB_IMAGE_FORMAT_Z_PIXMAP, 0, segment_, 0);
        // The server handles a connection's requests in order, so this answer can't come before
        // the image has been read.
        reading_.emplace(x, xcb_get_input_focus(x));
    } else {
        // Whole rows, as many as one request holds.
        const uint32_t row_bytes = static_cast<uint32_t>(width_) * 4;
        // With a limit of 65535 units of 4 bytes and a width of 1920, this is 262076 / 7680, so 34
        // rows.
        const int rows = std::max(1, static_cast<int>((xcb_get_maximum_request_length(x) * 4 - 64) / row_bytes));
        for (int y = box.y0; y < box.y1; y += rows) {
            const int count = std::min(rows, box.y1 - y);
            xcb_put_image(x, XCB_IMAGE_FORMAT_Z_PIXMAP, window, gc, width, static_cast<uint16_t>(count), 0,
                          static_cast<int16_t>(y), 0, 32, row_bytes * static_cast<uint32_t>(count),
                          reinterpret_cast<const uint8_t*>(row(y)));
        }
    }
    xcb_flush(x);
}
