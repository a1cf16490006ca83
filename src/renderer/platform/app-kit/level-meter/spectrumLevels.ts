/** Speech lies between these. */
const band = { fromHz: 80, toHz: 6000 };
/** What a quiet room gives, from 0 to 255. */
const noiseFloor = 24;
/** How much of a bar's last level is left in the next frame while it falls. */
const inertia = 0.82;

export interface Spectrum {
  bins: Uint8Array;
  sampleRate: number;
}

/** A level from 0 to 1 for each bar. Bars rise at once and fall slowly, as a voice is heard. */
export function spectrumLevels(
  { bins, sampleRate }: Spectrum,
  previous: readonly number[],
  { count, sensitivity }: { count: number; sensitivity: number },
): number[] {
  const binOf = (hz: number) => Math.min(bins.length, Math.round((2 * hz * bins.length) / sampleRate));
  const [start, end] = [binOf(band.fromHz), binOf(band.toHz)];
  return Array.from({ length: count }, (_, bar) => {
    // High notes lie closer together for the ear than in the spectrum.
    const edge = (place: number) => start + (end - start) * (place / count) ** 1.6;
    const part = bins.subarray(
      Math.floor(edge(bar)),
      Math.max(Math.floor(edge(bar)) + 1, Math.floor(edge(bar + 1))),
    );
    const loudest = Math.max(...part);
    const level = Math.min(1, (Math.max(0, loudest - noiseFloor) / (255 - noiseFloor)) * sensitivity);
    return Math.max(level, (previous[bar] ?? 0) * inertia);
  });
}
