import { isOwnSiteHost } from './referenceLinks.ts';

export type HostClass = 'own' | 'code' | 'document' | 'social' | 'video' | 'other';

const knownDomains: readonly [HostClass, readonly string[]][] = [
  ['code', ['github.com', 'gitlab.com', 'bitbucket.org']],
  ['document', ['notion.so', 'slack.com', 'docs.google.com', 'wikipedia.org']],
  ['social', ['reddit.com', 'linkedin.com', 'instagram.com']],
  ['video', ['youtube.com', 'youtu.be', 'vimeo.com']],
];

export const isWithinDomain = (hostname: string, domain: string): boolean =>
  hostname === domain || hostname.endsWith(`.${domain}`);

/** All that a report may say about a link. */
export function hostClassOf(hostname: string): HostClass {
  if (isOwnSiteHost(hostname)) return 'own';
  const known = knownDomains.find(([, domains]) => domains.some((one) => isWithinDomain(hostname, one)));
  return known?.[0] ?? 'other';
}

/**
 * Reading a link tells its site that the message was seen, and may use up a one-time address. So only the maker's own
 * site is read before the user points at a link.
 */
export const mayReadBeforeHover = (url: URL): boolean => isOwnSiteHost(url.hostname);
