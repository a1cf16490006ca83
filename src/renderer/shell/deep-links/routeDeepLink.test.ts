import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import type { FocusRequest } from '../../client/preferences/desktopWindow.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { routeDeepLink } from './routeDeepLink.ts';

async function openWindow() {
  const host = createTestHost();
  const { agentId } = host.coordinatorOf('ada');
  const { client } = await openTestClient(host, createManualClock());
  await vi.waitUntil(() => client.selection.readCurrentAgentId() === agentId);
  const focused: FocusRequest[] = [];
  client.desktopWindow.subscribeFocusAgent((request) => focused.push(request));
  const shell = { openThread: vi.fn(), openPane: vi.fn() };
  const navigation = { open: vi.fn() };
  const follow = (link: object) =>
    routeDeepLink(
      { version: 1, ...link },
      { client, texts: texts.get(), shell, navigation, dismissStage() {} },
    );
  return { host, client, agentId, focused, shell, follow };
}

test('a deep link is dropped if the user goes elsewhere while it is waiting', async () => {
  const { host, client, agentId, focused, follow } = await openWindow();
  const prompt = follow({ route: 'prompt', id: agentId, text: 'Hello' });
  client.selection.select(agentId);
  expect(await prompt).toBe('superseded');

  host.handlers.getOrvoBotAgentLinkAccess = () => {
    client.selection.select(agentId);
    return 'no_access';
  };
  expect(await follow({ route: 'prompt', id: 'theirs', text: 'Hello' })).toBe('superseded');
  expect([focused, client.alert.shown.get()]).toEqual([[], null]);
});

test('a link to a Bot that the user can’t access says so', async () => {
  const { host, client, follow } = await openWindow();
  host.handlers.getOrvoBotAgentLinkAccess = () => 'no_access';
  void follow({ route: 'agent', id: 'theirs' });
  expect((await vi.waitUntil(client.alert.shown.get)).request.title).toBe(
    'You don’t have access to this Bot',
  );
});

test('a sidebar link opens the pane of the open Bot; a malformed link or a gated thread opens nothing', async () => {
  const { agentId, focused, shell, follow } = await openWindow();
  await follow({ route: 'prompt', id: '..', text: 'Hello' });
  expect(await follow({ route: 'thread', agent: agentId, id: 't1' })).toBe('gated');
  expect(focused).toEqual([]);
  await follow({ route: 'sidebar', tab: 'routines', automation: 'r1' });
  expect(shell.openPane).toHaveBeenCalledExactlyOnceWith({
    agentId,
    overviewTab: 'routines',
    automationId: 'r1',
  });
});
