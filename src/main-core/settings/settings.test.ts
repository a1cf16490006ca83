import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AccountScope } from '../../foundation/model/accounts/accountScope.ts';
import { skipRefusedSettingsWrite, TambSettingsUnreadableError } from './unreadableSettings.ts';
import { createTrackedDesktopSettingsStore, type SettingsReactions } from './trackedSettingsStore.ts';

let folder: string;
let path: string;
const log = vi.fn();
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'settings-'));
  path = join(folder, 'settings.json');
  log.mockClear();
});
afterEach(() => rmSync(folder, { recursive: true }));

const NOW = 1_700_000_000_000;
const open = (reactions: SettingsReactions = {}) =>
  createTrackedDesktopSettingsStore(path, { reactions: () => reactions, log, clock: { now: () => NOW } });
const stored = () => JSON.parse(readFileSync(path, 'utf8'));
const ada = 'ada' as AccountScope;
const bob = 'bob' as AccountScope;

test('the first change creates the settings file with all defaults, for its owner alone', () => {
  const settings = open();
  expect([settings.getThemePreference(), settings.getLocalToolPermission()]).toEqual(['system', 'ask']);
  expect(readdirSync(folder)).toEqual([]);
  settings.setThemePreference('dark');
  expect(stored()).toEqual({
    version: 1,
    mcpBoxServers: [],
    autoUpdateWhenIdle: true,
    egressTunnelEnabled: false,
    webauthnProxyEnabled: true,
    botColorInChatEnabled: false,
    messagesEnabled: false,
    messagesReadEnabled: true,
    messagesSendEnabled: true,
    macMailSendEnabled: false,
    mcpCustomInstructions: {},
    mcpCustomInstructionsByServerId: {},
    mcpDisabledToolsByServerId: {},
    accountScopes: {},
    themePreference: 'dark',
  });
  expect(statSync(path).mode & 0o777).toBe(0o600);
  expect(open().getThemePreference()).toBe('dark');
});

const HALF = '{"version":1,"theme';

test.each([
  ['half a file', () => writeFileSync(path, HALF), HALF],
  ['a later version', () => writeFileSync(path, '{"version":2}'), '{"version":2}'],
  ['a member that makes no sense', () => writeFileSync(path, '{"localToolPermission":1}'), null],
  ['a file that the system won’t read', () => mkdirSync(path), null],
])('%s is kept until a change withdraws a permission', (_, damage, bytes) => {
  damage();
  const settings = open();
  expect(settings.getThemePreference()).toBe('system');
  for (const write of [
    () => settings.setThemePreference('dark'),
    () => settings.setMessagesEnabled(true),
    () => settings.scopeToAccount(ada),
    () => settings.setLocalToolPermissionsForMachines({ one: 'never', other: 'ask' }),
  ])
    expect(write).toThrow(TambSettingsUnreadableError);
  expect(readdirSync(folder)).toEqual(['settings.json']);

  settings.setMessagesEnabled(false);
  const copies = [`settings.json.corrupt-${NOW}`, 'settings.json.last-good'];
  expect(readdirSync(folder)).toEqual(['settings.json', ...copies]);
  if (bytes) expect(readFileSync(`${path}.corrupt-${NOW}`, 'utf8')).toBe(bytes);
  settings.setThemePreference('dark');
  expect(open().getThemePreference()).toBe('dark');
});

test('a damaged file is restored to its last good state, and its bytes are kept', () => {
  const settings = open();
  settings.scopeToAccount(ada);
  settings.setThemePreference('dark');
  settings.setLocalToolPermission('never');
  const whole = readFileSync(path, 'utf8');
  writeFileSync(path, whole.slice(0, 99));
  expect([settings.getThemePreference(), settings.getActiveAccountScope()]).toEqual(['dark', ada]);
  expect(readFileSync(path, 'utf8')).toBe(whole);
  expect(readFileSync(`${path}.corrupt-${NOW}`, 'utf8')).toBe(whole.slice(0, 99));
  // Whoever removes the file wants to begin anew.
  rmSync(path);
  expect(settings.getThemePreference()).toBe('system');
});

