import { isWithinDomain } from './previewHosts.ts';

export const EXTERNAL_DOC_PROVIDERS = [
  'google-document',
  'google-sheet',
  'google-slides',
  'google-drive-file',
  'google-calendar-event',
  'onedrive',
  'sharepoint',
  'linear-issue',
  'linear-document',
  'jira-issue',
  'confluence-page',
  'github-gist',
  'github-pull-request',
  'github-issue',
  'github-file',
] as const;
export type ExternalDocProvider = (typeof EXTERNAL_DOC_PROVIDERS)[number];

/** A document in another service. Two links with the same provider and id lead to the same one. */
export interface ExternalDocLink {
  provider: ExternalDocProvider;
  id: string;
  /** The service's own address of it. */
  url: string;
}

interface Address {
  host: string;
  url: URL;
  /** The parts of the path that aren't empty. */
  segments: readonly string[];
}

type Recognizer = (address: Address) => ExternalDocLink | null;

const hosts = {
  docs: 'docs.google.com',
  drive: 'drive.google.com',
  calendar: 'calendar.google.com',
  google: 'www.google.com',
  onedrive: 'onedrive.live.com',
  onedriveShort: '1drv.ms',
  sharepoint: 'sharepoint.com',
  linear: 'linear.app',
  atlassian: 'atlassian.net',
  github: 'github.com',
  gist: 'gist.github.com',
};

const ISSUE_KEY = /^[A-Z][A-Z0-9]{0,15}-\d{1,9}$/i;
const FILE_ID = /^[\w-]{10,}$/;
const REPOSITORY_NAME = /^[\w.-]{1,100}$/;
const NUMBER = /^[1-9]\d*$/;

const googleKinds: Readonly<Record<string, ExternalDocProvider>> = {
  document: 'google-document',
  spreadsheets: 'google-sheet',
  presentation: 'google-slides',
};

const google = (provider: ExternalDocProvider, place: string, id: string | undefined) =>
  id && FILE_ID.test(id) ? { provider, id, url: `https://${place}/d/${id}` } : null;

/** What follows a segment of that name. */
const after = (segments: readonly string[], name: string) => segments[segments.indexOf(name, 1) + 1];

const recognizers: readonly Recognizer[] = [
  ({ host, segments }) => {
    const kind = segments[0] ?? '';
    const provider = googleKinds[kind];
    if (host !== hosts.docs || !provider || !segments.includes('d')) return null;
    return google(provider, `${host}/${kind}`, after(segments, 'd'));
  },
  ({ host, url, segments }) => {
    if (host !== hosts.drive) return null;
    const id =
      segments[0] === 'file' && segments.includes('d')
        ? after(segments, 'd')
        : segments[0] === 'open' && url.searchParams.get('id');
    return google('google-drive-file', `${host}/file`, id || undefined);
  },
  ({ host, url, segments }) => {
    if (host === hosts.onedriveShort && segments.length > 0)
      return { provider: 'onedrive', id: url.pathname, url: `https://${host}${url.pathname}` };
    const id = url.searchParams.get('resid') ?? url.searchParams.get('id');
    if (host !== hosts.onedrive || !id) return null;
    return { provider: 'onedrive', id, url: `https://${host}/?id=${encodeURIComponent(id)}` };
  },
  ({ host, url, segments }) => {
    if (!isWithinDomain(host, hosts.sharepoint) || segments.length === 0) return null;
    const isPersonal = host.split('.', 1)[0]?.endsWith('-my');
    const id = `${host}${url.pathname}`;
    return { provider: isPersonal ? 'onedrive' : 'sharepoint', id, url: `https://${id}` };
  },
  ({ host, segments: [workspace, kind, name = ''] }) => {
    if (host !== hosts.linear || !workspace) return null;
    const url = `https://${host}/${workspace}/${kind}/${name}`;
    if (kind === 'issue' && ISSUE_KEY.test(name))
      return { provider: 'linear-issue', id: `${workspace}/${name}`, url };
    const digits = kind === 'document' && /-([0-9a-f]{8,})$/.exec(name)?.[1];
    return digits ? { provider: 'linear-document', id: `${workspace}/${digits}`, url } : null;
  },
  ({ host, segments }) => {
    if (!isWithinDomain(host, hosts.atlassian)) return null;
    const [first, key = ''] = segments;
    if (first === 'browse' && ISSUE_KEY.test(key))
      return { provider: 'jira-issue', id: `${host}/${key}`, url: `https://${host}/browse/${key}` };
    const at = segments.indexOf('pages') + 1;
    const pageId = segments[at] ?? '';
    if (first !== 'wiki' || at === 0 || !/^\d+$/.test(pageId)) return null;
    const url = `https://${host}/${segments.slice(0, at + 1).join('/')}`;
    return { provider: 'confluence-page', id: `${host}/${pageId}`, url };
  },
  ({ host, segments }) => {
    const id = segments.at(-1) ?? '';
    if (host !== hosts.gist || !/^[0-9a-f]{20,}$/.test(id)) return null;
    return { provider: 'github-gist', id, url: `https://${host}/${id}` };
  },
  ({ host, segments }) => {
    const [owner, repo, kind, name = '', ...path] = segments;
    if (host !== hosts.github || !owner || !repo) return null;
    const url = `https://${host}/${segments.slice(0, 4).join('/')}`;
    if (kind === 'pull' && NUMBER.test(name))
      return { provider: 'github-pull-request', id: `${owner}/${repo}/pull/${name}`, url };
    if (kind === 'issues' && NUMBER.test(name))
      return { provider: 'github-issue', id: `${owner}/${repo}#${name}`, url };
    if (kind !== 'blob' || path.length === 0) return null;
    const id = segments.join('/');
    return { provider: 'github-file', id, url: `https://${host}/${id}` };
  },
  ({ host, url }) => {
    // A plus sign in the address reads as a space.
    const id = url.searchParams.get('eid')?.replaceAll(' ', '+') ?? '';
    const isEvent = (host === hosts.calendar || host === hosts.google) && url.pathname === '/calendar/event';
    if (!isEvent || !/^[\w+/=-]{8,}$/.test(id)) return null;
    const address = `https://${hosts.calendar}/calendar/event?eid=${encodeURIComponent(id)}`;
    return { provider: 'google-calendar-event', id, url: address };
  },
];

export function externalDocLinkOf(href: string): ExternalDocLink | null {
  const url = URL.parse(href);
  if (url?.protocol !== 'https:' && url?.protocol !== 'http:') return null;
  const address = { url, host: url.hostname, segments: url.pathname.split('/').filter(Boolean) };
  for (const recognize of recognizers) {
    const link = recognize(address);
    if (link) return link;
  }
  return null;
}

/** The files that a Bot's tool has written to a repository, by the tool's arguments. */
export function githubFileLinksOf({
  owner,
  repo,
  branch,
  files,
}: Record<string, unknown>): ExternalDocLink[] {
  const isName = (value: unknown): value is string =>
    typeof value === 'string' && REPOSITORY_NAME.test(value);
  if (!isName(owner) || !isName(repo) || typeof branch !== 'string' || !Array.isArray(files)) return [];
  return files.flatMap((file: unknown) => {
    const path = typeof file === 'object' && file !== null && 'path' in file ? file.path : undefined;
    if (typeof path !== 'string') return [];
    const segments = [...branch.split('/'), ...path.split('/')];
    if (segments.includes('..')) return [];
    const place = segments.map(encodeURIComponent).join('/');
    return externalDocLinkOf(`https://${hosts.github}/${owner}/${repo}/blob/${place}`) ?? [];
  });
}
