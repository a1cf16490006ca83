import { expect, onTestFinished, test, vi } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { startFollowers } from './startFollowers.ts';

// What is written in Quick Chat would otherwise be sent by each window.
test('a chat’s own window goes without what only the main one may follow', async () => {
  vi.stubGlobal('requestIdleCallback', (run: () => void) => setTimeout(run));
  onTestFinished(() => void vi.unstubAllGlobals());
  const { client } = await openTestClient(createTestHost(), realClock);
  const started: string[] = [];
  const windowOf = (popoutAgentId: string | null) => {
    const follow = async () => () => void started.push(popoutAgentId ?? 'main');
    startFollowers({ ...client, desktop: { ...client.desktop, popoutAgentId } }, [
      { area: 'once', isMainWindowOnly: true, load: follow },
      { area: 'everywhere', load: follow },
    ]);
  };
  windowOf('b1');
  windowOf(null);
  await vi.waitFor(() => expect(started).toEqual(['b1', 'main', 'main']));
});
