import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { HostSettingsPatch } from '../../../contracts/coordinator/hostSettings.ts';
import { realClock } from '../../../foundation/clock.ts';
import { accountScopeOfPrincipal } from '../../../foundation/model/accounts/accountScope.ts';
import { backendRefusal } from '../../../local-cloud/serving/faults.ts';
import { createTrackedDesktopSettingsStore } from '../../../main-core/settings/trackedSettingsStore.ts';
import type { CreateBackendClient } from '../../accounts/backend/backendClient.ts';
import { type BackendBench, openBackendBench } from '../../accounts/backend/testing/backendBench.ts';
import {
  listTambMachines,
  registerTambMachine,
  updateTambMachineLocalToolPermission,
} from '../../accounts/machines.ts';
import { createThisMachine } from '../../accounts/thisMachine.ts';
import { createOrvoBotClientSet } from '../clients/orvoBot.ts';
import { createRuntimeSettingsClient } from '../clients/runtimeSettings.ts';
import { deviceSettingHandlers } from './deviceSettingHandlers.ts';
import { createHostSettingsPushScheduler } from './pushScheduler.ts';
import { reconcileOnboardingSeen } from './reconcileOnboardingSeen.ts';
import { sidebarHandlers } from './sidebarHandlers.ts';
import { createTimeZoneChoice } from './timeZoneChoice.ts';

let bench: BackendBench;
beforeEach(async () => {
  bench = await openBackendBench();
});
afterEach(() => bench.close());

async function openUser() {
  const settings = createTrackedDesktopSettingsStore(join(bench.folder, 'settings.json'), { log() {} });
  const orvoBot = createOrvoBotClientSet({
    access: bench.access,
    photoOf: () => null,
    clock: realClock,
    language: () => 'en',
    websiteUrl: 'https://www.example.test',
  });
  const state: { box: HostSettingsPatch | null } = { box: {} };
  const box = {
    async read() {
      if (!state.box) throw new Error('asleep');
      return state.box as Record<string, unknown>;
    },
    push: async (change: HostSettingsPatch) =>
      state.box && ((state.box = { ...state.box, ...change }) as Record<string, unknown>),
  };
  const signIn = async (email: string) => {
    const slot = await bench.signIn(email);
    settings.scopeToAccount(accountScopeOfPrincipal({ principal: slot }));
    return slot;
  };
  return { settings, orvoBot, state, box, signIn, accountSlot: await signIn('ada@example.test') };
}

const sections = [{ id: 'work', name: 'Work', agentIds: ['bot-box'] }];
const everything = [...sections, { id: '__agents__', name: 'Bots', agentIds: [] }];

test('sidebar sections are stored with the backend, or in the box if the backend doesn’t support them', async () => {
  const { settings, orvoBot, state, box, signIn, accountSlot } = await openUser();
  const sidebar = sidebarHandlers({ ...orvoBot, box, settings, clock: realClock });
  expect(await sidebar.getHostSidebarSections({ accountSlot })).toBe(null);
  expect(await sidebar.setHostSidebarSections({ sections, accountSlot })).toEqual(everything);
  state.box = null;
  expect(await sidebar.getHostSidebarSections({ accountSlot })).toEqual(everything);
  expect(await sidebar.setHostPinnedAgents({ pinnedAgentIds: ['bot-box'] })).toBe(null);

  // A page that still shows Ada must neither see nor change what is Bob's.
  const bobSlot = await signIn('bob@example.test');
  await expect(sidebar.getHostSidebarSections({ accountSlot })).rejects.toThrow('account changed');
  await expect(sidebar.setHostSidebarSections({ sections: [], accountSlot })).rejects.toThrow(
    'account changed',
  );
  await expect(sidebar.getHostSidebarSections({ accountSlot: bobSlot })).rejects.toThrow('can’t be read');

  state.box = {};
  await bench.cloud.control.setFault({
    call: 'UpdateOrvoBotUserRuntimeSettings',
    does: backendRefusal('unimplemented'),
  });
  await sidebar.setHostSidebarSections({ sections, accountSlot: bobSlot });
  expect(await sidebar.getHostSidebarSections({ accountSlot: bobSlot })).toEqual(everything);
});

test('the last sidebar section can be removed, although the backend then returns no list', async () => {
  const service = { updateOrvoBotUserRuntimeSettings: async () => ({ settings: {} }) };
  const createService = (() => service) as unknown as CreateBackendClient;
  const client = createRuntimeSettingsClient({ access: bench.access, createService });
  const accountScope = accountScopeOfPrincipal({ principal: 'ada' });
  expect(await client.writeSidebarSections({ accountScope, sections: [], base: everything })).toEqual([]);
  await expect(client.writeSidebarSections({ accountScope, sections, base: null })).rejects.toThrow(
    'sections',
  );
});

