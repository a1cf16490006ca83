import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { CoordinatorLegs } from '../../../contracts/coordinator/methodTable.ts';
import {
  type AccountScope,
  accountScopeOfPrincipal,
} from '../../../foundation/model/accounts/accountScope.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { createTrackedDesktopSettingsStore } from '../../../main-core/settings/trackedSettingsStore.ts';
import { AccountChangedFailure } from '../../accounts/backend/accountClients.ts';
import type { Machine } from '../../../contracts/host/machines.ts';
import { createHostSettingsSync } from './hostSettingsSync.ts';

const ada = accountScopeOfPrincipal({ principal: 'ada' });
const bob = accountScopeOfPrincipal({ principal: 'bob' });

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'settings-sync-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

function open(box: Record<string, unknown>, machines: Partial<Machine>[] | null = []) {
  const settings = createTrackedDesktopSettingsStore(join(folder, 'settings.json'), { log() {} });
  settings.scopeToAccount(ada);
  const world = {
    box,
    scope: ada as AccountScope | undefined,
    onRead() {},
    onWrite() {},
    whileListing() {},
  };
  const writes: Record<string, unknown>[] = [];
  const legs = {
    async getHostSettings() {
      await Promise.resolve();
      world.onRead();
      return world.box;
    },
    async setHostSettings(patch: Record<string, unknown>) {
      writes.push(patch);
      world.box = { ...world.box, ...patch };
      world.onWrite();
      return world.box;
    },
  } as unknown as CoordinatorLegs;
  const results: { failedSteps: string[] }[] = [];
  const sync = createHostSettingsSync({
    legs: { legs, backgroundLegs: legs, hasLiveSession: () => true, whenLiveSession: async () => {} },
    settings,
    boxAccountScope: () => world.scope,
    getMachineId: async () => 'here',
    async readMachines() {
      world.whileListing();
      return machines && { machines: machines as Machine[], currentMachineRemoved: false };
    },
    onCurrentMachinePermissionAdopted() {},
    syncWindowFocused: () => Promise.reject(new Error('no window')),
    onResynced: (result) => void results.push(result),
    clock: createManualClock(),
  });
  return { settings, world, writes, sync, results };
}

const instructions = { mine: 'local', both: 'local' };
test('the box’s settings win over this computer’s, and the box gets those that it lacked', async () => {
  const { settings, world, writes, sync, results } = open({
    mcpCustomInstructionsAccountScope: ada,
    mcpCustomInstructionsByServerId: { both: 'box', theirs: 'box', broken: 7 },
    mcpDisabledToolsByServerId: { both: ['b'] },
  });
  settings.setMcpCustomInstructionsByServerId(instructions);
  settings.setMcpDisabledToolsByServerId({ both: ['a'] });
  // The user changes an instruction while the box is being updated.
  world.onWrite = () => {
    settings.setMcpCustomInstructionsByServerId({ both: 'local', later: 'user' });
    world.onWrite = () => {};
  };
  await sync.resync();
  expect(writes[0]).toMatchObject({
    mcpCustomInstructionsByServerId: { mine: 'local', both: 'box', theirs: 'box' },
    mcpDisabledToolsByServerId: { both: ['a', 'b'] },
  });
  const after = { both: 'box', theirs: 'box', later: 'user' };
  expect(settings.getMcpCustomInstructionsByServerId()).toEqual(after);
  expect(world.box.mcpCustomInstructionsByServerId).toEqual(after);
  expect(settings.getMcpDisabledToolsByServerId()).toEqual({ both: ['a', 'b'] });
  expect(results).toMatchObject([{ failedSteps: ['window_focus'] }]);
});

