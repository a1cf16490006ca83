export type HttpUrlCheck =
  { ok: true; url: string } | { ok: false; reason: 'empty' | 'malformed' | 'not_http' | 'insecure' };

/** What never leaves this computer needs no encryption. */
const localHost = /^(localhost|.+\.localhost|127\.0\.0\.1|\[::1\])$/;

export function checkHttpUrl(text: string | null | undefined): HttpUrlCheck {
  const trimmed = text?.trim() ?? '';
  if (trimmed === '') return { ok: false, reason: 'empty' };
  const url = URL.parse(trimmed);
  if (!url) return { ok: false, reason: 'malformed' };
  if (url.protocol !== 'https:' && url.protocol !== 'http:') return { ok: false, reason: 'not_http' };
  if (url.hostname === '') return { ok: false, reason: 'malformed' };
  if (url.protocol === 'http:' && !localHost.test(url.hostname)) return { ok: false, reason: 'insecure' };
  return { ok: true, url: url.href };
}
