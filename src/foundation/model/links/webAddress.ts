import { isHttpExternalUrl } from '../../validate/webUrl.ts';

/** The one spelling of an http or https address; null for anything else. */
export const normalizeWebAddress = (text: string | undefined): string | null =>
  text !== undefined && isHttpExternalUrl(text) ? new URL(text).href : null;

const MOST_SHORT_CHARACTERS = 60;

/** An address as people say it. The host is always whole, since it tells where the link leads. */
export function shortWebAddress(href: string): string {
  const url = URL.parse(href);
  if (!url) return href;
  const host = url.host.replace(/^www\./, '');
  const path = url.pathname.replace(/\/$/, '');
  const room = Math.max(0, MOST_SHORT_CHARACTERS - host.length);
  return path.length > room ? `${host}${path.slice(0, room)}…` : host + path;
}
