import { useStore } from '../../stores/useStoreSelector.ts';
import { questions } from './ask.ts';
import { ConfirmQuestion } from './ConfirmQuestion.tsx';
import { AlertQuestion } from './AlertQuestion.tsx';

/** Shows what `confirmDialog` and `alertDialog` ask, one after the other. Each window has one. */
export function KitQuestions() {
  const [question] = useStore(questions);
  if (!question) return null;
  return question.kind === 'confirm' ? (
    <ConfirmQuestion key={question.id} question={question} />
  ) : (
    <AlertQuestion key={question.id} question={question} />
  );
}
