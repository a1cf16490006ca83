import { isLoopbackHostname } from './validate/webUrl.ts';

const SENSITIVE_NAME = /token|secret|key|code|auth|pass|sig|session|state/i;

/** What a log may say of an address; null when that is nothing. */
export function redactUrlQuery(text: string): string | null {
  const url = URL.parse(text);
  if (!url) return null;
  if (url.protocol !== 'https:' && !(url.protocol === 'http:' && isLoopbackHostname(url.hostname)))
    return null;
  const query = [...url.searchParams]
    .filter(([name]) => !SENSITIVE_NAME.test(name))
    .map((parameter) => parameter.map(encodeURIComponent).join('='))
    .join('&');
  return `${url.protocol}//${url.host}${url.pathname}${query && `?${query}`}`;
}
