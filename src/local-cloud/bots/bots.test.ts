import { Code, ConnectError } from '@connectrpc/connect';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { AgentsMethods } from '../../proto/duzaziru/v1/agents_pb.js';
import {
  OrvoBotRosterChangeKind as Change,
  TranscriptsMethods,
} from '../../proto/duzaziru/v1/transcripts_pb.js';
import {
  EnsureOrvoBotDefaultMainAgentResponse_Outcome as Outcome,
  UserProfileMethods,
} from '../../proto/duzaziru/v1/user_profile_pb.js';
import { UserSettingsMethods } from '../../proto/duzaziru/v1/user_settings_pb.js';
import type { botRow } from '../gateway/events.ts';
import { type LocalCloud, startLocalCloud } from '../startLocalCloud.ts';
import { hastyClock, openTestApp, type TailReply, type TestApp } from '../testing/testApp.ts';
import { botIds } from '../world/setup/startingIds.ts';

type Row = ReturnType<typeof botRow>;

let cloud: LocalCloud;
let app: TestApp;
beforeEach(async () => {
  cloud = await startLocalCloud({ clock: hastyClock, newAccounts: { bots: 'everyday' } });
  app = await openTestApp(cloud);
});
afterEach(() => cloud.stop());

const rows = () => app.command<Row[]>('listAgents');
const rowOf = async (id: string) => (await rows()).find((row) => row.id === id);
const newestOf = async (id: string) =>
  (await app.command<TailReply>('getAgentTranscriptTail', { id, limit: 1 })).entries[0];
const png = Buffer.from('\x89PNG\r\n\x1a\n....', 'latin1').toString('base64');

test.each([
  ['createAgent', { name: 'Moss', description: '', clientNonce: 'n', isKickstartRequested: true }],
  ['createGroup', { name: 'Garden', memberAgentIds: [botIds.pip, botIds.wren], clientNonce: 'n' }],
  ['duplicateAgent', { id: botIds.pip, clientNonce: 'n' }],
  ['createAgentFromTemplate', { shareId: 's', agentId: 'reserved', name: 'Moss', expectedActiveVersion: 1 }],
])('%s makes one Bot, however often it is sent', async (command, args) => {
  const before = await rows();
  const events = await app.openEvents();
  const { agent } = await app.command<{ agent: Row }>(command, args);
  await events.until(({ payload }) => payload.agent?.id === agent.id);
  expect(await app.command(command, args)).toMatchObject({ agent: { id: agent.id } });
  expect(await rows()).toHaveLength(before.length + 1);
});

test.each([
  ['updateAgent', { profile: { name: ' Pippa ' } }, { name: 'Pippa', namedBy: 'user', avatarShape: 'dome' }],
  ['setAgentHiddenFromSidebar', { isHidden: true }, { isHiddenFromSidebar: true }],
  ['setAgentNotifyOnUpdates', { isEnabled: false }, { notifyOnUpdatesEnabled: false }],
  ['setAgentDraftingDisabled', { isDisabled: true }, { draftingDisabled: true }],
  ['setAgentAvatarBytes', { pngBase64: png }, { avatarDataUrl: `data:image/png;base64,${png}` }],
])('%s is followed by an event with the changed row', async (command, args, changed) => {
  const events = await app.openEvents();
  await app.command(command, { id: botIds.pip, ...args });
  const { payload } = await events.until(({ channel }) => channel === 'agent-upserted');
  expect(payload.agent).toMatchObject({ id: botIds.pip, ...changed });
});

test.each([
  ['updateAgent', { id: botIds.pip, profile: { name: ' ', title: 'Gardener' } }, 'agent-rename/refused'],
  ['updateAgent', { id: 'nobody', profile: {} }, 'agent/not-found'],
  ['setAgentAvatarBytes', { id: botIds.pip, pngBase64: 'R0lGODlh' }, 'avatar/not-png'],
  ['setGroupMembers', { id: botIds.coast, memberAgentIds: [botIds.pip, botIds.coast] }, 'group/nested'],
  ['setAgentUnread', { id: botIds.pip }, 'args.isUnread must be boolean'],
  ['sendPrompt', { agentId: botIds.server, prompt: 'Hi', clientNonce: 'n' }, 'agent/server-hosted'],
  ['rollBackConversation', { id: botIds.server }, 'agent/server-hosted'],
])('%s with %j is refused, and changes nothing', async (command, args, why) => {
  const before = await rows();
  await expect(app.command(command, args)).rejects.toThrow(why);
  expect(await rows()).toEqual(before);
});

