import { attemptSync } from '../../../foundation/attemptSync.ts';
import { copyValue } from '../../../foundation/ports/crossingValue.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import type { PortFrame } from '../../../foundation/ports/portFrame.ts';
import { decodeValue, encodeValue } from '../../../foundation/ports/valueCodec.ts';
import type { HiddenPage, HiddenPages } from '../../contract/hiddenPages.ts';
import type { ToBridge } from '../bridge/messages.ts';
import { BRIDGE_WORLD, HOST_BINDING } from '../bridge/worldName.ts';
import type { Session } from '../browser/devtools.ts';
import type { LiveTarget } from '../pages/liveTarget.ts';
import type { PortRouter } from '../ports/portRouter.ts';

export interface HiddenPageSide extends HiddenPages {
  /** Who waits for a page in this browser context. */
  ownerOf(browserContextId: string | undefined): ((target: LiveTarget) => void) | null;
}

export interface HiddenPageParts {
  browser(): Promise<Session>;
  router: PortRouter;
}

/** The browser hangs up on a command of more than 100 MB, and from then on all its windows are dead. */
const LONGEST_PIECE = 16 * 1024 * 1024;

export function createHiddenPages({ browser, router }: HiddenPageParts): HiddenPageSide {
  const awaited = new Map<string, (target: LiveTarget) => void>();

  const open = (script: string): HiddenPage => {
    const processGone = createListeners();
    let say: ((message: ToBridge) => void) | null = null;
    let sendFrame = (frame: PortFrame) => say?.(['frame', frame]);
    const held = router.join((frame) => sendFrame(frame));
    let closeTarget = () => {};
    let isGone = false;

    const end = () => {
      isGone = true;
      held.leave();
      closeTarget();
    };
    const lose = () => {
      if (isGone) return;
      processGone.tell();
      end();
    };

    /** In a context of its own, it shares neither a process nor a store with any other page. */
    const openTarget = async (): Promise<LiveTarget> => {
      const session = await browser();
      const { browserContextId } = await session.send('Target.createBrowserContext', {
        disposeOnDetach: true,
      });
      const dispose = () => session.tell('Target.disposeBrowserContext', { browserContextId });
      session.tell('Browser.setDownloadBehavior', { behavior: 'deny', browserContextId });
      const attached = Promise.withResolvers<LiveTarget>();
      awaited.set(browserContextId, (target) => {
        // Not sooner: the whole browser dies if a context ends before its hidden page.
        target.session.onEnded(dispose);
        attached.resolve(target);
      });
      try {
        const { targetId } = await session
          .send('Target.createTarget', {
            url: 'about:blank',
            hidden: true,
            background: true,
            browserContextId,
          })
          .catch((error: unknown) => {
            dispose();
            throw error;
          });
        closeTarget = () => session.tell('Target.closeTarget', { targetId });
        await session.send('Target.attachToTarget', { targetId, flatten: true });
        if (isGone) closeTarget();
        return await attached.promise;
      } finally {
        awaited.delete(browserContextId);
      }
    };
    const start = async () => {
      // The app’s start has no use for it.
      const { default: hiddenWorld } = await import('./hiddenWorld.ts?script');
      const { id: frameId, session } = await openTarget();
      session.on('Inspector.targetCrashed', lose);
      session.onEnded(lose);
      session.on('Runtime.bindingCalled', ({ payload }) => {
        // The script is ours, but by now its process may be a stranger's.
        attemptSync(() => held.receive(decodeValue(payload) as unknown as PortFrame));
      });
      session.tell('Runtime.addBinding', { name: HOST_BINDING, executionContextName: BRIDGE_WORLD });
      const { executionContextId } = await session.send('Page.createIsolatedWorld', {
        frameId,
        worldName: BRIDGE_WORLD,
      });
      const { exceptionDetails } = await session.send('Runtime.evaluate', {
        expression: `${hiddenWorld}\n;${script}`,
        contextId: executionContextId,
      });
      if (exceptionDetails) throw new Error(exceptionDetails.text);
      say = (message) => {
        const text = encodeValue(message);
        for (let end = LONGEST_PIECE; end - LONGEST_PIECE < text.length; end += LONGEST_PIECE)
          session.tell('Runtime.callFunctionOn', {
            functionDeclaration: '(piece, isLast) => tambBridge.hear(piece, isLast)',
            executionContextId,
            arguments: [{ value: text.slice(end - LONGEST_PIECE, end) }, { value: end >= text.length }],
          });
      };
    };
    const whenReady = start();
    whenReady.catch(end);

    return {
      get isGone() {
        return isGone;
      },
      whenReady,
      tell(channel, value, ports = []) {
        // A value that can't cross is refused here, where the caller still hears of it.
        const copy = copyValue(value);
        const pass = () => {
          // The page has to know of a port before it gets the values that waited in there.
          const frames: PortFrame[] = [];
          const sendNow = sendFrame;
          sendFrame = (frame) => void frames.push(frame);
          const ends = ports.map(held.handOver);
          sendFrame = sendNow;
          say?.(['told', channel, copy, ends]);
          frames.forEach(sendFrame);
        };
        // Once the page is gone, whatever is handed over closes.
        whenReady.then(pass, pass);
      },
      onProcessGone: processGone.add,
      close() {
        if (!isGone) end();
      },
    };
  };

  return { open, ownerOf: (browserContextId = '') => awaited.get(browserContextId) ?? null };
}
