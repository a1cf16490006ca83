import type { Session } from '../browser/devtools.ts';
import type { PausedRequest } from '../browser/protocol.ts';
import { NET_ERRORS, netErrorNumber } from '../pages/netErrors.ts';
import { withoutFramingRefusal } from './framingHeaders.ts';
import type { HeldGuest } from './guest.ts';
import { wrapperAnswer } from './wrapper.ts';

/** Gives the wrapper to a frame that the guest's owner has just made, and to no other. */
export function answerWrapper(browser: Session, paused: PausedRequest, guest: HeldGuest) {
  const { requestId, frameId, resourceType } = paused;
  const frames = guest.owner.target?.frames;
  if (resourceType !== 'Document' || frames?.holderOf(frameId)?.kind !== 'empty')
    return browser.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
  frames.settle(frameId, guest.frame.src, { kind: 'outside' });
  guest.wrapperId = frameId;
  return browser.send('Fetch.fulfillRequest', {
    requestId,
    ...wrapperAnswer(guest.options.url, guest.frame),
  });
}

/** A request of the guest, or of a frame in it. The host itself never answers one. */
export async function takeFromGuest(
  browser: Session,
  paused: PausedRequest,
  guest: HeldGuest,
): Promise<unknown> {
  const { requestId, frameId, request, responseErrorReason, responseStatusCode } = paused;
  const { handle, rules } = guest;
  const { url } = request;
  const isDocument = paused.resourceType === 'Document';
  const isMainFrame = isDocument && guest.frames.roleOf(frameId) === 'main';

  if (responseErrorReason !== undefined) {
    handle.loads.fail({ isMainFrame, code: netErrorNumber(responseErrorReason), url });
    return browser.send('Fetch.continueRequest', { requestId });
  }
  if (responseStatusCode !== undefined) return passDocument(browser, paused, responseStatusCode);

  const mayNavigate = () =>
    handle.allows({
      url,
      frameUrl: handle.target?.frames.urlOf(frameId) ?? 'about:blank',
      isMainFrame,
      isRedirect: paused.redirectedRequestId !== undefined,
    });
  if (!isOutside(url) || !rules.admitsRequest(url) || (isDocument && !mayNavigate())) {
    if (isDocument) handle.loads.fail({ isMainFrame, code: NET_ERRORS.Aborted, url });
    // An aborted document leaves the frame as it was.
    return browser.send('Fetch.failRequest', {
      requestId,
      errorReason: isDocument ? 'Aborted' : 'AccessDenied',
    });
  }
  if (!isMainFrame) return browser.send('Fetch.continueRequest', { requestId });

  const headers = Object.entries(request.headers).map(([name, value]) => ({ name, value }));
  const named = headers.find(({ name }) => name.toLowerCase() === 'user-agent');
  if (named) named.value = guest.browserName = rules.browserName(named.value);
  return browser.send('Fetch.continueRequest', { requestId, headers, interceptResponse: true });
}

/** The app's pages, its content and the wrappers all live under ".invalid". */
export function isOutside(url: string): boolean {
  const { protocol = '', hostname = '' } = URL.parse(url) ?? {};
  return /^https?:$/.test(protocol) && !/\.invalid\.?$/.test(hostname);
}

/** A guest loads as if on its own. The browser has read the headers by now, so it must get the whole answer anew. */
async function passDocument(browser: Session, paused: PausedRequest, responseCode: number) {
  const { requestId } = paused;
  const isRedirect = responseCode >= 300 && responseCode < 400;
  const responseHeaders = isRedirect ? null : withoutFramingRefusal(paused.responseHeaders ?? []);
  if (!responseHeaders) return browser.send('Fetch.continueRequest', { requestId });
  const { body, base64Encoded } = await browser.send('Fetch.getResponseBody', { requestId });
  return browser.send('Fetch.fulfillRequest', {
    requestId,
    responseCode,
    responseHeaders,
    body: base64Encoded ? body : Buffer.from(body).toString('base64'),
  });
}
