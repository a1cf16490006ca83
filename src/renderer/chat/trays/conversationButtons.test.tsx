import { expect, test, vi } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { FailureTray } from './FailureTray.tsx';
import type { Tray } from './tray.ts';

const tray: Tray = {
  kind: 'error',
  id: 't',
  agentId: 'a',
  createdAt: 1,
  title: 'Blocked',
  detail: '',
  actions: [{ kind: 'roll-back', sessionId: '', fromSeq: 1 }],
};

async function open(answer: () => Promise<null>) {
  const host = createTestHost();
  const rollBack = vi.fn(answer);
  const coordinator = host.coordinatorOf('ada');
  const { answers } = coordinator;
  answers.rollBackConversation = rollBack;
  const { client } = await openTestClient(host, realClock);
  const [onDismiss, onEditBlockedMessage] = [vi.fn(), vi.fn()];
  const pressEdit = async () => {
    const { container, unmount } = await mount(
      <TambClientProvider client={client}>
        <FailureTray {...{ tray, onDismiss, onEditBlockedMessage }} repeats={1} onOpenBuyCredits={() => {}} />
      </TambClientProvider>,
    );
    container.querySelector<HTMLElement>('[data-tamb-tray-action="roll-back"]')?.click();
    return { container, unmount };
  };
  return { host, answers, coordinator, client, rollBack, onDismiss, onEditBlockedMessage, pressEdit };
}

test('a message is taken back once, even if the user leaves the chat meanwhile and presses again', async () => {
  const answered = Promise.withResolvers<null>();
  const { rollBack, onDismiss, pressEdit } = await open(() => answered.promise);
  const { unmount } = await pressEdit();
  await vi.waitUntil(() => rollBack.mock.calls.length === 1);
  await unmount();
  await pressEdit();
  answered.resolve(null);
  await vi.waitUntil(() => onDismiss.mock.calls.length > 0);
  expect(rollBack).toHaveBeenCalledOnce();
});

test('a prompt sent while a message is being taken back waits until that is done', async () => {
  const answered = Promise.withResolvers<null>();
  const { client, coordinator, rollBack, pressEdit } = await open(() => answered.promise);
  await pressEdit();
  await vi.waitUntil(() => rollBack.mock.calls.length === 1);
  const sent = client.sendJournal.sendPrompt({ agentId: 'a', prompt: 'The next thought' });
  await vi.waitUntil(() => client.transcript.snapshotsFor('a').get().sendStates.size > 0);
  await new Promise((done) => setTimeout(done, 20));
  expect(coordinator.prompts()).toEqual([]);
  answered.resolve(null);
  await sent;
  expect(coordinator.prompts()).toEqual(['The next thought']);
});

test('the words of a message taken back return even if the answer was lost and the user left the chat', async () => {
  const { answers, client, onEditBlockedMessage, pressEdit } = await open(() => Promise.reject(new Error()));
  const message = { id: 'm', seq: 1, kind: 'message', role: 'user', content: 'Half a thought' };
  answers.getAgentTranscriptTail = () => ({ entries: [message] });
  const transcript = vi.spyOn(client.transcript, 'snapshotsFor');
  const show = (entries: object[]) =>
    transcript.mockReturnValue(createCell({ entries, loadState: 'ready' }) as never);
  show([message]);
  const { container, unmount } = await pressEdit();
  await vi.waitUntil(() => container.textContent.includes('went wrong'));
  await unmount();
  show([]);
  await pressEdit();
  await vi.waitUntil(() => onEditBlockedMessage.mock.calls.length > 0);
  expect(client.drafts.snapshotsFor('a').get().draft?.prompt).toBe('Half a thought');
});

test('the words of a message taken back go to the composer of their own account if another takes over', async () => {
  const { host, client, rollBack, pressEdit } = await open(() => new Promise(() => {}));
  const message = { id: 'm', seq: 1, kind: 'message', role: 'user', content: 'Half a thought' };
  vi.spyOn(client.transcript, 'snapshotsFor').mockReturnValue(
    createCell({ entries: [message], loadState: 'ready' }) as never,
  );
  await pressEdit();
  await vi.waitUntil(() => rollBack.mock.calls.length === 1);
  const draft = () => client.drafts.snapshotsFor('a').get().draft?.prompt;
  host.signIn('bob');
  await vi.waitUntil(() => client.accountSlot.get() === 'bob' && client.boot.get().status === 'ready');
  expect(draft()).toBeUndefined();
  host.signIn('ada');
  await vi.waitUntil(draft);
  expect(draft()).toBe('Half a thought');
});
