import { useCallback, useId, useRef, useState } from 'react';
import { buildCanvasUrl } from '../../../contracts/host/canvasAddress.ts';
import type { ContentFrameHandle } from '../../platform/content-frame/openContentFrame.ts';
import { ContentFrame } from '../../platform/content-frame/ContentFrame.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { type CanvasTalk, useCanvasMessages } from '../canvas/useCanvasMessages.ts';
import type { CanvasPageTarget, CanvasShown } from '../canvas/useCanvasPage.ts';
import { useIsCanvasDeleted } from '../canvas/useIsCanvasDeleted.ts';
import { text as framesText } from '../frames/messages.ts';
import { PageDeletedNotice } from '../frames/PageDeletedNotice.tsx';
import { PageSkeleton } from '../frames/PageSkeleton.tsx';
import { useHeldTheme } from '../frames/useHeldTheme.ts';
import { usePageFrameBudget } from '../frames/usePageFrameBudget.ts';
import { text } from './messages.ts';
import './inline.css';

export interface InlineCanvasProps {
  target: CanvasPageTarget;
  /** Another revision makes a new frame. */
  revision: string | null;
  widgetId?: string | null;
}

const nothing = () => {};
/** In a message, a canvas is neither searched nor commented on. */
const noDesign: CanvasTalk['design'] = {
  noteMounted: nothing,
  take: nothing,
  follow: nothing,
};
const noFind: CanvasTalk['find'] = { open: nothing, resend: nothing, takeResults: nothing };

/** A canvas, or a part of one, within a message. */
export function InlineCanvas({ target, revision, widgetId = null }: InlineCanvasProps) {
  const { theme, hold } = useHeldTheme(`${target.locator.canvasId} ${revision}`);
  if (useIsCanvasDeleted(target))
    return (
      <div className="tamb-inline-canvas">
        <PageDeletedNotice layout="inline" />
      </div>
    );
  const address = buildCanvasUrl(target.locator, theme, target.groupChatId, revision, widgetId, 'card');
  return <Frame key={address} {...{ address, target }} isPreview={!widgetId} noteEngaged={hold} />;
}

function Frame(props: {
  address: string;
  target: CanvasPageTarget;
  isPreview: boolean;
  noteEngaged(): void;
}) {
  const { address, target, isPreview, noteEngaged } = props;
  const say = useTranslate();
  const frameRef = useRef<ContentFrameHandle>(null);
  const [shown, setShown] = useState<CanvasShown>({ kind: 'loading' });
  const [isLive, setIsLive] = useState(false);
  const { attach, attachDocument } = usePageFrameBudget(useId(), {
    contexts: 1,
    pinned: false,
    onPhase: (phase) => setIsLive(phase === 'live'),
  });
  const attachFrame = useCallback(
    (handle: ContentFrameHandle | null) => {
      frameRef.current = handle;
      attachDocument(handle?.element ?? null);
    },
    [attachDocument],
  );
  const onMessage = useCanvasMessages({
    target,
    frameRef,
    shown,
    setShown,
    noteEngaged,
    noteTyped: nothing,
    design: noDesign,
    find: noFind,
  });
  const isFailed = shown.kind === 'failed';
  return (
    <div ref={attach} className="tamb-inline-canvas" data-shown={shown.kind}>
      {isLive && !isFailed && (
        <ContentFrame
          ref={attachFrame}
          address={address}
          title={target.title}
          isPreview={isPreview}
          onMessage={onMessage}
          onLost={() => setShown({ kind: 'failed', reason: 'broken' })}
        />
      )}
      {shown.kind === 'failed' && shown.reason === 'deleted' && <PageDeletedNotice layout="inline" />}
      {shown.kind === 'failed' && shown.reason !== 'deleted' && (
        <KitText level="label" color="tertiary" role="status">
          {say(shown.reason === 'no-3d' ? framesText.no3d : text.unavailable)}
        </KitText>
      )}
      {!isFailed && <PageSkeleton layout="inline" isLoaded={shown.kind === 'shown'} title={target.title} />}
    </div>
  );
}
