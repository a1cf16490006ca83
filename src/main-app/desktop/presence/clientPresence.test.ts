import { expect, onTestFinished, test } from 'vitest';
import { accountBackendClientDeps } from '../../accounts/backend/accountClients.ts';
import { openBackendBench } from '../../accounts/backend/testing/backendBench.ts';
import { createClientPresence } from './clientPresence.ts';

const CALL = 'ReportOrvoBotClientPresence';

test('the backend ends up with the user’s latest state, even if an earlier report is delayed', async () => {
  const { cloud, close, facts, signIn } = await openBackendBench();
  onTestFinished(close);
  await signIn('ada@example.test');
  const held: Promise<void>[] = [];
  const slowFetch: typeof fetch = async (input, init) => {
    if (new Request(input).url.endsWith(CALL)) await held.pop();
    return fetch(input, init);
  };
  const presence = createClientPresence({ access: accountBackendClientDeps({ ...facts, fetch: slowFetch }) });
  const report = (agentId: string, viewing: boolean) => presence.report({ agentId, viewing });
  const reportHeldUp = (agentId: string, viewing: boolean) => {
    const { promise, resolve } = Promise.withResolvers<void>();
    held.push(promise);
    return { answer: report(agentId, viewing), letGo: resolve };
  };
  const heardOf = async (agentId: string) =>
    (await cloud.control.calls({ call: CALL }))
      .map(({ body }) => body as { agentId: string; viewing?: true })
      .filter((body) => body.agentId === agentId)
      .map(({ viewing = false }) => viewing);

  const entered = reportHeldUp('left', true);
  const left = report('left', false);
  await expect.poll(() => heardOf('left')).toEqual([false]);
  entered.letGo();
  await left;
  expect(await heardOf('left')).toEqual([false, true, false]);

  const away = reportHeldUp('back', false);
  // Opening a chat is reported without waiting for the delayed report.
  await report('back', true);
  away.letGo();
  await expect.poll(() => heardOf('back')).toEqual([true, false, true]);

  const last = reportHeldUp('departed', true);
  const departed = report('departed', false);
  await expect.poll(() => heardOf('departed')).toEqual([false]);
  // The next account has no such Bot.
  presence.noteAccountDeparted();
  last.letGo();
  await departed;
  expect(await heardOf('departed')).toEqual([false, true]);
});
