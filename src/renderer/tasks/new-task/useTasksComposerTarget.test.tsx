import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import type { Client } from '../../client/client.ts';
import { NEW_TASK_SLOT_KEY } from '../../client/send/drafts/slotKeys.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import type { ComposerTarget } from './BotPicker.tsx';
import { useTasksComposerTarget } from './useTasksComposerTarget.ts';

test('a half-written task stays with its Bot while others are looked at, and over a restart', async () => {
  const host = createTestHost();
  const bot = (id: string) => ({ id, name: id, isActive: true, snapshotEpoch: 'r' });
  const { answers } = host.coordinatorOf('ada');
  answers.listAgents = () => [bot('wren'), bot('juniper')];
  answers.getMainAgent = () => ({ agentId: null });
  const start = async () => {
    const { client } = await openTestClient(host, createManualClock());
    await vi.waitUntil(() => client.roster.agentNow('wren'));
    return client;
  };
  let target: ComposerTarget | null = null;
  const Target = () => {
    target = useTasksComposerTarget();
    return null;
  };
  const openView = (client: Client, from: string) => {
    client.selection.select(from);
    return mount(
      <TambClientProvider client={client}>
        <Target />
      </TambClientProvider>,
    );
  };
  const write = (client: Client, prompt: string) =>
    act(async () => client.drafts.setDraft(NEW_TASK_SLOT_KEY, { prompt, attachments: [] }));

  const client = await start();
  const view = await openView(client, 'wren');
  await write(client, 'Ask the printer');
  await view.unmount();
  const later = await openView(client, 'juniper');
  expect(target).toMatchObject({ bot: { id: 'wren' } });
  await later.unmount();
  client.drafts.commitTyping();
  await vi.waitFor(() => expect(String([...host.stored.values()])).toContain('Ask the printer'));

  const next = await start();
  await (await openView(next, 'juniper')).unmount();
  expect(target).toMatchObject({ bot: { id: 'wren' } });
  await write(next, '');
  await openView(next, 'juniper');
  expect(target).toMatchObject({ bot: { id: 'juniper' } });

  await write(next, 'Only Juniper may know');
  answers.listAgents = () => [bot('wren')];
  await act(async () => {
    next.roster.refresh();
    await vi.waitUntil(() => !next.roster.agentNow('juniper'));
  });
  expect(target).toMatchObject({ isGone: true });
  await act(async () => target!.onPickBot('wren'));
  expect(target).toMatchObject({ isGone: false, bot: { id: 'wren' } });
});
