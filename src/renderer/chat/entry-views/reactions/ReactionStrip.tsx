import type { MouseEvent } from 'react';
import type { TranscriptEntry } from '../../../../card-formats/transcriptEntry.ts';
import { listStylesOf } from '../../../../foundation/model/bots/listStyles.ts';
import type { Reaction } from '../../../client/reactions/entryReactions.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useTranscriptInteractions } from '../pieces/TranscriptInteractions.tsx';
import { aggregateReactions, OWNER_REACTOR_ID, type ReactionSummary } from './aggregateReactions.ts';
import { text } from './messages.ts';
import './reactions.css';
import { useReactionStripShift } from './reactionShifts.ts';
import { useReactionToggle } from './useReactionToggle.ts';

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
  const attach = useReactionStripShift();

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
  return (
    <div
      ref={attach}
      className="tamb-reactions"
      role="group"
      aria-label={say(text.reactions)}
      data-find-skip=""
    >
      {aggregateReactions(reactions, viewer).map((summary) => {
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
      })}
    </div>
  );
}
