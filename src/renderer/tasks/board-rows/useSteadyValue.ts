import { useState } from 'react';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';

/**
 * Returns the same object for as long as the value says the same. A selection from a store may be a new one each time.
 */
export function useSteadyValue<Value extends object>(value: Value): Value {
  const [kept, keep] = useState(value);
  if (structuralEquals(kept, value)) return kept;
  keep(value);
  return value;
}