test.each([
  // What this computer says, what the backend says, the result, and what both say afterwards.
  [true, true, true, true, true],
  [true, false, true, true, true],
  [null, true, true, true, true],
  [null, false, false, null, false],
])('syncs onboarding: here %s, elsewhere %s', async (here, elsewhere, seen, hereAfter, elsewhereAfter) => {
  const { settings, orvoBot } = await openUser();
  const accountScope = settings.getActiveAccountScope()!;
  await orvoBot.runtimeSettings.writeHasSeenOnboarding({ accountScope, seen: elsewhere });
  let device = here;
  const onboarding = reconcileOnboardingSeen({
    device: {
      reconcile: async () => device,
      async apply(value) {
        device = value;
        return { status: 'unreachable' };
      },
    },
    server: orvoBot.runtimeSettings,
    settings,
    deviceSeenBelongsTo: (scope) => scope === accountScope,
    reportFailure(...failure) {
      throw new Error(failure.join(' '));
    },
  });
  const reading = await onboarding.read();
  await reading.settled;
  expect([reading.seen, device]).toEqual([seen, hereAfter]);
  expect(await orvoBot.runtimeSettings.readHasSeenOnboarding({ accountScope })).toBe(elsewhereAfter);
});

test('a time zone chosen elsewhere is taken over, unless the user chooses here meanwhile', async () => {
  const { settings, state, box } = await openUser();
  const answer = Promise.withResolvers<{ userTimeZoneOverride: string }>();
  const told: unknown[] = [];
  const choice = createTimeZoneChoice({
    settings,
    box,
    mcpSettings: { read: () => answer.promise },
    onChanged: ({ override }) => told.push(override),
  });
  const reconciled = choice.reconcile();
  await choice.choose('Europe/Lisbon');
  answer.resolve({ userTimeZoneOverride: 'Asia/Tokyo' });
  await reconciled;
  expect([choice.read().override, state.box?.userTimeZoneOverride]).toEqual([
    'Europe/Lisbon',
    'Europe/Lisbon',
  ]);
  await choice.reconcile();
  expect([choice.read().override, state.box?.userTimeZoneOverride]).toEqual(['Asia/Tokyo', 'Asia/Tokyo']);
  await choice.choose(null);
  expect([choice.read().override, state.box?.userTimeZoneOverride]).toEqual([null, '']);
  expect(told).toEqual([null, 'Europe/Lisbon', 'Europe/Lisbon', 'Asia/Tokyo', null]);
});

test('a time zone chosen while the box is unreachable reaches it later, and wins over the backend’s', async () => {
  const { settings, state, box } = await openUser();
  let onServer: string | null = null;
  let isReachable = true;
  const start = () =>
    createTimeZoneChoice({
      settings,
      box,
      mcpSettings: {
        async read() {
          if (!isReachable) throw new Error('offline');
          return { userTimeZoneOverride: onServer };
        },
      },
      onChanged() {},
    });
  const first = start();
  await first.reconcile();
  await first.choose('Asia/Tokyo');
  await expect.poll(() => state.box?.userTimeZoneOverride).toBe('Asia/Tokyo');
  onServer = 'Asia/Tokyo';
  state.box = null;
  isReachable = false;
  await first.choose('Europe/Lisbon');

  const second = start();
  await second.reconcile();
  isReachable = true;
  await second.reconcile();
  expect(second.read().override).toBe('Europe/Lisbon');
  state.box = {};
  await second.noteBoxReached();
  expect(state.box).toMatchObject({ userTimeZoneOverride: 'Europe/Lisbon' });

  // On another computer, the user chooses twice while the box is out of reach, and then goes back to the detected one.
  state.box = null;
  for (const timeZone of ['Europe/Paris', 'America/Lima', '']) {
    onServer = timeZone;
    await second.reconcile();
    expect(second.read().override ?? '').toBe(timeZone);
  }
});

test('each account has its own time zone, and pages hear of it when the account changes', async () => {
  const { settings, state, box, signIn } = await openUser();
  const told: unknown[] = [];
  const choice = createTimeZoneChoice({
    settings,
    box,
    mcpSettings: { read: async () => ({ userTimeZoneOverride: null }) },
    onChanged: ({ override }) => told.push(override),
  });
  await choice.choose('Asia/Tokyo');
  for (const email of ['bob@example.test', 'ada@example.test']) {
    await signIn(email);
    await choice.reconcile();
    told.push(state.box?.userTimeZoneOverride);
  }
  expect(told).toEqual(['Asia/Tokyo', null, '', 'Asia/Tokyo', 'Asia/Tokyo']);
});

