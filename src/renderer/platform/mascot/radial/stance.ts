import { type BodyPose, poseRotation } from '../geometry/rotation.ts';
import type { Vec3 } from '../geometry/vectors.ts';

/** The radial body is seen a little from above, so that its dent and the stem's root show. */
const lean = 13;

export const stanceRotation = (pose: BodyPose) => poseRotation({ ...pose, pitch: pose.pitch - lean });

/** The direction that looks at the viewer at rest. */
export const faceDirection: Vec3 = [0, Math.sin((lean * Math.PI) / 180), Math.cos((lean * Math.PI) / 180)];
