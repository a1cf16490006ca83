import { useStore } from '../../stores/useStoreSelector.ts';
import { forget, questions } from './ask.ts';
import { ConfirmQuestion } from './ConfirmQuestion.tsx';

/** Shows what `confirmDialog` asks, one after the other. Each window has one. */
export function KitQuestions() {
  const [question] = useStore(questions);
  return (
    question && <ConfirmQuestion key={question.id} question={question} onClosed={() => forget(question)} />
  );
}
