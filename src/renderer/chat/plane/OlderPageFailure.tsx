import { useSyncExternalStore } from 'react';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import type { ScrollerHost } from '../scroller/scrollerHost.ts';
import { text } from './messages.ts';

const SHOWN_WITHIN_PX = 200;

/** Tells a reader at the top why the conversation ends there. */
export function OlderPageFailure({ scroller, onRetry }: { scroller: ScrollerHost; onRetry: () => void }) {
  const say = useTranslate();
  const isNearTop = useSyncExternalStore(
    scroller.subscribe,
    () => scroller.snapshot.geometry.viewport.scrollTopPx < SHOWN_WITHIN_PX,
  );
  if (!isNearTop) return null;
  return (
    <div className="tamb-plane__older-failure" role="alert">
      {say(text.olderPageFailed)}
      <Button size="sm" onClick={onRetry}>
        {say(text.tryAgain)}
      </Button>
    </div>
  );
}