test('only a Bot that nobody has named takes a name from a prompt, once', async () => {
  const { agent } = await app.command<{ agent: Row }>('createAgent', {
    name: 'New Bot',
    description: '',
    clientNonce: 'n',
  });
  const seed = (id: string) => app.command('seedConversationName', { id, prompt: 'Plan my week' });
  expect([await seed(agent.id), await seed(agent.id), await seed(botIds.pip)]).toEqual(
    ['seeded', 'kept', 'kept'].map((outcome) => ({ outcome })),
  );
  expect(await rowOf(agent.id)).toMatchObject({ name: 'Plan my week' });
});

test('a box Bot deleted in mid-reply leaves roster, group and pins; a server Bot isn’t deleted', async () => {
  await app.command('setHostSettings', { pinnedAgentIds: [botIds.marlow, botIds.pip] });
  await app.command('sendPrompt', { agentId: botIds.marlow, prompt: 'slow', clientNonce: 'n' });
  const events = await app.openEvents();
  await events.until(({ channel }) => channel === 'agents');
  const reply = await app.command('deleteAgents', { ids: [botIds.marlow, botIds.wren, 'gone'] });
  expect(reply).toEqual({ transcript: [], refusedAgentIds: [botIds.wren] });

  const roster = JSON.stringify(await events.until(({ channel }) => channel === 'agents'));
  expect(roster).toContain(botIds.wren);
  expect(roster).not.toContain(botIds.marlow);
  expect(await newestOf(botIds.coast)).toMatchObject({
    event: { type: 'bot-removed', bot: { name: 'Marlow' } },
  });
  const { settings } = await app
    .client('OrvoBotService', UserSettingsMethods)
    .getOrvoBotUserRuntimeSettings({});
  expect(settings?.pinnedAgents?.agentIds).toEqual([botIds.pip]);
});

test('in a group chat, the mentioned member answers', async () => {
  const events = await app.openEvents();
  await app.command('sendPrompt', { agentId: botIds.coast, prompt: '@Marlow later Aye', clientNonce: 'n' });
  await events.until(({ payload }) => payload.agent?.activeGroupMemberId === botIds.marlow);
  await events.until(({ payload }) => payload.agent?.lastTurnSettlement);
  expect(await newestOf(botIds.coast)).toMatchObject({
    author: { id: botIds.marlow },
    message: { content: 'Aye' },
  });
});

test('the backend reports created, changed and deleted Bots, and refuses to delete the main Bot', async () => {
  const agents = app.client('OrvoBotService', AgentsMethods);
  const profile = app.client('OrvoBotService', UserProfileMethods);
  const frames = app
    .client('OrvoBotService', TranscriptsMethods)
    .watchOrvoBotTranscripts({})
    [Symbol.asyncIterator]();
  await frames.next();

  expect(await profile.ensureOrvoBotDefaultMainAgent({})).toMatchObject({
    agentId: botIds.main,
    outcome: Outcome.CREATED,
  });
  const refusal = await agents.deleteOrvoBotAgent({ id: botIds.main }).catch(ConnectError.from);
  expect(refusal).toMatchObject({ code: Code.PermissionDenied });
  await profile.setOrvoBotMainAgent({ agentId: botIds.wren });
  const id = (await agents.listOrvoBotAgents({})).agents.at(-1)?.id;
  const { agent } = await agents.updateOrvoBotAgent({ id, title: 'Helper', partialUpdate: true });
  expect(agent).toMatchObject({ agentId: botIds.main, name: 'Orvo Bot', title: 'Helper' });
  await agents.deleteOrvoBotAgent({ id: botIds.main });
  expect(await rowOf(botIds.main)).toBeUndefined();

  const told: Change[] = [];
  while (told.at(-1) !== Change.AGENT_DELETED) {
    const { frame } = (await frames.next()).value;
    if (frame.case === 'rosterChanged') told.push(frame.value.kind);
  }
  const settings = Change.USER_SETTINGS_CHANGED;
  expect(told).toEqual([
    Change.AGENT_CREATED,
    settings,
    settings,
    Change.AGENT_UPDATED,
    Change.AGENT_DELETED,
  ]);
});
