import {
  Children,
  cloneElement,
  isValidElement,
  type ReactElement,
  type ReactNode,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useState,
} from 'react';

type Piece = ReactElement<Record<string, unknown>>;

/** The children of a list. Those that have gone stay, marked `data-leaving`, until they have faded out. */
export function usePresence(children: ReactNode, list: HTMLElement | null): Piece[] {
  const present = Children.toArray(children).filter((child): child is Piece => isValidElement(child));
  const [drawn, setDrawn] = useState(present);
  const pieces = withLeaving(drawn, present);
  if (keysOf(pieces) !== keysOf(drawn)) setDrawn(pieces);

  // A piece may have changed since it came, and leaves as it was last seen.
  const [lastSeen] = useState(() => new Map<string | null, Piece>());
  useLayoutEffect(() => {
    for (const piece of present) lastSeen.set(piece.key, piece);
  });

  const leaving = pieces.filter((piece) => !present.includes(piece));
  const leavingKeys = keysOf(leaving);
  const dropLeaving = useEffectEvent(() => {
    lastSeen.clear();
    setDrawn(present);
  });
  useEffect(() => {
    if (!list || !leavingKeys) return;
    let isWaiting = true;
    const fading = [...list.querySelectorAll('[data-leaving]')].flatMap((piece) => piece.getAnimations());
    void Promise.allSettled(fading.map(({ finished }) => finished)).then(() => {
      if (isWaiting) dropLeaving();
    });
    return () => {
      isWaiting = false;
    };
  }, [list, leavingKeys]);

  return pieces.map((piece) =>
    leaving.includes(piece)
      ? cloneElement(lastSeen.get(piece.key) ?? piece, { 'data-leaving': '', inert: true })
      : piece,
  );
}

const keysOf = (pieces: Piece[]) => pieces.map(({ key }) => key).join('\n');

/** A leaving piece stays behind its former neighbour. */
function withLeaving(drawn: Piece[], present: Piece[]): Piece[] {
  const pieces = [...present];
  for (const [index, piece] of drawn.entries()) {
    if (pieces.some(({ key }) => key === piece.key)) continue;
    const neighbour = drawn[index - 1]?.key;
    pieces.splice(pieces.findIndex(({ key }) => key === neighbour) + 1, 0, piece);
  }
  return pieces;
}
