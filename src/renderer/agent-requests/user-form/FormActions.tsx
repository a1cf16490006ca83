import { AnswerButton } from '../../chat/answers/RequestCard.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import type { FormAnswer } from './useFormAnswer.ts';

interface FormActionsProps {
  answer: FormAnswer;
  submitLabel: string;
  runningLabel: string;
  isIncomplete?: boolean;
}

/** Submits the surrounding form, or dismisses it. */
export function FormActions({ answer, submitLabel, runningLabel, isIncomplete }: FormActionsProps) {
  const say = useTranslate();
  return (
    <>
      <AnswerButton
        type="submit"
        answer={answer}
        choice="submit"
        variant="primary"
        disabled={isIncomplete}
        runningLabel={runningLabel}
      >
        {submitLabel}
      </AnswerButton>
      <AnswerButton
        type="button"
        answer={answer}
        choice="dismiss"
        variant="ghost"
        onAnswer={() => void answer.give('dismiss')}
      >
        {say(text.dismiss)}
      </AnswerButton>
    </>
  );
}
