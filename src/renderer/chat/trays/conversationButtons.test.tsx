import { expect, test, vi } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import { mount } from '../../../foundation/page/testing/mount.ts';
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
  actions: [{ kind: 'roll-back', sessionId: '' }],
};

test('one message is taken back, also when somebody looks elsewhere meanwhile and presses again', async () => {
  const host = createTestHost();
  const answered = Promise.withResolvers<null>();
  const rollBack = vi.fn(() => answered.promise);
  host.coordinatorOf('ada').answers.rollBackConversation = rollBack;
  const { client } = await openTestClient(host, realClock);
  const onDismiss = vi.fn();
  const pressEdit = async () => {
    const { container, unmount } = await mount(
      <TambClientProvider client={client}>
        <FailureTray
          {...{ tray, onDismiss }}
          repeats={1}
          onOpenBuyCredits={() => {}}
          onEditBlockedMessage={() => {}}
        />
      </TambClientProvider>,
    );
    container.querySelector<HTMLElement>('[data-tamb-tray-action="roll-back"]')?.click();
    return unmount;
  };
  const leave = await pressEdit();
  await vi.waitUntil(() => rollBack.mock.calls.length === 1);
  await leave();
  await pressEdit();
  answered.resolve(null);
  await vi.waitUntil(() => onDismiss.mock.calls.length > 0);
  expect(rollBack).toHaveBeenCalledOnce();
});
