export const QUALITY = {
  low: 2,
  high: 7,
  sampleWeight: 0.3,
  /** Otherwise one burst on a fast link would hide a long slow stretch. */
  maxEstimateMbps: 50,
  lowerBelowMbps: 4,
  raiseAtMbps: 12,
  maxRaiseHoldMs: 120_000,
} as const;

export interface LinkState {
  quality: number;
  estimateMbps?: number;
  /** The shortest time that the next drop lasts. It grows, so that a link on the edge doesn't flicker. */
  raiseHoldMs: number;
  raiseNotBeforeMs: number;
}

export const UNMEASURED_LINK: LinkState = { quality: QUALITY.high, raiseHoldMs: 5000, raiseNotBeforeMs: 0 };

export function nextLinkState(link: LinkState, sampleMbps: number, nowMs: number): LinkState {
  const { low, high, sampleWeight, maxEstimateMbps, lowerBelowMbps, raiseAtMbps, maxRaiseHoldMs } = QUALITY;
  const { quality, estimateMbps: before = sampleMbps, raiseHoldMs, raiseNotBeforeMs } = link;
  const estimateMbps = Math.min(maxEstimateMbps, before + sampleWeight * (sampleMbps - before));
  if (quality > low && estimateMbps < lowerBelowMbps)
    return {
      quality: low,
      estimateMbps,
      raiseHoldMs: Math.min(maxRaiseHoldMs, raiseHoldMs * 2),
      raiseNotBeforeMs: nowMs + raiseHoldMs,
    };
  const mayRaise = quality < high && estimateMbps >= raiseAtMbps && nowMs >= raiseNotBeforeMs;
  return { ...link, estimateMbps, quality: mayRaise ? high : quality };
}
