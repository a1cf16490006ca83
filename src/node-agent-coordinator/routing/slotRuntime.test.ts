import { expect, test } from 'vitest';
import { GATEWAY_PAUSES } from '../../contracts/coordinator/gatewayPause.ts';
import type { OrderedStamp } from '../../contracts/coordinator/gatewayWire.ts';
import type { TailPage } from '../../contracts/coordinator/tailPage.ts';
import { botIds } from '../../local-cloud/world/setup/startingIds.ts';
import { openTestCloud } from '../testing/testCloud.ts';
import type { TailSurroundings, TranscriptTail } from './ports.ts';

const { cloud, openRuntime } = await openTestCloud();

const serverPage: TailPage = {
  entries: [{ id: 'from the backend' }],
  ordered: { replicaKey: `transcript:${botIds.server}`, epoch: 's1', sequence: 1 },
};

/** A runtime whose backend answers for transcripts, until it is switched off. */
async function openWithTail() {
  const state = { isActive: true, isFailing: false, notes: [] as string[] };
  let surroundings!: TailSurroundings;
  const note = (what: string) => () => void state.notes.push(what);
  const read = async () => {
    if (state.isFailing) throw new Error('server transcript tail stopped');
    return serverPage;
  };
  const tail: TranscriptTail = {
    isActive: (of) => state.isActive && of?.agentId === botIds.server,
    openAgentTail: read,
    getAgentTranscriptTail: read,
    noteSecondOpinion: note('opinion'),
    noteMountedAgent: ({ id }) => void state.notes.push(`mounted ${id}`),
    noteTranscriptOpened: note('opened'),
    noteBackendReturn: note('backend'),
    noteNetworkReturn: note('network'),
    noteTeamChanged: note('team'),
    noteRequiredAgentsChanged: note('required'),
    dispose() {},
  };
  const opened = await openRuntime({
    createTail(given) {
      surroundings = given;
      return tail;
    },
  });
  await opened.host.reports.until(({ kind }) => kind === 'roster-census');
  return { ...opened, state, surroundings };
}

const read = { id: botIds.server, limit: 10 };
const unreadMark = { id: botIds.server, isUnread: false };

test('a chat of the backend’s Bot is opened there and marked read; a failed mark doesn’t keep it closed', async () => {
  const { call, host, lines } = await openWithTail();
  const marks: unknown[] = [];
  host.executors.performServerAgentAction = ({ method, args }) => {
    marks.push([method, args]);
    return marks.length === 1
      ? { status: 'ok', value: null }
      : { status: 'refused', message: 'No.', failureCode: null };
  };
  expect(await call('openAgentTail', read)).toEqual(serverPage);
  expect(await call('openAgentTail', read)).toEqual({ ...serverPage, isReadMarkFailed: true });
  expect(marks).toEqual(Array(2).fill(['setAgentUnread', unreadMark]));
  expect(lines.all).toContain('mark read after an open failed: gateway-command');
});

test('a failed backend fails the read while it answers for the Bot; otherwise the gateway is asked', async () => {
  const { call, state } = await openWithTail();
  state.isFailing = true;
  await expect(call('getAgentTranscriptTail', read)).rejects.toMatchObject({
    code: 'server-transcript',
    message: 'server transcript tail stopped',
  });
  state.isActive = false;
  await expect(call('getAgentTranscriptTail', read)).rejects.toMatchObject({
    failureCode: 'agent/server-hosted',
  });
});

test('a missed roster event leads to one read of the roster', async () => {
  const { events } = await openWithTail();
  await events.until(({ family }) => family === 'agents-roster-seed');
  const roster = await events.until(({ family }) => family === 'agents-event');
  const { ordered } = (roster.payload as { event: { ordered: OrderedStamp } }).event;
  const before = (await cloud.control.calls({ call: 'listAgents' })).length;
  await cloud.control.sendEvent({
    channel: 'agent-upserted',
    payload: { agent: { id: 'late' }, ordered: { ...ordered, sequence: ordered.sequence + 2 } },
  });
  // It reaches the pages all the same: they keep track themselves.
  await events.until(({ payload }) => JSON.stringify(payload).includes('"late"'));
  expect(await cloud.control.waitForCalls({ call: 'listAgents', count: before + 1 })).toHaveLength(
    before + 1,
  );
});

