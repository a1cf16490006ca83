import { memo, useEffect, useLayoutEffect, useState, useSyncExternalStore } from 'react';
import { createPillFocusHandoff } from '../../entry-views/unread/pillFocus.ts';
import { NewMessagesPill } from '../../entry-views/unread/pills.tsx';
import { ScrollToBottomButton } from '../../entry-views/unread/ScrollToBottomButton.tsx';
import type { PlaneHandle } from '../../plane/planeHandle.ts';
import type { UnreadLineState } from './useUnreadLine.ts';

export interface PlaneControlsProps extends Pick<UnreadLineState, 'noteInView' | 'dismiss'> {
  plane: PlaneHandle;
  boundaryAt: number | null;
  isCovered: boolean;
  onJumpToBoundary: (boundaryAt: number) => void;
}

/** Over the rows: the ways to the first unread message and back to the end. */
export const PlaneControls = memo(function PlaneControls(props: PlaneControlsProps) {
  const { plane, boundaryAt, isCovered, noteInView, dismiss, onJumpToBoundary } = props;
  const [focus] = useState(createPillFocusHandoff);
  const place = useSyncExternalStore(plane.bottom.subscribe, plane.unreadLinePlace);
  const [wasSeen, setWasSeen] = useState(false);
  if (place === 'in-view' && !isCovered && !wasSeen) setWasSeen(true);
  useEffect(() => noteInView(place === 'in-view'), [noteInView, place]);

  const handOff = () =>
    focus.handOff({
      isCovered,
      log: plane.log(),
      isAtBottom: plane.bottom.isPinnedToBottom(),
      isUnreadJumpSettling: false,
    });
  useLayoutEffect(handOff);
  useEffect(() => focus.releaseWhenUnmounted(), [focus]);

  const isOutOfView = place === 'above' || place === 'below';
  const count = isOutOfView && !wasSeen && !isCovered ? plane.newMessageCount() : null;
  return (
    <>
      {boundaryAt !== null && count !== null && count > 0 && (
        <NewMessagesPill
          count={count}
          direction={place === 'above' ? 'up' : 'down'}
          rootRef={focus.bindUnreadPill}
          onJump={() => onJumpToBoundary(boundaryAt)}
          onDismiss={dismiss}
        />
      )}
      <ScrollToBottomButton
        bottom={plane.bottom}
        buttonRef={focus.bindScrollToBottom}
        isCovered={isCovered}
        showsJumpToLatestPill={place === 'below' && Boolean(count)}
        onCommitted={handOff}
        onJump={plane.scrollToBottom}
      />
    </>
  );
});
