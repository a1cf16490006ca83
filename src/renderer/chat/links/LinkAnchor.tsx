import type { ComponentProps } from 'react';
import { normalizeWebAddress } from '../../../foundation/model/links/webAddress.ts';
import { LinkHoverPreview } from './LinkHoverPreview.tsx';
import './links.css';
import { isOutsideLink } from './linkTargets.ts';
import { CanvasPageLink, PageLinkAnchor, usePageLink } from './pageLinks.tsx';
import { useOutsideLink } from './useOutsideLink.ts';

export type AnchorStyle = 'accent' | 'muted' | 'card' | 'citation' | 'entity';

export interface LinkAnchorProps extends Omit<ComponentProps<'a'>, 'className'> {
  href: string;
  anchorStyle?: AnchorStyle;
}

/** Every link in a message. One that neither the app nor the system may open shows only its label. */
export function LinkAnchor({ href, anchorStyle = 'accent', ...attributes }: LinkAnchorProps) {
  const page = usePageLink(href);
  const look = { ...attributes, className: 'tamb-link', 'data-style': anchorStyle };
  if (page?.kind === 'canvas')
    return <CanvasPageLink {...look} href={href} locator={page.locator} page={page} />;
  if (page) return <PageLinkAnchor {...look} href={href} page={page} />;
  return isOutsideLink(href) ? <OutsideAnchor {...look} href={href} /> : attributes.children;
}

/** The author's `title` is dropped: its tooltip would cover the hint that tells the real address. */
function OutsideAnchor({ href, ...attributes }: ComponentProps<'a'> & { href: string }) {
  const address = normalizeWebAddress(href) ?? href;
  const anchor = useOutsideLink(address);
  return (
    <LinkHoverPreview href={address}>
      {(hoverProps) => <a {...attributes} {...hoverProps} {...anchor} href={href} title={undefined} />}
    </LinkHoverPreview>
  );
}
