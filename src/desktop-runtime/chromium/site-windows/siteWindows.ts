import { createListeners } from '../../../foundation/ports/listeners.ts';
import type { NavigationRequest } from '../../contract/pages.ts';
import type { SiteWindow, SiteWindowOptions, SiteWindows } from '../../contract/siteWindows.ts';
import { DevToolsError, type Session } from '../browser/devtools.ts';
import type { PausedRequest } from '../browser/protocol.ts';
import type { Leases } from '../gate/leases.ts';
import { isOutside } from '../guests/guestRequests.ts';
import type { LiveTarget, RemoteFrame } from '../pages/liveTarget.ts';
import { createLoads } from '../pages/loads.ts';
import { NET_ERRORS } from '../pages/netErrors.ts';
import { createSlot } from '../pages/slot.ts';

export interface SiteWindowSide extends SiteWindows {
  /** Who waits for a page in this browser context. */
  ownerOf(browserContextId: string | undefined): ((target: LiveTarget) => void) | null;
  /** Null for a request that isn't from a site window. */
  take(browser: Session, paused: PausedRequest): Promise<unknown> | null;
  holds(frameId: string): boolean;
  sessions(): Session[];
}

export interface SiteWindowParts {
  browser(): Promise<Session>;
  leases: Leases;
  /** Prepares the page before its first script runs. */
  dress(page: Session): void;
}

interface HeldSite {
  sessions: Set<Session>;
  frames: Set<string>;
  take(browser: Session, paused: PausedRequest): Promise<unknown>;
}

export function createSiteWindows({ browser, leases, dress }: SiteWindowParts): SiteWindowSide {
  const open = new Set<HeldSite>();
  const awaited = new Map<string, (target: LiveTarget) => void>();
  const holderOf = (frameId: string) => [...open].find(({ frames }) => frames.has(frameId));

  const openWindow = ({ content, over, mayBeLocal = false }: SiteWindowOptions): SiteWindow => {
    const target = createSlot<LiveTarget>();
    const loads = createLoads(target);
    const judges = new Set<(request: NavigationRequest) => boolean>();
    const closedByUser = createListeners();
    const stopLease = leases.takeAnyPublic();
    let stopLocalLease = () => {};
    let dispose = () => {};
    let isStarted = false;
    let isGone = false;

    const site: HeldSite = {
      sessions: new Set(),
      frames: new Set(),
      take(session, { requestId, request, frameId, resourceType, redirectedRequestId }) {
        const isDocument = resourceType === 'Document';
        const isMainFrame = isDocument && frameId === target.value?.id;
        const url = request.url + (request.urlFragment ?? '');
        const isRedirect = redirectedRequestId !== undefined;
        const isAllowed =
          isOutside(url) &&
          (!isMainFrame ||
            [...judges].every((judge) => judge({ url, frameUrl: loads.url, isMainFrame, isRedirect })));
        if (isAllowed) return session.send('Fetch.continueRequest', { requestId });
        if (isMainFrame) loads.fail({ isMainFrame, code: NET_ERRORS.Aborted, url });
        return session.send('Fetch.failRequest', {
          requestId,
          errorReason: isDocument ? 'Aborted' : 'AccessDenied',
        });
      },
    };

    const end = () => {
      if (isGone) return;
      isGone = true;
      open.delete(site);
      stopLease();
      stopLocalLease();
      loads.end();
      target.shut(new DevToolsError('the window is gone'));
    };
    const follow = ({ id, session, onRemoteFrame }: RemoteFrame) => {
      site.frames.add(id);
      site.sessions.add(session);
      session.onEnded(() => void site.sessions.delete(session));
      session.on('Page.frameAttached', ({ frameId }) => void site.frames.add(frameId));
      onRemoteFrame(follow);
    };

    const start = async (url: string) => {
      const session = await browser();
      // What is typed and stored here is never written to the disk, and goes with the context.
      const { browserContextId } = await session.send('Target.createBrowserContext', {
        disposeOnDetach: true,
      });
      dispose = () => session.tell('Target.disposeBrowserContext', { browserContextId });
      if (isGone) return dispose();
      session.tell('Browser.setDownloadBehavior', { behavior: 'deny', browserContextId });
      awaited.set(browserContextId, (live) => {
        // Windows that the page opens are in the same context, and nobody waits for them.
        awaited.delete(browserContextId);
        dress(live.session);
        follow(live);
        loads.attach(live);
        void loads.firstUrl();
        target.fill(live);
        live.session.onEnded(() => {
          dispose();
          if (isGone) return;
          end();
          closedByUser.tell();
        });
      });
      try {
        await session.send('Target.createTarget', {
          url,
          browserContextId,
          newWindow: true,
          ...content,
          ...(over && !over.isGone && middleOf(over, content)),
        });
      } finally {
        awaited.delete(browserContextId);
        if (isGone) dispose();
      }
    };
    open.add(site);

    return {
      page: {
        async load(url) {
          if (isGone) throw new DevToolsError('the window is gone');
          if (mayBeLocal) {
            stopLocalLease();
            stopLocalLease = leases.take(new URL(url), { mustBePublic: false });
          }
          const done = loads.load(url);
          // If no window opens there is no page, and `end` also ends the load.
          if (!isStarted) start(url).catch(end);
          isStarted = true;
          return done;
        },
        judgeNavigation(fn) {
          judges.add(fn);
          return () => void judges.delete(fn);
        },
        onNavigation: loads.onNavigation,
      },
      get isGone() {
        return isGone;
      },
      onClosedByUser: closedByUser.add,
      close() {
        end();
        // A page that is still loading wouldn't hear that it is to close.
        dispose();
      },
    };
  };

  return {
    open: openWindow,
    ownerOf: (browserContextId = '') => awaited.get(browserContextId) ?? null,
    take: (session, paused) => holderOf(paused.frameId)?.take(session, paused) ?? null,
    holds: (frameId) => holderOf(frameId) !== undefined,
    sessions: () => [...open].flatMap(({ sessions }) => [...sessions]),
  };
}

function middleOf(
  { state: { outer } }: NonNullable<SiteWindowOptions['over']>,
  size: SiteWindowOptions['content'],
) {
  return {
    left: Math.max(0, Math.round(outer.x + (outer.width - size.width) / 2)),
    top: Math.max(0, Math.round(outer.y + (outer.height - size.height) / 2)),
  };
}
