import { clamp } from '../../../../foundation/clamp.ts';

export interface SpringMotion {
  positionPx: number;
  velocityPxPerMs: number;
}

export interface Pace {
  maxVelocityPxPerMs?: number;
}

const OMEGA_PER_MS = 0.025;
const DEFAULT_MAX_VELOCITY_PX_PER_MS = 3.6;
const MIN_VELOCITY_PX_PER_MS = 0.05;
const MIN_STEP_PX = 0.5;
/** A late frame advances no further than this, or the spring would overshoot. */
const LONGEST_STEP_MS = 40;

/** Critically damped, and always making progress. */
export function stepSpring(spring: SpringMotion & Pace, targetPx: number, elapsedMs: number): SpringMotion {
  const { positionPx, velocityPxPerMs, maxVelocityPxPerMs: limit = DEFAULT_MAX_VELOCITY_PX_PER_MS } = spring;
  const stepMs = Math.min(elapsedMs, LONGEST_STEP_MS);
  const distancePx = targetPx - positionPx;
  const sign = Math.sign(distancePx);
  const acceleration = OMEGA_PER_MS ** 2 * distancePx - 2 * OMEGA_PER_MS * velocityPxPerMs;
  const velocity = clamp(velocityPxPerMs + acceleration * stepMs, -limit, limit);
  const stepPx = Math.max(velocity * sign * stepMs, MIN_VELOCITY_PX_PER_MS * stepMs, MIN_STEP_PX);
  if (stepPx >= Math.abs(distancePx)) return { positionPx: targetPx, velocityPxPerMs: 0 };
  return {
    positionPx: positionPx + sign * stepPx,
    velocityPxPerMs: stepMs > 0 ? (sign * stepPx) / stepMs : velocityPxPerMs,
  };
}
