import type { ReactNode, Ref } from 'react';
import { AnswerNote, RequestText } from '../../chat/answers/RequestCard.tsx';
import type { AnswerState } from '../../chat/answers/useAnswer.ts';
import { CardFrame } from '../../chat/cards/kit/CardFrame.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import './payments.css';

interface CheckoutFrameProps {
  label: string;
  answer: Pick<AnswerState, 'phase'>;
  /** Why the last answer failed. */
  note?: ReactNode;
  /** Why nothing can be answered just now. */
  hint?: ReactNode;
  /** The main one first, the refusal last. Without them, the card can't be answered here. */
  actions: ReactNode;
  ref?: Ref<HTMLElement>;
  children: ReactNode;
}

/** The card of something that waits to be paid. Its parts say all that the user approves. */
export function CheckoutFrame({ label, answer, note, hint, actions, ref, children }: CheckoutFrameProps) {
  const say = useTranslate();
  return (
    <CardFrame
      ref={ref}
      label={label}
      role="group"
      className="tamb-checkout"
      aria-busy={answer.phase === 'running' || undefined}
    >
      {children}
      <footer className="tamb-checkout__foot">
        {actions ? (
          <div className="tamb-request__actions">{actions}</div>
        ) : (
          <RequestText>{say(text.readOnly)}</RequestText>
        )}
        {note && <AnswerNote>{note}</AnswerNote>}
        {hint && <RequestText>{hint}</RequestText>}
      </footer>
    </CardFrame>
  );
}
