import { AnswerButton } from '../../chat/answers/RequestCard.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import type { useCredentialDecision } from './useCredentialDecision.ts';

export function DenyButton({ answer }: { answer: ReturnType<typeof useCredentialDecision> }) {
  const say = useTranslate();
  return (
    <AnswerButton
      answer={answer}
      choice="denied"
      variant="ghost"
      runningLabel={say(text.denying)}
      onAnswer={() => void answer.answer({ kind: 'denied' })}
    >
      {say(text.deny)}
    </AnswerButton>
  );
}
