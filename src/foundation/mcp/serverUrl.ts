import { isLoopbackHostname } from '../validate/webUrl.ts';

const MAX_URL_LENGTH = 2048;
/** These run code, read a file or hold their own content, so they reach no server. */
const REFUSED_SCHEMES = new Set(['about:', 'blob:', 'data:', 'file:', 'javascript:', 'vbscript:']);

/** Blanks, control characters and those that would end the address in a text or a command. */
const REFUSED_CHARACTER = /[\s\p{Cc}"'<>\\^`{|}]/u;

/** Only an address that is written as it will be used, so that what the user reads is where the app goes. */
export function isAllowedMcpServerUrl(value: unknown): value is string {
  if (typeof value !== 'string' || value === '' || value.length > MAX_URL_LENGTH) return false;
  if (REFUSED_CHARACTER.test(value)) return false;
  const url = URL.parse(value);
  if (!url || url.href !== value || url.username !== '' || url.password !== '') return false;
  if (REFUSED_SCHEMES.has(url.protocol)) return false;
  if (url.protocol === 'http:') return isLoopbackHostname(url.hostname);
  return url.protocol === 'https:' || url.hostname !== '' || url.pathname !== '';
}
