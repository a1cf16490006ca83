const BLOCK_MS = 20;
/** Quieter blocks are no speech, however still the room is. Of 32,768. */
const LEAST_LOUDNESS = 350;
/** Speech stands out of the room's noise by so much. */
const ABOVE_NOISE = 3;
const LOUD_BLOCKS_TO_START = 3;
const QUIET_MS_TO_STOP = 700;

export interface LoudnessHearer {
  /** Blocks may have any length. */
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
    // Noise that begins and stays becomes the room's within seconds, and a pause in a sentence counts at once.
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
