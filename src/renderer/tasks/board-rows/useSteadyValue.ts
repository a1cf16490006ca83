import { useState } from 'react';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';

/** The same object for as long as the value says the same. A selection from a store is not. */
export function useSteadyValue<Value extends object>(value: Value): Value {
  const [kept, keep] = useState(value);
  if (structuralEquals(kept, value)) return kept;
  keep(value);
  return value;
}
