import { clamp } from '../../../../foundation/clamp.ts';
import type { Vec3 } from './vectors.ts';

/** A rotation, row by row. */
export type Rotation = readonly [
  xx: number,
  xy: number,
  xz: number,
  yx: number,
  yy: number,
  yz: number,
  zx: number,
  zy: number,
  zz: number,
];

export type Quaternion = readonly [x: number, y: number, z: number, w: number];

/**
 * How a body stands, in degrees. It turns about its own upright axis first, then tips, then leans on the screen.
 * Growing `yaw` turns the face to the viewer's right, `pitch` lifts it, and `roll` leans it clockwise.
 */
export interface BodyPose {
  yaw: number;
  pitch: number;
  roll: number;
}

const degrees = Math.PI / 180;

export const rotate = (r: Rotation, [x, y, z]: Vec3): Vec3 => [
  r[0] * x + r[1] * y + r[2] * z,
  r[3] * x + r[4] * y + r[5] * z,
  r[6] * x + r[7] * y + r[8] * z,
];

export function poseRotation({ yaw, pitch, roll }: BodyPose): Rotation {
  const [cy, sy] = [Math.cos(yaw * degrees), Math.sin(yaw * degrees)];
  const [cp, sp] = [Math.cos(pitch * degrees), Math.sin(pitch * degrees)];
  const [cr, sr] = [Math.cos(roll * degrees), Math.sin(roll * degrees)];
  return [
    cr * cy - sr * sp * sy,
    sr * cp,
    cr * sy + sr * sp * cy,
    -sr * cy - cr * sp * sy,
    cr * cp,
    -sr * sy + cr * sp * cy,
    -cp * sy,
    -sp,
    cp * cy,
  ];
}

export function rotationPose(r: Rotation): BodyPose {
  const pitch = Math.asin(clamp(-r[7], -1, 1));
  // Looking straight up or down, turning and leaning are the same motion: call it turning.
  const isUpright = Math.abs(r[7]) < 1 - 1e-12;
  return {
    yaw: (isUpright ? Math.atan2(-r[6], r[8]) : Math.atan2(r[2], r[0])) / degrees,
    pitch: pitch / degrees,
    roll: isUpright ? Math.atan2(r[1], r[4]) / degrees : 0,
  };
}

export function poseQuaternion({ yaw, pitch, roll }: BodyPose): Quaternion {
  const [cy, sy] = [Math.cos((yaw * degrees) / 2), Math.sin((yaw * degrees) / 2)];
  const [cp, sp] = [Math.cos((-pitch * degrees) / 2), Math.sin((-pitch * degrees) / 2)];
  const [cr, sr] = [Math.cos((-roll * degrees) / 2), Math.sin((-roll * degrees) / 2)];
  return [
    cr * sp * cy - sr * cp * sy,
    cr * cp * sy + sr * sp * cy,
    sr * cp * cy + cr * sp * sy,
    cr * cp * cy - sr * sp * sy,
  ];
}

export function quaternionRotation([x, y, z, w]: Quaternion): Rotation {
  return [
    1 - 2 * (y * y + z * z),
    2 * (x * y - z * w),
    2 * (x * z + y * w),
    2 * (x * y + z * w),
    1 - 2 * (x * x + z * z),
    2 * (y * z - x * w),
    2 * (x * z - y * w),
    2 * (y * z + x * w),
    1 - 2 * (x * x + y * y),
  ];
}
