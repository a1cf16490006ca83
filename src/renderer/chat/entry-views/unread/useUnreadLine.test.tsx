import { expect, test, vi } from 'vitest';
import { realClock } from '../../../../foundation/clock.ts';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { openTestClient } from '../../../client/testing/testClient.ts';
import { createTestHost } from '../../../client/testing/testHost.ts';
import { TambClientProvider } from '../../../client/useClient.tsx';
import { useUnreadLine } from './useUnreadLine.ts';

test('unread messages in the main chat draw no line in a thread', async () => {
  const host = createTestHost();
  const { agentId, answers } = host.coordinatorOf('ada');
  const news = { createdAt: 1, lastViewedAt: 2, lastActivityAt: 3, hasUnread: true };
  answers.listAgents = () => [{ id: agentId, name: 'Ada', ...news }];
  const { client } = await openTestClient(host, realClock);
  await vi.waitUntil(() => client.roster.agentNow(agentId)?.hasUnread);
  const Line = ({ sessionId }: { sessionId: string }) =>
    `${useUnreadLine({ agentId, sessionId }, false).line?.boundaryAt} `;
  const { container } = await mount(
    <TambClientProvider client={client}>
      <Line sessionId="" />
      <Line sessionId="task:t" />
    </TambClientProvider>,
  );
  expect(container.textContent).toBe('2 undefined ');
});
