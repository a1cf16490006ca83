import { expect, test } from 'vitest';
import type { SlackConnectStep } from '../../client/slack-app/step.ts';
import type { TeamsConnectStep } from '../../client/teams-app/step.ts';
import {
  type AppRowState,
  slackInstallRowStateOf,
  slackRowStateOf,
  type TeamsConnectBlock,
  teamsRowStateOf,
} from './rowStates.ts';

const app = { tenant: null, catalogAppId: null, installedTeams: [] };

test.each<[string, AppRowState, TeamsConnectStep, boolean?, TeamsConnectBlock?]>([
  ['for who may not connect it', 'unavailable', { kind: 'not_connected' }, false, 'awaiting_admin'],
  ['whose team lost its connection', 'reconnect', { kind: 'not_connected' }, true, 'reconnect_required'],
  [
    'that could be added, but is out of date',
    'needs_update',
    { kind: 'installed', ...app, isReadyToAdd: true, isUpdateWaitingOnAdmin: true },
  ],
  [
    'that is there, and couldn’t be updated',
    'trouble',
    { kind: 'failed', code: 'orvo-bot-teams/reinstall-failed', operation: 'reinstall' },
  ],
])('an app in Teams %s: %s', (_, state, step, canConnect, block) => {
  expect(teamsRowStateOf(step, canConnect, block)).toBe(state);
});

const install = { kind: 'install', slackTeamId: null } as const;
const failed = { kind: 'connect_failed', reconnectTeamId: null, intent: install } as const;

test.each<[string, AppRowState | null, SlackConnectStep]>([
  [
    'whose user is on the way to ask the admin',
    'connecting',
    {
      kind: 'pending_admin_approval',
      slackTeamId: 'A',
      authorizeUrl: null,
      approvalRequestFiled: true,
      approvalRequestFiledAtMs: null,
      workspaces: [],
      redirecting: true,
    },
  ],
  ['that the user didn’t want after all', null, { ...failed, failure: 'cancelled' }],
  ['that an organization can’t take', 'failed', { ...failed, failure: 'org_install' }],
  ['that is there, and couldn’t be removed', null, { kind: 'failed', retry: { kind: 'uninstall_app' } }],
])('an app in Slack %s: %s', (_, state, step) => {
  expect(slackInstallRowStateOf(step) ?? slackRowStateOf(step)).toBe(state);
});
