import type { PersistedSliceName } from '../../../contracts/host/persistedSlices.ts';
import type { SliceRegistry } from './sliceRegistry.ts';

/** What the user writes, answers or buys in a pop-out must last. Each of these things has an entry of its own. */
const writtenByPopouts: readonly PersistedSliceName[] = [
  'composer-drafts',
  'send-journal',
  'local-answers',
  'unsaved-documents',
  'code-host-sign-ins',
  'open-purchases',
  'cart-checkouts',
  'voice-calls',
  'entry-claims',
];

const skip = async () => {};

/**
 * A pop-out writes no other slice whole, for it would undo what the main window has changed. It may update them all:
 * see `sharedValue.ts`.
 */
export const popoutRegistry = (registry: SliceRegistry): SliceRegistry => ({
  ...registry,
  register(slice, options) {
    const handle = registry.register(slice, options);
    if (writtenByPopouts.includes(slice)) return handle;
    return { ...handle, write: skip, clear: skip, writeSub: skip, removeSub: skip };
  },
});