test('while the file can’t be read, the active account is still known, and no account loses its settings', () => {
  const repaired = {
    themePreference: 'dark',
    activeAccountScope: bob,
    pinnedAgentIds: ['his'],
    accountScopes: { [ada]: { pinnedAgentIds: ['hers'], localToolPermission: 'always' } },
  };
  const later = JSON.stringify({ ...repaired, version: 2 });
  writeFileSync(path, later);
  const onLocalToolPermissionNever = vi.fn(async () => {});
  const settings = open({ onLocalToolPermissionNever });
  const generation = settings.getAccountGeneration();
  for (const [write, label] of [
    [() => settings.scopeToAccount(ada), 'scope'],
    [() => settings.setLocalToolPermission('never', { isAdopted: true }), 'adopted'],
    [() => settings.setLocalToolPermissionCeiling('ask'), 'ceiling'],
    [() => settings.setLocalEgressMode('always_off'), 'egress'],
  ] as const)
    expect(skipRefusedSettingsWrite(write, label)).toBeInstanceOf(TambSettingsUnreadableError);
  expect([settings.getActiveAccountScope(), settings.getAccountGeneration()]).toEqual([ada, generation + 1]);
  expect([settings.getLocalToolPermission(), settings.getLocalEgressMode()]).toEqual(['never', 'always_off']);
  expect(onLocalToolPermissionNever).toHaveBeenCalled();
  expect([readdirSync(folder), readFileSync(path, 'utf8')]).toEqual([['settings.json'], later]);

  writeFileSync(path, JSON.stringify(repaired));
  expect([settings.getPinnedAgentIds(), settings.getLocalToolPermission()]).toEqual([['hers'], 'always']);
  settings.setSpellCheckEnabled(false);
  expect(stored()).toMatchObject({
    themePreference: 'dark',
    activeAccountScope: ada,
    pinnedAgentIds: ['hers'],
    accountScopes: { [bob]: { pinnedAgentIds: ['his'] } },
  });
  settings.parkAccountScope();
  expect([settings.getActiveAccountScope(), settings.getHeldAccountScopes()]).toEqual([
    undefined,
    [bob, ada],
  ]);
});

test('each refusal is logged once, until the file has been readable again', () => {
  const settings = open();
  const refuse = () =>
    skipRefusedSettingsWrite(() => settings.setThemePreference('dark'), 'theme-preference');
  const refusals = () => log.mock.calls.filter(([line]) => line.includes('write refused: theme-preference'));
  writeFileSync(path, HALF);
  expect(refuse()).toBeInstanceOf(TambSettingsUnreadableError);
  refuse();
  expect(refusals()).toHaveLength(1);
  rmSync(path);
  expect(refuse()).toBeUndefined();
  rmSync(`${path}.last-good`);
  writeFileSync(path, HALF);
  refuse();
  expect(refusals()).toHaveLength(2);
});

test('accounts keep their settings apart, and the first takes over those from before the sign-in', () => {
  const settings = open();
  settings.setMcpCustomInstructionsByServerId({ mail: 'be brief' });
  settings.setPinnedAgentIds(['a', 'a']);
  settings.setThemePreference('dark');
  settings.scopeToAccount(ada);
  expect(settings.getMcpCustomInstructionsFor()).toEqual({ byServerId: { mail: 'be brief' }, byName: {} });
  settings.setLocalToolPermission('always');

  settings.scopeToAccount(bob);
  expect(settings.getMcpCustomInstructionsByServerId()).toEqual({});
  expect([settings.getPinnedAgentIds(), settings.getLocalToolPermission()]).toEqual([undefined, 'ask']);
  expect(settings.getThemePreference()).toBe('dark');
  settings.setMcpCustomInstructionsFor(ada, { byServerId: { mail: 'be kind' }, byName: {} });
  expect(settings.getMcpCustomInstructionsByServerId()).toEqual({});

  settings.parkAccountScope();
  expect(settings.getHeldAccountScopes()).toEqual([ada, bob]);
  expect(settings.getMcpCustomInstructionsFor()).toEqual({ byServerId: {}, byName: {} });
  settings.scopeToAccount(ada);
  expect(settings.getMcpCustomInstructionsByServerId()).toEqual({ mail: 'be kind' });
  expect([settings.getPinnedAgentIds(), settings.getLocalToolPermission()]).toEqual([['a'], 'always']);
  settings.clearAccountScope();
  settings.forgetAccountScope(bob);
  expect(stored()).toMatchObject({ accountScopes: {} });
});

test('only the account that has seen the onboarding counts as having seen it', () => {
  const settings = open();
  settings.setHasSeenOnboarding(true);
  settings.scopeToAccount(ada);
  expect([settings.getHasSeenOnboarding(), settings.getHasSeenOnboardingAccountScope()]).toEqual([true, ada]);
  settings.scopeToAccount(bob);
  expect([settings.getHasSeenOnboarding(), settings.getHasSeenOnboardingAccountScope()]).toEqual([
    undefined,
    undefined,
  ]);
});

