import { mayReadBeforeHover } from '../../../foundation/model/links/previewHosts.ts';
import { titledLinkOf } from '../../../foundation/model/links/titledLinks.ts';
import { isOutsideLink } from './linkTargets.ts';

export interface PreviewedLink {
  url: string;
  hostname: string;
  path: string;
}

export type HoverKind =
  | ({ kind: 'preview-card'; isReadEarly: boolean } & PreviewedLink)
  | { kind: 'destination-hint'; url: string };

/** Whether the host would read the page, as far as the address tells. The host judges for itself. */
export const isPreviewable = ({ protocol, port, username, password, hostname }: URL): boolean =>
  protocol === 'https:' && !port && !username && !password && /\.[a-z][\w-]+$/.test(hostname);

export function classifyHover(href: string | null | undefined, hasPreviews: boolean): HoverKind | null {
  if (!href || !isOutsideLink(href)) return null;
  const url = new URL(href);
  if (!hasPreviews || !isPreviewable(url)) return { kind: 'destination-hint', url: url.href };
  return {
    kind: 'preview-card',
    url: url.href,
    hostname: url.hostname,
    path: url.pathname.replace(/\/$/, '') + url.search,
    isReadEarly: mayReadBeforeHover(url) || titledLinkOf(url) !== null,
  };
}
