import { expect, test } from 'vitest';
import { upgradeSecretRequestTarget } from './secretRequestTarget.ts';
import { isSetupSlotAwaiting } from './teamSharedSetup.ts';
import { readTranscriptEntry } from './transcriptEntry.ts';

test.each([
  [{ id: '', kind: 'notice', text: 'a' }, false],
  [{ kind: 'send-message', message: null }, false],
  [{ kind: 'send-message', message: { type: 'text' } }, false],
  [{ kind: 'send-message', message: { type: 'widget' } }, true],
  [{ kind: 'feedback', requestId: 'r', type: 'meeting' }, false],
  [{ kind: 'feedback', requestId: 'r' }, true],
  [{ kind: 'event', event: {} }, false],
  [{ kind: 'hologram' }, true],
  [{}, false],
])('%j is an entry: %s', (fields, isValid) =>
  expect(readTranscriptEntry({ id: 'a', ...fields }) !== null).toBe(isValid),
);

test('an older secret target is upgraded only once', () => {
  const requestOf = (target: object) => ({
    kind: 'send-message',
    message: { type: 'secret-request', secretRequest: { label: 'Key', target } },
  });
  const target = { kind: 'box-env', name: 'DISCORD_TOKEN' };
  const upgraded = upgradeSecretRequestTarget(requestOf(target));
  expect(upgraded).toEqual(requestOf({ ...target, platform: 'discord', field: 'token' }));
  expect(upgradeSecretRequestTarget(upgraded)).toBe(upgraded);
});

test('proposed routines wait for the user only if there are any', () => {
  const slot = { kind: 'automations', status: 'proposed' };
  expect([[], [{}]].map((automations) => isSetupSlotAwaiting({ ...slot, automations }))).toEqual([
    false,
    true,
  ]);
});
