import { parseMessageAddress } from '../../../foundation/model/links/referenceLinks.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { sessionOfThread } from '../../client/activity/threadMarks.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { replyPreviewOf } from '../entry-views/reply-quote/replyPreview.ts';
import { EntryPreview, PreviewBubble, useBotName } from './EntryPreview.tsx';
import { text } from './messages.ts';

export interface ThreadMessage {
  agentId: string;
  taskId: string;
  address: string;
}

const placeholders = {
  ready: text.openThread,
  empty: text.openThread,
  loading: text.loading,
  unavailable: text.unavailable,
  failed: text.unavailable,
};

/** Follows the thread for as long as it is shown. */
export function ThreadMessagePreview({ agentId, taskId, address }: ThreadMessage) {
  const say = useTranslate();
  const botName = useBotName(agentId);
  const { roster, transcript } = useClient();
  const sessionId = useStoreSelector(roster.snapshots, ({ agentsById }) =>
    sessionOfThread(agentsById.get(agentId), taskId),
  );
  const { read, loadState } = useStore(transcript.snapshotsFor(agentId, { sessionId }));
  // Only the open thread looks for what lies further back.
  const status = read.status === 'loading' && loadState === 'ready' ? 'empty' : read.status;
  const ids = [address, parseMessageAddress(address).entryId];
  const entry = shownValue(read)?.find(
    (one) => ids.includes(one.id) && replyPreviewOf(one).kind !== 'missing',
  );
  if (entry) return <EntryPreview entry={entry} />;
  return (
    <PreviewBubble sender={botName || say(text.bot)} variant="placeholder">
      {say(placeholders[status])}
    </PreviewBubble>
  );
}
