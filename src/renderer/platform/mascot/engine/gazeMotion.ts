import { advanceSpring, createSpring, settleSpring, type Spring } from '../geometry/springs.ts';
import { mix, type Vec3 } from '../geometry/vectors.ts';

/** Where the eyes look: 1 is as far to the right, or up, as they go. */
export interface Gaze {
  x: number;
  y: number;
}

const farthest = { yaw: 24, pitch: 18 };
const following = [15, 1] as const;
const isStill = ({ x, target }: Spring) => Math.abs(x - target) < 0.002;

/** Turns a mascot towards what it looks at, and back to what it was doing. */
export class GazeMotion {
  readonly #x = createSpring(0);
  readonly #y = createSpring(0);
  readonly #attention = createSpring(0);
  readonly #springs = [this.#x, this.#y, this.#attention];

  get isMoving(): boolean {
    return !this.#springs.every(isStill);
  }

  lookAt(gaze: Gaze | null): void {
    this.#attention.target = gaze ? 1 : 0;
    this.#x.target = gaze?.x ?? 0;
    this.#y.target = gaze?.y ?? 0;
  }

  advance(seconds: number): void {
    for (const spring of this.#springs) advanceSpring(spring, ...following, seconds);
  }

  settle(): void {
    for (const spring of this.#springs) settleSpring(spring);
  }

  /** A clip's pitch, yaw and roll, changed by the gaze: a mascot that looks at something doesn't glance around. */
  turn([pitch, yaw, roll]: Vec3): Vec3 {
    const attention = this.#attention.x;
    return [
      mix(pitch, 0, attention) + farthest.pitch * this.#y.x,
      mix(yaw, 360 * Math.round(yaw / 360), attention) + farthest.yaw * this.#x.x,
      mix(roll, 0, 0.6 * attention),
    ];
  }
}
