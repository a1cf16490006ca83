import { expect, test } from 'vitest';
import { poseQuaternion, poseRotation, quaternionRotation, rotationPose } from './rotation.ts';

test('a pose, its rotation and its quaternion are equivalent', () => {
  for (const pose of [
    { yaw: 30, pitch: 20, roll: -50 },
    { yaw: -130, pitch: -70, roll: 95 },
    { yaw: 170, pitch: 89, roll: 3 },
  ]) {
    const rotation = poseRotation(pose);
    quaternionRotation(poseQuaternion(pose)).forEach((value, index) =>
      expect(value).toBeCloseTo(rotation[index] ?? NaN),
    );
    const back = rotationPose(rotation);
    expect([back.yaw, back.pitch, back.roll].map(Math.round)).toEqual([pose.yaw, pose.pitch, pose.roll]);
  }
});
