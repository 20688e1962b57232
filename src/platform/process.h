#pragma once

#include <cstdint>
#include <functional>
#include <string>

enum class CopyRequest : uint8_t { OpenPanel, Quit };

// True when no other copy of the program runs for this user and display; later copies then reach `handler`.
bool claim_program(std::function<void(CopyRequest)> handler);

// True when a copy runs and got the request.
bool ask_running_copy(CopyRequest request);

// For one that doesn't answer: it writes nothing more.
void end_running_copy();

// This copy has only its last files to write: the next one waits for it.
void stop_listening();

std::string program_path();

// User and system time of the whole process, in units of 100 ns. Any thread.
uint64_t process_cpu_time();

// As it shows in lists of threads; at most 15 letters.
void name_thread(const char* name);

// For a thread that does little but must be in time, however busy the machine is.
void hurry_thread();
