import { afterEach, beforeEach, expect, test } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import { accountScopeOfPrincipal } from '../../../foundation/model/accounts/accountScope.ts';
import { backendRefusal } from '../../../local-cloud/serving/faults.ts';
import { botIds, startingBotIdFor } from '../../../local-cloud/world/setup/startingIds.ts';
import { type BackendBench, openBackendBench } from '../../accounts/backend/testing/backendBench.ts';
import { agentActions } from './actions/agentActions.ts';
import { cardActions } from './actions/cardActions.ts';
import { conversationActions } from './actions/conversationActions.ts';
import { feedbackActions } from './actions/feedbackActions.ts';
import { mainAgentActions } from './actions/mainAgentActions.ts';
import { createServerRosters } from './serverRosters.ts';
import { createServerRequestPerformer } from './serverRequests.ts';
import { createTranscriptTailResolver } from './transcriptTail.ts';

let bench: BackendBench;
beforeEach(async () => {
  bench = await openBackendBench();
});
afterEach(() => bench.close());

function openServerBots() {
  const { access } = bench;
  const rosters = createServerRosters({ clock: realClock, photoOf: () => null });
  const perform = createServerRequestPerformer({
    access,
    getRequests: () => [
      conversationActions({ clock: realClock }),
      agentActions({ rosters }),
      mainAgentActions({ rosters, userTeamScopeOn: () => true }),
      feedbackActions,
      cardActions,
    ],
  });
  const { signal } = new AbortController();
  return {
    rosters,
    as: (slot: string) => {
      const account = { slot, scope: accountScopeOfPrincipal({ principal: slot }) };
      return {
        account,
        perform: (method: string, args: unknown) => perform({ method, args }, { account, signal }),
      };
    },
  };
}

const prompt = (clientNonce: string) => ({ agentId: botIds.server, clientNonce, prompt: 'Hello' });
const accepted = { status: 'ok', value: { accepted: true } };

test('a prompt whose answer is lost goes out again only when it never arrived', async () => {
  const ada = openServerBots().as(await bench.signIn('ada@example.test'));
  const { control } = bench.cloud;
  const sends = async () => (await control.calls({ call: 'SendOrvoBotUserMessage' })).length;
  expect(await ada.perform('sendPrompt', prompt('n1'))).toEqual(accepted);

  await control.setFault({ call: 'SendOrvoBotUserMessage', times: 1, does: { kind: 'lose-reply' } });
  expect(await ada.perform('sendPrompt', prompt('n2'))).toEqual(accepted);
  expect(await sends()).toBe(2);

  await control.setFault({ call: 'SendOrvoBotUserMessage', times: 1, does: backendRefusal('unavailable') });
  const inThread = { ...prompt('n3'), taskId: 't1' };
  expect(await ada.perform('sendPrompt', inThread)).toEqual(accepted);
  expect(await sends()).toBe(4);
  const firstSentAtMs = Date.now() - 60_000;
  expect(await ada.perform('promptAcceptanceStatus', { ...inThread, firstSentAtMs })).toMatchObject({
    value: { outcome: 'found', record: { status: 'accepted' } },
  });
  const asked = (await control.calls({ call: 'GetOrvoBotSendStatus' })).at(-1)?.body;
  expect(asked).toMatchObject({
    messageId: 'n3',
    taskId: 't1',
    firstSentAgeMs: expect.stringMatching(/^6\d{4}$/),
  });

  await control.setFault({ call: 'SendOrvoBotUserMessage', does: backendRefusal('unavailable') });
  expect(await ada.perform('sendPrompt', prompt('n4'))).toMatchObject({
    status: 'unavailable',
    kind: 'http_5xx',
  });
  expect(await sends()).toBe(6);
});

test('a prompt whose answer is lost isn’t reported as refused if its status can’t be read', async () => {
  const ada = openServerBots().as(await bench.signIn('ada@example.test'));
  const { control } = bench.cloud;
  await control.setFault({ call: 'SendOrvoBotUserMessage', times: 1, does: { kind: 'lose-reply' } });
  await control.setFault({ call: 'GetOrvoBotSendStatus', does: backendRefusal('permission_denied') });
  // "Refused" would hand the text back to the user, although the Bot has it.
  expect(await ada.perform('sendPrompt', prompt('n1'))).toMatchObject({ status: 'unavailable' });
  expect(await control.calls({ call: 'SendOrvoBotUserMessage' })).toHaveLength(1);
});

test.each<[string, string, unknown, object]>([
  [
    'a Bot that isn’t there',
    'sendPrompt',
    { ...prompt('n1'), agentId: 'gone' },
    { status: 'refused', failureCode: 'send/agent-unavailable' },
  ],
  [
    'a main Bot that the backend doesn’t have',
    'setMainAgent',
    { agentId: 'gone' },
    { status: 'refused', failureCode: 'server/refused' },
  ],
  ['no prompt', 'sendPrompt', { agentId: botIds.server }, { status: 'refused', failureCode: null }],
  ['an id that leads elsewhere', 'deleteAgent', { id: `../${botIds.server}` }, { status: 'refused' }],
  [
    'a reaction to no entry',
    'reactToMessage',
    { agentId: botIds.server, entryId: 'none', emoji: '👍' },
    { status: 'refused' },
  ],
  [
    'a draft of unknown type',
    'sendDraft',
    {
      agentId: botIds.server,
      entryId: 'e',
      draft: { type: 'fax-draft', draft: { target: '#all', body: 'Hi' } },
    },
    { status: 'refused', message: expect.stringContaining('draft.type') },
  ],
  [
    'a late approval',
    'resolveAutoReviewApproval',
    { agentId: botIds.server, entryId: 'e', requestId: 'r', resolution: 'denied' },
    { status: 'refused', message: expect.stringMatching(/^auto-review\/stale/) },
  ],
  ['a method nobody knows', 'toString', {}, { status: 'unimplemented', scope: 'server' }],
])('a call with %s is answered with a refusal', async (_, method, args, reply) => {
  const ada = openServerBots().as(await bench.signIn('ada@example.test'));
  expect(await ada.perform(method, args)).toMatchObject(reply);
});

