import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { type DevTools, ignoreDevToolsError } from '../browser/devtools.ts';
import type { PausedRequest } from '../browser/protocol.ts';
import type { Leases } from '../gate/leases.ts';
import type { GuestSide } from '../guests/guests.ts';
import { awaitFrameNews } from '../pages/frameNews.ts';
import { NET_ERRORS, netErrorNumber } from '../pages/netErrors.ts';
import type { PageHandle } from '../pages/pageHandle.ts';
import { type Address, isWindowPath, RESERVED_PATTERN, readAddress } from './addresses.ts';
import type { Answerer } from './answerer.ts';
import { isSvgType } from './drawings.ts';
import { mayAsk } from './whoMayAsk.ts';

export interface RequestRoadParts {
  schemeNames: ReadonlySet<string>;
  /** For the main frame of a window that a page has opened by itself. */
  isRefused(frameId: string): boolean;
  answerer: Answerer;
  leases: Leases;
  pages(): PageHandle[];
  /** The parts of the runtime that hold pages of other sites. */
  strangers: readonly Pick<GuestSide, 'take' | 'holds' | 'sessions'>[];
}

interface Asked {
  paused: PausedRequest;
  page: PageHandle;
  address: Address;
  isDocument: boolean;
  isTopFrame: boolean;
}

/** Time enough to load an image; each further one from its host begins the time anew. */
const imageLease = createDelayPolicy({ name: 'tamb-image-lease', delayMs: 60_000 });

/** Where the browser asks before a document or an outside image loads, and before anything of the app's own does. */
export async function openRequestRoad({ browser }: DevTools, parts: RequestRoadParts): Promise<void> {
  const { schemeNames, isRefused, answerer, leases, pages, strangers } = parts;

  /** Frames inside another site's frame belong to no page of the app. */
  const pageOf = (frameId: string) => pages().find(({ target }) => target?.frames.holderOf(frameId));
  /** The same for frames below content that isn't ours, which may show outside documents if it has named their hosts. */
  const mayFrame = (frameId: string) =>
    pages()
      .map(({ content }) => content.mayFrame(frameId))
      .find((may) => may !== null) ?? null;
  const sessions = () => [
    ...pages().flatMap(({ target, content }) => [...(target ? [target.session] : []), ...content.sessions()]),
    ...strangers.flatMap((holder) => holder.sessions()),
  ];

  const letPass = ({ requestId }: PausedRequest, interceptResponse: boolean) =>
    browser.send('Fetch.continueRequest', { requestId, interceptResponse });
  const refuse = ({ requestId }: PausedRequest, errorReason: 'Aborted' | 'AccessDenied') =>
    browser.send('Fetch.failRequest', { requestId, errorReason });

  const takeFromApp = (asked: Asked) => {
    const { paused, page, address, isDocument, isTopFrame } = asked;
    if (isDocument && !mayNavigate(asked)) {
      tellFailure(asked, NET_ERRORS.Aborted);
      return refuse(paused, 'Aborted');
    }
    if (address.kind === 'elsewhere' && paused.resourceType === 'Image') {
      // A redirect comes here again, as a request of its own.
      if (isTopFrame) imageLease.arm(leases.take(new URL(paused.request.url), { mustBePublic: true }));
      return letPass(paused, isTopFrame);
    }
    // An app page has the bridge, so only the app's own documents ever get into it.
    if (address.kind === 'elsewhere' && !isTopFrame) return letPass(paused, true);
    const holder = page.target?.frames.holderOf(paused.frameId) ?? null;
    if (mayAsk({ holder, url: paused.request.url, isDocument }, address))
      return answerer.answer(paused, page, address);
    if (isDocument) tellFailure(asked, NET_ERRORS.AccessDenied);
    return refuse(paused, 'AccessDenied');
  };

  const takePicture = (paused: PausedRequest) => {
    const types = paused.responseHeaders?.filter(({ name }) => name.toLowerCase() === 'content-type');
    return types?.some(({ value }) => isSvgType(value))
      ? refuse(paused, 'AccessDenied')
      : letPass(paused, false);
  };

  const take = async (paused: PausedRequest) => {
    if (isRefused(paused.frameId)) return refuse(paused, 'Aborted');
    const isKnown = () =>
      pageOf(paused.frameId) !== undefined ||
      mayFrame(paused.frameId) !== null ||
      strangers.some((holder) => holder.holds(paused.frameId));
    if (!isKnown()) await awaitFrameNews(sessions(), isKnown);
    for (const holder of strangers) {
      const taken = holder.take(browser, paused);
      if (taken) return taken;
    }
    const address = readAddress(paused.request.url, schemeNames);
    const page = pageOf(paused.frameId);
    if (!page) {
      // Without its page, nothing checks where a frame goes. So a document is let into it only below content that
      // has outside hosts of its own.
      const mayPass =
        address.kind === 'elsewhere' &&
        (paused.resourceType !== 'Document' ||
          // The policy of its frame has judged the address, and the gate still will.
          (mayFrame(paused.frameId) === true && paused.request.url.startsWith('https:')));
      return mayPass ? letPass(paused, false) : refuse(paused, 'AccessDenied');
    }
    const asked: Asked = {
      paused,
      page,
      address,
      isDocument: paused.resourceType === 'Document',
      isTopFrame: paused.frameId === page.target?.frames.topId,
    };
    const hasAnswer = paused.responseErrorReason !== undefined || paused.responseStatusCode !== undefined;
    if (!hasAnswer) return takeFromApp(asked);
    if (paused.resourceType === 'Image') return takePicture(paused);
    if (paused.responseErrorReason) tellFailure(asked, netErrorNumber(paused.responseErrorReason));
    return letPass(paused, false);
  };

  browser.on('Fetch.requestPaused', (paused) => {
    // The page may have gone, or may have given the request up.
    take(paused).catch(ignoreDevToolsError);
  });
  await browser.send('Fetch.enable', {
    patterns: [
      { urlPattern: RESERVED_PATTERN },
      { urlPattern: '*', resourceType: 'Document' },
      { urlPattern: 'https://*', resourceType: 'Image' },
      ...Array.from(schemeNames, (name) => ({ urlPattern: `${name}:*` })),
    ],
  });
}

function mayNavigate({ paused, page, address, isTopFrame }: Asked): boolean {
  const { url } = paused.request;
  if (
    isTopFrame &&
    ((address.kind === 'app' && isWindowPath(address.path)) || page.loads.isStartedByHost(url))
  )
    return true;
  const frames = page.target?.frames;
  const holder = frames?.holderOf(paused.frameId);
  // The user would take anything else for what the app has put there.
  if (holder?.kind === 'content' && url !== holder.url) return false;
  const isAllowed = page.allows({
    url,
    frameUrl: frames?.urlOf(paused.frameId) ?? page.page.url,
    isMainFrame: isTopFrame,
    isRedirect: paused.redirectedRequestId !== undefined,
  });
  if (isAllowed && !isTopFrame) {
    frames?.settle(paused.frameId, url, address.kind === 'content' ? { kind: 'content', url } : OUTSIDE);
  }
  return isAllowed;
}

const OUTSIDE = { kind: 'outside' } as const;

function tellFailure({ paused, page, isTopFrame }: Asked, code: number): void {
  page.loads.fail({ isMainFrame: isTopFrame, code, url: paused.request.url });
}