test('a Bot that joins while the roster is being read isn’t treated as deleted', async () => {
  const { call, events, host } = await openWithTail();
  await events.until(({ family }) => family === 'agents-roster-seed');
  const ensured = (await cloud.control.calls({ call: 'EnsureTambBox' })).length;
  await cloud.control.setFault({ call: 'listAgents', times: 1, does: { kind: 'wait', ms: 50_000 } });
  const reading = call('listAgents');
  await cloud.control.waitForCalls({ call: 'EnsureTambBox', count: ensured + 1 });
  const agent = { id: 'bot-late', harness: 'temporal' };
  await cloud.control.sendEvent({ channel: 'agent-upserted', payload: { agent } });
  await events.until(({ payload }) => JSON.stringify(payload).includes('bot-late'));
  expect(JSON.stringify(await reading)).not.toContain('bot-late');

  const asked: unknown[] = [];
  host.executors.performServerAgentAction = ({ args }) => {
    asked.push(args);
    return { status: 'ok', value: null };
  };
  const mark = { id: 'bot-late', isUnread: true };
  await call('setAgentUnread', mark);
  expect(asked).toEqual([mark]);
});

test('nothing more is read for a deleted Bot of the backend', async () => {
  const { call, host } = await openWithTail();
  host.executors.performServerAgentAction = () => ({ status: 'ok', value: null });
  const reads: string[] = [];
  host.executors.serverRead = ({ method }) => {
    reads.push(method);
    return { status: 'unimplemented', scope: 'server' };
  };
  await call('listAllAutomations');
  expect(reads).toEqual(['listAccountAutomations', 'getAgentAutomations']);
  expect(await call('deleteAgents', { ids: [botIds.server] })).toEqual({ transcript: [] });
  await call('listAllAutomations');
  expect(reads).toHaveLength(2);
});

test('when the watch of the backend ends, its Bots no longer show as working but keep their questions', async () => {
  const { events, host, surroundings } = await openWithTail();
  const live = {
    isRunning: true,
    isRunningTurn: true,
    isComposingMessage: false,
    isRetrying: false,
    awaitingUserResponse: { tabId: 't', reason: 'question', since: 1 },
  };
  const left = { ...live, isRunning: false, isRunningTurn: false, isComposingMessage: false };
  surroundings.forwardState({ agentId: botIds.server, live });
  surroundings.noteWatchConnected({ streamId: '1' });
  surroundings.forwardState({ agentId: botIds.server, live });
  surroundings.forwardState({ agentId: 'of-the-team', live });
  // Only now the roster tells that it is one of the user's own.
  const agent = { id: 'of-the-team', harness: 'temporal' };
  await cloud.control.sendEvent({ channel: 'agent-upserted', payload: { agent } });
  await events.until(({ family }) => family === 'server-agent-state', 2);
  surroundings.noteWatchDisconnected({ streamId: 'unknown' });
  surroundings.noteWatchDisconnected({ streamId: '1' });
  await events.until((event) => event.family === 'server-feed' && !event.payload.isLive, 2);
  const told = events.all.filter(({ family }) => /^server-feed$|-agent-state$/.test(family)).slice(1);
  expect(told).toEqual([
    { family: 'server-feed', payload: { isLive: true } },
    { family: 'server-agent-state', payload: { agentId: botIds.server, live } },
    { family: 'team-agent-state', payload: { agentId: 'of-the-team', live } },
    { family: 'team-agent-state', payload: { agentId: 'of-the-team', live: null } },
    { family: 'server-agent-state', payload: { agentId: 'of-the-team', live } },
    { family: 'server-agent-state', payload: { agentId: botIds.server, live: left } },
    { family: 'server-agent-state', payload: { agentId: 'of-the-team', live: left } },
    { family: 'server-feed', payload: { isLive: false } },
  ]);

  // What it would have told meanwhile is lost, for the host too.
  surroundings.noteWatchConnected({ streamId: '2' });
  const back = { isLive: true, isAfterGap: true };
  await events.until(({ family, payload }) => family === 'server-feed' && 'isAfterGap' in payload);
  expect(events.all.at(-1)).toEqual({ family: 'server-feed', payload: back });
  await host.reports.until(({ kind }) => kind === 'server-roster-changed');

  // So is what a silent stream held back, even if the next one follows at once.
  surroundings.noteWatchConnected({ streamId: '3', isAfterSilence: true });
  await events.until(({ payload }) => 'isAfterGap' in payload, 2);
});

