import { useSyncExternalStore } from 'react';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import type { ScrollerHost } from '../scroller/scrollerHost.ts';
import { text } from './messages.ts';

const SHOWN_WITHIN_PX = 200;

export interface OlderPageNoticeProps {
  scroller: ScrollerHost;
  /** When false, there may be older messages, and they are looked for when the reader asks. */
  hasFailed: boolean;
  onLoad: () => void;
}

/** Tells a reader at the top why the conversation ends there. */
export function OlderPageNotice({ scroller, hasFailed, onLoad }: OlderPageNoticeProps) {
  const say = useTranslate();
  const isNearTop = useSyncExternalStore(
    scroller.subscribe,
    () => scroller.snapshot.geometry.viewport.scrollTopPx < SHOWN_WITHIN_PX,
  );
  if (!isNearTop) return null;
  return (
    <div className="tamb-plane__older-notice" role={hasFailed ? 'alert' : undefined}>
      {hasFailed && say(text.olderPageFailed)}
      <Button size="sm" onClick={onLoad}>
        {say(hasFailed ? text.tryAgain : text.searchOlder)}
      </Button>
    </div>
  );
}
