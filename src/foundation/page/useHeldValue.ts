import { useState } from 'react';

/**
 * The value as it was when the hold began. For what is left out of an open list, such as people who have been added: one
 * who leaves it just as somebody presses would bring the next one under the pointer, or to Enter.
 */
export function useHeldValue<Value>(value: Value, isHeld: boolean): Value {
  const [held, setHeld] = useState<{ value: Value } | null>(null);
  if (isHeld && !held) setHeld({ value });
  if (!isHeld && held) setHeld(null);
  return isHeld && held ? held.value : value;
}
