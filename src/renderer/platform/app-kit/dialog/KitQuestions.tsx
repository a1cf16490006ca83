import { useStore } from '../../stores/useStoreSelector.ts';
import { forget, questions } from './ask.ts';
import { ConfirmQuestion } from './ConfirmQuestion.tsx';
import { AlertQuestion } from './AlertQuestion.tsx';

/** Shows what `confirmDialog` and `alertDialog` ask, one after the other. Each window has one. */
export function KitQuestions() {
  const [question] = useStore(questions);
  if (!question) return null;
  const onClosed = () => forget(question);
  return question.kind === 'confirm' ? (
    <ConfirmQuestion key={question.id} question={question} onClosed={onClosed} />
  ) : (
    <AlertQuestion key={question.id} question={question} onClosed={onClosed} />
  );
}
