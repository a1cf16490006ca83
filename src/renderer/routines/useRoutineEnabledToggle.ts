import { useLastingCell } from '../client/actions/useLastingCell.ts';
import { useStore } from '../platform/stores/useStoreSelector.ts';

let presses = 0;

/**
 * A switch that shows the latest press until it has landed or failed, even if the user has been elsewhere meanwhile.
 * What comes of an older press is ignored.
 */
export function useRoutineEnabledToggle(
  routineKey: string,
  isStored: boolean,
  flip: (isEnabled: boolean) => Promise<void>,
  onFailure?: (failure: 'resume' | 'pause' | null) => void,
) {
  const latest = useLastingCell<{ press: number; isEnabled: boolean } | null>(
    `routine-switch:${routineKey}`,
    null,
  );
  const pending = useStore(latest);
  async function toggle(isEnabled: boolean): Promise<void> {
    const press = ++presses;
    onFailure?.(null);
    latest.set({ press, isEnabled });
    const hasLanded = await flip(isEnabled).then(
      () => true,
      () => false,
    );
    if (latest.get()?.press !== press) return;
    latest.set(null);
    if (!hasLanded) onFailure?.(isEnabled ? 'resume' : 'pause');
  }
  return { isEnabled: pending?.isEnabled ?? isStored, toggle };
}
