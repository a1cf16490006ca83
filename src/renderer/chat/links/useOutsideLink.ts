import type { MouseEvent } from 'react';
import { useLinkOpener } from '../../client/links/linkOpener.ts';

/** The props of an anchor that opens outside, by the one link opener. */
export function useOutsideLink(href: string, afterOpen?: () => void) {
  const openOutside = useLinkOpener();
  const open = (event: MouseEvent) => {
    if (event.button > 1) return;
    event.preventDefault();
    openOutside(href);
    afterOpen?.();
  };
  return { href, rel: 'noopener noreferrer', target: '_blank', onClick: open, onAuxClick: open };
}
