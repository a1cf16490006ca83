import { VAULT_LENGTHS } from '../../../../contracts/host/vault.ts';

export type SiteProblem = 'invalid-website' | 'not-https' | 'too-long';

export interface Site {
  host: string;
  /** The origin, as the vault keeps it. What follows the host may belong to a session, and helps nobody later. */
  site: string;
}

const SCHEME = /^[a-z][a-z\d+.-]*:\/\//i;
const HOST_NAME = /^(?:[a-z\d_](?:[a-z\d_-]*[a-z\d_])?\.)+[a-z\d-]*[a-z\d]$/i;

const urlOf = (site: string) => URL.parse(SCHEME.test(site) ? site : `https://${site}`);

export const isHostName = (host: string): boolean => host.length <= 253 && HOST_NAME.test(host);

/** Reads a website as people type it, or as another program has exported it. */
export function readSite(text: string): Site | SiteProblem {
  const typed = text.trim();
  if (typed.length > VAULT_LENGTHS.site) return 'too-long';
  const url = urlOf(typed);
  if (!url || !isHostName(url.hostname)) return 'invalid-website';
  if (url.protocol === 'http:') return 'not-https';
  return url.protocol === 'https:' ? { host: url.host, site: url.origin } : 'invalid-website';
}

/** Takes a saved site, which may be an address or a bare host. */
export function hostOfSite(site: string | undefined): string | undefined {
  const host = site && urlOf(site)?.hostname;
  return host && isHostName(host) ? host.replace(/^www\./, '') : undefined;
}

/** The same for one site, however it was written. The port counts: a server at home may have a login on each. */
export const hostAndPortOf = (site: string): string => urlOf(site)?.host.replace(/^www\./, '') || site;
