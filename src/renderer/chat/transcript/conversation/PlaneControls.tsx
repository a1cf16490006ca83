import { memo, useEffect, useLayoutEffect, useRef, useState, useSyncExternalStore } from 'react';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { entryKeyOf } from '../../../client/entries/entryKey.ts';
import { createPillFocusHandoff } from '../../entry-views/unread/pillFocus.ts';
import { AttentionPill, NewMessagesPill, useAttentionItems } from '../../entry-views/unread/pills.tsx';
import { ScrollToBottomButton } from '../../entry-views/unread/ScrollToBottomButton.tsx';
import type { PlaneHandle } from '../../plane/planeHandle.ts';
import { useArrivedBelow } from './useArrivedBelow.ts';
import type { UnreadLineState } from '../../entry-views/unread/useUnreadLine.ts';

export interface PlaneControlsProps extends Pick<UnreadLineState, 'noteInView' | 'dismiss'> {
  plane: PlaneHandle;
  agentId: string;
  sessionId: string;
  boundaryAt: number | null;
  /** What waits for the user's answer. */
  waiting: readonly TranscriptEntry[];
  isCovered: boolean;
  onJumpToEntry: (entryId: string) => void;
  onJumpToBoundary: (boundaryAt: number) => void;
}

/** The buttons over the rows, which lead to the first unread message, to an open question, and back to the end. */
export const PlaneControls = memo(function PlaneControls(props: PlaneControlsProps) {
  const { plane, boundaryAt, waiting, isCovered, noteInView, dismiss, onJumpToBoundary } = props;
  const [focus] = useState(createPillFocusHandoff);
  const place = useSyncExternalStore(plane.bottom.subscribe, plane.unreadLinePlace);
  const [wasSeen, setWasSeen] = useState(false);
  if (place === 'in-view' && !isCovered && !wasSeen) setWasSeen(true);
  useEffect(() => noteInView(place === 'in-view'), [noteInView, place]);
  const arrived = useArrivedBelow(plane, props.agentId, props.sessionId);

  /** From the press on the pill until the unread line is in view. */
  const isJumping = useRef(false);
  useEffect(() => {
    if (place === 'in-view') isJumping.current = false;
  }, [place]);

  const handOff = () =>
    focus.handOff({
      isCovered,
      log: plane.log(),
      isAtBottom: plane.bottom.isPinnedToBottom(),
      isUnreadJumpSettling: isJumping.current,
    });
  useLayoutEffect(handOff);
  useEffect(() => focus.releaseWhenUnmounted(), [focus]);

  const isOutOfView = place === 'above' || place === 'below';
  const count = isOutOfView && !wasSeen && !isCovered ? plane.newMessageCount() : 0;
  const showsNewMessages = boundaryAt !== null && count !== 0;
  const leadsToLineBelow = showsNewMessages && place === 'below';
  const showsArrived = arrived.count > 0 && !isCovered && !leadsToLineBelow;

  // The ids are joined to one text, so that the snapshot stays equal while nothing changes.
  const idsAbove = useSyncExternalStore(plane.bottom.subscribe, () =>
    waiting.flatMap((entry) => (plane.placeOfRow(entryKeyOf(entry)) === 'above' ? entry.id : [])).join('\0'),
  );
  const attention = useAttentionItems({
    entryIds: idsAbove === '' ? [] : idsAbove.split('\0'),
    // Both pills have the same place.
    isCovered: isCovered || (showsNewMessages && place === 'above'),
    onJump: props.onJumpToEntry,
  });
  return (
    <>
      {attention && (
        <AttentionPill
          count={attention.count}
          rootRef={focus.bindUnreadPill}
          onJump={attention.jump}
          onDismiss={attention.dismiss}
        />
      )}
      {showsNewMessages && (
        <NewMessagesPill
          count={count}
          direction={place === 'above' ? 'up' : 'down'}
          rootRef={focus.bindUnreadPill}
          onJump={() => {
            isJumping.current = true;
            onJumpToBoundary(boundaryAt);
          }}
          onDismiss={() => {
            isJumping.current = false;
            dismiss();
          }}
        />
      )}
      {showsArrived && (
        <NewMessagesPill
          count={arrived.count}
          direction="down"
          rootRef={focus.bindJumpToLatestPill}
          onJump={plane.scrollToBottom}
          onDismiss={arrived.forget}
        />
      )}
      <ScrollToBottomButton
        bottom={plane.bottom}
        buttonRef={focus.bindScrollToBottom}
        isCovered={isCovered}
        showsJumpToLatestPill={leadsToLineBelow || showsArrived}
        onCommitted={handOff}
        onJump={plane.scrollToBottom}
      />
    </>
  );
});
