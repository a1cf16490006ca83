import { create, toBinary } from '@bufbuild/protobuf';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import { parseLocalExecDaemonCredential } from '../../../contracts/daemon/credentialRecord.ts';
import {
  IssueOrvoBotUserComputerCredentialResponseSchema,
  OrvoBotUserComputerRemovedDetailSchema,
} from '../../../proto/duzaziru/v1/user_computer_pb.js';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import { type BackendBench, openBackendBench } from '../../accounts/backend/testing/backendBench.ts';
import { createDaemonCredentials } from './daemonCredentials.ts';
import { createUserComputerMint } from './userComputerCredential.ts';

let bench: BackendBench;
beforeEach(async () => {
  bench = await openBackendBench();
  await bench.signIn('ada@example.test');
});
afterEach(() => bench.close());

const open = (changes: Partial<BackendAccess> = {}) =>
  createDaemonCredentials({
    access: () => ({ ...bench.access, ...changes }),
    mintUserComputer: createUserComputerMint(),
    isIsolatedDeployment: false,
    clock: realClock,
  });
const PATH = '/local-exec/credential';
const forBox = { rejectedAccountScopes: [], skipUserComputerMint: true };
const answer = (body: unknown, status = 200) =>
  bench.cloud.control.setFault({ call: PATH, does: { kind: 'answer', status, body } });

test('the credential for the box is kept while it holds, and for its account only', async () => {
  const expiresAtMs = Date.now() + 3_600_000;
  await answer({ credential: 'c1', expiresAtMs });
  const credentials = open();
  // Its account leaves before it arrives.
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

test.each([
  ['a list', [], 200],
  ['no credential', { credential: '' }, 200],
  ['a refusal', { credential: 'c1' }, 403],
])('%s gives nothing', async (_, body, status) => {
  await answer(body, status);
  expect(await open().issue(forBox)).toBeNull();
});

test('a computer that was taken off the account stays off it for this run', async () => {
  await answer({}, 403);
  const reply = create(IssueOrvoBotUserComputerCredentialResponseSchema, {
    credential: 'u1',
    expiresAtMs: 9n,
    serverAuthoritative: true,
  });
  const detail = toBinary(
    OrvoBotUserComputerRemovedDetailSchema,
    create(OrvoBotUserComputerRemovedDetailSchema, {}),
  );
  const removal = {
    code: 'permission_denied',
    details: [
      {
        type: OrvoBotUserComputerRemovedDetailSchema.typeName,
        value: Buffer.from(detail).toString('base64'),
      },
    ],
  };
  let isRemoved = true;
  let calls = 0;
  const credentials = open({
    async fetch(input, init) {
      const isMint = typeof input === 'string' && input.endsWith('/IssueOrvoBotUserComputerCredential');
      if (!isMint) return fetch(input, init);
      calls += 1;
      return isRemoved
        ? Response.json(removal, { status: 403 })
        : new Response(toBinary(IssueOrvoBotUserComputerCredentialResponseSchema, reply), {
            headers: { 'content-type': 'application/proto' },
          });
    },
  });
  const issue = () => credentials.issue({ rejectedAccountScopes: [] });
  // It never had this computer, so the refusal means something else.
  expect(await issue()).toBeNull();
  isRemoved = false;
  const handoff = await issue();
  expect(parseLocalExecDaemonCredential(handoff)).toMatchObject({ userComputer: { credential: 'u1' } });
  isRemoved = true;
  await issue();
  await issue();
  expect(calls).toBe(3);
});
