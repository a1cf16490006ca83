import { expect, test, vi } from 'vitest';
import type { McpAuthenticateResult } from '../../../contracts/host/connectors.ts';
import { settleSuitePick } from './settleSuitePick.ts';
import { isSuiteOn } from './suiteGates.ts';
import { suiteMemberLabel, suiteOutcomeRows } from './suiteOutcome.ts';

const selection = { suiteId: 'google_workspace' as const, memberPluginIds: ['1', '2'] };
const target = { server: { id: 's', name: 's', pluginId: '1' }, accountKey: 'work', forceReauth: false };
const started = (authorizationUrl: string) =>
  ({ status: 'started', serverName: 's', authorizationUrl, authorizationUrlLifetimeMs: 60_000 }) as const;
const first = started('https://one.example');
const note = { serverId: 's', accountKey: 'work', tappedPluginId: '1', selection };

test.each<[McpAuthenticateResult | null, unknown]>([
  [started('https://all.example'), { went: 'second', started: note }],
  [
    { status: 'already-authenticated', serverName: 's' },
    { went: 'second', connected: note, cancelled: first.authorizationUrl },
  ],
  [{ status: 'not-configured', serverName: 's' }, { went: 'first' }],
  [null, { went: 'first' }],
])('which sign-in counts when the one from the sheet ended as %o', (second, expected) => {
  const calls: Record<string, unknown> = {};
  const commands = {
    noteStarted: (started: unknown) => void Object.assign(calls, { started }),
    noteConnected: (connected: unknown) => void Object.assign(calls, { connected }),
    cancelSignIn: vi.fn(async (cancelled: string) => void Object.assign(calls, { cancelled })),
  };
  const result = settleSuitePick(commands, target, first, second ? { selection, result: second } : undefined);
  expect({ went: result === first ? 'first' : 'second', ...calls }).toEqual(expected);
});

test('each app’s result comes from the host, or else from the list of servers', () => {
  expect(suiteMemberLabel({ outcome: 'connected', coverage: 'partial' })).toBe('connected_partly');
  const outcome = { source: 'servers' as const, tappedPluginId: '1', memberPluginIds: ['1', '2'] };
  const labels = (listing?: Parameters<typeof suiteOutcomeRows>[1]) =>
    suiteOutcomeRows(outcome, listing).map(({ label }) => label);
  expect([labels(), labels({ servers: [] })]).toEqual([
    ['connected', 'checking'],
    ['connected', 'not_connected'],
  ]);
});

test.each([
  ['Google Drive', ['tamb_connector_suites', 'tamb_google_suite'], true],
  ['Google Drive', ['tamb_connector_suites', 'tamb_microsoft_suite'], false],
  ['Microsoft Outlook', ['tamb_connector_suites', 'tamb_microsoft_suite'], true],
  ['Microsoft Outlook', ['tamb_connector_suites', 'tamb_microsoft_work_default'], true],
  ['Microsoft Outlook', ['tamb_microsoft_suite', 'tamb_microsoft_work_default'], false],
  ['Microsoft Outlook', ['tamb_connector_suites', 'tamb_google_suite'], false],
])('the sign-in to %s with the gates %j offers more apps: %s', (name, gates, isOffered) => {
  const experiments = { isGateOn: (gate: string) => gates.includes(gate), logGateExposure() {} };
  expect(isSuiteOn({ name }, experiments)).toBe(isOffered);
});
