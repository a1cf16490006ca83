/** The user's own tailnet, when there is only one. */
export const PERSONAL_TAILNET = 'tailnet';
export const PERSONAL_TAILNET_PREFIX = 'tailnet-me-';
export const COMPANY_TAILNET_PREFIX = 'tailnet-of-company-';

export type TailnetScope =
  { kind: 'personal'; accountKey?: string } | { kind: 'company'; magicDnsSuffix: string };

/** Domain names such as `tail1234.ts.net`. */
const MAGIC_DNS_SUFFIX =
  /^(?=.{1,253}$)[a-z0-9](?:[a-z0-9-]{0,61}[a-z0-9])?(?:\.[a-z0-9](?:[a-z0-9-]{0,61}[a-z0-9])?)+$/;

/** The suffix in a form that all its spellings share. Null when the text can't be one. */
export function normalizeMagicDnsSuffix(text: string): string | null {
  const suffix = text.toLowerCase().replace(/^\.+|\.+$/g, '');
  return MAGIC_DNS_SUFFIX.test(suffix) ? suffix : null;
}

export function parseTailnetScopeKey(text: unknown): TailnetScope | null {
  if (typeof text !== 'string') return null;
  const key = text.trim();
  if (key === PERSONAL_TAILNET) return { kind: 'personal' };
  if (key.startsWith(COMPANY_TAILNET_PREFIX)) {
    const magicDnsSuffix = normalizeMagicDnsSuffix(key.slice(COMPANY_TAILNET_PREFIX.length));
    return magicDnsSuffix === null ? null : { kind: 'company', magicDnsSuffix };
  }
  if (!key.startsWith(PERSONAL_TAILNET_PREFIX)) return null;
  const accountKey = key.slice(PERSONAL_TAILNET_PREFIX.length);
  return accountKey ? { kind: 'personal', accountKey } : null;
}
