import { isUnknownRecord } from '../../../../foundation/validate/records.ts';
import { createSharedValue } from '../../persistence/sharedValue.ts';
import type { SliceRegistry } from '../../persistence/sliceRegistry.ts';

const NORMAL = 1;

export type PlaybackSpeed = ReturnType<typeof createPlaybackSpeed>;

/** How fast answers are read aloud, on top of the Bot's own speed. */
export function createPlaybackSpeed(registry: SliceRegistry) {
  const { change, ...rate } = createSharedValue<number>({
    registry,
    slice: 'speech-rate',
    initial: NORMAL,
    parse(stored) {
      const { rate: kept } = isUnknownRecord(stored) ? stored : {};
      return typeof kept === 'number' && kept >= 0.25 && kept <= 4 ? kept : undefined;
    },
    toStored: (kept) => ({ rate: kept }),
  });
  return { ...rate, set: (next: number) => change(() => next) };
}
