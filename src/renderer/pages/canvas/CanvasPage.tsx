import { useCallback, useEffect, useEffectEvent, useId, useState } from 'react';
import { usePressGuard } from '../../../foundation/page/pressGuard.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { useFindKey } from '../../file-viewers/find/useFindKey.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { ContentFrame } from '../../platform/content-frame/ContentFrame.tsx';
import type { ContentFrameHandle } from '../../platform/content-frame/openContentFrame.ts';
import { isKeyHandled, markKeyHandled } from '../../platform/input/unusedEscape.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { text as framesText } from '../frames/messages.ts';
import { PageDeletedNotice } from '../frames/PageDeletedNotice.tsx';
import { PageSkeleton } from '../frames/PageSkeleton.tsx';
import { usePageFrameBudget } from '../frames/usePageFrameBudget.ts';
import { CanvasFindBar } from './CanvasFindBar.tsx';
import { CanvasDesignLayer } from './comments/CanvasDesignLayer.tsx';
import { text } from './messages.ts';
import { PagePressNotices } from './PagePressNotices.tsx';
import type { CanvasFailureReason, CanvasPageState } from './useCanvasPage.ts';
import { useCanvasMessages } from './useCanvasMessages.ts';
import '../page.css';
import './canvasPage.css';
import { isComposingKey } from '../../platform/input/composingKey.ts';

/** How many WebGL contexts a canvas in the large view may use. */
const CONTEXTS = 4;
/** A canvas may have libraries to wait for. */
const starting = createDelayPolicy({ name: 'canvas-start', delayMs: 25_000 });

/** The canvas itself, with what lies over it: comments, the search, and the state of its buttons' calls. */
export function CanvasPage({ page }: { page: CanvasPageState }) {
  const { shown, address, attempt, frameRef, find, design, stageTitle } = page;
  const say = useTranslate();
  const { ref: reloadRef, accepts: acceptsReload } = usePressGuard({ about: null });
  const [isLive, setIsLive] = useState(false);
  const { attach, attachDocument } = usePageFrameBudget(useId(), {
    contexts: CONTEXTS,
    pinned: true,
    onPhase: (phase) => setIsLive(phase === 'live'),
  });
  const onMessage = useCanvasMessages(page);
  const attachFrame = useCallback(
    (handle: ContentFrameHandle | null) => {
      frameRef.current = handle;
      attachDocument(handle?.element ?? null);
    },
    [frameRef, attachDocument],
  );
  const { kind } = shown;
  const isFailed = kind === 'failed';

  const { setShown } = page;
  useEffect(() => {
    if (kind !== 'loading') return undefined;
    const timer = starting.arm(() => setShown({ kind: 'failed', reason: 'broken' }));
    return () => timer.dispose();
    // oxlint-disable-next-line react-hooks/exhaustive-deps -- `setShown` is new on each render, but each load has one timer
  }, [kind, address, attempt]);

  useFindKey(() => frameRef.current?.element, find.open);
  const onEscape = useEffectEvent((event: KeyboardEvent) => {
    const isMeant = event.key === 'Escape' && !isKeyHandled(event) && !isComposingKey(event);
    if (isMeant && (design.leave() || find.close())) markKeyHandled(event);
  });
  useEffect(() => {
    // Runs before the stage, which closes on Escape, but after any open menu.
    const listener = (event: KeyboardEvent) => onEscape(event);
    document.addEventListener('keydown', listener);
    return () => document.removeEventListener('keydown', listener);
  }, []);

  return (
    <div ref={attach} className="tamb-canvas-page" data-shown={kind}>
      {isLive && !isFailed && (
        <ContentFrame
          key={attempt}
          ref={attachFrame}
          address={address}
          title={stageTitle.title}
          isRead
          onMessage={onMessage}
          onLost={() => setShown({ kind: 'failed', reason: 'broken' })}
        />
      )}
      {isFailed ? (
        <CanvasFailure reason={shown.reason} title={stageTitle.title} onRetry={page.retry} />
      ) : (
        <PageSkeleton
          key={`${address} ${attempt}`}
          layout="stage"
          isLoaded={kind === 'shown'}
          title={stageTitle.title}
        />
      )}
      {(kind === 'shown' || (kind === 'loading' && design.writing)) && (
        <CanvasDesignLayer design={design} isLoading={kind === 'loading'} />
      )}
      <CanvasFindBar find={find} />
      {page.isOutdated && (
        // A press on the notice leaves the focus in the page, where the user may be writing.
        <div className="tamb-page-news" role="presentation" onMouseDown={(event) => event.preventDefault()}>
          <KitNotice
            title={say(text.outdated)}
            actions={
              <Button
                ref={reloadRef}
                size="sm"
                variant="secondary"
                // The notice may appear just where the user is about to press.
                onClick={(event) => acceptsReload(event) && page.showNewest()}
              >
                {say(text.reload)}
              </Button>
            }
            // It may cover the page's own buttons.
            dismiss={{ kind: 'close', label: say(text.dismiss) }}
            onDismiss={page.keepOutdated}
          />
        </div>
      )}
      <PagePressNotices canvasId={page.target.locator.canvasId} />
    </div>
  );
}

function CanvasFailure(props: { reason: CanvasFailureReason; title: string; onRetry(): void }) {
  const say = useTranslate();
  const { reason, title } = props;
  if (reason === 'deleted') return <PageDeletedNotice layout="stage" />;
  return (
    <div className="tamb-page-failure" role="alert">
      <Icon name="cloud-off" />
      <div>
        <KitText level="body1">{title ? say(text.failed, { title }) : say(text.failedUntitled)}</KitText>
        <KitText level="label" color="tertiary">
          {say(reason === 'no-3d' ? framesText.no3d : text.failedNote)}
        </KitText>
      </div>
      {reason !== 'no-3d' && (
        <Button size="sm" variant="secondary" onClick={props.onRetry}>
          {say(text.retry)}
        </Button>
      )}
    </div>
  );
}
