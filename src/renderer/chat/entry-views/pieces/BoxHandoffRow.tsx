import type { MouseEvent } from 'react';
import type { SendMessageEntry } from '../../../../card-formats/transcriptEntry.ts';
import { isSvgDataUrl } from '../../../../foundation/images/imageType.ts';
import { type PressGuard, usePressGuard } from '../../../../foundation/page/pressGuard.ts';
import { type BoxHandoffBinding, useBoxHandoffCard } from '../../../client/box/useBoxHandoffCard.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { AnswerNote, keepFocusInRow, RequestCard, RUNNING_ICON } from '../../answers/RequestCard.tsx';
import { RequestEntry } from '../../answers/RequestEntry.tsx';
import { SettledLine } from '../../answers/SettledLine.tsx';
import './boxHandoff.css';
import { handoffText as text } from './messages.ts';

/** The Bot asks the user to take over its computer for a step. */
export function BoxHandoffRow({ agentId, entry }: { agentId: string; entry: SendMessageEntry }) {
  const say = useTranslate();
  const binding = useBoxHandoffCard(agentId, entry);
  if (!binding) return null;
  const { status, instruction } = binding.card;
  const isHandedBack = status === 'handed_back';
  return (
    <RequestEntry entry={entry} variant="question" isBare={status !== 'waiting'} subject={instruction}>
      {status === 'waiting' ? (
        <BoxHandoffCard {...binding} />
      ) : (
        <SettledLine
          outcome={isHandedBack ? 'granted' : 'closed'}
          label={say(isHandedBack ? text.handedBack : text.skipped)}
          detail={instruction}
        />
      )}
    </RequestEntry>
  );
}

function BoxHandoffCard({ card, openBox, handBack, dismiss }: BoxHandoffBinding) {
  const say = useTranslate();
  const attempt = card.handBackAttempt;
  const running = attempt?.kind === 'pending' ? attempt.trigger : null;
  const done = usePressGuard({ about: card.requestId });
  const skip = usePressGuard({ about: card.requestId });
  const ending = ({ ref, accepts }: PressGuard, end: () => void, isRunning: boolean) => ({
    ref,
    disabled: running !== null,
    ...(isRunning && { leadingIcon: RUNNING_ICON }),
    onClick(event: MouseEvent) {
      if (!accepts(event)) return;
      keepFocusInRow(event.currentTarget);
      end();
    },
  });
  const actions = (
    <>
      {openBox && (
        <Button
          variant="primary"
          onClick={openBox}
          {...(card.isScreenStarting && { leadingIcon: RUNNING_ICON })}
        >
          {say(text.takeOver)}
        </Button>
      )}
      <Button variant="secondary" {...ending(done, handBack, running !== null && running !== 'dismissed')}>
        {say(text.done)}
      </Button>
      <Button variant="ghost" {...ending(skip, dismiss, running === 'dismissed')}>
        {say(text.skip)}
      </Button>
    </>
  );
  return (
    <div className="tamb-box-handoff-card-wrap">
      <RequestCard icon="device-desktop" title={say(text.title)} actions={actions}>
        <p className="tamb-box-handoff__instruction" dir="auto">
          {card.instruction}
        </p>
        {card.screen?.startsWith('data:image/') && !isSvgDataUrl(card.screen) && (
          <img className="tamb-box-handoff__screen" src={card.screen} alt={say(text.screen)} />
        )}
        {attempt?.kind === 'failed' && <AnswerNote>{say(text.failed)}</AnswerNote>}
      </RequestCard>
    </div>
  );
}
