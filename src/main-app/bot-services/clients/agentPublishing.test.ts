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

test('a Bot goes to the team that is named, or else to the one that the app shows as the user’s', async () => {
  const teams = [
    { id: 6, name: 'Group', isDirectMember: false },
    { id: 7, name: 'Acme' },
  ];
  await bench.cloud.control.setTeams({ email: 'ada@example.test', teams });
  const { setVisibility } = createAgentPublishingClient({ access: bench.access });
  expect(await setVisibility(botIds.server)).toMatchObject({ kind: 'updated' });
  await setVisibility(botIds.server, 6);
  const sent = await bench.sent('SetOrvoBotAgentVisibility');
  expect(sent).toMatchObject([{ [backendHeaders.teamId]: '7' }, { [backendHeaders.teamId]: '6' }]);
});
