import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createTimerSlot } from '../../../foundation/timing/timerSlot.ts';
import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RosterReader } from '../roster/rosterStore.ts';
import {
  BEFORE_FIRST_BOX,
  type FirstBoxBoot,
  firstBoxBootReducer,
  type FirstBoxEvent,
} from './firstBoxState.ts';

/** The window waits this long for a first roster, rather than show an empty list that fills a moment later. */
const GRACE_MS = 1_500;

export function createFirstBoxModule({
  roster,
  clock,
}: Pick<ModuleDeps, 'clock'> & { roster: RosterReader }): ClientModule<{
  firstBoxBoot: CellView<FirstBoxBoot>;
}> {
  const firstBoxBoot = createCell(BEFORE_FIRST_BOX, { name: 'first-box' });
  const grace = createDelayPolicy({ name: 'first-box-grace', delayMs: GRACE_MS, clock });
  const graceTimer = createTimerSlot();
  const dispatch = (event: FirstBoxEvent) =>
    firstBoxBoot.update((state) => firstBoxBootReducer(state, event));
  const endGrace = () => {
    graceTimer.fired();
    dispatch({ kind: 'grace-elapsed' });
  };

  return {
    members: { firstBoxBoot },
    ports: {},
    lifecycle: combineLifecycles(
      roster.snapshots.subscribe(() => dispatch({ kind: 'roster', snapshot: roster.snapshots.get() })),
      {
        connect: () => graceTimer.arm(grace.arm(endGrace)),
        reset() {
          graceTimer.clear();
          dispatch({ kind: 'account-changed' });
        },
        dispose: graceTimer.dispose,
      },
    ),
  };
}
