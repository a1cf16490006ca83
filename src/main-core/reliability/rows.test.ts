import { expect, test } from 'vitest';
import { parseSkevReliabilityRow, reliabilityRowOf, rowMetadataOf } from './rows.ts';
import type { SkevReliabilitySignal } from './signals.ts';

const context = {
  sessionId: 'session-1',
  identity: {
    app: 'orvo-bot-desktop',
    appVersion: '1.2.3',
    track: 'stable',
    platform: 'linux',
    arch: 'x64',
    installId: 'install-1',
  },
  gpuCompositing: 'enabled',
  rowId: 'row-1',
} as const;
const event: SkevReliabilitySignal = {
  kind: 'entrypoint_error',
  entrypoint: 'settings/usage',
  surface: 'overlay',
  phase: 'render',
  errorClass: 'type_error',
};

test('a row can be parsed back, and takes its level from its reason', () => {
  const start: SkevReliabilitySignal = { kind: 'startup', outcome: 'partial', phases: { window: 12 } };
  const row = reliabilityRowOf(start, context, 5);
  expect(row?.level).toBe('warn');
  expect(parseSkevReliabilityRow(row?.metadata ?? {}, 5)).toMatchObject({
    ok: true,
    event: start,
    ...context,
  });
});

test.each([
  ['missing_field', { skev_session_id: undefined }],
  ['bad_app_id', { skev_app: 'My App' }],
  ['bad_signal', { skev_signal: 'gossip' }],
  ['bad_enum', { track: 'beta' }],
  ['bad_id', { skev_install_id: 'Ann’s laptop' }],
  ['bad_id', { entrypoint: 'chat/Ann’s diary' }],
  ['missing_field', { errorClass: undefined }],
  ['bad_enum', { errorClass: 'Error: no such file /home/ann' }],
  ['bad_enum', { phase_ms_gossip: '1' }],
  ['bad_number', { phase_ms_window: '-1' }],
])('a row is refused as %s', (reason, change) => {
  expect(parseSkevReliabilityRow({ ...rowMetadataOf(event, context), ...change }, 5)).toMatchObject({
    ok: false,
    reason,
  });
});

test('a row leaves out unknown fields, and is refused with an invalid time', () => {
  const told = { ...event, note: 'Ann’s diary' };
  expect(JSON.stringify(reliabilityRowOf(told, context, 5))).not.toContain('diary');
  expect(parseSkevReliabilityRow(rowMetadataOf(event, context), 0.5)).toMatchObject({ reason: 'bad_number' });
});
