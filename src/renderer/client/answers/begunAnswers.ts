import type { LocalAnswersStore } from './localAnswers.ts';

/** Whether a card holds something that was typed or chosen and not sent, and that would go with this page. */
export function hasBegunAnswer({ listOf }: Pick<LocalAnswersStore, 'listOf'>): boolean {
  return (
    listOf('approval-draft').length > 0 ||
    listOf('flight-travelers-draft').some(({ value }) => Object.values(value.values).some(Boolean)) ||
    listOf('user-form-draft').some(({ value: { store, guessed } }) =>
      Object.entries(store.read()).some(([fieldId, typed]) => typed !== '' && !guessed.has(fieldId)),
    )
  );
}
