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

test('who has chosen no team shares a Bot with the one that the app shows as theirs', async () => {
  const teams = [
    { id: 6, name: 'Group', isDirectMember: false },
    { id: 7, name: 'Acme' },
  ];
  await bench.cloud.control.setTeams({ email: 'ada@example.test', teams });
  const { setVisibility } = createAgentPublishingClient({ access: bench.access });
  expect(await setVisibility(botIds.server)).toMatchObject({ kind: 'updated' });
  expect(await bench.sent('SetOrvoBotAgentVisibility')).toMatchObject([{ [backendHeaders.teamId]: '7' }]);
});
