import { Code, ConnectError } from '@connectrpc/connect';
import { expect, test } from 'vitest';
import { AccessRefusedError } from '../../accounts/backend/connectErrors.ts';
import { BoxRefusedError, ClientPausedError } from './boxRefusal.ts';
import { createBoxConnectionBroadcaster } from './connectionBroadcaster.ts';
import type { BoxConnector } from './connector.ts';

const blocked = { kind: 'box-blocked', reason: 'billing', display: null } as const;

test.each([
  ['an unreachable backend', new TypeError('fetch failed', { cause: { code: 'ECONNREFUSED' } }), 'stays'],
  ['a backend that fails', new ConnectError('', Code.Unavailable), 'stays'],
  ['a rate limit', new ConnectError('', Code.ResourceExhausted), 'stays'],
  ['a time-out', new ConnectError('', Code.DeadlineExceeded), 'stays'],
  ['the app’s own pause', new ClientPausedError(), 'stays'],
  ['an account without access', new AccessRefusedError('No.'), 'goes'],
  ['a blocked box', new BoxRefusedError('No.', blocked), 'goes'],
])('after %s, the last connection to the box is kept only if it may still work', async (_, failure, fate) => {
  const broadcaster = createBoxConnectionBroadcaster();
  const told: unknown[] = [];
  broadcaster.attach((descriptor) => told.push(descriptor));
  const connector = broadcaster.wrap({ connect: () => Promise.reject(failure) } as unknown as BoxConnector);
  await expect(connector.connect()).rejects.toBe(failure);
  expect(told).toEqual(fate === 'goes' ? [null] : []);
});
