const BLOCK_MS = 20;
/** Quieter blocks are never speech, however quiet the room is. The loudest possible is 32,768. */
const LEAST_LOUDNESS = 350;
/** How many times louder than the room's noise speech has to be. */
const ABOVE_NOISE = 3;
const LOUD_BLOCKS_TO_START = 3;
const QUIET_MS_TO_STOP = 700;

export interface LoudnessHearer {
  /** Takes any number of samples. */
  hear(samples: Int16Array): void;
}

/** Notices when somebody speaks. It can't tell what they say, nor speech from other noises. */
export function createLoudnessHearer(deps: {
  sampleRate: number;
  started(): void;
  stopped(): void;
}): LoudnessHearer {
  const blockLength = (deps.sampleRate * BLOCK_MS) / 1000;
  let noise = LEAST_LOUDNESS / ABOVE_NOISE;
  let [square, count] = [0, 0];
  let [loudBlocks, quietMs] = [0, 0];
  let isSpeaking = false;

  const take = (loudness: number) => {
    const isLoud = loudness > Math.max(LEAST_LOUDNESS, noise * ABOVE_NOISE);
    // Within seconds, lasting noise counts as the room's. Quiet, as in a pause between words, counts at once.
    noise = loudness < noise ? loudness : noise + (loudness - noise) * 0.002;
    loudBlocks = isLoud ? loudBlocks + 1 : 0;
    quietMs = isLoud ? 0 : quietMs + BLOCK_MS;
    if (!isSpeaking && loudBlocks >= LOUD_BLOCKS_TO_START) {
      isSpeaking = true;
      deps.started();
    } else if (isSpeaking && quietMs >= QUIET_MS_TO_STOP) {
      isSpeaking = false;
      deps.stopped();
    }
  };

  return {
    hear(samples) {
      for (const sample of samples) {
        square += sample * sample;
        if (++count < blockLength) continue;
        take(Math.sqrt(square / count));
        [square, count] = [0, 0];
      }
    },
  };
}
