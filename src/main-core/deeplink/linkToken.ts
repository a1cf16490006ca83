import type { Life } from '../../desktop-runtime/contract/life.ts';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { appLinks } from '../../foundation/deeplink/appLinks.ts';
import { hasSchemeOf } from '../../foundation/deeplink/readUrl.ts';

/**
 * The website puts an invite's token behind "#", where no server sees it. Links into the app have no such part, so
 * the token moves into the query.
 */
export function moveLinkTokenToQuery(text: string): string {
  const url = hasSchemeOf(appLinks.schemes, text) ? URL.parse(text) : null;
  const isInvite = url?.host === appLinks.authority && url.pathname === appLinks.routes['agent-invite'].path;
  if (!isInvite || url.hash.length < 2 || url.searchParams.has('token')) return text;
  const token = attemptSync(() => encodeURIComponent(decodeURIComponent(url.hash.slice(1))));
  if (!token.ok) return text;
  const link = text.slice(0, text.indexOf('#'));
  return `${link}${link.includes('?') ? '&' : '?'}token=${token.value}`;
}

export type LinkEvents = Pick<Life, 'onLink' | 'onSecondStart' | 'whenReady' | 'handleScheme'>;

/** The application's events, with the links in them in the form that the app reads. */
export const normalizeDeepLinkArgv = (life: LinkEvents): LinkEvents => ({
  onLink: (fn) =>
    life.onLink((link) => fn({ url: moveLinkTokenToQuery(link.url), takeOver: () => link.takeOver() })),
  onSecondStart: (fn) => life.onSecondStart((argv, cwd) => fn(argv.map(moveLinkTokenToQuery), cwd)),
  whenReady: () => life.whenReady(),
  handleScheme: (scheme, program, args) => life.handleScheme(scheme, program, args),
});
