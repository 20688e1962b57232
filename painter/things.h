#pragma once
#include "houses.h"

// Things that stand about; lights bring their lamps.
Piece street_lamp(Scene& scene, float high, Vec3 light);
Piece paper_lantern(Scene& scene, float size, Vec3 light);  // hangs from 0
Piece storm_lantern(Scene& scene, float high, Vec3 light);
Piece stone_lantern(Scene& scene, float high, Vec3 light);
Piece lit_tree(Scene& scene, const Mesh& tree, float height, int bulbs, uint32_t seed);
Piece fence(Material wood, float length, Material snow);  // along x; 0 = no snow
Piece bench(Material wood, Material iron);
Piece cafe_table(Scene& scene, uint32_t seed);
Piece tent(Scene& scene, uint32_t cloth, float size);
Piece boat(Material hull, Material inside, float length);  // along z

Piece footbridge(Material wood, float span);  // along x, its ends at 0
Piece arch_bridge(Material stone, Material rail, float span, float wide, float rise);
Piece viaduct(Material stone, int spans, float span, float high, float wide);  // along x, its rails at 0
Piece train(Scene& scene, int cars, uint32_t paint);
Piece tram(Scene& scene, uint32_t paint);

Piece church(const House& s, float high, uint32_t seed);
Piece castle(const House& style);
Piece lighthouse(Scene& scene, float high);
Piece pagoda(Scene& scene, int storeys, float size);
Piece temple_gate(Scene& scene, float wide, float high);
Piece glass_cabin(Scene& scene);
Piece shop_goods(Scene& scene, float wide, uint32_t seed);                                  // in a shopfront's windows
Piece shopfront(Scene& scene, float wide, uint32_t paint, uint32_t awning, uint32_t seed);  // 3.6 m high