test('changes made on both sides while the box was unreachable are merged', async () => {
  const { settings, world, sync } = open({ mcpCustomInstructionsAccountScope: ada });
  const scope = (add: 'blocked' | 'always_allow') => ({ 'mcp:7': { tools: { add } } });
  settings.setMcpCustomInstructionsByServerId({ 7: 'old', 8: 'old', 9: 'old' });
  settings.setMcpDisabledToolsByServerId({ 7: ['add', 'divide'], 8: ['send'] });
  settings.setToolPermissions({ scopes: scope('blocked') });
  await sync.resync();

  // Changes here, and on the user's other computer.
  settings.setMcpCustomInstructionsByServerId({ 7: 'new', 9: 'old' });
  settings.setMcpDisabledToolsByServerId({ 7: ['divide'], 8: ['send'] });
  settings.setToolPermissions({ scopes: scope('always_allow') });
  Object.assign(world.box, {
    mcpCustomInstructionsByServerId: { 7: 'old', 8: 'old' },
    mcpDisabledToolsByServerId: { 7: ['add', 'divide', 'multiply'] },
  });
  await sync.resync();
  const disabled = { 7: ['divide', 'multiply'] };
  expect(world.box).toMatchObject({ toolPermissions: { scopes: scope('always_allow') } });
  expect(world.box.mcpDisabledToolsByServerId).toEqual(disabled);
  expect(settings.getMcpDisabledToolsByServerId()).toEqual(disabled);
  expect(world.box.mcpCustomInstructionsByServerId).toEqual({ 7: 'new' });
  expect(settings.getMcpCustomInstructionsByServerId()).toEqual({ 7: 'new' });
});

test('a tool stays blocked if its rule reaches the box during a read that returns the old settings', async () => {
  const { settings, world, sync } = open({ mcpCustomInstructionsAccountScope: ada });
  await sync.resync();
  const disabledTools = { 7: ['add'] };
  world.onRead = () => {
    settings.setMcpDisabledToolsByServerId(disabledTools);
    settings.setMcpSettingsInBox({ instructions: {}, disabledTools, scopes: {} });
  };
  await sync.resync();
  expect(settings.getMcpDisabledToolsByServerId()).toEqual(disabledTools);
  expect(world.box.mcpDisabledToolsByServerId).toEqual(disabledTools);
});

test('another account’s settings in the box are replaced, and never taken over', async () => {
  const { settings, world, sync } = open({
    mcpCustomInstructionsAccountScope: bob,
    mcpCustomInstructionsByServerId: { secret: 'Bob’s' },
  });
  settings.setMcpCustomInstructionsByServerId(instructions);
  await sync.resync();
  expect(world.box).toMatchObject({
    mcpCustomInstructionsAccountScope: ada,
    mcpCustomInstructionsByServerId: instructions,
  });
  expect(settings.getMcpCustomInstructionsByServerId()).toEqual(instructions);
});

test('nothing is written for one account into the box of another', async () => {
  const { settings, world, writes, sync } = open({}, [{ machineId: 'here' }]);
  await expect(sync.push({ messagesEnabled: true }, { expectedAccountScope: bob })).rejects.toThrow(
    AccountChangedFailure,
  );
  expect(await sync.push({ messagesEnabled: true }, { isCurrent: () => false })).toBeNull();
  settings.setMcpCustomInstructionsByServerId(instructions);
  // Bob signs in while Ada's box is being asked.
  world.onRead = () => {
    world.scope = bob;
    settings.scopeToAccount(bob);
  };
  await sync.resync();
  expect(writes).toEqual([]);
});

test('the box gets each computer’s permission, capped by the ceiling, and only when it has changed', async () => {
  const machines: Partial<Machine>[] = [
    { machineId: 'here', localToolPermission: 'always' },
    { machineId: 'phone' },
  ];
  const { settings, world, writes, sync } = open({ localToolPermissionByMachineId: {} }, machines);
  settings.setLocalToolPermissionCeiling('ask');
  await sync.resyncLocalToolPermissions();
  expect(settings.getLocalToolPermissionChoice()).toBe('always');
  expect(writes).toEqual([{ localToolPermissionByMachineId: { here: 'ask', phone: 'ask' } }]);
  await sync.resyncLocalToolPermissions();
  expect(writes).toHaveLength(1);

  // The user chooses "never" while the list is being read, and that choice is sent separately.
  world.whileListing = () => settings.setLocalToolPermission('never');
  machines[1]!.localToolPermission = 'never';
  await sync.resyncLocalToolPermissions();
  expect(settings.getLocalToolPermissionChoice()).toBe('never');
  expect(writes[1]).toEqual({ localToolPermissionByMachineId: { phone: 'never' } });

  world.box = {};
  machines[1]!.localToolPermission = 'ask';
  await sync.resyncLocalToolPermissions();
  expect(writes[2]).toEqual({ localToolPermission: 'ask', localToolPermissionMachineId: 'phone' });
});

test('a new box hears what was forbidden here, also for an account that keeps no list of computers', async () => {
  const { settings, writes, sync } = open({ localToolPermissionByMachineId: {} }, null);
  settings.setLocalToolPermission('never');
  await sync.resync();
  expect(writes).toContainEqual({ localToolPermissionByMachineId: { here: 'never' } });
});
