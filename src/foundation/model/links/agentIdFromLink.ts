import { parseAgentId } from '../bots/agentId.ts';
import { isOwnSiteHost } from './referenceLinks.ts';

/** The Bot that a pasted address names: by its `id` parameter, or as the Bot's page on the website. */
export function agentIdFromLink(text: string): string | null {
  const url = URL.parse(text);
  if (!url) return null;
  const id = url.searchParams.get('id');
  if (id) return parseAgentId(id);
  if (url.protocol !== 'https:' || !isOwnSiteHost(url.hostname)) return null;
  const [section, kind, pathId, ...rest] = url.pathname.split('/').filter(Boolean);
  return section === 'bot' && kind === 'agent' && rest.length === 0 ? parseAgentId(pathId) : null;
}
