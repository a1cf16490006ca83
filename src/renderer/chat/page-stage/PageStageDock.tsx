import { type TransitionEvent, useCallback, useId, useState } from 'react';
import { approvalReasonText } from '../../../card-formats/approvalCopy.ts';
import { AgentAvatar } from '../../avatars/AgentAvatar.tsx';
import { isAwaitingIn } from '../../client/activity/awaiting.ts';
import { useAgentRow } from '../../client/roster/useAgentRow.ts';
import { useClient } from '../../client/useClient.tsx';
import { prefersReducedMotion } from '../../platform/motion/reducedMotion.ts';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { useWorkingLine } from '../working-line/useWorkingLine.tsx';
import type { ViewedChat } from '../transcript/useSteadyAgent.ts';
import { lastSaidOf } from './chatLine.ts';
import type { LentPart } from './lentPart.ts';
import { text } from './messages.ts';
import { pageStageChatLine } from './PageStageChatLine.tsx';
import './pageStage.css';

export interface PageStageDockProps {
  chat: ViewedChat;
  transcript: LentPart;
  isExpanded: boolean;
  onExpandedChange(isExpanded: boolean): void;
  /** The ref of the place for the composer. */
  composerPlace(place: HTMLDivElement): () => void;
}

/** The conversation below an open page: its newest line and the composer, and all of it when unfolded. */
export function PageStageDock({
  chat,
  transcript,
  isExpanded,
  onExpandedChange,
  composerPlace,
}: PageStageDockProps) {
  const say = useTranslate();
  const { agent, name } = chat;
  const [isKept, setKept] = useState(isExpanded);
  // With reduced motion, no transition tells that it has folded away.
  const isWanted = isExpanded || (isKept && !prefersReducedMotion());
  if (isWanted !== isKept) setKept(isWanted);
  const line = useChatLine(chat, isExpanded);
  const wordsId = useId();
  const row = useAgentRow(agent.id) ?? agent;
  return (
    <>
      {isExpanded && (
        <div className="tamb-page-dock__backdrop" aria-hidden onClick={() => onExpandedChange(false)} />
      )}
      <div className="tamb-page-dock" data-expanded={isExpanded ? '' : undefined}>
        <button
          type="button"
          className="tamb-page-dock__line"
          aria-expanded={isExpanded}
          aria-label={say(isExpanded ? text.hideChat : text.showChat, { name })}
          aria-describedby={isExpanded ? undefined : wordsId}
          onClick={() => onExpandedChange(!isExpanded)}
        >
          <AgentAvatar agent={row} fillPx={20} isStatic={false} />
          <span key={line.key} id={wordsId} className="tamb-page-dock__words">
            {line.item}
          </span>
          <Icon name={isExpanded ? 'chevron-down' : 'chevron-up'} size="sm" />
        </button>
        <PageStageDockTranscript {...{ isExpanded, isKept, transcript }} onCollapsed={() => setKept(false)} />
        <div ref={composerPlace} />
      </div>
    </>
  );
}

interface PageStageDockTranscriptProps {
  isExpanded: boolean;
  /** Stays true until the transcript has folded away. */
  isKept: boolean;
  transcript: LentPart;
  onCollapsed(): void;
}

function PageStageDockTranscript(props: PageStageDockTranscriptProps) {
  const { isExpanded, isKept, transcript, onCollapsed } = props;
  const onTransitionEnd = ({ target, currentTarget, propertyName }: TransitionEvent) => {
    if (target === currentTarget && propertyName === 'grid-template-rows' && !isExpanded) onCollapsed();
  };
  return (
    <div className="tamb-page-dock__fold" inert={!isExpanded} onTransitionEnd={onTransitionEnd}>
      <div>
        {isKept && (
          <div
            ref={transcript.lend}
            className="tamb-page-dock__transcript"
            data-page-stage-chat-transcript={isExpanded ? 'shown' : 'leaving'}
          />
        )}
      </div>
    </div>
  );
}

/** What was there when the page opened, or has been seen in the conversation, counts as read. */
function useChatLine({ agent, name, sessionId }: ViewedChat, isExpanded: boolean) {
  const snapshots = useClient().transcript.snapshotsFor(agent.id, { sessionId });
  const texts = useTexts();
  const row = useAgentRow(agent.id);
  const wait = row && isAwaitingIn(row, sessionId) ? row.awaitingUserResponse : null;
  const awaited = wait && approvalReasonText(wait, texts);
  const said = useStoreSelector(
    snapshots,
    useCallback(({ entries }: ReturnType<typeof snapshots.get>) => lastSaidOf(entries, awaited), [awaited]),
  );
  const last = useStoreSelector(snapshots, ({ entries }) => entries.at(-1), Object.is);
  const installGeneration = useStoreSelector(snapshots, (snapshot) => snapshot.installGeneration);
  const indicator = useWorkingLine(agent.id, sessionId, { last, installGeneration }, null);
  const replyId = said.kind === 'reply' ? said.reply.entryId : null;
  const [readId, setReadId] = useState(replyId);
  if (isExpanded && readId !== replyId) setReadId(replyId);
  const shown = said.kind === 'reply' ? { ...said, isUnread: replyId !== readId } : said;
  return pageStageChatLine(indicator ? { kind: 'working' } : shown, isExpanded, name, indicator?.view);
}
