import type { Clock, Handle } from '../../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../../foundation/timing/delay.ts';
import { nonEmptyText, wholeNumber } from '../../../../foundation/validate/namedValidators.ts';
import { type Checked, rpcObject, rpcOptional } from '../../../../foundation/validate/rpcValidator.ts';
import { createPersistedSlice } from '../../persistence/persistedSlice.ts';
import type { SliceRegistry } from '../../persistence/sliceRegistry.ts';

const heardWords = rpcObject({
  slotKey: nonEmptyText,
  text: nonEmptyText,
  /** How often the draft had the words before. If it has them once more, they have been delivered. */
  timesWritten: rpcOptional(wholeNumber('count', 0)),
});

export type HeardWords = Checked<typeof heardWords>;

/** Longer than a draft takes to be stored. */
const PAUSE_MS = 500;

/**
 * Stores what a dictation has heard so far. Its draft gets the words only at the end, and a process that is killed has
 * no time for that.
 */
export function createHeardWords({ registry, clock }: { registry: SliceRegistry; clock: Clock }) {
  const slice = createPersistedSlice<HeardWords>({
    registry,
    slice: 'dictated-words',
    ofAnotherVersion: 'clear',
    parse(value) {
      const checked = heardWords.check(value, []);
      return checked.ok ? checked.value : null;
    },
  });
  const pause = createDelayPolicy({ name: 'heard-words', delayMs: PAUSE_MS, clock });
  let newest: HeardWords | null = null;
  let pending: Handle | null = null;
  const store = () => {
    pending = null;
    if (newest) slice.write(newest);
    else slice.clear();
  };
  const storeSoon = () => {
    pending = pause.arm(store);
  };
  const giveUp = () => {
    pending?.dispose();
    pending = null;
    newest = null;
  };

  return {
    note(words: HeardWords): void {
      newest = words;
      if (!pending) storeSoon();
    },
    /** For a page that is about to go, and can't wait for the pause. */
    commitAtOnce(): void {
      if (!pending) return;
      pending.dispose();
      store();
    },
    /** They are in their draft, or nobody wants them. */
    forget(): void {
      if (!newest) return;
      giveUp();
      storeSoon();
    },
    async restore(accountSlot: string | null): Promise<HeardWords | null> {
      newest = await slice.restore(accountSlot);
      return newest;
    },
    reset() {
      giveUp();
      slice.reset();
    },
    dispose() {
      giveUp();
      slice.dispose();
    },
  };
}
