#pragma once

struct World;

// What the user has built outlives the program: trees, snowmen and Santa's last visit; also where the campfire and
// the cocoa mug were put.

// Puts up the desktop that was read at the start; it waits until the windows are known.
void restore_desktop(World& world);

// Saves the desktop about two seconds after a change.
void keep_desktop(World& world, float dt);

// Writes what the user has built, if it has changed and no older desktop still waits to be restored.
void save_desktop(World& world);
