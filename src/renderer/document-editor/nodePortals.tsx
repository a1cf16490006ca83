import { Fragment, type ReactNode, useSyncExternalStore } from 'react';
import { createPortal } from 'react-dom';
import { createListeners } from '../../foundation/ports/listeners.ts';

interface PlacedPiece {
  key: number;
  place: HTMLElement;
  content: ReactNode;
}

export interface NodePortal {
  draw(content: ReactNode): void;
  remove(): void;
}

export type NodePortals = ReturnType<typeof createNodePortals>;

/** The editor places its elements, and React draws into some of them. */
export function createNodePortals() {
  const listeners = createListeners();
  let pieces: readonly PlacedPiece[] = [];
  let nextKey = 0;
  const publish = (next: readonly PlacedPiece[]) => {
    pieces = next;
    listeners.tell();
  };

  return {
    get: () => pieces,
    subscribe: listeners.add,
    open(place: HTMLElement, content: ReactNode): NodePortal {
      const key = nextKey++;
      publish([...pieces, { key, place, content }]);
      return {
        draw: (next) =>
          publish(pieces.map((piece) => (piece.key === key ? { ...piece, content: next } : piece))),
        remove: () => publish(pieces.filter((piece) => piece.key !== key)),
      };
    },
  };
}

export function NodePortalHost({ portals }: { portals: NodePortals }) {
  return useSyncExternalStore(portals.subscribe, portals.get).map(({ key, place, content }) => (
    <Fragment key={key}>{createPortal(content, place)}</Fragment>
  ));
}
