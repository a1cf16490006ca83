import { expect, test } from 'vitest';
import { createCell } from '../../../foundation/resources/cell.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createLauncherModule } from './launcherStore.ts';

test('a new Bot’s chat is starting while it is asked to greet, until its conversation begins', async () => {
  const asked = Promise.withResolvers<null>();
  const { launcher } = createLauncherModule({
    clock: createManualClock(),
    session: { accountScope: () => new AbortController().signal },
    source: { kickstartAgent: () => asked.promise },
    selection: {
      snapshots: createCell('', { name: 'selection' }),
      readSelectCount: () => 0,
      readCurrentAgentId: () => null,
    } as never,
  }).members;
  const starting = () => launcher.snapshots.get().startingAgentId;
  const request = { kind: 'teammate', name: 'Moss', expectsContent: true } as const;
  launcher.beginCreation(request).setAgentId('moss');
  const greeted = launcher.kickstartAwaitingFirstMessage('moss');
  const note = (hasEntries: boolean) =>
    launcher.noteChatContent({ agentId: 'moss', hasEntries, isTranscriptErrored: false });
  note(false);
  expect(starting()).toBe('moss');
  note(true);
  expect(starting()).toBeNull();
  asked.resolve(null);
  await greeted;
});

test('only a chat chosen after the launcher opened closes it', () => {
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
