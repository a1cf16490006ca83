import { normalizePx } from '../layout/rowParts.ts';
import type { MeasuredPart } from '../layout/types.ts';
import { unknownVariant } from '../unknownVariant.ts';

/** The height that the last change left, and how often the part has gone back and forth since `sinceMs`. */
interface Swing {
  leftPx: number;
  reversals: number;
  sinceMs: number;
}

interface Observation {
  measurementOrder: number;
  swing?: Swing;
}

export type MeasuredPartPolicy =
  | { kind: 'settled-uncorrected'; observation: Observation; lateGrowth: 'follow' }
  | { kind: 'settled-corrected'; measurementOrder: number; lateGrowth: 'follow'; swing?: Swing }
  | {
      kind: 'monotonic-streaming';
      observation: Observation;
      hasAdmittedSample: boolean;
      awaitsConfirmation?: true;
    };

export const settledPolicy: MeasuredPartPolicy = {
  kind: 'settled-uncorrected',
  observation: { measurementOrder: 0 },
  lateGrowth: 'follow',
};

export const streamingPolicy: MeasuredPartPolicy = {
  kind: 'monotonic-streaming',
  observation: { measurementOrder: 0 },
  hasAdmittedSample: false,
};

/** A part as the host declares it: nothing measured yet. */
export const measuredPart = (
  partId: string,
  estimatePx: number,
  policy: MeasuredPartPolicy = settledPolicy,
): MeasuredPart => ({
  kind: 'measured',
  partId,
  estimatePx,
  committedPx: estimatePx,
  policy,
});

export function rekeyMeasuredPolicy(
  policy: MeasuredPartPolicy,
  measurementOrder: number,
): MeasuredPartPolicy {
  switch (policy.kind) {
    case 'settled-uncorrected':
    case 'monotonic-streaming':
      return { ...policy, observation: { measurementOrder } };
    case 'settled-corrected':
      return { kind: policy.kind, measurementOrder, lateGrowth: policy.lateGrowth };
    default:
      return unknownVariant('measured part policy', policy);
  }
}

export const observationOf = (policy: MeasuredPartPolicy): Observation =>
  policy.kind === 'settled-corrected' ? policy : policy.observation;

/** Whether the committed height comes from the page, and so is worth more than a new estimate. */
export const hasMeasuredHeight = (policy: MeasuredPartPolicy): boolean =>
  policy.kind === 'settled-corrected' || (policy.kind === 'monotonic-streaming' && policy.hasAdmittedSample);

export interface MeasuredValue {
  measuredPx: number;
  measurementOrder: number;
  atMs: number;
  provisional: boolean;
}

export type ShrinkPolicy = 'allowed' | 'blocked-placeholder';

export type MeasuredAdmission =
  | { kind: 'applied' | 'ignored'; part: MeasuredPart }
  | { kind: 'rejected'; reason: 'stale-order'; latestMeasurementOrder: number }
  | { kind: 'rejected'; reason: 'oscillation'; part: MeasuredPart };

const OSCILLATION_WINDOW_MS = 1000;
const OSCILLATION_REVERSALS = 3;

function nextSwing(part: MeasuredPart, value: MeasuredValue, tolerancePx: number): Swing {
  const { swing } = observationOf(part.policy);
  const leftPx = part.committedPx;
  if (!swing || Math.abs(value.measuredPx - swing.leftPx) > tolerancePx)
    return { leftPx, reversals: 0, sinceMs: value.atMs };
  const isSameRun = swing.reversals > 0 && value.atMs - swing.sinceMs <= OSCILLATION_WINDOW_MS;
  return isSameRun
    ? { leftPx, reversals: swing.reversals + 1, sinceMs: swing.sinceMs }
    : { leftPx, reversals: 1, sinceMs: value.atMs };
}

function observed(
  policy: MeasuredPartPolicy,
  value: MeasuredValue,
  swing: Swing | undefined,
): MeasuredPartPolicy {
  const observation = { measurementOrder: value.measurementOrder, swing };
  if (policy.kind === 'settled-corrected') return { ...policy, ...observation };
  if (policy.kind === 'settled-uncorrected') return { ...policy, observation };
  const admitted = { kind: policy.kind, observation, hasAdmittedSample: true };
  return value.provisional ? { ...admitted, awaitsConfirmation: true } : admitted;
}

/**
 * Streaming content only grows, once a fresh sample has replaced its estimate. Settled content follows its
 * measurements both ways, until it oscillates. A placeholder never shrinks.
 */
export function admitMeasuredValue(
  part: MeasuredPart,
  value: MeasuredValue,
  tolerancePx: number,
  shrinkPolicy: ShrinkPolicy,
): MeasuredAdmission {
  const { policy } = part;
  const latest = observationOf(policy);
  if (value.measurementOrder < latest.measurementOrder)
    return { kind: 'rejected', reason: 'stale-order', latestMeasurementOrder: latest.measurementOrder };

  const committedPx = normalizePx(value.measuredPx);
  const onlyGrows =
    shrinkPolicy === 'blocked-placeholder' ||
    (policy.kind === 'monotonic-streaming' &&
      // A remembered height lacks the line that the new words may bring, and the view would go back by it.
      (value.provisional || (policy.hasAdmittedSample && !policy.awaitsConfirmation)));
  const noted = { ...part, policy: observed(policy, value, latest.swing) };
  const deltaPx = committedPx - part.committedPx;
  if (Math.abs(deltaPx) <= tolerancePx || (deltaPx < 0 && onlyGrows)) return { kind: 'ignored', part: noted };

  const swing = nextSwing(part, value, tolerancePx);
  if (swing.reversals >= OSCILLATION_REVERSALS)
    return { kind: 'rejected', reason: 'oscillation', part: noted };
  const corrected: MeasuredPartPolicy =
    policy.kind === 'monotonic-streaming'
      ? observed(policy, value, swing)
      : {
          kind: 'settled-corrected',
          measurementOrder: value.measurementOrder,
          lateGrowth: policy.lateGrowth,
          swing,
        };
  return { kind: 'applied', part: { ...part, committedPx, policy: corrected } };
}
