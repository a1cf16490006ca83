import { type ComponentProps, memo } from 'react';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { useShownReactions } from '../../../client/reactions/useShownReactions.ts';
import type { RowSendState } from '../../../client/send/sendStatesByEntry.ts';
import { useAgentLabel } from '../../../client/selection/useAgentLabel.ts';
import { KitErrorBoundary } from '../../../platform/app-kit/failure/KitErrorBoundary.tsx';
import { holdFocus } from '../../../platform/behaviours/holdFocus.ts';
import { wholeTextMark } from '../../../platform/behaviours/selectWholeText.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { isProseSearched } from '../../find/entryFindText.ts';
import { type RowAdjacency, rowPresentation } from '../../rows/adjacency.ts';
import { type DisplayedAuthor, displayedAuthorOf, rowAccessibility } from '../../rows/authorship.ts';
import { mainEntryOf, rowKeyOf } from '../../rows/transcriptRow.ts';
import { RowDeliveryFooter } from '../delivery/RowDeliveryFooter.tsx';
import { RowEngagedContext, useRowEngagement } from '../hover-actions/useRowEngagement.ts';
import { useTranscriptInteractions } from '../pieces/TranscriptInteractions.tsx';
import { useRosterBot } from '../pieces/useRosterBot.ts';
import { ReplyQuotePill, type ReplyQuotePillProps } from '../reply-quote/ReplyQuotePill.tsx';
import { RowAuthorLine } from './RowAuthorLine.tsx';
import { type ContentRow, RowBody } from './RowBody.tsx';
import { moveRowFocus } from './rowFocus.ts';
import './transcriptRow.css';

export interface RowViewProps extends RowAdjacency {
  row: ContentRow;
  paddingPx: number;
  showsAuthor: boolean;
  allowsReplyQuote: boolean;
  /** Null for what has arrived. */
  sendState: RowSendState | null;
  isStale: boolean;
  isKeyboardTarget: boolean;
}

/** A row that can't be drawn must not take the conversation with it, whichever of its parts fails. */
export const RowView = memo(function RowView(props: RowViewProps) {
  return (
    <KitErrorBoundary boundary="message" variant="inline" resetKey={props.row}>
      <Row {...props} />
    </KitErrorBoundary>
  );
});

function Row({
  row,
  paddingPx,
  showsAuthor,
  allowsReplyQuote,
  sendState,
  isStale,
  isKeyboardTarget,
  ...adjacency
}: RowViewProps) {
  const texts = useTexts();
  const {
    agentId,
    viewer,
    sendActions,
    onAfterSendAction,
    holdEntry,
    isTransportDown = false,
  } = useTranscriptInteractions();
  const botName = useAgentLabel(useRosterBot(agentId)).name;
  const entry = mainEntryOf(row);
  if (!entry) return null;
  const { role, rendersReplyQuote } = rowPresentation(row, viewer, allowsReplyQuote);
  const { role: kind, author, timestampMs } = rowAccessibility(texts, entry, botName, viewer);
  const isArticle = kind === 'article' && row.kind !== 'agent-comm-group';
  const ownBot: DisplayedAuthor = { author: { id: agentId, name: author ?? botName } };
  const shown = showsAuthor ? (displayedAuthorOf(texts, entry, viewer) ?? ownBot) : null;
  return (
    <RowElement
      {...wholeTextMark}
      as={isArticle ? 'article' : 'div'}
      role={isArticle ? undefined : 'note'}
      aria-label={isArticle ? author : undefined}
      tabIndex={isKeyboardTarget ? 0 : -1}
      style={{ paddingTop: paddingPx }}
      data-row-key={rowKeyOf(row)}
      data-find-skip={row.kind === 'widget-prompt' || isProseSearched(entry) ? undefined : 'card'}
      data-role={role ?? undefined}
      data-group-start={adjacency.isGroupStart || undefined}
      data-continues={adjacency.isContinuedFromPrev || undefined}
      data-continued={adjacency.isContinuedToNext || undefined}
      data-send={sendState ? looksOf(sendState) : undefined}
      // While the Bot writes on, its buttons would never stand still, and so never take a press. What a press only shows is
      // to be seen whole instead.
      onPointerDownCapture={({ currentTarget, target }) => {
        const onlyShows = target instanceof Element && target.closest('[data-only-shows]');
        if (!onlyShows && currentTarget.querySelector('[data-settling]')) holdEntry?.(entry.id, 'always');
      }}
    >
      {shown && (
        <RowAuthorLine
          {...shown.author}
          kind={'author' in entry ? entry.author?.kind : undefined}
          avatarUrl={shown.avatarUrl}
          isPerson={shown.isPerson}
          timestampMs={timestampMs}
        />
      )}
      {rendersReplyQuote && entry.replyTo && (
        <RowReplyQuote entry={entry} targetId={entry.replyTo} placement={role ? 'sent' : 'received'} />
      )}
      <KitErrorBoundary boundary="message" variant="inline" resetKey={row}>
        <RowBody row={row} role={role} adjacency={adjacency} isStale={isStale} />
      </KitErrorBoundary>
      {role && (
        <RowDeliveryFooter
          {...{ sendState, sendActions, isTransportDown }}
          onAfterAction={onAfterSendAction}
        />
      )}
    </RowElement>
  );
}

function RowReplyQuote({
  entry,
  ...pill
}: { entry: TranscriptEntry } & Pick<ReplyQuotePillProps, 'targetId' | 'placement'>) {
  const reactions = useShownReactions(useTranscriptInteractions(), entry);
  return <ReplyQuotePill {...pill} quote={entry.replyQuote} hasReactions={reactions.length > 0} />;
}

function looksOf(state: RowSendState): 'in-flight' | 'failed' | undefined {
  if (state.kind === 'failed' || (state.kind === 'part' && state.isFailed)) return 'failed';
  return state.kind === 'undelivered' || state.kind === 'accepted' ? undefined : 'in-flight';
}

/** Apart from `Row`, so that the pointer's coming and going redraws only what appears for it. */
function RowElement({ as: Tag, children, ...attributes }: ComponentProps<'div'> & { as: 'article' | 'div' }) {
  const [isEngaged, handlers] = useRowEngagement();
  return (
    <Tag {...attributes} {...handlers} ref={holdFocus} className="tamb-row" onKeyDown={moveRowFocus}>
      <RowEngagedContext value={isEngaged}>{children}</RowEngagedContext>
    </Tag>
  );
}
