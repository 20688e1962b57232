/*
 * Blends two yeti poses into one in between: joints and amounts slide along an eased way, while
 * the rest switches over at its middle.
 */
#include "world/poses/yeti_skeleton.h"

#include "base/num.h"
#include "base/vectors.h"

YetiPose blend_yeti_pose(const YetiPose& from, const YetiPose& to, float t) {
    const float way = smoothstep(t);
    // Facing, expression, stance and grips can't be mixed, so they come whole from `from` before
    // the middle.
    YetiPose pose = way < 0.5f ? from : to;
    for (size_t i = 0; i < pose.joints.size(); ++i) pose.joints[i] = mix(from.joints[i], to.joints[i], way);
    for (float YetiPose::*value :
         {&YetiPose::head_tilt, &YetiPose::body_lean, &YetiPose::body_scale, &YetiPose::lead_foot_tilt,
          &YetiPose::trail_foot_tilt, &YetiPose::scarf_trail, &YetiPose::anim_phase, &YetiPose::mouth_open,
          &YetiPose::stance_weight, &YetiPose::sleep_amount, &YetiPose::hand_reach}) {
        pose.*value = from.*value + (to.*value - from.*value) * way;
    }
    return pose;
}
