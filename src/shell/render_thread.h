#pragma once

#include "shell/shared_state.h"

#include <functional>
#include <memory>

// The simulated desktop lives here, from its making to the saving of what the user has built. `frame_ready` may be
// called on this thread at any time.
void render_thread_main(std::shared_ptr<Heartbeat> heartbeat, std::shared_ptr<SharedState> shared,
                        std::shared_ptr<FrameExchange> frames, std::function<void()> frame_ready);
