import { type ReactNode, useId, useRef } from 'react';
import type { EntryOfKind } from '../../../../card-formats/transcriptEntry.ts';
import type { MethodArgs } from '../../../../contracts/coordinator/methodTable.ts';
import { markdownToPlainText } from '../../../../foundation/plain-text/plainText.ts';
import { isUnknownRecord } from '../../../../foundation/validate/records.ts';
import { useAction } from '../../../client/actions/useAction.ts';
import { useClient } from '../../../client/useClient.tsx';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { entryTextOf } from '../../rows/entryTraits.ts';
import { useTranscriptInteractions } from '../pieces/TranscriptInteractions.tsx';
import './labeler.css';
import { text } from './messages.ts';

export interface LabelerQuestionCardProps {
  entry: EntryOfKind<'labeler-question'>;
  agentId?: string | null;
  isInert?: boolean;
  lineIndentPx?: number;
  onShowEntry?: ((entryId: string) => void) | null;
}

type Reply = Pick<MethodArgs<'answerLabelerQuestion'>, 'action' | 'answer'>;

const optionsOf = (options: readonly unknown[]) =>
  options.flatMap((option) => {
    if (typeof option === 'string') return { id: option, label: option };
    if (!isUnknownRecord(option) || typeof option.id !== 'string') return [];
    return { id: option.id, label: typeof option.label === 'string' ? option.label : option.id };
  });

/** Asks how well the Bot did. Once that is settled, one line is left of it. */
export function LabelerQuestionCard({
  entry,
  agentId = null,
  isInert = true,
  lineIndentPx = 0,
  onShowEntry = null,
}: LabelerQuestionCardProps) {
  const say = useTranslate();
  const questionId = useId();
  const { source } = useClient();
  const { sessionId } = useTranscriptInteractions();
  const root = useRef<HTMLDivElement>(null);
  const lastReply = useRef<Reply>({});
  const action = useAction(async (reply: Reply, _isRetry: boolean) => {
    if (agentId === null) return;
    await source.answerLabelerQuestion({
      ...reply,
      agentId,
      entryId: entry.id,
      sessionId: sessionId || undefined,
    });
  });
  const send = (reply: Reply, isRetry = false) => {
    // The button that was pressed is about to go.
    root.current?.closest<HTMLElement>('.tamb-row')?.focus({ preventScroll: true });
    lastReply.current = reply;
    action.dispatch(reply, isRetry);
  };
  const disabled = isInert || action.isPending;
  const options = optionsOf(entry.options);
  const retry = (action.failure !== null || action.pendingArgs?.[1]) && (
    <Line
      role="alert"
      indentPx={lineIndentPx}
      label={say(text.failed)}
      link={say(text.retry)}
      disabled={disabled}
      onClick={() => send(lastReply.current, true)}
    />
  );

  if (entry.state !== 'pending') {
    const answer = options.find(({ id }) => id === entry.answer)?.label;
    const label = answer ? (
      <>
        {entry.question} <b>{answer}</b>
      </>
    ) : (
      say(entry.stopAsking ? text.stopped : text.skipped)
    );
    const canUndo = !isInert && entry.state === 'dismissed';
    return (
      <div ref={root}>
        <Line
          indentPx={lineIndentPx}
          label={label}
          link={canUndo && say(text.undo)}
          disabled={disabled}
          onClick={() => send({ action: 'undo' })}
        />
        {retry}
      </div>
    );
  }
  const { entryId } = entry.target;
  return (
    <div ref={root} className="tamb-labeler-card" role="group" aria-labelledby={questionId}>
      <KitText as="p" id={questionId} weight="medium" color="primary">
        {entry.question}
      </KitText>
      {typeof entryId === 'string' && (
        <QuotedLine entryId={entryId} onShowEntry={onShowEntry} indentPx={lineIndentPx} />
      )}
      <div className="tamb-labeler-card__actions">
        {options.map(({ id, label }) => (
          <Button key={id} disabled={disabled} onClick={() => send({ action: 'answer', answer: id })}>
            {label}
          </Button>
        ))}
        <span />
        <Button variant="ghost" disabled={disabled} onClick={() => send({ action: 'dismiss' })}>
          {say(text.skip)}
        </Button>
        <Button variant="ghost" disabled={disabled} onClick={() => send({ action: 'stop_asking' })}>
          {say(text.stopAsking)}
        </Button>
      </div>
      {retry}
    </div>
  );
}

function QuotedLine({
  entryId,
  onShowEntry,
  indentPx,
}: { entryId: string } & Pick<LabelerQuestionCardProps, 'onShowEntry'> & Pick<LineProps, 'indentPx'>) {
  const say = useTranslate();
  const target = useTranscriptInteractions().resolveEntry(entryId);
  const quote = markdownToPlainText((target && entryTextOf(target)) ?? '', 400).text;
  return (
    <Line
      indentPx={indentPx}
      label={quote && <q>{quote}</q>}
      link={onShowEntry && say(text.showMessage)}
      onClick={() => onShowEntry?.(entryId)}
    />
  );
}

interface LineProps {
  indentPx: number;
  label: ReactNode;
  link: ReactNode;
  role?: 'alert';
  disabled?: boolean;
  onClick(): void;
}

const Line = ({ indentPx, label, link, role, ...button }: LineProps) => (
  <div className="tamb-labeler-line" role={role} style={{ paddingInlineStart: indentPx }}>
    {label && <span dir="auto">{label}</span>}
    {label && link && <i aria-hidden>•</i>}
    {link && (
      <Button {...button} variant="ghost" tone="accent" size="sm" frame="content">
        {link}
      </Button>
    )}
  </div>
);
