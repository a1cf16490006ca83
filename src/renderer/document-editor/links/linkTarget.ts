import { isOutsideLink } from '../../chat/links/linkTargets.ts';
import { type AgentLink, classifyAgentLink } from './agentLink.ts';

/** What a link leads to. The page decides what opens it. */
export type LinkTarget =
  | { kind: 'web'; href: string }
  | { kind: 'agent'; agent: AgentLink }
  /** A file that lies beside the document's text. */
  | { kind: 'file'; path: string };

export interface LinkMenuRequest {
  href: string;
  target: LinkTarget;
  point: { x: number; y: number };
}

/** Null for an address that nobody follows, such as a script. */
export function linkTargetOf(href: string): LinkTarget | null {
  const agent = classifyAgentLink(href);
  if (agent) return { kind: 'agent', agent };
  const isOutside: boolean = isOutsideLink(href);
  if (isOutside) return { kind: 'web', href };
  if (href === '' || /^(?:#|\/\/|[a-z][\w+.-]*:)/i.test(href)) return null;
  try {
    return { kind: 'file', path: decodeURI(href.replace(/[?#].*$/, '')).replace(/^\.\//, '') };
  } catch {
    return null;
  }
}

export function linkMenuRequestOf(href: string, point: LinkMenuRequest['point']): LinkMenuRequest | null {
  const target = linkTargetOf(href);
  return target && { href, target, point };
}

/** Marks blocks that draw links of their own, and also handle them. */
const PROSE_BOUNDARY = '[data-rte-prose-boundary]';

export function linkElementOf(target: EventTarget | null): HTMLAnchorElement | null {
  if (!(target instanceof Element) || target.closest(PROSE_BOUNDARY)) return null;
  return target.closest<HTMLAnchorElement>('a[href]');
}

/** The address as it was written: the element itself would complete it. */
export const hrefOf = (link: Element): string | null => link.getAttribute('href') || null;
