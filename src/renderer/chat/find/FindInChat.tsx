import { type RefObject, use, useEffect, useState } from 'react';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { KitFindBar } from '../../platform/app-kit/fields/KitFindBar.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import type { PlaneHandle } from '../plane/planeHandle.ts';
import { useFoundMemo } from '../voice-memos/useFoundMemo.ts';
import { cursorAt, cursorOn } from './findCursor.ts';
import { createFindHighlighter } from './findHighlighter.ts';
import './findInChat.css';
import { text } from './messages.ts';
import type { FindHit } from './rowText.ts';
import { useFindInChatScan } from './useFindInChatScan.ts';

export interface FindInChatProps {
  agentId: string;
  label: string;
  entries: readonly TranscriptEntry[];
  /** There are older entries that aren't loaded. */
  hasOlder: boolean;
  plane: RefObject<PlaneHandle | null>;
  focusNonce: number;
  /** `readAt`: the row of the hit that Escape left, if the user had stepped to it. The keyboard goes on from there. */
  onClose: (readAt?: string) => void;
}

/** Searches the loaded entries, and begins with the newest hit. */
export function FindInChat({ agentId, entries, hasOlder, plane, onClose, ...bar }: FindInChatProps) {
  const [query, setQuery] = useState('');
  const { matches, matchQuery } = useFindInChatScan(entries, query, useTexts());
  const [chosen, setChosen] = useState<{
    query: string;
    hit: FindHit;
    step: number;
    isSteppedTo: boolean;
  } | null>(null);
  const step = chosen?.step ?? 0;
  const kept = chosen?.query === matchQuery ? cursorOn(matches, chosen.hit) : null;
  const cursor = kept ?? cursorAt(matches, matches.total);
  const choose = (hit: FindHit | null, isSteppedTo: boolean) =>
    hit && setChosen({ query: matchQuery, hit, step: step + 1, isSteppedTo });
  // From here on, hits that arrive with new messages don't take the place of this one.
  if (!kept) choose(cursor, false);
  const stepBy = (distance: number) => choose(cursor && cursorAt(matches, cursor.ordinal + distance), true);

  const { entryId, rowKey, occurrence = 0 } = cursor ?? {};
  useFoundMemo(
    agentId,
    entries.find(({ id }) => id === entryId),
  );
  useEffect(() => {
    if (entryId !== undefined) plane.current?.scrollToEntry(entryId, 'instant', rowKey);
  }, [plane, entryId, rowKey, step]);

  const [highlighter] = useState(createFindHighlighter);
  useEffect(() => {
    const log = plane.current?.log();
    if (log) highlighter.warm(log);
    return () => highlighter.dispose();
  }, [plane, highlighter]);
  useEffect(() => {
    const log = plane.current?.log();
    const current = rowKey === undefined ? null : { rowKey, occurrence };
    if (log) highlighter.paint(log, { query: matchQuery, current, step });
  });

  return (
    <div className="tamb-find-in-chat">
      <KitFindBar
        {...bar}
        query={query}
        matchCount={matches.total}
        currentOrdinal={cursor?.ordinal ?? 0}
        onQueryChange={setQuery}
        onStepNext={() => stepBy(1)}
        onStepPrev={() => stepBy(-1)}
        onClose={(by) => onClose(by === 'escape' && kept && chosen?.isSteppedTo ? rowKey : undefined)}
      >
        {hasOlder && matches.total === 0 && matchQuery.trim() !== '' && <OlderMessagesNote query={query} />}
      </KitFindBar>
    </div>
  );
}

function OlderMessagesNote({ query }: { query: string }) {
  const say = useTranslate();
  const searchMessages = use(ShellActionsContext)?.searchMessages;
  return (
    <>
      <KitText level="label" color="secondary">
        {say(text.onlyLoaded)}
      </KitText>
      {searchMessages && (
        <Button size="sm" onClick={() => searchMessages(query.trim())}>
          {say(text.searchAll)}
        </Button>
      )}
    </>
  );
}
