import type { HTMLAttributes, ReactNode } from 'react';

/** What the owner of a link adds to its hover card. */
export interface HoverDetail {
  line?: ReactNode;
  knownTitle?: string | null | undefined;
  open?: () => void;
  readStatus?: string | undefined;
}

export interface LinkHoverPreviewProps {
  href: string | null | undefined;
  detail?: HoverDetail;
  children: (hoverProps: HTMLAttributes<HTMLElement>) => ReactNode;
}

/** Tells where a link leads, since its label may claim otherwise. */
// LATER(link-previews): the hover card with the detail, and the destination hint, in place of the title.
export const LinkHoverPreview = ({ href, children }: LinkHoverPreviewProps) =>
  children({ title: href ?? undefined });
