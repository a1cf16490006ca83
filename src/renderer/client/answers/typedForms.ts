import { type Clock, realClock } from '../../../foundation/clock.ts';
import { type Cell, type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';

export interface TypedForm<Values> {
  values: CellView<Values>;
  set(next: Values): void;
  isTyped(): boolean;
  /** What is shown stays, but the next time the form opens with its initial values. */
  forget(): void;
}

export interface TypedForms {
  /** The form as it was left, or `initial`. */
  open<Values>(place: string, initial: Values): TypedForm<Values>;
  /** Whether a form holds something that isn't saved, and that somebody may still come back to. */
  hasAny(): boolean;
  reset(): void;
}

/**
 * A form that was left this long ago was given up, or can't even be opened any more since what it was about has gone.
 * If it still counted, it would hold back every update of the app.
 */
export const GIVEN_UP_AFTER_MS = 3 * 24 * 60 * 60_000;

interface KeptForm {
  values: CellView<unknown>;
  typedAtMs: number;
}

/** What is typed into forms and not saved yet, by the place of each. In memory only, for it may be secret. */
export function createTypedForms(clock: Pick<Clock, 'now'> = realClock): TypedForms {
  let kept = new Map<string, KeptForm>();
  return {
    open<Values>(place: string, initial: Values): TypedForm<Values> {
      // A form of the previous account may still be on the screen, or hear of its save.
      const own = kept;
      const values = (own.get(place)?.values as Cell<Values> | undefined) ?? createCell(initial);
      const isTyped = () => own.get(place)?.values === values;
      const forget = () => {
        if (isTyped()) own.delete(place);
      };
      return {
        values,
        set(next) {
          if (structuralEquals(next, initial)) forget();
          else own.set(place, { values, typedAtMs: clock.now() });
          values.set(next);
        },
        isTyped,
        forget,
      };
    },
    hasAny: () => [...kept.values()].some(({ typedAtMs }) => clock.now() - typedAtMs < GIVEN_UP_AFTER_MS),
    reset() {
      kept = new Map();
    },
  };
}
