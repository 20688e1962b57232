#include "platform/timers.h"

int main(int argc, char** argv) {
    return start_platform(argc, argv) ? run_event_loop() : 1;
}
