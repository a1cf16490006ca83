import { type ComponentType, useMemo } from 'react';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { RequestEntry } from '../../chat/answers/RequestEntry.tsx';
import { useLocalAnswer, useSessionScopedKey } from '../../chat/answers/useLocalAnswer.ts';
import type { CardViewProps } from '../../chat/entry-views/pieces/cardRoutes.tsx';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { UnknownMessageRow } from '../../chat/entry-views/pieces/UnknownMessageCard.tsx';
import {
  draftModeOf,
  type PostedDraft,
  type PostedDraftOf,
  postedDraftOf,
} from '../../client/entries/draftEntry.ts';
import { DraftPager } from './DraftPager.tsx';

export interface DraftCardOf<Type extends PostedDraft['type']> {
  entry: SendMessageEntry;
  posted: PostedDraftOf<Type>;
}

const isOfType = <Type extends PostedDraft['type']>(
  posted: PostedDraft | null,
  type: Type,
): posted is PostedDraftOf<Type> => posted?.type === type;

/** The row of one type of draft: its card, or a pager over the cards of a batch. */
export function draftEntryOf<Type extends PostedDraft['type']>(
  type: Type,
  Card: ComponentType<DraftCardOf<Type>>,
) {
  return function DraftEntry({ entry: host, agentId, stack }: CardViewProps<SendMessageEntry>) {
    const { holdEntry } = useTranscriptInteractions();
    const page = useLocalAnswer('draft-stack-page', agentId, useSessionScopedKey(agentId, host.id));
    const members = (stack ?? [host]).filter((member) => member.kind === 'send-message');
    // The page never turns by itself: a second press on Send would reach the next draft.
    const entry = members.find(({ id }) => id === page.value) ?? host;
    const posted = useMemo(() => postedDraftOf(entry), [entry]);
    const card = isOfType(posted, type) ? (
      <Card key={entry.id} entry={entry} posted={posted} />
    ) : (
      <UnknownMessageRow entry={entry} />
    );
    const isStack = members.length > 1;
    const isBare = !isStack && (!posted || draftModeOf(entry) === 'settled');
    const turnTo = (entryId: string) => {
      holdEntry?.(host.id, 'always');
      page.record(entryId);
    };
    return (
      <RequestEntry entry={host} isBare={isBare}>
        {isStack ? (
          <div className="tamb-draft-stack">
            <DraftPager members={members} shown={entry} onTurn={turnTo} />
            {card}
          </div>
        ) : (
          card
        )}
      </RequestEntry>
    );
  };
}
