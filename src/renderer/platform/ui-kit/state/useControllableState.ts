import { useCallback, useDebugValue, useEffect, useEffectEvent, useRef, useState } from 'react';

type Update<T> = T | ((old: T) => T);

/**
 * The state behind every `open`, `checked` and `value` of the kit: the caller's when it gives one, else the
 * control's own. The name tells the states of one control apart in the developer tools.
 */
export function useControllableState<T>(
  value: T | undefined,
  initial: T,
  onChange: ((value: T) => void) | undefined,
  name: string,
): [T, (next: Update<T>) => void] {
  const [own, setOwn] = useState(initial);
  const reported = useRef(own);
  const report = useEffectEvent((next: T) => onChange?.(next));
  useDebugValue(name);

  useEffect(() => {
    if (Object.is(reported.current, own)) return;
    reported.current = own;
    report(own);
  }, [own]);

  const set = useCallback(
    (next: Update<T>) => {
      if (value === undefined) return setOwn(next);
      const settled = typeof next === 'function' ? (next as (old: T) => T)(value) : next;
      if (!Object.is(settled, value)) onChange?.(settled);
    },
    [value, onChange],
  );
  return [value === undefined ? own : value, set];
}
