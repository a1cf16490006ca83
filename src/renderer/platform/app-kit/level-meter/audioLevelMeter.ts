/** Speech lies between these. */
const VOICE_BAND = { fromHz: 80, toHz: 6000 };
/** The noise of a quiet room, from 0 to 255. */
const QUIET_ROOM = 24;
/** Above it, a voice would be taken for noise. */
const LOUDEST_ROOM = 80;
const FLOOR_RISES_PER_SECOND = 5;
/** How much of a bar's last level is left in the next frame while it falls. */
const INERTIA = 0.82;

export interface Spectrum {
  bins: Uint8Array;
  sampleRate: number;
}

export interface SpectrumFrame extends Spectrum {
  numBars: number;
  sensitivity: number;
  /** `adaptive` follows the noise of the room. A number from 0 to 255 is fixed. */
  noiseFloor: 'adaptive' | number;
  deltaMs: number;
}

export interface MeterState {
  floor: number | null;
  /** From 0 to 1, for each bar. */
  levels: number[];
}

/** Between words a voice falls back to the noise of the room. So the floor sinks at once, and rises slowly. */
function nextFloor(floor: number | null, rawLevel: number, deltaMs: number): number {
  const risen = (floor ?? QUIET_ROOM) + (FLOOR_RISES_PER_SECOND * Math.max(0, deltaMs)) / 1000;
  return Math.max(QUIET_ROOM, Math.min(risen, rawLevel, LOUDEST_ROOM));
}

/** One frame of the bars. They rise at once and fall slowly, as a voice is heard. */
export function createAudioLevelMeter(previous: MeterState | null, frame: SpectrumFrame): MeterState {
  const { bins, sampleRate, numBars, sensitivity, noiseFloor, deltaMs } = frame;
  const binOf = (hz: number) => Math.min(bins.length, Math.round((2 * hz * bins.length) / sampleRate));
  const [start, end] = [binOf(VOICE_BAND.fromHz), binOf(VOICE_BAND.toHz)];
  // Many microphones are silent above that band, which would hide the noise in it.
  const band = bins.subarray(start, end);
  const rawLevel = band.reduce((sum, bin) => sum + bin, 0) / Math.max(1, band.length);
  const floor = noiseFloor === 'adaptive' ? nextFloor(previous?.floor ?? null, rawLevel, deltaMs) : null;
  const quiet = floor ?? (noiseFloor === 'adaptive' ? QUIET_ROOM : noiseFloor);
  const before = previous?.levels.length === numBars ? previous.levels : [];
  const levels = Array.from({ length: numBars }, (_, bar) => {
    // High notes lie closer together for the ear than in the spectrum.
    const edge = (place: number) => start + (end - start) * (place / numBars) ** 1.6;
    const part = bins.subarray(
      Math.floor(edge(bar)),
      Math.max(Math.floor(edge(bar)) + 1, Math.floor(edge(bar + 1))),
    );
    const loudest = Math.max(0, ...part);
    const level = Math.min(1, (Math.max(0, loudest - quiet) / (255 - quiet)) * sensitivity);
    return Math.max(level, (before[bar] ?? 0) * INERTIA);
  });
  return { floor, levels };
}
