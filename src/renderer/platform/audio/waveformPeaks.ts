/** How many peaks stand for a recording, also when it is stored. */
export const WAVEFORM_PEAKS = 44;

/** The least bar, so that silence is seen as a line. The loudest then reaches 1. */
const BAR_FLOOR = 1 / 6;
const BAR_RANGE = 5 / 6;

/** Looks like speech, and always the same for the same id. */
function syntheticBars(seed: string, count: number): number[] {
  let state = new TextEncoder().encode(seed).reduce((hash, byte) => Math.imul(hash, 31) + byte, 7);
  return Array.from({ length: count }, () => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return BAR_FLOOR + BAR_RANGE * ((state >>> 8) / 2 ** 24) ** 1.5;
  });
}

/** Turns the loudness of a sound into `count` bars, each as high as the loudest peak that it stands for. */
export function resampleWaveformPeaks(callId: string, peaks: unknown, count: number): number[] {
  const bars = Math.max(0, Math.floor(count));
  if (!Array.isArray(peaks) || peaks.length === 0) return syntheticBars(callId, bars);
  const levels = peaks.map((peak: unknown) =>
    typeof peak === 'number' && Number.isFinite(peak) ? Math.min(1, Math.max(0, peak)) : 0,
  );
  return Array.from({ length: bars }, (_, bar) => {
    const start = Math.floor((bar * levels.length) / bars);
    const end = Math.max(start + 1, Math.floor(((bar + 1) * levels.length) / bars));
    return BAR_FLOOR + BAR_RANGE * Math.max(...levels.slice(start, end));
  });
}
