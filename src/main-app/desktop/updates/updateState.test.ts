import { expect, test } from 'vitest';
import { type HostUpdateState, nextUpdateState, type UpdateEvent } from './updateState.ts';

const staged = { version: '2.0.0', stagedAtMs: 0, path: null };
const ready = { type: 'ready', staged } as const;
const idle = { type: 'idle' } as const;
const disabled = { type: 'disabled', reason: 'lab-build' } as const;
const newer: UpdateEvent[] = [
  { type: 'check-began' },
  { type: 'found', version: '3.0.0' },
  { type: 'downloading', version: '3.0.0', progress: null },
  { type: 'staging', version: '3.0.0' },
];

test.each<[string, UpdateEvent[], HostUpdateState]>([
  ['the next one can’t be had', [...newer, { type: 'check-ended' }], ready],
  [
    'the system’s updater has had the next one',
    [...newer, { type: 'taken-over' }, { type: 'check-ended' }],
    idle,
  ],
  [
    'it was refused, and can’t be staged again',
    [{ type: 'staging', version: '2.0.0' }, { type: 'check-ended' }],
    idle,
  ],
  ['the feed takes it back', [{ type: 'check-began' }, { type: 'withdrawn' }, { type: 'check-ended' }], idle],
  [
    'updates are turned off while the next one comes',
    [...newer, disabled, { type: 'staged', build: staged }],
    disabled,
  ],
])('what is left of a staged build when %s', (_, events, after) => {
  expect(events.reduce(nextUpdateState, ready)).toEqual(after);
});
