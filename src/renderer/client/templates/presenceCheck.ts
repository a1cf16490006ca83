import type { Cell } from '../../../foundation/resources/cell.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import type { TemplateReads } from './templateReads.ts';
import { shareOf, type TemplateState, withSavedTemplate, withShare } from './templateState.ts';

interface PresenceCheckDeps {
  state: Cell<TemplateState>;
  prefetchVersion: TemplateReads['prefetchVersion'];
  /** The user's own mark is wrong: the template is still there. */
  onUndeleted(shareId: string): void;
}

/** Finds out, one after another, whether the templates that cards show are still there. */
export function createPresenceCheck({ state, prefetchVersion, onUndeleted }: PresenceCheckDeps) {
  let queue = new Map<string, number>();
  let running: { queue: typeof queue; done: Promise<void> } | null = null;

  /** False when the read didn't tell. */
  function settle(shareId: string, version: number): boolean {
    const { versions, deleted } = shareOf(state.get(), shareId);
    const read = versions.get(version);
    const verified = (mark: typeof deleted) =>
      withShare(state.get(), shareId, { deleted: mark, presenceVerified: true });
    if (read?.status === 'ready') {
      state.set(withSavedTemplate(verified(null), read.value));
      if (deleted === 'user-deleted') onUndeleted(shareId);
      return true;
    }
    const isGone = read?.status === 'failed' && read.failure.code === failureCodes.templateNotFound;
    if (isGone || deleted) state.set(verified(deleted ?? 'not-found'));
    return isGone || deleted !== null;
  }

  async function drain(own: typeof queue) {
    const isOpen = (shareId: string) => !shareOf(state.get(), shareId).presenceVerified;
    for (const [shareId, version] of own) {
      if (isOpen(shareId)) await prefetchVersion(shareId, version);
      if (queue !== own) return;
      // The user may have deleted it while it was read.
      const isSettled = !isOpen(shareId) || settle(shareId, version);
      own.delete(shareId);
      if (isSettled) continue;
      // To the back, so that one share that can't be read doesn't hold up the others for ever.
      own.set(shareId, version);
      return;
    }
  }

  function run(): Promise<void> {
    if (running?.queue === queue) return running.done;
    const own = { queue, done: drain(queue).finally(() => running === own && (running = null)) };
    running = own;
    return own.done;
  }

  return {
    run,
    verify(shareId: string, version: number): Promise<void> {
      if (shareOf(state.get(), shareId).presenceVerified) return Promise.resolve();
      queue.set(shareId, version);
      return run();
    },
    reset() {
      queue = new Map();
    },
  };
}
