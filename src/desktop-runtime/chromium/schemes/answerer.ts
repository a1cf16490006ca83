import type { IncomingMessage, ServerResponse } from 'node:http';
import { DevToolsError, type Session } from '../browser/devtools.ts';
import type { PausedRequest } from '../browser/protocol.ts';
import type { Leases } from '../gate/leases.ts';
import type { LoopbackServer } from '../loopback/loopbackServer.ts';
import { NET_ERRORS } from '../pages/netErrors.ts';
import type { PageHandle } from '../pages/pageHandle.ts';
import { type Address, APP_ORIGIN, BLANK_PAGE, ICON_PATH, isWindowPath } from './addresses.ts';
import { type AnswerFile, createAppFiles } from './appFiles.ts';
import { contentAnswer } from './contentAnswer.ts';
import { isSvgType } from './drawings.ts';
import { keptAddressOf } from './keptFiles.ts';
import type { ServedSchemes } from './schemes.ts';
import { receiveRequest, sendResponse } from './webExchange.ts';

export interface AnswererParts {
  browser: Session;
  loopback: LoopbackServer;
  schemes: ServedSchemes;
  leases: Leases;
  answerFile: AnswerFile;
  contentPolicy: string | undefined;
  /** The file of the window's icon. */
  iconOf(page: PageHandle): string | undefined;
  /** What the bridge of a page asks while the page waits; null when the request isn't the bridge's. */
  answerNow(page: PageHandle, path: string, headers: Record<string, string>): Response | null;
}

export interface Answerer {
  answer(paused: PausedRequest, page: PageHandle, address: Address): Promise<void>;
}

/** Answers the requests that have passed every check. */
export function createAnswerer(parts: AnswererParts): Answerer {
  const { browser, loopback, schemes, leases, answerFile, contentPolicy, iconOf, answerNow } = parts;
  // The first one loads the whole web client of Node. No page waits for it yet.
  new Response();

  /** Gives a whole answer over DevTools: the page and the browser's cache never see another address. */
  const fulfill = async ({ requestId, request }: PausedRequest, page: PageHandle, response: Response) => {
    const body = response.body ? Buffer.from(await response.arrayBuffer()).toString('base64') : '';
    await browser.send('Fetch.fulfillRequest', {
      requestId,
      responseCode: response.status,
      responseHeaders: Array.from(response.headers, ([name, value]) => ({ name, value })),
      body,
    });
    page.loads.noteAnswered(request.url);
  };

  /** The browser goes on to the loopback server for the answer, which the page takes for that of its own address. */
  const answerOverLoopback = async (
    { requestId, request }: PausedRequest,
    page: PageHandle,
    answer: (incoming: IncomingMessage, outgoing: ServerResponse) => Promise<Response>,
  ) => {
    const expected = loopback.expectRequest((incoming, outgoing) => {
      answer(incoming, outgoing).then(
        async (response) => {
          // The address is gone after this request, and the profile is no place for what it held.
          response.headers.set('cache-control', 'no-store');
          await sendResponse(response, outgoing);
          page.loads.noteAnswered(request.url);
        },
        () => outgoing.destroy(),
      );
    });
    try {
      await browser.send('Fetch.continueRequest', { requestId, url: expected.address });
    } catch (error) {
      expected.withdraw();
      throw error;
    }
  };

  const answerAnyFile = createAppFiles('/');

  const contentAt = async (page: PageHandle, path: string) => {
    if (APP_ORIGIN + path === BLANK_PAGE)
      return new Response('<!doctype html>', { headers: { 'content-type': 'text/html' } });
    if (path !== '/favicon.ico') return answerFile(path);
    // The desktop shows the page's icon as the window's.
    const icon = iconOf(page);
    return icon ? answerAnyFile(icon) : answerFile(ICON_PATH);
  };

  const answerApp = async (paused: PausedRequest, page: PageHandle, path: string) => {
    if (isWindowPath(path))
      return fulfill(
        paused,
        page,
        new Response(null, { status: 302, headers: { location: await page.loads.firstUrl() } }),
      );
    const response = answerNow(page, path, paused.request.headers) ?? (await contentAt(page, path));
    // With every answer: any file can be made the window's document, and a worker follows its own script's policy.
    if (contentPolicy) response?.headers.set('content-security-policy', contentPolicy);
    response?.headers.set('referrer-policy', 'no-referrer');
    if (response && isLong(response)) {
      const kept = keptAddressOf(paused, path);
      if (kept) {
        await browser.send('Fetch.continueRequest', { requestId: paused.requestId, url: kept });
        return page.loads.noteAnswered(paused.request.url);
      }
      response.headers.set('access-control-allow-origin', APP_ORIGIN);
      return answerOverLoopback(paused, page, async () => response);
    }
    if (response) return fulfill(paused, page, response);
    if (paused.resourceType !== 'Document') return fulfill(paused, page, new Response(null, { status: 404 }));
    page.loads.fail({ isMainFrame: true, code: NET_ERRORS.FileNotFound, url: paused.request.url });
    await browser.send('Fetch.failRequest', { requestId: paused.requestId, errorReason: 'Failed' });
  };

  const answerScheme = async (name: string, request: Request) => {
    if (request.method === 'OPTIONS') return preflight(request);
    const response = await schemes.answer(name, request);
    const headers = new Headers(response.headers);
    headers.set('access-control-allow-origin', APP_ORIGIN);
    headers.set('access-control-expose-headers', '*');
    return new Response(response.body, { status: response.status, headers });
  };

  /** The answer goes whole, since such frames have no way to the loopback server. */
  const answerContent = async (paused: PausedRequest, page: PageHandle, name: string, url: string) => {
    const { frameId, request } = paused;
    try {
      const { response, hosts } = contentAnswer(name, await schemes.answer(name, new Request(url)));
      // Nobody would end the leases of a frame that the page has removed meanwhile.
      if (!page.target?.frames.holderOf(frameId)) return;
      page.content.begin(
        frameId,
        request.url,
        hosts.map((host) => leases.take(host, { mustBePublic: true })),
      );
      if (response.status === 404) page.content.lack(request.url);
      await fulfill(paused, page, response);
    } catch (error) {
      if (error instanceof DevToolsError) throw error;
      page.content.lack(request.url);
      await browser.send('Fetch.failRequest', { requestId: paused.requestId, errorReason: 'Failed' });
    }
  };

  return {
    async answer(paused, page, address) {
      if (address.kind === 'elsewhere') return;
      if (address.kind === 'app') return answerApp(paused, page, address.path);
      if (address.kind === 'content') return answerContent(paused, page, address.name, address.url);
      return answerOverLoopback(paused, page, async (incoming, outgoing) => {
        const response = await answerScheme(address.name, receiveRequest(address.url, incoming, outgoing));
        if (paused.resourceType !== 'Image' || !isSvgType(response.headers.get('content-type')))
          return response;
        await response.body?.cancel();
        return new Response(null, { status: 415 });
      });
    },
  };
}

/** DevTools takes whole answers only, as text. From this length on, that costs more than the loopback server. */
const isLong = ({ headers }: Response) => Number(headers.get('content-length')) > 64 * 1024;

/** The browser asks first whether the app's page may send a request of this kind to another host. It may. */
function preflight({ headers }: Request): Response {
  return new Response(null, {
    status: 204,
    headers: {
      'access-control-allow-origin': APP_ORIGIN,
      'access-control-allow-methods': headers.get('access-control-request-method') ?? '*',
      'access-control-allow-headers': headers.get('access-control-request-headers') ?? '*',
    },
  });
}
