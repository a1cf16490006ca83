import type { ComponentPropsWithRef, MouseEvent } from 'react';
import { useOutsideLink } from '../../links/useOutsideLink.ts';

/** Opens outside, by the one link opener, and once for a double click. */
export function ZellLink({ url, ...attributes }: { url: string } & ComponentPropsWithRef<'a'>) {
  const link = useOutsideLink(url);
  const onClick = (event: MouseEvent) => (event.detail < 2 ? link.onClick(event) : event.preventDefault());
  return <a {...attributes} {...link} onClick={onClick} draggable={false} />;
}
