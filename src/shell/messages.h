#pragma once

#include "online/update_check.h"
#include "platform/overlay_window.h"
#include "platform/pointer.h"
#include "platform/process.h"
#include "platform/session.h"
#include "platform/tray.h"
#include "shell/hotkeys.h"

struct App;

// What the desktop and the user tell the program.
void on_overlay_event(App& app, const OverlayEvent& event);
void on_session_event(App& app, SessionEvent event);
void on_tray_event(App& app, TrayEvent event, int id);
void on_copy_request(App& app, CopyRequest request);
void on_update_result(App& app, UpdateResult result, bool manual);
void on_hotkey(App& app, HotkeyId id);

// Puts the overlay back over all windows but the panel. Don't raise that: Xfce would give it the keyboard.
void reassert_overlay(App& app);

// In world coordinates, here and for the render thread.
void publish_pointer(App& app, const PointerState& pointer);
