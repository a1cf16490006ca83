import { type MouseEvent, useLayoutEffect, useState } from 'react';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { listStylesOf } from '../../../../foundation/model/bots/listStyles.ts';
import type { Reaction } from '../../../client/reactions/entryReactions.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useBothRefs } from '../../../platform/ui-kit/state/bothRefs.ts';
import { usePresence } from '../../../platform/ui-kit/state/usePresence.ts';
import { useTranscriptInteractions } from '../pieces/TranscriptInteractions.tsx';
import { aggregateReactions, OWNER_REACTOR_ID, type ReactionSummary } from './aggregateReactions.ts';
import { text } from './messages.ts';
import './reactions.css';
import { shiftSiblingsOnResize, useReactionStripShift } from './reactionShifts.ts';
import { useReactionToggle } from './useReactionToggle.ts';

/** A chip fades out before it goes, and the strip stays for as long. */
export function ReactionStrip({
  entry,
  reactions,
}: {
  entry: TranscriptEntry;
  reactions: readonly Reaction[];
}) {
  const { say, locale } = useTexts();
  const { roster } = useClient();
  const { viewer, isReadOnly } = useTranscriptInteractions();
  const toggle = useReactionToggle(entry);
  const [strip, setStrip] = useState<HTMLElement | null>(null);
  const attach = useBothRefs(useReactionStripShift(), setStrip);

  const nameOf = ({ id, name, isMine }: ReactionSummary['reactors'][number]) => {
    if (isMine) return say(text.you);
    return name || roster.agentNow(id)?.name || say(id === OWNER_REACTOR_ID ? text.owner : text.someone);
  };
  const press = ({ currentTarget }: MouseEvent, { emoji, isMine, count }: ReactionSummary) => {
    // The chip is about to go, and must not take the focus with it.
    if (isMine && count === 1)
      currentTarget.closest<HTMLElement>('.tamb-row')?.focus({ preventScroll: true });
    toggle(emoji, currentTarget);
  };
  const chips = usePresence(
    aggregateReactions(reactions, viewer).map((summary) => {
      const { emoji, count, isMine, reactors } = summary;
      const label = say(text.reactedWith, {
        names: listStylesOf(locale).primary.join(reactors.map(nameOf)),
        emoji,
      });
      return (
        <button
          key={emoji}
          type="button"
          title={label}
          aria-label={label}
          aria-pressed={isMine}
          data-count={count}
          disabled={isReadOnly}
          onClick={(event) => press(event, summary)}
        >
          <span className="tamb-reactions__emoji">{emoji}</span>
        </button>
      );
    }),
    strip,
  );
  const isEmpty = chips.length === 0;
  useLayoutEffect(() => {
    const row = isEmpty && strip?.closest('[data-row-id]');
    if (row) shiftSiblingsOnResize(row);
  }, [isEmpty, strip]);
  return (
    <div
      ref={attach}
      className="tamb-reactions"
      role="group"
      aria-label={say(text.reactions)}
      data-find-skip=""
      hidden={isEmpty}
    >
      {chips}
    </div>
  );
}
