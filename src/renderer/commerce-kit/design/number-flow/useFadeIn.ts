import { useState } from 'react';
import { useReducedMotion } from '../media.ts';

/** What comes into a number fades in, once: it doesn't do so again when the number begins to be animated later. */
export function useFadeIn(entering: boolean): true | undefined {
  const [isNew] = useState(entering);
  const isStill = useReducedMotion();
  return (isNew && !isStill) || undefined;
}