test('a stricter permission applies at once, and any other once the account’s list of computers has it', async () => {
  const { settings, accountSlot } = await openUser();
  const { access } = bench;
  await registerTambMachine(access, { accountSlot, label: 'Desk', localToolPermission: 'always' });
  const getMachines = () => listTambMachines(access, { accountSlot });
  const unused = () => expect.unreachable();
  let beforeUpdate = async (_permission: string) => {};
  const toBox: unknown[] = [];
  let isBoxUp = false;
  const waitOf = (elapsed: Promise<void>) => ({ schedule: () => ({ delayMs: 0, elapsed, dispose() {} }) });
  const scheduler = createHostSettingsPushScheduler({
    boxAccountScope: settings.getActiveAccountScope,
    replayWait: waitOf(new Promise(() => {})),
    async syncHostSettingsToBox(patch) {
      if (isBoxUp) toBox.push(patch.localToolPermission);
      return isBoxUp ? { ...patch } : null;
    },
  });
  const { setLocalToolPermission } = deviceSettingHandlers({
    settings,
    getMachineId: access.getMachineId,
    machines: {
      getMachines,
      async updateMachineLocalToolPermission({ machineId, localToolPermission }) {
        await beforeUpdate(localToolPermission);
        return updateTambMachineLocalToolPermission(access, { accountSlot, machineId, localToolPermission });
      },
      updateCurrentMachineMessagesEnabled: unused,
    },
    scheduler,
    boxAccountScope: settings.getActiveAccountScope,
    wait: waitOf(Promise.resolve()),
    syncHostSettingsToBox: unused,
    claimMessagesEnabledMirror: unused,
    emitWebauthnProxyChanged: unused,
    hasMessages: false,
  });
  const hereAndListed = async () => [
    settings.getLocalToolPermission(),
    (await getMachines()).machines[0]?.localToolPermission,
  ];

  // The box, which has yet to hear of "always", is reached while "never" is on its way to the list.
  await setLocalToolPermission({ permission: 'always' });
  beforeUpdate = async () => {
    isBoxUp = true;
    scheduler.replayForActiveAccount();
  };
  const call = 'UpdateTambMachineLocalToolPermission';
  await bench.cloud.control.setFault({ call, times: 2, does: backendRefusal('failed_precondition') });
  expect(await setLocalToolPermission({ permission: 'never' })).toBe('never');
  await expect(setLocalToolPermission({ permission: 'always' })).rejects.toThrow();
  expect([...(await hereAndListed()), ...toBox]).toEqual(['never', 'always', 'never', 'never']);
  for (const permission of ['never', 'always'] as const) {
    expect(await setLocalToolPermission({ permission })).toBe(permission);
    expect(await hereAndListed()).toEqual([permission, permission]);
  }

  // The list has "always", though the user hears that it couldn't be saved.
  await setLocalToolPermission({ permission: 'ask' });
  await bench.cloud.control.setFault({ call, times: 1, does: { kind: 'lose-reply' } });
  await expect(setLocalToolPermission({ permission: 'always' })).rejects.toThrow();
  expect(await hereAndListed()).toEqual(['ask', 'always']);
  const read = () =>
    createThisMachine({ access, settings, onPermissionAdopted() {} }).readMachines(accountSlot);
  await read();
  expect(await hereAndListed()).toEqual(['ask', 'ask']);

  // The list never got this choice, so an "always" found there later was chosen on another computer.
  const unread = { call: 'ListTambMachines', times: 1, does: backendRefusal('failed_precondition') };
  await bench.cloud.control.setFault(unread);
  await expect(setLocalToolPermission({ permission: 'always' })).rejects.toThrow();
  const machineId = await access.getMachineId();
  await updateTambMachineLocalToolPermission(access, {
    ...{ accountSlot, machineId },
    localToolPermission: 'always',
  });
  await read();
  expect(await hereAndListed()).toEqual(['always', 'always']);
  await setLocalToolPermission({ permission: 'ask' });

  // "Never" is chosen while an "always" is on its way to the list.
  for (const named of [{}, { machineId }]) {
    let later: Promise<unknown> | undefined;
    let heldMeanwhile: string | undefined;
    beforeUpdate = async (permission) => {
      if (permission === 'always') later = setLocalToolPermission({ permission: 'never', ...named });
      else heldMeanwhile = settings.getLocalToolPermission();
    };
    expect(await setLocalToolPermission({ permission: 'always', ...named })).toBe('never');
    await later;
    expect([heldMeanwhile, ...(await hereAndListed())]).toEqual(['never', 'never', 'never']);
  }
});
