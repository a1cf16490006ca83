import { expect, test, vi } from 'vitest';
import { edgeChannels } from '../../../foundation/edge/declaration.ts';
import { mainRpcEdge } from '../../../contracts/host/mainEdge.ts';
import type { SourceFailure } from '../../../contracts/coordinator/sourceFailure.ts';
import { createHostCalls } from './hostCalls.ts';
import { raiseSourceFailure } from './sourceFailures.ts';

const retry = { owner: 'client', command: 'searchMedia' };
const transport = { code: 'source/transport-failure', boundary: 'host', retry };
const refused = (code: string) => ({ code, boundary: 'host', retry: null });

const replies: [string, Partial<SourceFailure>, object, string][] = [
  [
    'a cancelled call, whatever else it says',
    { code: 'cancelled', failureCode: 'send/message-too-long' },
    { code: 'source/cancelled' },
    'The call was cancelled.',
  ],
  [
    'a search that has to wait',
    { failureCode: 'search/rate-limited', retryAfterMs: 900 },
    { code: 'search/rate-limited', retry, retryAfterMs: 900 },
    'm',
  ],
  ['a refusal by name', { failureCode: 'send/message-too-long' }, refused('send/message-too-long'), 'm'],
  [
    'a refusal in the words of an older gateway',
    { message: 'auto-review/stale: too late' },
    refused('auto-review/stale'),
    'auto-review/stale',
  ],
  [
    'a box that may not be used',
    { failureMetadata: { kind: 'box-blocked', reason: 'r', display: { title: 't', detail: 'd' } } },
    { ...refused('box/blocked'), display: { title: 't', detail: 'd' } },
    'c: m',
  ],
  [
    'a sleeping box',
    { transportKind: 'pod_hibernated' },
    { ...transport, transportKind: 'pod_hibernated' },
    'c: m',
  ],
  ['a refusal that this version does not know', { failureCode: 'new/code' }, transport, 'c: m'],
];

test.each(replies)('the failure raised for %s', (_, reply, failure, message) => {
  const raise = () => raiseSourceFailure('searchMedia', { code: 'c', message: 'm', ...reply });
  expect(raise).toThrow(expect.objectContaining({ message, failure: expect.objectContaining(failure) }));
});

test('the host is called by the names that it serves, and its refusals say what screens need', async () => {
  const invoke = vi.fn(async () => ({
    ok: false,
    failure: { code: 'team-pick/refused', detail: 'not-a-member' },
  }));
  const calls = createHostCalls({ invoke, on: () => () => {} });
  await expect(calls.minimizeWindow()).rejects.toMatchObject({
    message: 'not-a-member',
    failure: { code: 'team-pick/refused', retry: null, tambTeamPickRefusal: { reason: 'not-a-member' } },
  });
  expect(invoke).toHaveBeenCalledWith(edgeChannels(mainRpcEdge.edge).call('minimizeWindow'), {});
});
