import { lazy } from '../../../foundation/lazy.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import type { DevTools, Session } from '../browser/devtools.ts';
import type { TargetInfo } from '../browser/protocol.ts';
import { followFrames } from './frames.ts';
import type { LiveTarget, RemoteFrame } from './liveTarget.ts';

export interface TargetOwners {
  /** Who waits for the target; null for a window that a page has opened by itself. */
  ownerOf(target: TargetInfo): ((target: LiveTarget) => void) | null;
  /** Nothing may load in this target. It closes, but not before it has asked for its document. */
  refuse(targetId: string): void;
}

function follow(session: Session): void {
  session.tell('Page.enable');
  session.tell('Runtime.enable');
  // Unless told otherwise, the browser notes for us where each error of the page was made, which costs far more than
  // the error.
  session.tell('Runtime.setMaxCallStackSizeToCapture', { size: 0 });
}

/** Holds each new page until its owner has put everything in place, before the first script. */
export async function attachToTargets({ browser, session }: DevTools, owners: TargetOwners): Promise<void> {
  const followRemoteFrames = (page: Session): Omit<LiveTarget, 'id' | 'session' | 'frames'> => {
    const opened = createListeners<[RemoteFrame]>();
    const present = new Set<Session>();
    page.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      const frame = session(sessionId);
      if (targetInfo.type !== 'iframe') return frame.tell('Runtime.runIfWaitingForDebugger');
      follow(frame);
      present.add(frame);
      frame.onEnded(() => void present.delete(frame));
      const { onRemoteFrame, holdFrames } = followRemoteFrames(frame);
      holdFrames();
      opened.tell({ id: targetInfo.targetId, session: frame, onRemoteFrame });
      frame.tell('Runtime.runIfWaitingForDebugger');
    });
    const holdFrames = lazy(() =>
      // No filter: the browser holds workers too, and one that we didn't hear of would never be released.
      page.tell('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: true, flatten: true }),
    );
    // Most pages have no frames while they start, so this costs their start nothing. After the load it is there before
    // the first frame: a quick one could load ahead of it, and run its scripts before anything is in place.
    page.on('Page.frameAttached', holdFrames);
    page.on('Page.loadEventFired', holdFrames);
    return {
      get hasRemoteFrames() {
        return present.size > 0;
      },
      onRemoteFrame: opened.add,
      holdFrames,
    };
  };

  browser.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
    const own = session(sessionId);
    const { targetId } = targetInfo;
    const owner = owners.ownerOf(targetInfo);
    if (owner) {
      follow(own);
      const target = { id: targetId, session: own, frames: followFrames(own, targetId) };
      owner(Object.assign(followRemoteFrames(own), target));
    } else {
      owners.refuse(targetId);
      browser.tell('Target.closeTarget', { targetId });
    }
    // Also releases a window that is closing: the page that opened it may stand still for as long as it is held.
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
