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
  const lookIn = (agentId: string) =>
    Promise.all([true, false].map((viewing) => presence.report({ agentId, viewing })));
  const heard = async () =>
    (await cloud.control.calls({ call: CALL })).map(({ body }) => (body as { viewing?: true }).viewing);
  await lookIn('a');
  expect(await heard()).toEqual([undefined, true, undefined]);

  // The next account has no such Bot.
  delays.push(200);
  const looked = lookIn('b');
  presence.noteAccountDeparted();
  await looked;
  expect((await heard()).slice(3)).toEqual([undefined, true]);
});
