#pragma once

struct World;

// What the user has built outlives the program: trees, snowmen and Santa's last visit; also where the campfire and
// the cocoa mug were put.

// Puts up the scene that was read at the start; it waits until the windows are known.
void restore_scene(World& world);

// Saves the scene about two seconds after a change.
void keep_scene(World& world, float dt);

// Writes what the user has built, if it has changed and no older scene still waits to be restored.
void save_scene(World& world);
