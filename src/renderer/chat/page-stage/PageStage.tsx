import { type CSSProperties, useCallback, useMemo, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import type { OpenedInStage } from '../../client/library/pageStage.ts';
import { useFeatureViews } from '../featureViews.ts';
import { PageLinkDialog } from '../links/pageLinks.tsx';
import { mayAnimate } from '../stage/motion.ts';
import { type StageDock, StageDockContext } from '../stage/stageDock.ts';
import { settleComposer } from '../stage/transition/composerSettle.ts';
import { BodyLayer } from '../stage/modalHost.tsx';
import { StageInvokerContext } from '../stage/useCardStage.tsx';
import type { ViewedChat } from '../transcript/useSteadyAgent.ts';
import type { LentPart } from './lentPart.ts';
import { PageStageDock } from './PageStageDock.tsx';
import { useMiniChatReports } from './useMiniChatReports.ts';

export interface PageStageProps {
  opened: OpenedInStage;
  chat: ViewedChat;
  /** The chat's own parts, which the stage borrows. */
  composer: LentPart;
  transcript: LentPart;
  tint: CSSProperties | undefined;
  onClose(): void;
}

/** A page over the chat, while the user goes on writing to the Bot below it. */
export function PageStage({ opened, chat, composer, transcript, tint, onClose }: PageStageProps) {
  const [isExpanded, setExpanded] = useState(false);
  useMiniChatReports(chat, opened.target, isExpanded);
  const [shown, setShown] = useState(opened);
  if (shown !== opened) {
    setShown(opened);
    setExpanded(false);
  }
  const { composerPlace, leaveStage } = useComposerRide(composer);
  const dock = useMemo<StageDock>(
    () => ({
      content: (
        <div style={tint}>
          <PageStageDock
            {...{ chat, transcript, isExpanded, composerPlace }}
            onExpandedChange={setExpanded}
          />
        </div>
      ),
      onBack: isExpanded ? () => setExpanded(false) : undefined,
      onClosing: leaveStage,
    }),
    [chat, transcript, tint, isExpanded, composerPlace, leaveStage],
  );
  return createPortal(
    // Text that is typed outside the page's fields goes to the composer below it, not to that of the thread.
    <BodyLayer data-beside-thread={opened.isBesideThread ? '' : undefined}>
      <StageInvokerContext value={opened.returnFocusTo}>
        <StageDockContext value={dock}>
          <OpenedPage key={JSON.stringify(opened.target)} page={opened} onClose={onClose} />
        </StageDockContext>
      </StageInvokerContext>
    </BodyLayer>,
    document.body,
  );
}

function OpenedPage({ page, onClose }: { page: OpenedInStage; onClose(): void }) {
  const { FileStage } = useFeatureViews();
  const { target, title, groupChatId, surface } = page;
  if (target.kind === 'file') return <FileStage target={target.file} onClose={onClose} />;
  const { kind, ...locator } = target;
  return <PageLinkDialog page={{ kind, locator, title }} {...{ title, groupChatId, surface, onClose }} />;
}

/** The composer glides from its place in the chat to that in the stage, and back. */
function useComposerRide(composer: LentPart) {
  const from = useRef<DOMRectReadOnly>(null);
  const ride = useCallback(
    (isOpening: boolean) => {
      const [area, frame] = ['.tamb-input-area', '.tamb-kit-message-input-frame'].map((part) =>
        composer.element.querySelector<HTMLElement>(part),
      );
      if (area && frame && from.current && mayAnimate(area))
        settleComposer({ composer: area, frame, from: from.current, isOpening });
    },
    [composer],
  );
  const composerPlace = useCallback(
    (place: HTMLDivElement) => {
      from.current =
        composer.element.querySelector('.tamb-kit-message-input-frame')?.getBoundingClientRect() ?? null;
      const giveBack = composer.lend(place);
      ride(true);
      return () => {
        for (const ended of composer.element.querySelector('.tamb-input-area')?.getAnimations() ?? [])
          ended.cancel();
        giveBack();
      };
    },
    [composer, ride],
  );
  return { composerPlace, leaveStage: useCallback(() => ride(false), [ride]) };
}
