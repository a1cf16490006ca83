import { expect, test, vi } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { ToastProvider } from '../../../client/notices/Toasts.tsx';
import { openTestClient } from '../../../client/testing/testClient.ts';
import { createTestHost } from '../../../client/testing/testHost.ts';
import { TambClientProvider } from '../../../client/useClient.tsx';
import { composerRegistryOf } from '../../composer/composerRegistry.ts';
import { draftOf } from '../../composer/intake/fillComposer.ts';
import { useThreadStarter } from './useThreadStarter.ts';

test('a draft typed while a thread is being made moves into it, but never with a half-composed word', async () => {
  const host = createTestHost();
  host.handlers.getExperimentsSnapshot = () => ({ featureGates: { tamb_tasks: true }, accountSlot: 'ada' });
  const box = host.coordinatorOf('ada');
  const tasks: object[] = [];
  const made = Promise.withResolvers<void>();
  box.answers.getAgentTasks = () => ({ tasks: [...tasks], automationTasks: [] });
  box.answers.createThreadFromMessage = async () => {
    await made.promise;
    tasks.push({ id: 't', title: 'Sums' });
    return null;
  };
  const { client } = await openTestClient(host, createManualClock());
  const { agentId } = box;
  await expect.poll(client.selection.readCurrentAgentId).toBe(agentId);
  box.goLive();

  let start: ReturnType<typeof useThreadStarter>;
  const Chat = () => {
    start = useThreadStarter({ agent: { id: agentId }, sessionId: '' } as never);
    return null;
  };
  await mount(
    <TambClientProvider client={client}>
      <ToastProvider>
        <Chat />
      </ToastProvider>
    </TambClientProvider>,
  );
  await expect.poll(() => start).toBeTypeOf('function');
  start?.('entry');
  client.drafts.setDraftText(agentId, { prompt: 'Could you' });
  // An input method would write a word again if half of it had moved to another composer.
  let isComposing = true;
  const isAsked = vi.fn(() => isComposing);
  composerRegistryOf(client).fields.set(agentId, { isComposing: isAsked } as never);
  made.resolve();
  await expect.poll(() => isAsked.mock.calls.length).toBeGreaterThan(1);
  expect(draftOf(client, agentId).prompt).toBe('Could you');
  isComposing = false;
  await expect.poll(() => draftOf(client, `${agentId}/task/t`).prompt).toBe('Could you');
  expect(draftOf(client, agentId).prompt).toBe('');
  // By itself, “Starting…” would go after four seconds.
  await expect.poll(() => document.querySelector('.tamb-kit-toast'), { timeout: 2000 }).toBeNull();
});
