import { memo } from 'react';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import type { EntrySendState } from '../../../client/transcript/optimisticSends.ts';
import { KitErrorBoundary } from '../../../platform/app-kit/failure/KitErrorBoundary.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { text } from '../../messages.ts';
import { isOwnEntry } from '../../rows/foldEntries.ts';
import { RowDeliveryFooter, type SendActions } from '../delivery/RowDeliveryFooter.tsx';
import { RowContent } from './RowContent.tsx';
import './transcriptRow.css';

export interface TranscriptRowFrameProps {
  entry: TranscriptEntry;
  agentId: string;
  agentName: string;
  /** Someone else has the word from here on. */
  isGroupStart: boolean;
  isContinuedToNext: boolean;
  sendState: EntrySendState | undefined;
  sendActions: SendActions;
}

/** One entry of the conversation: the user's at the end of the line, in a bubble, the Bot's on the page itself. */
export const TranscriptRowFrame = memo(function TranscriptRowFrame(props: TranscriptRowFrameProps) {
  const { entry, agentId, agentName, isGroupStart, isContinuedToNext, sendState, sendActions } = props;
  const say = useTranslate();
  const isOwn = isOwnEntry(entry);
  // An entry that can't be drawn must not take the conversation with it.
  const content = (
    <KitErrorBoundary boundary="message" variant="inline" resetKey={entry}>
      <RowContent agentId={agentId} entry={entry} />
    </KitErrorBoundary>
  );
  return (
    <article
      className="tamb-row"
      aria-label={isOwn ? say(text.you) : agentName}
      data-role={isOwn ? 'user' : undefined}
      data-group-start={isGroupStart || undefined}
      data-send={sendState?.kind}
    >
      {isOwn ? (
        <div
          className="tamb-message-bubble"
          data-continues={!isGroupStart || undefined}
          data-continued={isContinuedToNext || undefined}
        >
          {content}
        </div>
      ) : (
        <div className="tamb-row-content">{content}</div>
      )}
      <RowDeliveryFooter sendState={sendState} agentName={agentName} sendActions={sendActions} />
    </article>
  );
});
