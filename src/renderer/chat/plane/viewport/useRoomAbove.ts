import { useEffect } from 'react';
import { flushSync } from 'react-dom';
import type { ScrollerHost } from '../../scroller/scrollerHost.ts';

/** A range of a single pixel counts as none. */
const LEAST_RANGE_PX = 2;

interface RoomAbove {
  roomAbovePx: number;
  setRoomAbovePx(px: number): void;
}

/**
 * In a conversation too short to scroll, whatever comes below a row pushes it up, and the engine couldn't keep it in
 * place. The function that this answers makes the conversation long enough, by empty room above the first row. The
 * room goes once the reader is at the end again, where nobody sees it.
 */
export function useRoomAbove(scroller: ScrollerHost, { roomAbovePx, setRoomAbovePx }: RoomAbove): () => void {
  const { bottom } = scroller;
  const hasRoom = roomAbovePx > 0;
  useEffect(
    () => (hasRoom ? bottom.subscribe(() => bottom.isPinnedToBottom() && setRoomAbovePx(0)) : undefined),
    [hasRoom, bottom, setRoomAbovePx],
  );
  return () => {
    const { totalSizePx, viewport } = scroller.snapshot.geometry;
    const missingPx = viewport.viewportHeightPx + LEAST_RANGE_PX - totalSizePx;
    if (missingPx > 0) flushSync(() => setRoomAbovePx(roomAbovePx + missingPx));
  };
}
