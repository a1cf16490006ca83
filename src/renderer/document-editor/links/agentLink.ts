import { outsideAddresses } from '../../../foundation/model/addresses/outsideAddresses.ts';
import { agentStoreForms } from '../../../foundation/model/bots/agentStores.ts';

/** A file of an agent, and perhaps some of its lines. */
export interface AgentFileTarget {
  path: string;
  startLine?: number;
  endLine?: number;
}

export interface AgentPathLink {
  id: string;
  view?: string;
  file?: AgentFileTarget | 'invalid';
}

export type AgentLink =
  { kind: 'cloud'; id: string; view?: string; file?: AgentFileTarget } | { kind: 'local'; id: string };

/** Where the web pages of agents lie. */
export interface AgentPortal {
  /** Without a path. */
  portalBaseUrl: string;
}

const appPortal: AgentPortal = { portalBaseUrl: outsideAddresses.website };
/** Links between agents are paths. To be read they need a base, which no other address has. */
const INTERNAL_BASE = 'https://agent-links.tamb.invalid';

const LINES = /^(\d{1,9})(?:-(\d{1,9}))?$/;
const VIEW = /^[a-z][a-z0-9-]{0,63}$/i;
const isPath = (path: string) => /^[^\p{Cc}]{1,4096}$/u.test(path) && !path.split('/').includes('..');
const isCloudAgentId = (id: string | null | undefined): id is string =>
  typeof id === 'string' && agentStoreForms.cloudAgentId.test(id);

/** Null when the part after the "#" names no file. */
export function parseAgentFileLink(fragment: string): AgentFileTarget | 'invalid' | null {
  const items = fragment.split('&').map((item) => {
    const at = item.indexOf('=');
    return at < 0 ? { key: item } : { key: item.slice(0, at), value: item.slice(at + 1) };
  });
  const [files, lines] = [items.filter(({ key }) => key === 'file'), items.filter(({ key }) => key === 'L')];
  if (files.length === 0) return null;
  if (files.length > 1 || lines.length > 1 || files.length + lines.length < items.length) return 'invalid';
  const path = decoded(files[0]?.value);
  if (path === null || !isPath(path)) return 'invalid';
  if (lines.length === 0) return { path };
  const [range, start, end] = LINES.exec(lines[0]?.value ?? '') ?? [];
  const startLine = Number(start);
  if (!range || startLine < 1 || (end !== undefined && Number(end) < startLine)) return 'invalid';
  return { path, startLine, ...(end !== undefined && { endLine: Number(end) }) };
}

function decoded(text: string | undefined): string | null {
  try {
    return text === undefined ? null : decodeURIComponent(text);
  } catch {
    return null;
  }
}

/** `/ID`, `/ID/view`, `/ID#view` or `/ID#file=…&L=…`. */
export function parseAgentPathLink(href: string): AgentPathLink | null {
  const url = URL.parse(href.trim(), INTERNAL_BASE);
  if (url?.origin !== INTERNAL_BASE || url.search !== '') return null;
  const [id, segment, ...more] = url.pathname.slice(1).split('/');
  const fragment = url.hash.slice(1);
  if (!id || segment === '' || more.length > 0 || (segment !== undefined && fragment !== '')) return null;
  const file = parseAgentFileLink(fragment);
  if (file) return { id, file };
  const view = segment ?? fragment;
  if (view === '') return { id };
  return VIEW.test(view) ? { id, view } : null;
}

/** The agent's page on the website. The address of a run that another one has started names both. */
function parseCloudAgentWebLink(href: string, { portalBaseUrl }: AgentPortal = appPortal): AgentLink | null {
  const trimmed = href.trim();
  const url = URL.parse(trimmed.startsWith('/agents') ? portalBaseUrl + trimmed : trimmed);
  const hosts = [new URL(portalBaseUrl).host, new URL(portalBaseUrl).host.replace(/^www\./, '')];
  if (url?.protocol !== 'https:' || url.port !== '' || !hosts.includes(url.hostname)) return null;
  const [, section, pathId, ...more] = url.pathname.split('/');
  if (section !== 'agents' || more.length > 0) return null;
  const child = url.searchParams.get('child-id');
  const id = pathId === undefined ? url.searchParams.get('id') : isCloudAgentId(child) ? child : pathId;
  if (!isCloudAgentId(id) || (pathId !== undefined && !isCloudAgentId(pathId))) return null;
  const view = url.searchParams.get('view');
  return { kind: 'cloud', id, ...(view && VIEW.test(view) && { view }) };
}

/** The agent, or the part of one, that a link in a document leads to. Null for any other link. */
export function classifyAgentLink(href: string, portal: AgentPortal = appPortal): AgentLink | null {
  const webLink = parseCloudAgentWebLink(href, portal);
  if (webLink) return webLink;
  const link = parseAgentPathLink(href);
  if (!link) return null;
  const { id, view, file } = link;
  if (isCloudAgentId(id))
    return { kind: 'cloud', id, ...(view && { view }), ...(file && file !== 'invalid' && { file }) };
  // A plain id without a slash can be the name of a file beside the document.
  const namesBot = agentStoreForms.botId.test(id) && /^(?:\/|ob-)/.test(href.trim());
  return namesBot && !view && !file ? { kind: 'local', id } : null;
}

const CODE_FILE =
  /\.(?:tsx?|jsx?|py|rs|go|java|c|cpp|h|hpp|s?css|html|json|ya?ml|toml|md|sql|proto|sh|bash|zsh)$/i;

/** Tells the files that a document refers to from all other addresses. */
export function looksLikeFilePath(href: string): boolean {
  if (/^(?:https?:\/\/|mailto:|tel:)/.test(href)) return false;
  if (/^(?:file:\/\/|\.{0,2}\/)/.test(href) || CODE_FILE.test(href)) return true;
  if (href.includes('://')) return false;
  return href.includes('/') || /^[\w.-]+$/.test(href);
}
