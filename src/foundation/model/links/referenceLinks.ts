import { attemptSync } from '../../attemptSync.ts';
import { outsideAddresses } from '../addresses/outsideAddresses.ts';
import { parseAgentId } from '../bots/agentId.ts';
import { agentStoreForms } from '../bots/agentStores.ts';

// The links by which Bots name things that the app knows. All code that writes or reads them uses this file.

const ownDomain = new URL(outsideAddresses.website).hostname.replace(/^www\./, '');

/** The maker's own site, or one of its subdomains. */
export const isOwnSiteHost = (hostname: string): boolean =>
  hostname === ownDomain || hostname.endsWith(`.${ownDomain}`);

function decoded(text: string | undefined): string | null {
  if (!text) return null;
  const result = attemptSync(() => decodeURIComponent(text));
  return result.ok ? result.value : null;
}

const afterScheme = (href: string | undefined, scheme: string) =>
  href?.slice(0, scheme.length).toLowerCase() === scheme ? decoded(href.slice(scheme.length)) : null;

function ownSiteUrl(href: string | undefined): URL | null {
  const url = URL.parse(href ?? '');
  return url?.protocol === 'https:' && isOwnSiteHost(url.hostname) ? url : null;
}

export const skillLinkOf = (skillId: string): string => `skill:${encodeURIComponent(skillId)}`;

export const extractSkillRefId = (href: string | undefined): string | null => afterScheme(href, 'skill:');

/** An address is an entry's id, after its task's id and a slash when the entry lies in a thread. */
export const messageLinkOf = (address: string): string => `message:${encodeURI(address)}`;

export const extractMessageAddress = (href: string | undefined): string | null =>
  afterScheme(href, 'message:');

export function parseMessageAddress(address: string): { taskId: string | null; entryId: string } {
  const slash = address.indexOf('/');
  return slash > 0
    ? { taskId: address.slice(0, slash), entryId: address.slice(slash + 1) }
    : { taskId: null, entryId: address };
}

export const fileLinkOf = (path: string): string =>
  `file://${path.split('/').map(encodeURIComponent).join('/')}`;

/**
 * The path as it is written, so that its reader sees any "..". Null for a file on another host. A "#" leads to a place in
 * the file, unless the file's ending comes after it: then it is part of a name.
 */
export const extractFilePath = (href: string | undefined): string | null =>
  decoded(/^file:(?:\/\/(?:localhost)?)?(\/(?!\/)(?:.*?\.[a-z]\w*(?=[?#]|$)|[^?#]*))/i.exec(href ?? '')?.[1]);

export const cloudAgentLinkOf = (bcId: string): string => `${outsideAddresses.website}/agents/${bcId}`;

export function extractCloudAgentLinkId(href: string | undefined): string | null {
  const url = ownSiteUrl(href);
  const [, section, pathId] = url?.pathname.split('/') ?? [];
  const id = section === 'agents' ? pathId || url?.searchParams.get('id') : null;
  return id && agentStoreForms.cloudAgentId.test(id) ? id : null;
}

export const botShareLinkOf = (agentId: string): string => `${outsideAddresses.website}/bot/${agentId}`;

export function extractSharedBotId(href: string | undefined): string | null {
  const id = /^\/bot\/([^/]+)\/?$/.exec(ownSiteUrl(href)?.pathname ?? '')?.[1];
  return id === undefined ? null : parseAgentId(id);
}
