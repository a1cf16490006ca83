import { type ReactNode, useLayoutEffect, useRef } from 'react';
import type { NodePortals } from '../nodePortals.tsx';

interface Stamp {
  drawn: readonly Node[] | null;
  waiting: HTMLElement[];
}

/**
 * Draws each look once, and copies it from then on. React puts hundreds of listeners on every foreign element that it
 * draws into, and a long document has thousands of links.
 */
export function createIconStamps(portals: NodePortals) {
  const stamps = new Map<string, Stamp>();
  const copyInto = (place: HTMLElement, drawn: readonly Node[]) =>
    place.replaceChildren(...drawn.map((node) => node.cloneNode(true)));

  function drawStamp(icon: ReactNode): Stamp {
    const stamp: Stamp = { drawn: null, waiting: [] };
    const portal = portals.open(
      document.createElement('span'),
      <Drawn
        onDrawn={(element) => {
          stamp.drawn = Array.from(element.childNodes, (node) => node.cloneNode(true));
          for (const place of stamp.waiting.splice(0)) copyInto(place, stamp.drawn);
          portal.remove();
        }}
      >
        {icon}
      </Drawn>,
    );
    return stamp;
  }

  return (place: HTMLElement, look: string, icon: ReactNode): void => {
    const stamp = stamps.get(look) ?? drawStamp(icon);
    stamps.set(look, stamp);
    if (stamp.drawn) copyInto(place, stamp.drawn);
    else stamp.waiting.push(place);
  };
}

function Drawn({ onDrawn, children }: { onDrawn(element: HTMLElement): void; children: ReactNode }) {
  const element = useRef<HTMLSpanElement>(null);
  const tell = useRef(onDrawn);
  useLayoutEffect(() => tell.current(element.current!), []);
  return <span ref={element}>{children}</span>;
}
