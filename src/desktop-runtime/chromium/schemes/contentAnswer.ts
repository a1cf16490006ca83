import { CONTENT_SANDBOX, isContentScheme } from '../../../foundation/frames/contentFrames.ts';
import { APP_ORIGIN } from './addresses.ts';

/** For content that comes without a policy of its own: nothing but what stands in the document. */
const CLOSED =
  "default-src 'none'; script-src 'unsafe-inline'; style-src 'unsafe-inline'; img-src data: blob:; media-src data: blob:; font-src data:";

export interface ContentAnswer {
  response: Response;
  /** The outside hosts that its policy names, such as `https://a.example` and `wss://*.b.example`. */
  hosts: URL[];
}

/** The host's answer as a frame gets it. Whatever the page's attributes say, the content can't leave its sandbox. */
export function contentAnswer(scheme: string, given: Response): ContentAnswer {
  const headers = new Headers(given.headers);
  const policy = headers.get('content-security-policy') ?? CLOSED;
  const sandbox = isContentScheme(scheme) ? CONTENT_SANDBOX[scheme] : '';
  // The browser enforces both policies, whatever the content wants.
  headers.set('content-security-policy', `${policy}, sandbox ${sandbox}; frame-ancestors ${APP_ORIGIN}`);
  headers.set('referrer-policy', 'no-referrer');
  headers.set('x-content-type-options', 'nosniff');
  headers.delete('access-control-allow-origin');
  const named = new Set(policy.match(/\b(?:https|wss):\/\/[^\s;,]+/g));
  return {
    response: new Response(given.body, { status: given.status, headers }),
    hosts: [...named].flatMap((host) => URL.parse(host) ?? []),
  };
}
