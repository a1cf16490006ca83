import { type RefCallback, useLayoutEffect, useState } from 'react';

export interface TileFocusKeeper {
  /** For the tile's focusable element. */
  tileRef(id: string): RefCallback<HTMLElement>;
  /** For the list item around it. */
  itemRef(id: string): RefCallback<HTMLElement>;
  focusAfterCommit(id: string): void;
}

const registerIn =
  (elements: Map<string, HTMLElement>) =>
  (id: string): RefCallback<HTMLElement> =>
  (element) => {
    if (element) elements.set(id, element);
    else elements.delete(id);
  };

function createKeeper() {
  const [tiles, items] = [new Map<string, HTMLElement>(), new Map<string, HTMLElement>()];
  let pendingId: string | null = null;
  return {
    tileRef: registerIn(tiles),
    itemRef: registerIn(items),
    focusAfterCommit(id: string) {
      pendingId = id;
    },
    afterCommit() {
      if (pendingId === null) return;
      const [tile, item] = [tiles.get(pendingId), items.get(pendingId)];
      pendingId = null;
      if (!tile) return;
      tile.focus({ preventScroll: true });
      (item ?? tile).scrollIntoView({ block: 'nearest', inline: 'nearest' });
    },
  };
}

export function useTileFocusKeeper(): TileFocusKeeper {
  const [keeper] = useState(createKeeper);
  useLayoutEffect(() => keeper.afterCommit());
  return keeper;
}
