import { expect, onTestFinished, test, vi } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { startFollowers } from './startFollowers.ts';

// If every window had all followers, each would send what is written in Quick Chat.
test('followers for the main window only don’t start in a chat’s own window', async () => {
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
