import type { ComponentPropsWithRef } from 'react';
import { useOutsideLink } from '../../links/useOutsideLink.ts';

/** Opens outside, by the one link opener. */
export const ZellLink = ({ url, ...attributes }: { url: string } & ComponentPropsWithRef<'a'>) => (
  <a {...attributes} {...useOutsideLink(url)} draggable={false} />
);
