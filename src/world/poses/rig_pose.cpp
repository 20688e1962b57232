/*
 * Blends two rig poses with one eased weight for joints and listed floats.
 */
#include "world/poses/rig_pose.h"

#include "base/num.h"
#include "base/vectors.h"

RigPose blend_rig_pose(const RigPose& from, const RigPose& to, float t) {
    const float way = smoothstep(t);
    // Whatever isn't mixed below can't lie in between, so it switches from one pose to the other
    // at half way. A float left out of the list would jump there too.
    RigPose pose = way < 0.5f ? from : to;
    for (size_t i = 0; i < pose.joints.size(); ++i) pose.joints[i] = mix(from.joints[i], to.joints[i], way);
    for (float RigPose::*value :
         {&RigPose::head_tilt, &RigPose::body_lean, &RigPose::body_scale, &RigPose::lead_foot_tilt,
          &RigPose::trail_foot_tilt, &RigPose::scarf_trail, &RigPose::anim_phase, &RigPose::mouth_open,
          &RigPose::stance_weight, &RigPose::sleep_amount, &RigPose::hand_reach}) {
        pose.*value = from.*value + (to.*value - from.*value) * way;
    }
    return pose;
}
