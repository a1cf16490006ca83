import { type AnswerPlan, outcomeOfSecretCall } from '../../chat/answers/answerEntry.ts';
import type { CoordinatorSource } from '../../client/transport/source.ts';

/** The other side's words may quote the value, so none of them are kept or reported. */
export const secretPlan = (
  source: Pick<CoordinatorSource, 'submitSecret'>,
): AnswerPlan<string, 'secret-submitted', string> => ({
  area: 'secret-request',
  given: 'secret-submitted',
  choiceOf: () => 'submit',
  decide: (value) => value,
  async send(value, target) {
    const outcome = await outcomeOfSecretCall(source.submitSecret({ ...target, value }), true as const);
    return outcome.kind === 'refused' ? { ...outcome, text: '' } : outcome;
  },
});
