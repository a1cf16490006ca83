import { attemptSync } from '../../attemptSync.ts';
import { textStart } from '../../plain-text/textStart.ts';
import { isHttpExternalUrl } from '../../validate/webUrl.ts';

/** The one spelling of an http or https address; null for anything else. */
export const normalizeWebAddress = (text: string | undefined): string | null =>
  text !== undefined && isHttpExternalUrl(text) ? new URL(text).href : null;

/** Whether a reader would take the words for an address. Invisible characters don't count. */
export const looksLikeWebAddress = (label: string): boolean =>
  /^(?:https?:\/\/|www\.)\S+$/i.test(label.replace(/\p{Cf}/gu, '').trim());

/** Whether typed words are meant as a web or mail address. “notes.md” is a file, though there is such a host too. */
export const isWrittenAsAddress = (text: string): boolean =>
  /^(?:[a-z][a-z\d+.-]*:|www\.|[^\s@/]+@)/i.test(text);

/** Letters without a case, such as Chinese ones, belong to the sentence, which may have no blank before the address. */
const MAIL_ADDRESS = /^[\p{LC}\p{N}_+][\p{LC}\p{M}\p{N}_.+'’-]*@[\p{LC}\p{M}\p{N}.-]+\.[\p{LC}\p{N}-]+$/u;

/**
 * The link for words that are a web or mail address, with or without a full stop behind it. Null for all others, and
 * for an address that is cut short.
 */
export function addressWrittenAs(words: string): string | null {
  if (/(?:…|\.\.\.)$/.test(words)) return null;
  const end = words.includes('(') ? /[.,;:!?"'\p{Pf}]+$/u : /[.,;:!?"'\p{Pf}\p{Pe}]+$/u;
  const address = words.replace(end, '');
  if (looksLikeWebAddress(address)) return /^www\./i.test(address) ? `https://${address}` : address;
  return MAIL_ADDRESS.test(address) ? `mailto:${address}` : null;
}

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
  const path = readablePath(url.pathname.replace(/\/$/, ''));
  const room = Math.max(0, MOST_SHORT_CHARACTERS - host.length);
  return path.length > room ? `${host}${textStart(path, room)}…` : host + path;
}

/** Characters that can't be seen, or would turn the words around, stay percent-encoded. */
const UNREADABLE = /[\p{Z}\p{C}\p{Default_Ignorable_Code_Point}\u2800]/gu;

/** Decodes the letters of other scripts. */
const readablePath = (path: string): string =>
  path.replace(/(?:%[89a-f][\da-f])+/gi, (codes) => {
    const letters = attemptSync(() => decodeURIComponent(codes));
    return letters.ok ? letters.value.replace(UNREADABLE, encodeURIComponent) : codes;
  });
