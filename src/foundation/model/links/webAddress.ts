import { isHttpExternalUrl } from '../../validate/webUrl.ts';

/** The one spelling of an http or https address; null for anything else. */
export const normalizeWebAddress = (text: string | undefined): string | null =>
  text !== undefined && isHttpExternalUrl(text) ? new URL(text).href : null;

/** Whether a reader would take the words for an address. Invisible characters don't count. */
export const looksLikeWebAddress = (label: string): boolean =>
  /^(?:https?:\/\/|www\.)\S+$/i.test(label.replace(/\p{Cf}/gu, '').trim());

/** Without the user name, which can be made to look like a host. */
export function realAddressOf(href: string): string {
  const url = URL.parse(href);
  return url ? Object.assign(url, { username: '', password: '' }).href : href;
}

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
