import { expect, test } from 'vitest';
import { createCell } from '../../../foundation/resources/cell.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createLauncherModule } from './launcherStore.ts';

test('only a choice that follows its opening closes the launcher, not a sign-in before it', () => {
  const shown = createCell('', { name: 'selection' });
  let selectCount = 0;
  const { launcher } = createLauncherModule({
    clock: createManualClock(),
    session: { accountScope: () => new AbortController().signal },
    source: {} as never,
    selection: {
      snapshots: shown,
      readSelectCount: () => selectCount,
      readCurrentAgentId: () => null,
    } as never,
  }).members;
  selectCount++;
  launcher.open();
  shown.set('the first Bot that arrives');
  expect(launcher.snapshots.get().phase).toBe('choosing');
  selectCount++;
  shown.set('chosen');
  expect(launcher.snapshots.get().phase).toBe('closed');
});
