/*
 * Places a piece's mesh and lamps in another piece or in the scene, both by way of Piece::add so
 * that they move together.
 */
#include "pieces.h"

void Piece::add(const Piece& piece, const Place& place) {
    mesh.add(piece.mesh, place);
    for (Lamp lamp : piece.lamps) {
        lamp.at = place.point(lamp.at);
        // A zero facing has no direction to turn, so it stays zero.
        if (dot(lamp.facing, lamp.facing) > 0) lamp.facing = place.normal(lamp.facing);
        lamps.push_back(lamp);
    }
}

void build(Scene& scene, const Piece& piece, const Place& place) {
    Piece placed;
    placed.add(piece, place);
    scene.still.tris.insert(scene.still.tris.end(), placed.mesh.tris.begin(), placed.mesh.tris.end());
    scene.lamps.insert(scene.lamps.end(), placed.lamps.begin(), placed.lamps.end());
}

Material glowing(Scene& scene, Vec3 light, Grain grain) {
    return scene.look({Vec3(0.2f), Vec3(0.2f), grain, 1, 0, light});
}
