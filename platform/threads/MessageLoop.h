#pragma once
#include <cstdint>

std::uint32_t GetTickCount();  // milliseconds of real time, any thread. Wraps: compare differences, as unsigned numbers

using TIMERPROC = void (*)(void* window, std::uint32_t message, std::uintptr_t id, std::uint32_t tickCount);

// Main thread only. The callback comes every so many milliseconds, with a null window, message 0x113, the timer's id
// and the time. Answers the id, never 0. The window is always null, the wanted id is ignored.
std::uintptr_t SetTimer(void* window, std::uintptr_t id, std::uint32_t milliseconds, TIMERPROC callback);
bool KillTimer(void* window, std::uintptr_t id);  // false: no such timer. Allowed inside its callback

namespace gfx {

// Runs the timers that are due, each once. Answers the milliseconds until the next one is due, -1 when no timer runs.
// Inside a timer's callback it does nothing. What a callback throws leaves it; the timer goes on.
int pumpMessages();

}
