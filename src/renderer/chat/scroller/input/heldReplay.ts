import type { ScrollerCore } from '../core.ts';
import { createDeadlineSlot } from '../deadlineSlot.ts';
import { observeUserInput } from './frameInput.ts';

export type HeldReplay = ReturnType<typeof createHeldReplay>;

/** Commits the frame that held measurements and an owed follow wait for, just after the input window closes. */
export function createHeldReplay(core: ScrollerCore) {
  const deadline = createDeadlineSlot(core.env);

  function replay() {
    if (observeUserInput(core).state.kind !== 'idle') return scheduleHeldReplay();
    const source = core.followFrameOwedAtQuietInput ? 'input-quiet' : 'held-replay';
    core.followFrameOwedAtQuietInput = false;
    core.commitFrame([], source);
  }

  function scheduleHeldReplay(): void {
    deadline.cancel();
    if (!core.isMounted || (core.heldMeasurements.length === 0 && !core.followFrameOwedAtQuietInput)) return;
    const user = observeUserInput(core);
    if (!user.isPointerHeld)
      deadline.arm(core.model.config.userInputWindowMs - user.msSinceUserInput + 1, replay);
  }

  return { scheduleHeldReplay, cancel: deadline.cancel };
}
