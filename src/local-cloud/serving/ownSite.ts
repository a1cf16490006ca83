import { answerJson, type Handler, type Request, textOf } from './loopback.ts';

const loopbackNames = new Set(['127.0.0.1', 'localhost', '[::1]']);

/**
 * Keeps web pages out, which can reach any port of this computer. A page of another site gives itself away by its
 * `Origin`; one whose name was rebound to a loopback address, by its `Host`.
 */
export const forOwnSiteOnly =
  (handler: Handler): Handler =>
  (request, response) => {
    if (isFromOwnSite(request)) return handler(request, response);
    request.resume();
    answerJson(response, 403, { error: 'The local cloud answers no other sites.' });
  };

export function isFromOwnSite({ headers }: Request): boolean {
  const site = URL.parse(`http://${textOf(headers[':authority'] ?? headers.host)}`);
  if (!site || !loopbackNames.has(site.hostname)) return false;
  return headers.origin === undefined || headers.origin === site.origin;
}
