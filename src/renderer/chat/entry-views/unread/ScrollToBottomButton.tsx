import { type Ref, useLayoutEffect, useState, useSyncExternalStore } from 'react';
import { KitRoundIconButton } from '../../../platform/app-kit/buttons/KitRoundIconButton.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import './unread.css';

export interface BottomState {
  subscribe(listener: () => void): () => void;
  isPinnedToBottom(): boolean;
  distanceFromBottomPx(): number;
}

export interface ScrollToBottomButtonProps {
  bottom: BottomState;
  buttonRef?: Ref<HTMLButtonElement>;
  /** How far above its container's lower edge the dock ends. */
  dockInsetPx?: number;
  isCovered?: boolean;
  showsJumpToLatestPill?: boolean;
  onCommitted?(): void;
  onJump(): void;
}

/** Nearer to the end, the button would cover the last lines to save a flick of the wheel. */
const FAR_PX = 120;

export function ScrollToBottomButton(props: ScrollToBottomButtonProps) {
  const { bottom, buttonRef, dockInsetPx = 0, isCovered, showsJumpToLatestPill, onCommitted, onJump } = props;
  const say = useTranslate();
  const isAway = useSyncExternalStore(
    bottom.subscribe,
    () => !bottom.isPinnedToBottom() && bottom.distanceFromBottomPx() > FAR_PX,
  );
  const isVisible = isAway && !isCovered && !showsJumpToLatestPill;
  const [isDrawn, setIsDrawn] = useState(isVisible);
  if (isVisible && !isDrawn) setIsDrawn(true);
  useLayoutEffect(() => {
    onCommitted?.();
  });
  if (!isDrawn) return null;
  return (
    <KitRoundIconButton
      ref={buttonRef}
      className="tamb-scroll-to-bottom"
      icon="arrow-down"
      aria-label={say(text.scrollToBottom)}
      style={{ marginBottom: dockInsetPx }}
      data-exiting={isVisible ? undefined : ''}
      onClick={onJump}
      onAnimationEnd={({ target, currentTarget }) => target === currentTarget && setIsDrawn(isVisible)}
    />
  );
}
