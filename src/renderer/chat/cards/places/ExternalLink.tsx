import type { MouseEvent, ReactNode } from 'react';
import { useLinkOpener } from '../../../client/links/linkOpener.ts';
import './places.css';

export interface ExternalLinkProps {
  url: string;
  look?: 'plain' | 'underlined' | 'chip';
  children: ReactNode;
}

export function ExternalLink({ url, look = 'plain', children }: ExternalLinkProps) {
  const openLink = useLinkOpener();
  const open = (event: MouseEvent) => {
    event.preventDefault();
    if (event.button < 2) openLink(url);
  };
  return (
    <a
      className="tamb-place-link"
      data-look={look}
      href={url}
      target="_blank"
      rel="noopener noreferrer"
      draggable={false}
      onClick={open}
      onAuxClick={open}
    >
      {children}
    </a>
  );
}
