import type { DevTools } from '../browser/devtools.ts';
import { followFrames } from './frames.ts';
import type { LiveTarget } from './liveTarget.ts';

export interface TargetOwners {
  /** Who waits for the target at this address; null for a window that a page has opened by itself. */
  ownerOf(url: string): ((target: LiveTarget) => void) | null;
}

/** Holds each new page until its owner has put everything in place, before the first script. */
export async function attachToTargets({ browser, session }: DevTools, owners: TargetOwners): Promise<void> {
  browser.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
    const own = session(sessionId);
    const owner = owners.ownerOf(targetInfo.url);
    if (!owner) return browser.tell('Target.closeTarget', { targetId: targetInfo.targetId });
    own.tell('Page.enable');
    own.tell('Runtime.enable');
    owner({ id: targetInfo.targetId, session: own, frames: followFrames(own, targetInfo.targetId) });
    own.tell('Runtime.runIfWaitingForDebugger');
  });
  const filter = [{ type: 'page' }];
  await Promise.all([
    browser.send('Target.setDiscoverTargets', { discover: true, filter }),
    browser.send('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
      filter,
    }),
  ]);
}
