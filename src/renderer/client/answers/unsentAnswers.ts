import type { Clock } from '../../../foundation/clock.ts';
import type { LocalAnswersStore } from './localAnswers.ts';
import { GIVEN_UP_AFTER_MS } from './typedForms.ts';

export interface UnsentAnswers {
  /** Whether a card holds something that was typed or chosen and not sent, and that would go with this page. */
  hasAny(): boolean;
}

export function createUnsentAnswers(
  { listOf }: Pick<LocalAnswersStore, 'listOf'>,
  clock: Pick<Clock, 'now'>,
): UnsentAnswers {
  /** Each change makes a new object, so one that is seen again hasn't been touched since. */
  const seenAtMs = new WeakMap<object, number>();
  const isGivenUp = (begun: object) => {
    const nowMs = clock.now();
    const sinceMs = seenAtMs.get(begun) ?? nowMs;
    seenAtMs.set(begun, sinceMs);
    return nowMs - sinceMs >= GIVEN_UP_AFTER_MS;
  };
  const allBegun = (): object[] => [
    ...listOf('approval-draft')
      .map(({ value }) => value)
      .filter(({ command, values }) => command !== undefined || values !== undefined),
    ...listOf('flight-travelers-draft')
      .map(({ value }) => value.values)
      .filter((values) => Object.values(values).some(Boolean)),
    ...listOf('user-form-draft').flatMap(({ value: { store, guessed } }) => {
      const values = store.read();
      const isTyped = Object.entries(values).some(
        ([fieldId, typed]) => typed !== '' && !guessed.has(fieldId),
      );
      return isTyped ? [values] : [];
    }),
  ];
  // Not `some`: each one has to be looked at, so that its time is noted.
  return { hasAny: () => allBegun().filter((begun) => !isGivenUp(begun)).length > 0 };
}
