import { type Clock, realClock } from '../../../foundation/clock.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import { captureError } from '../errorReports.ts';
import { type AudioContextLeases, pageAudio } from './contextLeases.ts';
import { WAVEFORM_PEAKS } from './waveformPeaks.ts';

export interface LoudnessSource {
  /** From 0 to 1. */
  read(): number;
  dispose(): void;
}

export interface LoudnessRecording {
  durationMs: number;
  peaks: number[];
}

export interface LoudnessRecorder {
  /** Goes on with another microphone. */
  follow(stream: MediaStream): void;
  stop(): LoudnessRecording;
}

const READ_EVERY_MS = 100;
/** Speech at arm's length fills about this much of the scale. */
const FULL_LEVEL = 110;

/** Null when the sound can't be measured. It is then recorded all the same. */
function openLoudnessSource(
  stream: MediaStream,
  leases: AudioContextLeases = pageAudio,
): LoudnessSource | null {
  const lease = leases.acquire();
  try {
    const analyser = new AnalyserNode(lease.context, { fftSize: 256, smoothingTimeConstant: 0.6 });
    const source = lease.context.createMediaStreamSource(stream);
    source.connect(analyser);
    const bins = new Uint8Array(analyser.frequencyBinCount);
    return {
      read() {
        analyser.getByteFrequencyData(bins);
        const total = bins.reduce((sum, bin) => sum + bin * bin, 0);
        return Math.min(1, Math.sqrt(total / bins.length) / FULL_LEVEL);
      },
      dispose() {
        source.disconnect();
        lease.release();
      },
    };
  } catch (error) {
    lease.release();
    captureError(error, { area: 'voice-memo-meter', level: 'warning' });
    return null;
  }
}

/** The loudest reading of each stretch. A short recording repeats some. */
const peaksOf = (readings: readonly number[]): number[] =>
  Array.from({ length: WAVEFORM_PEAKS }, (_, peak) => {
    const start = Math.floor((peak * readings.length) / WAVEFORM_PEAKS);
    const end = Math.max(start + 1, Math.floor(((peak + 1) * readings.length) / WAVEFORM_PEAKS));
    return Math.max(0, ...readings.slice(start, end));
  });

/** Notes how loud a voice is while it is recorded. */
export function recordLoudness(stream: MediaStream, clock: Clock = realClock): LoudnessRecorder {
  let source = openLoudnessSource(stream);
  const startedAt = clock.monotonicNow();
  const readings: number[] = [];
  const polling = createPollingPolicy({
    name: 'voice-memo-loudness',
    intervalMs: READ_EVERY_MS,
    leading: false,
    clock,
  });
  const run = polling.start(async () => source && readings.push(source.read()));
  let result: LoudnessRecording | null = null;
  return {
    follow(next) {
      source?.dispose();
      source = openLoudnessSource(next);
    },
    stop() {
      if (result) return result;
      run.dispose();
      source?.dispose();
      result = { durationMs: Math.round(clock.monotonicNow() - startedAt), peaks: peaksOf(readings) };
      return result;
    },
  };
}
