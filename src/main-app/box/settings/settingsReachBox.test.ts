import { Code, ConnectError } from '@connectrpc/connect';
import { expect, onTestFinished, test } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import type { ToolPermissions } from '../../../foundation/model/connectors/toolPermissions.ts';
import { createRetryPolicy } from '../../../foundation/timing/retry.ts';
import { onboardingSeenField } from '../../accounts/box-settings/onboardingSeenField.ts';
import { createSelectedTeamPush } from '../../accounts/selected-team/pushSelectedTeam.ts';
import { FIELD_PUSH_WAITS } from '../../bot-services/synced-settings/confirmedFieldPush.ts';
import { deviceSettingHandlers } from '../../bot-services/synced-settings/deviceSettingHandlers.ts';
import { createHostSettingsPushScheduler } from '../../bot-services/synced-settings/pushScheduler.ts';
import { reviewInstructionHandlers } from '../../bot-services/synced-settings/reviewInstructionHandlers.ts';
import { sidebarHandlers } from '../../bot-services/synced-settings/sidebarHandlers.ts';
import { createTimeZoneChoice } from '../../bot-services/synced-settings/timeZoneChoice.ts';
import { openBoxBench } from '../testing/boxBench.ts';

const machines = [
  {
    machineId: 'laptop',
    label: 'Laptop',
    isCurrent: false,
    kind: 'desktop' as const,
    localToolPermission: 'always' as const,
    messagesEnabled: false,
    connected: true,
  },
];
const toolPermissions: ToolPermissions = {
  scopes: { mail: { tools: { send: 'blocked' }, reads: 'always_allow', writes: 'needs_approval' } },
};
const instructions = {
  isEnabled: true,
  allowInstructions: ['Read'],
  blockInstructions: ['Pay'],
  approvalMode: 'read_only' as const,
};
const sections = [{ id: 'work', name: 'Work', agentIds: ['bot-box'] }];

test('all settings that the host writes to the box arrive there complete', async () => {
  const bench = await openBoxBench({
    readMachines: async () => ({ machines, currentMachineRemoved: false }),
  });
  onTestFinished(bench.close);
  const { settings, hostSettings, accountScope } = await bench.start();
  await bench.signIn('ada@example.test');
  await expect.poll(accountScope).toBeDefined();
  const scope = accountScope()!;
  const writes = async () =>
    (await bench.cloud.control.calls({ call: 'setHostSettings' })).map(({ body }) => Object(body));
  const arrived = async (): Promise<Record<string, unknown>> => Object.assign({}, ...(await writes()));

  const toBox = { boxAccountScope: accountScope, syncHostSettingsToBox: hostSettings.push };
  const wait = createRetryPolicy({ ...FIELD_PUSH_WAITS, clock: realClock });
  const scheduler = createHostSettingsPushScheduler({ ...toBox, replayWait: wait });
  const { getMachineId } = bench.access;
  const device = deviceSettingHandlers({
    ...toBox,
    settings,
    scheduler,
    getMachineId,
    machines: {
      getMachines: async () => ({ machines, currentMachineRemoved: false }),
      updateMachineLocalToolPermission: () => expect.unreachable(),
      updateCurrentMachineMessagesEnabled: async ({ messagesEnabled }) => messagesEnabled,
    },
    claimMessagesEnabledMirror: () => () => true,
    emitWebauthnProxyChanged() {},
    hasMessages: true,
    wait,
  });
  await device.setLocalToolPermission({ permission: 'never' });
  // If the box didn't confirm the permission, it would be sent again and again while the user waits.
  expect((await writes()).filter((patch) => 'localToolPermission' in patch)).toHaveLength(1);
  await device.setWebauthnProxyEnabled({ enabled: false });
  await device.updateCurrentMachineMessagesEnabled({ messagesEnabled: true });

  const sidebar = sidebarHandlers({
    box: hostSettings,
    settings,
    clock: realClock,
    runtimeSettings: {
      writeSidebarSections: () => Promise.reject(new ConnectError('Older', Code.Unimplemented)),
    } as never,
  });
  await sidebar.setHostPinnedAgents({ pinnedAgentIds: ['bot-box'] });
  await sidebar.setHostSidebarSections({ sections, accountSlot: null });

  const server = { read: async () => null, write: async () => instructions };
  const review = reviewInstructionHandlers({ settings, scheduler, wait, server });
  await review.setAutoReviewInstructions({ instructions });
  const mcpSettings = { read: async () => ({ userTimeZoneOverride: null }) };
  const timeZone = createTimeZoneChoice({ settings, box: hostSettings, mcpSettings, onChanged() {} });
  await timeZone.choose('Asia/Tokyo');
  await createSelectedTeamPush(hostSettings.push)({
    getSelectedTeamSnapshot: async () => ({ kind: 'replace', teamId: 7, accountScope: scope }),
  });
  const { onboardingSeen } = onboardingSeenField({
    ...toBox,
    settings,
    readHostSettings: () => hostSettings.read('background'),
    telemetry: { record() {} },
  });
  await onboardingSeen.apply(true);

  settings.setMcpCustomInstructionsByServerId({ mail: 'Be brief' });
  settings.setMcpDisabledToolsByServerId({ mail: ['delete'] });
  settings.setToolPermissions(toolPermissions);
  // Only a box that is new to the account gets the tools' permissions.
  await hostSettings.push({ mcpCustomInstructionsAccountScope: null });
  await hostSettings.resync();

  await expect.poll(arrived).toEqual({
    hasSeenOnboarding: true,
    hasSeenOnboardingAccountScope: scope,
    messagesEnabled: true,
    selectedTeam: { teamId: 7, accountScope: scope },
    mcpCustomInstructionsAccountScope: scope,
    mcpCustomInstructions: {},
    mcpCustomInstructionsByServerId: { mail: 'Be brief' },
    mcpDisabledToolsByServerId: { mail: ['delete'] },
    toolPermissions,
    webauthnProxyEnabled: false,
    autoReviewInstructions: instructions,
    localToolPermission: 'never',
    localToolPermissionMachineId: await getMachineId(),
    localToolPermissionByMachineId: expect.objectContaining({ laptop: 'always' }),
    pinnedAgentIds: ['bot-box'],
    sidebarSections: sections,
    userTimeZone: expect.any(String),
    userTimeZoneOverride: 'Asia/Tokyo',
  });
});

test('a box that was unreachable gets the settings that it missed', async () => {
  const bench = await openBoxBench();
  onTestFinished(bench.close);
  const { settings } = await bench.start();
  await bench.signIn('ada@example.test');
  const { control } = bench.cloud;
  await expect.poll(settings.getMcpSettingsInBox).toBeDefined();
  settings.setMcpDisabledToolsByServerId({ mail: ['delete'] });
  await control.cutEventStreams({ kind: 'restart' });
  await expect
    .poll(async () => (await control.calls({ call: 'setHostSettings' })).map(({ body }) => body))
    .toContainEqual(expect.objectContaining({ mcpDisabledToolsByServerId: { mail: ['delete'] } }));
});