test('the backend gets two minutes to send a mail with its files', async () => {
  const ada = openServerBots().as(await bench.signIn('ada@example.test'));
  const draft = { from: '', to: ['gwyn@example.test'], subject: 'Photos', body: 'All of them' };
  const card = { agentId: botIds.server, entryId: 'e' };
  await ada.perform('sendDraft', { ...card, draft: { type: 'email-draft', draft } });
  expect(await bench.sent('SendOrvoBotDraft')).toMatchObject([{ 'connect-timeout-ms': '120000' }]);
});

test('nothing is done for an account that has left', async () => {
  const bots = openServerBots();
  const ada = bots.as(await bench.signIn('ada@example.test'));
  const tail = createTranscriptTailResolver({
    access: bench.access,
    gates: { checkFeatureGate: () => true, subscribe: () => () => {} },
  });
  expect(await tail(ada)).toMatchObject({ enabled: true, headers: { authorization: expect.any(String) } });
  await bench.signIn('bob@example.test');
  expect(await ada.perform('sendPrompt', prompt('n1'))).toMatchObject({ status: 'unavailable' });
  expect(await bench.sent('SendOrvoBotUserMessage')).toEqual([]);
  await expect(tail(ada)).rejects.toThrow('account changed');
});

test('a deleted Bot doesn’t come back while the backend still lists it', async () => {
  const { rosters, as } = openServerBots();
  const ada = as(await bench.signIn('ada@example.test'));
  const idsOf = async () => {
    const reading = await (await rosters.of(bench.access)).read();
    return reading.status === 'ready' ? reading.agents.map(({ id }) => id) : reading.status;
  };
  expect(await idsOf()).toEqual([botIds.server]);
  await bench.cloud.control.setFault({
    call: 'DeleteOrvoBotAgent',
    times: 1,
    does: backendRefusal('permission_denied', { message: 'Not yours' }),
  });
  expect(await ada.perform('deleteAgent', { id: botIds.server })).toMatchObject({
    status: 'refused',
    message: 'Not yours',
  });
  expect(await idsOf()).toEqual([botIds.server]);
  await bench.cloud.control.setFault({ call: 'DeleteOrvoBotAgent', does: backendRefusal('not_found') });
  expect(await ada.perform('deleteAgent', { id: botIds.server })).toEqual({ status: 'ok', value: null });
  expect(await idsOf()).toEqual([]);
  await bench.signIn('bob@example.test');
  expect(await idsOf()).toEqual([startingBotIdFor({ userId: 2 }, botIds.server)]);
});

test('the main Bot is made once, and shows in a roster that was read before', async () => {
  const { rosters, as } = openServerBots();
  const ada = as(await bench.signIn('ada@example.test'));
  const roster = await rosters.of(bench.access);
  await Promise.all([roster.read(), roster.read()]);
  await roster.read();
  expect(await bench.sent('ListOrvoBotAgents')).toHaveLength(1);
  expect(await ada.perform('getMainAgent', {})).toMatchObject({ value: { agentId: null } });
  expect(await ada.perform('ensureDefaultMainAgent', {})).toMatchObject({ value: { outcome: 'created' } });
  expect(await roster.read()).toMatchObject({ agents: [{ id: botIds.server }, { id: botIds.main }] });
  await ada.perform('setMainAgent', { agentId: botIds.server });
  expect(await ada.perform('getMainAgent', { afterChange: true })).toMatchObject({
    value: { agentId: botIds.server },
  });
  expect(await ada.perform('ensureDefaultMainAgent', {})).toMatchObject({
    value: { agentId: botIds.server, outcome: 'has_main_agent' },
  });
});

test('an upsert isn’t undone by a listing already under way, and an older upsert changes nothing', async () => {
  await bench.signIn('ada@example.test');
  const roster = await openServerBots().rosters.of(bench.access);
  const first = await roster.read();
  const bot = first.status === 'ready' ? first.agents[0]! : expect.unreachable();
  roster.noteRosterChanged();
  const onItsWay = roster.read();
  const later = { ...bot, visibility: 'team', updatedAt: bot.updatedAt + 2 } as const;
  roster.applyAgentUpsert({ ...later, name: 'New', slackStatus: 'connected' });
  expect(await onItsWay).toMatchObject({ agents: [{ name: 'New' }] });
  roster.applyAgentUpsert({ ...later, name: 'Newer' });
  roster.applyAgentUpsert({ ...bot, name: 'Old' });
  expect(await roster.read()).toMatchObject({ agents: [{ name: 'Newer', slackStatus: 'connected' }] });
});
