import { type Cell, type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';

export interface TypedForm<Values> {
  values: CellView<Values>;
  set(next: Values): void;
  isTyped(): boolean;
  /** What is shown stays, but the next time the form opens anew. */
  forget(): void;
}

export interface TypedForms {
  /** The form as it was left, or `initial`. */
  open<Values>(place: string, initial: Values): TypedForm<Values>;
  /** Whether a form holds something that isn't saved. */
  hasAny(): boolean;
  reset(): void;
}

/** What is typed into forms and not saved yet, by the place of each. In memory only, for it may be secret. */
export function createTypedForms(): TypedForms {
  let kept = new Map<string, CellView<unknown>>();
  return {
    open<Values>(place: string, initial: Values): TypedForm<Values> {
      // A form of the last account's may still be on the screen, or hear of its save.
      const own = kept;
      const values = (own.get(place) as Cell<Values> | undefined) ?? createCell(initial);
      const forget = () => {
        if (own.get(place) === values) own.delete(place);
      };
      return {
        values,
        set(next) {
          if (structuralEquals(next, initial)) forget();
          else own.set(place, values);
          values.set(next);
        },
        isTyped: () => own.get(place) === values,
        forget,
      };
    },
    hasAny: () => kept.size > 0,
    reset() {
      kept = new Map();
    },
  };
}
