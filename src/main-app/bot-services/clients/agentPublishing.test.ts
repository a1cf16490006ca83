import { afterEach, beforeEach, expect, test } from 'vitest';
import { backendHeaders } from '../../../contracts/host/backendWire.ts';
import { botIds } from '../../../local-cloud/world/setup/startingIds.ts';
import { type BackendBench, openBackendBench } from '../../accounts/backend/testing/backendBench.ts';
import { createAgentPublishingClient } from './agentPublishing.ts';

let bench: BackendBench;
beforeEach(async () => {
  bench = await openBackendBench();
  await bench.signIn('ada@example.test');
});
afterEach(() => bench.close());

test('a Bot is shared with the named team, or else with the one that the app shows as the user’s', async () => {
  const teams = [
    { id: 6, name: 'Group', isDirectMember: false },
    { id: 7, name: 'Acme' },
  ];
  await bench.cloud.control.setTeams({ email: 'ada@example.test', teams });
  const { setVisibility } = createAgentPublishingClient({ access: bench.access });
  expect(await setVisibility(botIds.server)).toMatchObject({ kind: 'updated' });
  await setVisibility(botIds.server, { teamId: 6 });
  const sent = await bench.sent('SetOrvoBotAgentVisibility');
  expect(sent).toMatchObject([{ [backendHeaders.teamId]: '7' }, { [backendHeaders.teamId]: '6' }]);
});

test('only the named secrets of the owner are shared along with a Bot', async () => {
  const { setVisibility, cloneToTeam } = createAgentPublishingClient({ access: bench.access });
  await setVisibility(botIds.server);
  await cloneToTeam(botIds.server, { offerEntryId: 'one' });
  const personalSecretNames = ['HARBOUR_KEY'];
  await setVisibility(botIds.server, { personalSecretNames });
  await cloneToTeam(botIds.server, { offerEntryId: 'two', personalSecretNames });

  for (const call of ['SetOrvoBotAgentVisibility', 'CloneOrvoBotAgentToTeam']) {
    const [without, named] = (await bench.cloud.control.calls({ call })).map(({ body }) => body);
    expect(without).not.toHaveProperty('personalSecretNames');
    expect(named).toHaveProperty('personalSecretNames');
  }
});
