import { setTimeout as sleep } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { accountBackendClientDeps } from '../../accounts/backend/accountClients.ts';
import { openBackendBench } from '../../accounts/backend/testing/backendBench.ts';
import { createClientPresence } from './clientPresence.ts';

const CALL = 'ReportOrvoBotClientPresence';

test('the backend hears last that a chat was left, also over a network that holds up the report before', async () => {
  const { cloud, close, facts, signIn } = await openBackendBench();
  onTestFinished(close);
  await signIn('ada@example.test');
  const delays = [200];
  const slowOnce: typeof fetch = async (input, init) => {
    if (new Request(input).url.endsWith(CALL)) await sleep(delays.pop());
    return fetch(input, init);
  };
  const presence = createClientPresence({ access: accountBackendClientDeps({ ...facts, fetch: slowOnce }) });
  await Promise.all([true, false].map((viewing) => presence.report({ agentId: 'a', viewing })));
  const heard = await cloud.control.calls({ call: CALL });
  expect(heard.map(({ body }) => (body as { viewing?: true }).viewing)).toEqual([undefined, true, undefined]);
});
