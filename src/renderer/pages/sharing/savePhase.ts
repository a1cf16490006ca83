import { type Clock, type Handle, realClock } from '../../../foundation/clock.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';

export type SharePhase = 'idle' | 'saving' | 'saved';

const LEAST_SPINNER_MS = 400;
const CHECK_MS = 1600;

/** The state of the last change, as the share button shows it: long enough to be seen. */
export function createShareSavePhase({ clock = realClock }: { clock?: Clock } = {}) {
  const phase = createCell<SharePhase>('idle', { name: 'artifact-share-save-phase' });
  const spinner = createDelayPolicy({ name: 'spinner-min', delayMs: LEAST_SPINNER_MS, clock });
  const check = createDelayPolicy({ name: 'check', delayMs: CHECK_MS, clock });
  const timers = new Set<Handle>();
  let generation = 0;
  const dropTimers = () => {
    for (const timer of timers) timer.dispose();
    timers.clear();
  };

  return {
    phase: phase as CellView<SharePhase>,
    async track<Result>(save: Promise<Result>, isSaved: (result: Result) => boolean): Promise<Result> {
      dropTimers();
      const own = ++generation;
      let hasSpun = false;
      let hasSaved = false;
      const stop = () => {
        if (own !== generation) return;
        dropTimers();
        phase.set('idle');
      };
      const showSaved = () => {
        if (!hasSpun || !hasSaved) return;
        phase.set('saved');
        timers.add(check.arm(() => phase.set('idle')));
      };
      phase.set('saving');
      timers.add(
        spinner.arm(() => {
          hasSpun = true;
          showSaved();
        }),
      );
      try {
        const result = await save;
        hasSaved = isSaved(result);
        if (!hasSaved) stop();
        else if (own === generation) showSaved();
        return result;
      } catch (error) {
        stop();
        throw error;
      }
    },
    dispose() {
      generation++;
      dropTimers();
    },
  };
}
