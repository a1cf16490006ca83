import { expect, test } from 'vitest';
import { backendRefusal } from '../src/local-cloud/serving/faults.ts';
import { journey } from './harness/journey.ts';
import { until } from './harness/until.ts';
import { askHost } from './harness/hostCalls.ts';

const app = journey({ world: 'everyday', signedIn: true });
const rowIds = () =>
  app.page
    .locator('nav [data-agent-id]')
    .evaluateAll((rows) => rows.map((row) => row.getAttribute('data-agent-id')));

test('offline, a restart shows the Bots in their order and the chat that was open', async () => {
  await app.chat.botRow('Juniper').first().click();
  await app.page.getByRole('heading', { name: 'Juniper' }).waitFor();
  // The backend's Bots are listed first; the box brings the others, and the pins.
  await expect.poll(async () => (await rowIds()).slice(0, 3)).toEqual(['group-coast', 'bot-box', 'bot-pip']);
  const before = await rowIds();
  await until('the roster is saved', async () => {
    const keys = await askHost(app.page, 'listClientPersistenceKeys', { prefix: '' });
    const key = keys.find((one) => one.endsWith('roster'));
    const saved = key && (await askHost(app.page, 'readClientPersistence', { key }));
    return saved?.includes('bot-pip') || undefined;
  });
  await app.quit();
  await app.cloud.control.setReachable({ isReachable: false });
  await app.start();
  await app.page.getByRole('heading', { name: 'Juniper' }).waitFor();
  expect(await rowIds()).toEqual(before);

  // The backend returns first. Its Bots need no box.
  for (const call of ['/v1/events', 'listAgents'])
    await app.cloud.control.setFault({ call, does: backendRefusal('unavailable') });
  const reads = (await app.cloud.control.calls({ call: 'ListOrvoBotAgents' })).length;
  await app.cloud.control.setReachable({ isReachable: true });
  await app.cloud.control.waitForCalls({ call: 'ListOrvoBotAgents', count: reads + 1 });
  await app.chat.send('Back again');
  await app.chat.said('Juniper', 'scripted stand-in').waitFor();
  expect(new Set(await rowIds())).toEqual(new Set(before));

  await app.cloud.control.clearFaults();
  await app.chat.botRow('Otis').first().click();
  await app.page.getByRole('heading', { name: 'Otis' }).waitFor();
  await app.chat.send('And you?');
  await app.chat.said('Otis', 'scripted stand-in').waitFor();
});
