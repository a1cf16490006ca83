import { afterEach, expect, test, vi } from 'vitest';
import { createTeamPolicy, type TeamAdminSettings } from './enforceTeamPolicy.ts';

const rules: TeamAdminSettings = {
  memberPolicy: {
    localToolPermissionCeiling: 'ask',
    localEgressMode: 'always_off',
    agentEmailAllowed: false,
    teamBotSharingAllowed: true,
    autoReviewTeamEnforced: false,
    autoReviewTeamRules: { allowInstructions: [], blockInstructions: [] },
    autoReviewRulesInEffect: { kind: 'none' },
    connectorWritesNeedApproval: false,
    connectorWriteTrustedUrls: [],
  },
  viewerCanInviteMembers: true,
};

function open(write: () => void = () => {}) {
  const answer = Promise.withResolvers<TeamAdminSettings>();
  const readTeamAdminSettings = vi.fn(() => answer.promise);
  const applyLocalEgressMode = vi.fn();
  const policy = createTeamPolicy({
    readTeamAdminSettings,
    settings: { getLocalToolPermissionCeiling: () => undefined, setLocalToolPermissionCeiling: write },
    applyLocalEgressMode,
    onPolicyRead() {},
    async resyncLocalToolPermissions() {},
  });
  running.push(policy);
  policy.start();
  return { policy, answer, readTeamAdminSettings, applyLocalEgressMode };
}
const running: { stop(): void }[] = [];
afterEach(() => {
  for (const policy of running.splice(0)) policy.stop();
});

test('team rules that arrive after their account has left aren’t applied', async () => {
  const { policy, answer, readTeamAdminSettings, applyLocalEgressMode } = open();
  const loading = policy.load();
  policy.stop();
  answer.resolve(rules);
  expect(await loading).toBeNull();
  expect(readTeamAdminSettings).toHaveBeenCalledTimes(1);
  expect(applyLocalEgressMode).not.toHaveBeenCalled();
});

test('a rule that can’t be saved doesn’t keep the others from applying', async () => {
  const { policy, answer, applyLocalEgressMode } = open(() => {
    throw new Error('ENOSPC');
  });
  answer.resolve(rules);
  expect(await policy.load()).toEqual(rules);
  expect(applyLocalEgressMode).toHaveBeenCalledWith('always_off');
});