test('the backend’s Bots are followed although the box lists none', async () => {
  const { call, host, surroundings } = await openWithTail();
  host.executors.serverRead = () => ({ status: 'ok', value: [{ id: 'unlisted', harness: 'temporal' }] });
  await cloud.control.setFault({ call: 'listAgents', does: { kind: 'answer', status: 403 } });
  await expect(call('listAgents', null)).rejects.toThrow();
  await cloud.control.clearFaults();
  await expect.poll(() => surroundings.requiredAgents.has('unlisted')).toBe(true);
});

test('when the box’s roster lacks a Bot of the backend, the backend decides whether it is gone', async () => {
  const { host, surroundings } = await openWithTail();
  host.executors.serverRead = () => ({ status: 'ok', value: [{ id: 'new', harness: 'temporal' }] });
  const agent = { id: 'new', harness: 'temporal' };
  await cloud.control.sendEvent({ channel: 'agent-upserted', payload: { agent } });
  await expect.poll(() => [...surroundings.requiredAgents]).toEqual([botIds.server, 'new']);
  await cloud.control.sendEvent({ channel: 'agents', payload: { agents: [] } });
  await expect.poll(() => [...surroundings.requiredAgents]).toEqual(['new']);
});

test('while the gateway is paused, nothing else speaks to the box either', async () => {
  const turns: string[] = [];
  const { askAsHost } = await openRuntime({
    startBoxWorker() {
      turns.push('start');
      return { dispose: () => turns.push('stop') };
    },
  });
  for (const state of ['away', 'away-park', 'client-pause', 'unpaused'] as const)
    await askAsHost('setGatewayPaused', { state, paused: GATEWAY_PAUSES[state].paused });
  expect(turns).toEqual(['start', 'stop', 'start']);
});

test('notes reach their recipients, and a call for a box that is down fails at once', async () => {
  const { askAsHost, call, state, host } = await openWithTail();
  for (const method of ['noteBackendReturn', 'noteTeamChanged', 'noteNetworkReturn'])
    expect(await askAsHost(method)).toMatchObject({ status: 'ok' });
  await call('noteMountedAgent', { id: botIds.box });
  expect(state.notes).toEqual(['required', 'backend', 'team', 'network', `mounted ${botIds.box}`]);

  const failed = (message: string) => ({ status: 'failed', failure: { message } });
  expect(await askAsHost('setSenderMachineId', {})).toMatchObject(
    failed('setSenderMachineId needs { machineId }'),
  );
  await expect(call('noteTranscriptOpened', { id: 'a', sessionId: 1 })).rejects.toThrow(
    'noteTranscriptOpened needs { id, sessionId? }',
  );
  await cloud.control.cutEventStreams({ kind: 'drop' });
  await host.reports.until(({ kind }) => kind === 'stream-down');
  const tool = { serverIdentifier: 'notes', toolName: 'read', args: {}, toolCallId: 'call' };
  expect(await askAsHost('executeBoxMcpTool', tool)).toMatchObject(
    failed('executeBoxMcpTool: the box gateway is down'),
  );
});
