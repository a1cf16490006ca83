import { afterEach, beforeEach, expect, test } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import { getAccessTokenExpiryMs } from '../../../foundation/model/accounts/accountScope.ts';
import { HOUR_MS } from '../../../foundation/timing/durations.ts';
import { parseLocalExecDaemonCredential } from '../../../contracts/daemon/credentialRecord.ts';
import { MachinesMethods } from '../../../proto/duzaziru/v1/machines_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { createTambMivrenBackendClient } from '../../accounts/backend/backendClient.ts';
import { type BackendBench, openBackendBench } from '../../accounts/backend/testing/backendBench.ts';
import { createDaemonCredentials } from './daemonCredentials.ts';
import { createUserComputerMint } from './userComputerCredential.ts';

let bench: BackendBench;
beforeEach(async () => {
  bench = await openBackendBench();
  await bench.signIn('ada@example.test');
});
afterEach(() => bench.close());

const clockLead = { localTimeOf: (ms: number) => ms + HOUR_MS };
const open = ({ isIsolatedDeployment = false } = {}) =>
  createDaemonCredentials({
    access: () => bench.access,
    mintUserComputer: createUserComputerMint(clockLead),
    isIsolatedDeployment,
    clock: realClock,
    clockLead,
  });
const PATH = '/local-exec/credential';
const forBox = { rejectedAccountScopes: [], skipUserComputerMint: true };
const answer = (body: unknown, status = 200) =>
  bench.cloud.control.setFault({ call: PATH, does: { kind: 'answer', status, body } });

test('the credential for the box is reused while it is valid, and for its account only', async () => {
  // By this computer's clock, which is an hour ahead, it would have ended already.
  const expiresAtMs = Date.now() + HOUR_MS / 2;
  await answer({ credential: 'c1', expiresAtMs: expiresAtMs - HOUR_MS });
  const credentials = open();
  // The account leaves before this credential arrives.
  const late = credentials.issue(forBox);
  credentials.forgetBoxCredential();
  await late;
  const handoff = { backendUrl: bench.cloud.addresses.backend, credential: 'c1', expiresAtMs };
  expect(await credentials.issue(forBox)).toEqual(handoff);
  expect(await credentials.issue(forBox)).toEqual(handoff);
  expect(await bench.sent(PATH)).toHaveLength(2);
  await bench.signIn('bob@example.test');
  await credentials.issue(forBox);
  expect(await bench.sent(PATH)).toHaveLength(3);
});

test('the daemon gets the expiry of the user’s own token by this computer’s clock', async () => {
  const credentials = open({ isIsolatedDeployment: true });
  const handoff = await credentials.issue({ rejectedAccountScopes: [], tenantBearerOnly: true });
  const { token, expiresAtMs } = handoff!.tenantBearer!;
  expect(expiresAtMs).toBe(getAccessTokenExpiryMs(token)! + HOUR_MS);
});

test.each([
  ['a list', [], 200],
  ['an empty answer', { credential: '' }, 200],
  ['a refusal', { credential: 'c1' }, 403],
])('the daemon gets no credential from %s', async (_, body, status) => {
  await answer(body, status);
  expect(await open().issue(forBox)).toBeNull();
});

test('a computer removed from the account stays removed until the app restarts', async () => {
  const machines = createTambMivrenBackendClient(
    serviceOf('duzaziru.v1.OrvoBotService', MachinesMethods),
    bench.access,
  );
  const remove = async () => {
    await machines.registerTambMachine({ label: 'Desk', localToolPermission: 'ask' });
    await machines.removeTambMachine({ machineId: await bench.access.getMachineId() });
  };
  const credentials = open();
  const issue = async () =>
    parseLocalExecDaemonCredential(await credentials.issue({ rejectedAccountScopes: [] }));
  await remove();
  // The app had no credential yet, so the refusal doesn't prove that this computer was removed.
  expect(await issue()).toHaveProperty('userComputerRetry');
  await machines.registerTambMachine({ label: 'Desk', localToolPermission: 'ask' });
  expect(await issue()).toHaveProperty('userComputer');
  await remove();
  for (let time = 0; time < 2; time++) expect(await issue()).toHaveProperty('userComputerRemoved');
  expect(await bench.sent('IssueOrvoBotUserComputerCredential')).toHaveLength(3);
});
