import { type ReactNode, useId } from 'react';
import type { SendMessageEntry } from '../../../card-formats/transcriptEntry.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { draftButtons, text as answerText } from '../../chat/answers/messages.ts';
import { keepFocusInRow, RequestText, RUNNING_ICON } from '../../chat/answers/RequestCard.tsx';
import { SettledLine, type SettledOutcome } from '../../chat/answers/SettledLine.tsx';
import { type Shown, usePressGuard } from '../../../foundation/page/pressGuard.ts';
import { WholeText } from '../../chat/answers/WholeText.tsx';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { draftModeOf } from '../../client/entries/draftEntry.ts';
import { Button, type ButtonProps } from '../../platform/ui-kit/buttons/Button.tsx';
import { KitTile } from '../../platform/app-kit/rows/KitTile.tsx';
import { KitSurface } from '../../platform/app-kit/surface/KitSurface.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import './draft.css';
import { type DraftConnector, DraftSendErrorNote, sendErrorTextOf } from './DraftSendErrorNote.tsx';
import type { DraftSendFlight, PrepareSend } from './draftSendFlight.ts';
import { text } from './messages.ts';
import type { useDraftAlwaysAllow } from './useDraftAlwaysAllow.tsx';

interface DraftCardProps {
  entry: SendMessageEntry;
  flight: DraftSendFlight;
  connector: DraftConnector;
  icon: ReactNode;
  title: string;
  /** Shown at the far end of the title. */
  detail?: ReactNode;
  fields?: ReactNode;
  /** Shown above the actions: how the draft goes out, or why it can't. */
  notes?: ReactNode;
  /** Shown at the end of the footer while the draft can be edited. */
  control?: ReactNode;
  sendLabel?: string;
  /** Null while the draft can't be sent as it is. */
  prepareSend: PrepareSend | null;
  alwaysAllow?: ReturnType<typeof useDraftAlwaysAllow>;
  children: ReactNode;
}

/** The face that all waiting drafts share: title, fields, body, footer. */
export function DraftCard({
  entry,
  flight,
  connector,
  icon,
  title,
  detail,
  fields,
  notes,
  control,
  sendLabel,
  prepareSend,
  alwaysAllow,
  children,
}: DraftCardProps) {
  const say = useTranslate();
  const titleId = useId();
  const { holdEntry } = useTranscriptInteractions();
  const { canAct, isReadOnly, pendingAction } = flight;
  const actions = (
    <div className="tamb-draft__actions">
      <div className="tamb-draft__buttons">
        <ActionButton
          variant="primary"
          shown={flight.shown}
          disabled={!canAct || !prepareSend}
          isRunning={pendingAction === 'send'}
          onAct={() => {
            if (!prepareSend) return;
            const sent = flight.send(prepareSend);
            alwaysAllow?.saveOnceSent?.(sent);
          }}
        >
          {pendingAction === 'send' ? say(text.sending) : (sendLabel ?? say(draftButtons.send))}
        </ActionButton>
        {pendingAction === 'save' && (
          <Button disabled leadingIcon={RUNNING_ICON}>
            {say(text.saving)}
          </Button>
        )}
        <ActionButton
          variant="ghost"
          shown={flight.shown}
          disabled={!canAct}
          isRunning={pendingAction === 'discard'}
          onAct={flight.discard}
        >
          {say(pendingAction === 'discard' ? text.discarding : draftButtons.discard)}
        </ActionButton>
      </div>
      {draftModeOf(entry) === 'editable' && control}
    </div>
  );
  return (
    <KitSurface
      surface="elevated"
      className="tamb-request tamb-draft"
      role="group"
      aria-labelledby={titleId}
      aria-busy={pendingAction !== null || undefined}
      data-find-skip="card"
      // Typing adds lines, and the card has to keep its place.
      onInputCapture={() => holdEntry?.(entry.id, 'unless-pinned')}
      titlebar={
        <>
          <KitTile>{icon}</KitTile>
          <h3 id={titleId} className="tamb-request__title">
            {title}
          </h3>
          {detail}
        </>
      }
    >
      {fields}
      <div className="tamb-draft__body">{children}</div>
      <div className="tamb-draft__footer">
        {notes}
        {!isReadOnly && alwaysAllow?.choice}
        <DraftSendErrorNote {...{ entry, flight, connector }} />
        {isReadOnly ? <RequestText>{say(answerText.readOnly)}</RequestText> : actions}
      </div>
    </KitSurface>
  );
}

interface ActionButtonProps extends Omit<ButtonProps, 'ref' | 'onClick'> {
  shown: Shown;
  isRunning: boolean;
  onAct(): void;
}

function ActionButton({ shown, isRunning, onAct, ...button }: ActionButtonProps) {
  const { ref, accepts } = usePressGuard(shown);
  return (
    <Button
      {...button}
      ref={ref}
      leadingIcon={isRunning ? RUNNING_ICON : undefined}
      onClick={(event) => {
        if (!accepts(event)) return;
        keepFocusInRow(event.currentTarget);
        onAct();
      }}
    />
  );
}

const OUTCOMES = new Map<unknown, { outcome: SettledOutcome; label: MessageId }>([
  ['sent', { outcome: 'granted', label: text.sent }],
  ['discarded', { outcome: 'refused', label: text.discarded }],
  ['saved', { outcome: 'granted', label: text.saved }],
  ['draft-created', { outcome: 'granted', label: text.created }],
  ['interrupted', { outcome: 'failed', label: text.interrupted }],
  ['failed', { outcome: 'failed', label: text.sendFailed }],
]);

interface DraftOutcomeProps extends Pick<DraftCardProps, 'entry' | 'connector' | 'fields'> {
  detail?: string;
  /** The draft's text, shown with the fields when the line is unfolded. */
  body?: string;
}

/** What is left of a draft that waits no more. An outcome that this version doesn't know never reads as sent. */
export function DraftOutcome({ entry, connector, detail, fields, body }: DraftOutcomeProps) {
  const say = useTranslate();
  const state = entry.draftSendState ?? entry.draftSaveState;
  const { outcome, label } = OUTCOMES.get(state) ?? { outcome: 'closed', label: text.closed };
  const explanation =
    state === 'discarded'
      ? undefined
      : (sendErrorTextOf(entry, connector) ?? (state === 'interrupted' ? connector.interrupted : undefined));
  return (
    <>
      <SettledLine outcome={outcome} label={say(label)} detail={detail}>
        {body !== undefined && (
          <>
            {fields}
            <WholeText form="prose">{body}</WholeText>
          </>
        )}
      </SettledLine>
      {explanation && <RequestText>{say(explanation)}</RequestText>}
    </>
  );
}
