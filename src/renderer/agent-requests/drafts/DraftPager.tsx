import { useState } from 'react';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { keepFocusInRow } from '../../chat/answers/RequestCard.tsx';
import { usePressGuard } from '../../../foundation/page/pressGuard.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { useSendTogether, useUnsentDraft } from './useSendTogether.ts';

interface DraftPagerProps {
  members: readonly SendMessageEntry[];
  shown: SendMessageEntry;
  onTurn(entryId: string): void;
}

/** Pages through a batch. Only drafts that were looked at can be sent together. */
export function DraftPager({ members, shown, onTurn }: DraftPagerProps) {
  const say = useTranslate();
  const [seenIds, setSeenIds] = useState<readonly string[]>([shown.id]);
  const { count, about, sendAll } = useSendTogether(
    shown,
    members.filter(({ id }) => seenIds.includes(id)),
  );
  const { ref, accepts } = usePressGuard({ about });
  const unsent = useUnsentDraft(shown, members);
  const index = members.indexOf(shown);
  const turnTo = ({ id }: SendMessageEntry) => {
    if (!seenIds.includes(id)) setSeenIds([...seenIds, id]);
    onTurn(id);
  };
  const turnBy = (step: number) => turnTo(members.at((index + step) % members.length) ?? shown);
  const positionOf = (entry: SendMessageEntry) =>
    say(text.position, { number: members.indexOf(entry) + 1, count: members.length });
  return (
    <div className="tamb-draft-stack__pager">
      <IconButton
        data-step
        icon="chevron-left"
        variant="ghost"
        aria-label={say(text.previous)}
        onClick={() => turnBy(-1)}
      />
      <span role="status">{positionOf(shown)}</span>
      <IconButton
        data-step
        icon="chevron-right"
        variant="ghost"
        aria-label={say(text.next)}
        onClick={() => turnBy(1)}
      />
      {count > 1 && (
        <Button
          ref={ref}
          onClick={(event) => {
            if (!accepts(event)) return;
            keepFocusInRow(event.currentTarget);
            sendAll();
          }}
        >
          {say(text.sendAll, { count })}
        </Button>
      )}
      {unsent && (
        <span role="alert">
          <Button variant="ghost" onClick={() => turnTo(unsent.entry)}>
            {`${positionOf(unsent.entry)} · ${say(unsent.mayHaveGone ? text.interrupted : text.sendFailed)}`}
          </Button>
        </span>
      )}
    </div>
  );
}
