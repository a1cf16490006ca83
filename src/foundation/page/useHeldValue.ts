import { useState } from 'react';

/**
 * The value as it was when the hold began. For what an open list leaves out, such as people who have been added: if a
 * row disappeared just as somebody presses, the next one would be under the pointer, or be chosen by Enter.
 */
export function useHeldValue<Value>(value: Value, isHeld: boolean): Value {
  const [held, setHeld] = useState<{ value: Value } | null>(null);
  if (isHeld && !held) setHeld({ value });
  if (!isHeld && held) setHeld(null);
  return isHeld && held ? held.value : value;
}
