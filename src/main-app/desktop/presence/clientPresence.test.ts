import { setTimeout as sleep } from 'node:timers/promises';
import { expect, onTestFinished, test } from 'vitest';
import { accountBackendClientDeps } from '../../accounts/backend/accountClients.ts';
import { openBackendBench } from '../../accounts/backend/testing/backendBench.ts';
import { createClientPresence } from './clientPresence.ts';

const CALL = 'ReportOrvoBotClientPresence';

test('the backend hears last what the user did last, also over a network that holds up the report before', async () => {
  const { cloud, close, facts, signIn } = await openBackendBench();
  onTestFinished(close);
  await signIn('ada@example.test');
  const delays = [200];
  const slowOnce: typeof fetch = async (input, init) => {
    if (new Request(input).url.endsWith(CALL)) await sleep(delays.pop());
    return fetch(input, init);
  };
  const presence = createClientPresence({ access: accountBackendClientDeps({ ...facts, fetch: slowOnce }) });
  const report = (agentId: string, ...views: boolean[]) =>
    Promise.all(views.map((viewing) => presence.report({ agentId, viewing })));
  const heard = async () =>
    (await cloud.control.calls({ call: CALL })).map(({ body }) => (body as { viewing?: true }).viewing);
  await report('a', true, false);
  expect(await heard()).toEqual([undefined, true, undefined]);
  delays.push(200);
  await report('a', false, true);
  expect((await heard()).slice(3)).toEqual([true, undefined, true]);

  // The next account has no such Bot.
  delays.push(200);
  const looked = report('b', true, false);
  presence.noteAccountDeparted();
  await looked;
  expect((await heard()).slice(6)).toEqual([undefined, true]);
});
