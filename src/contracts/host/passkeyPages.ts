const PAGES_ROOT = '/orvo-bot/passkey/';
const PLACEHOLDER_BASE = 'https://website.invalid';

/** How long the user may take on the page, and how often the host asks whether they are done. */
export const PASSKEY_CEREMONY_MS = 300_000;
export const PASSKEY_POLL_MS = 1000;

export const PASSKEY_REFUSALS = {
  failed: 'main/passkey-ceremony-failed',
  expired: 'main/passkey-ceremony-expired',
  cancelled: 'main/passkey-ceremony-cancelled',
  unavailable: 'main/passkey-ceremony-unavailable',
} as const;

export class PasskeyCeremonyPathError extends Error {
  override readonly name = 'PasskeyCeremonyPathError';

  constructor(path: string) {
    super(`not a hosted passkey page: ${path}`);
  }
}

/** Whether the path leads to one of the website's passkey pages, however a browser reads it. */
export function isPasskeyPagePath(path: string): boolean {
  if (!path.startsWith(PAGES_ROOT)) return false;
  const segments = path.slice(PAGES_ROOT.length).replace(/\/$/, '').split('/');
  return (
    segments.every((segment) => /^[\w.-]+$/.test(segment) && segment !== '.' && segment !== '..') &&
    URL.parse(path, PLACEHOLDER_BASE)?.pathname === path
  );
}

/** The same for a whole address, which has to be the website's own. */
export function isPasskeyPageUrl(address: string, websiteUrl: string): boolean {
  const [page, website] = [URL.parse(address), URL.parse(websiteUrl)];
  if (!page || !website) return false;
  return page.protocol === website.protocol && page.host === website.host && isPasskeyPagePath(page.pathname);
}

/** The token stands after the "#", so it reaches the page but no server's log. */
export function passkeyCeremonyUrl(
  websiteUrl: string,
  { path, token, challengeId }: { path: string; token: string; challengeId?: string },
): string {
  if (!isPasskeyPagePath(path)) throw new PasskeyCeremonyPathError(path);
  const challenge = challengeId === undefined ? '' : `&challenge_id=${encodeURIComponent(challengeId)}`;
  return `${new URL(path, websiteUrl).href}#token=${encodeURIComponent(token)}${challenge}`;
}

/** For logs: what stands after a "#" in an address may be a token. */
export const redactFragments = (text: string): string => text.replace(/#[^\s"'<>)]*/g, '#[redacted]');
