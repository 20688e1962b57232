#pragma once

#include "world/visitors/yeti.h"

// Unit px of a figure unit: he is big.
inline constexpr float yeti_unit = 1.54f;

// The pose of his mode, or how far he has come on the way to it.
YetiPose shown_yeti_pose(const Yeti& yeti);

// The elbow or knee of a limb of two bones; `side` says to which side it bends. It never stretches fully.
Vec2 middle_joint(Vec2 root, Vec2 end, float upper, float lower, float side);

// The yeti's poses, facing right.

// The lower arms and legs follow where hands and feet are: `root` is a shoulder or a hip.
void bend_limb(YetiPose& pose, YetiJoint root, float bone, float side);
void bend_knees(YetiPose& pose);

inline constexpr float yeti_arm = 13.5f;  // length of each of its two bones
inline constexpr float yeti_leg = 10.8f;

// Shoulders, neck and hips of one who stands on the spot.
void stand_upright(YetiPose& pose, float neck);

YetiPose laughing_pose(const Yeti& yeti);
YetiPose snow_angel_pose(const Yeti& yeti);
YetiPose waving_pose(const Yeti& yeti);
YetiPose resting_pose(const Yeti& yeti);
YetiPose tumbling_pose(const Yeti& yeti);