test.each([
  ['{"egressTunnelEnabled":true}', true, null],
  ['{"egressTunnelEnabled":false,"botColorInChatEnabled":true}', undefined, true],
  ['{"egressTunnelEnabled":true,"egressTunnelPreference":false}', false, null],
])('choices that earlier builds stored as switches: %s', (text, tunnel, color) => {
  writeFileSync(path, text);
  const settings = open();
  expect([settings.getEgressTunnelPreference(), settings.getBotColorInChatEnabled()]).toEqual([
    tunnel,
    color,
  ]);
});

test('a team’s ceiling lowers what the user allows, and never raises it', () => {
  const settings = open();
  settings.setLocalToolPermissionsForMachines({ laptop: 'always', '': 'never' });
  settings.setLocalToolPermissionCeiling('ask');
  expect(settings.getLocalToolPermissionForMachine('laptop')).toBe('ask');
  expect(settings.getLocalToolPermissionForMachine('constructor')).toBeUndefined();
  settings.setLocalToolPermission('never');
  expect(settings.getLocalToolPermission()).toBe('never');
  for (const mode of ['always_on', 'always_off', 'member', undefined] as const) {
    settings.setLocalEgressMode(mode);
    expect(settings.getLocalEgressMode()).toBe(mode);
  }
});

test('choosing the same value again counts as a choice, but only a change has effects', async () => {
  const reactions = {
    onLocalToolPermissionNever: vi.fn(async () => {}),
    onMessagesEnabledChanged: vi.fn(async () => {}),
    onMessagesSendTurnedOff: vi.fn(async () => {
      throw new Error('nobody waits for this');
    }),
  };
  const settings = open(reactions);
  const generations = () => [settings.getWriteGeneration(), settings.getLocalToolPermissionGeneration()];
  settings.setLocalToolPermission('ask');
  settings.setLocalToolPermission('ask');
  settings.setThemePreference('system');
  settings.setThemePreference('system');
  expect(generations()).toEqual([4, 2]);
  expect(reactions.onLocalToolPermissionNever).not.toHaveBeenCalled();

  settings.setLocalToolPermissionCeiling('never');
  settings.setMessagesEnabled(true);
  settings.setMessagesCapabilities({ read: true, send: false });
  settings.setMessagesCapabilities({ read: false, send: false });
  await Promise.resolve();
  expect(reactions.onLocalToolPermissionNever).toHaveBeenCalledOnce();
  expect(reactions.onMessagesEnabledChanged.mock.calls).toEqual([[true]]);
  expect(reactions.onMessagesSendTurnedOff).toHaveBeenCalledOnce();
});

test('tool permissions keep what a later build added to them', () => {
  const added = { tools: { send: 'ask_twice' }, reads: 'always_allow', hours: 'day' };
  writeFileSync(path, JSON.stringify({ toolPermissions: { scopes: { mail: added, gone: {} } } }));
  const settings = open();
  const { scopes } = settings.getToolPermissions()!;
  expect(scopes.mail).toEqual({ tools: { send: 'needs_approval' }, reads: 'always_allow' });
  settings.setToolPermissions({ scopes: { mail: { tools: { send: 'blocked' } } } });
  expect(stored().toolPermissions).toEqual({
    scopes: { mail: { tools: { send: 'blocked' }, hours: 'day' } },
  });
  settings.setToolPermissions({ scopes: {} });
  expect(stored()).not.toHaveProperty('toolPermissions');
});

test('instructions move from a server’s name to its id', () => {
  const settings = open();
  const mail = { serverId: '7', displayName: 'Mail' };
  settings.setMcpCustomInstruction('Mail', 'be brief');
  settings.migrateMcpCustomInstructionToServerId(mail);
  settings.setMcpCustomInstruction('Mail', 'be kind');
  settings.migrateMcpCustomInstructionToServerId(mail);
  expect(settings.getRawMcpCustomInstructionByServerId('7')).toBe('be brief');
  settings.setMcpCustomInstructionByServerId({ ...mail, value: '', mirrorLegacyName: true });
  expect([
    settings.getRawMcpCustomInstructionByServerId('7'),
    settings.getRawMcpCustomInstruction('Mail'),
  ]).toEqual(['', undefined]);
});
