import type { PersistedSliceName } from '../../../contracts/host/persistedSlices.ts';
import type { SliceRegistry } from './sliceRegistry.ts';

/**
 * What the user writes, answers or chooses in a pop-out must last. Drafts, prompts, texts and calls each have an entry
 * of their own, and a choice is all that its entry holds.
 */
const writtenByPopouts: readonly PersistedSliceName[] = [
  'composer-drafts',
  'send-journal',
  'local-answers',
  'entry-claims',
  'unsaved-documents',
  'code-host-sign-ins',
  'open-purchases',
  'cart-checkouts',
  'voice-calls',
  'speech-rate',
  'notifications-card',
  'input-device',
  'cloud-agent-open-target',
];

const skip = async () => {};

/** A pop-out only reads the other slices: they are stored whole, so it would undo what the main window has changed. */
export const popoutRegistry = (registry: SliceRegistry): SliceRegistry => ({
  register(slice, options) {
    const handle = registry.register(slice, options);
    if (writtenByPopouts.includes(slice)) return handle;
    return { ...handle, write: skip, clear: skip, writeSub: skip, removeSub: skip };
  },
});
