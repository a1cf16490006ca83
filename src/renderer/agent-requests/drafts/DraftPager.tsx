import { useState } from 'react';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import { keepFocusInRow } from '../../chat/answers/RequestCard.tsx';
import { useStillness } from '../../../foundation/page/stillness.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { useSendTogether } from './useSendTogether.ts';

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
  const { ref, accepts } = useStillness({ about });
  const index = members.indexOf(shown);
  const turnBy = (step: number) => {
    const { id } = members.at((index + step) % members.length) ?? shown;
    if (!seenIds.includes(id)) setSeenIds([...seenIds, id]);
    onTurn(id);
  };
  return (
    <div className="tamb-draft-stack__pager">
      <IconButton
        icon="chevron-left"
        variant="ghost"
        aria-label={say(text.previous)}
        onClick={() => turnBy(-1)}
      />
      <span role="status">{say(text.position, { number: index + 1, count: members.length })}</span>
      <IconButton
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
    </div>
  );
}
