import { useRef, useState } from 'react';

/** A switch that shows the latest press until it has landed or failed. What comes of an older press is ignored. */
export function useRoutineEnabledToggle(
  isStored: boolean,
  flip: (isEnabled: boolean) => Promise<void>,
  onFailure?: (failure: 'resume' | 'pause' | null) => void,
) {
  const [pending, setPending] = useState<boolean | null>(null);
  const presses = useRef(0);
  async function toggle(isEnabled: boolean): Promise<void> {
    const press = ++presses.current;
    onFailure?.(null);
    setPending(isEnabled);
    const hasLanded = await flip(isEnabled).then(
      () => true,
      () => false,
    );
    if (press !== presses.current) return;
    setPending(null);
    if (!hasLanded) onFailure?.(isEnabled ? 'resume' : 'pause');
  }
  return { isEnabled: pending ?? isStored, toggle };
}
