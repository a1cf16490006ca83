import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, test, vi } from 'vitest';
import type { TailReply } from '../../local-cloud/testing/testApp.ts';
import { botIds } from '../../local-cloud/world/setup/startingIds.ts';
import type { OrderedStamp } from '../../contracts/coordinator/gatewayWire.ts';
import type { PageEvents } from '../../contracts/coordinator/pageEvents.ts';
import type { PageEvent } from '../testing/testPorts.ts';
import { openTestCloud } from '../testing/testCloud.ts';
import type { TestRuntime } from '../testing/testRuntime.ts';

const { cloud, openRuntime } = await openTestCloud();
const openStreaming = async () => {
  const opened = await openRuntime();
  await opened.host.reports.until(({ kind }) => kind === 'stream-connected');
  return opened;
};
const send = ({ call }: TestRuntime, prompt: string, clientNonce: string) =>
  call('sendPrompt', { agentId: botIds.box, prompt, clientNonce });
const isSettled = (nonce: string) => (event: PageEvent) => {
  if (event.family !== 'agents-event' || event.payload.kind !== 'agent-upserted') return false;
  const { lastTurnSettlement, isRunning } = event.payload.event.agent;
  return (lastTurnSettlement as { clientNonce: string } | undefined)?.clientNonce === nonce && !isRunning;
};
const streamsOpened = async () => (await cloud.control.calls({ call: '/v1/events' })).length;
type WholeRoster = { family: 'agents-event'; payload: PageEvents['agents-event'] & { kind: 'agents' } };
const isWholeRoster = (event: PageEvent): event is WholeRoster =>
  event.family === 'agents-event' && event.payload.kind === 'agents';
const sequencesIn = ({ events }: TestRuntime) =>
  events.all
    .filter((event) => event.family === 'transcript')
    .map(({ payload }) => (payload.ordered as { sequence: number }).sequence);

test.each(['split-separator', 'split-character', 'after-malformed'] as const)(
  'no event is lost after the disturbance “%s”',
  async (disturbance) => {
    const runtime = await openStreaming();
    await cloud.control.disturbNextEvent({ disturbance });
    await send(runtime, 'Olá, São Paulo', disturbance);
    await runtime.events.until(isSettled(disturbance));
    const sequences = sequencesIn(runtime);
    expect(sequences.length).toBeGreaterThan(4);
    expect(sequences).toEqual(sequences.map((_, at) => (sequences[0] ?? 0) + at));
    const dropped = runtime.lines.all.filter((line) => line.startsWith('gateway event dropped'));
    expect(dropped).toEqual(
      disturbance === 'after-malformed' ? ['gateway event dropped reason=malformed_frame length=11'] : [],
    );
  },
);

test('a flood of events arrives whole and in order, and a thousand broken ones are logged in one line', async () => {
  const { host, events, lines, askAsHost } = await openStreaming();
  const event = (at: number) => ({ type: 'appended', agentId: botIds.box, at });
  const flood = Array.from({ length: 10_000 }, (_, at) => {
    const block = `data: ${JSON.stringify({ channel: 'transcript', payload: event(at) })}\n\n`;
    return at % 10 === 0 ? `data: {"broken\n\n${block}` : block;
  });
  const gateway = createServer((_, reply) => reply.writeHead(200).write(flood.join('')));
  await once(gateway.listen(0, '127.0.0.1'), 'listening');
  const { port } = gateway.address() as AddressInfo;
  host.executors.resolveGatewayConnection = () => ({ baseUrl: `http://127.0.0.1:${port}` });
  await askAsHost('noteBoxAsleep');
  const arrived = () => events.all.filter(({ family }) => family === 'transcript');
  await vi.waitFor(() => expect(arrived()).toHaveLength(flood.length));
  expect(arrived().map(({ payload }) => payload)).toEqual(flood.map((_, at) => event(at)));
  expect(lines.all.filter((line) => line.startsWith('gateway event dropped'))).toHaveLength(1);
  gateway.closeAllConnections();
  gateway.close();
});

const liveness = ({ events }: TestRuntime) =>
  events.all.filter((event) => event.family === 'gateway-stream').map(({ payload }) => payload.isLive);

test('after a cut, the roster comes by itself with the chat that changed, and nothing else is read', async () => {
  const runtime = await openStreaming();
  const { host, clock, events } = runtime;
  await events.until(({ family }) => family === 'agents-roster-seed');
  const callsBefore = (await cloud.control.calls()).length;
  await cloud.control.cutEventStreams({ kind: 'drop' });
  await host.reports.until(({ kind }) => kind === 'stream-down');
  // Another device writes while nobody listens here.
  await host.app.command('sendPrompt', { agentId: botIds.box, prompt: 'Missed', clientNonce: 'missed' });
  await clock.advance(500);
  const roster = await events.until(isWholeRoster, 2);
  const { entries } = await host.app.command<TailReply>('getAgentTranscriptTail', { id: botIds.box });
  const newest = roster.payload.event.agents.map(({ id, updatedAt }) => [id, updatedAt]);
  expect(newest[0]?.[1]).toBeGreaterThanOrEqual(entries.at(-1)?.timestampMs ?? Number.NaN);
  expect(liveness(runtime).slice(-3)).toEqual([true, false, true]);
  const calls = (await cloud.control.calls()).slice(callsBefore).map(({ call }) => call);
  expect(calls).toEqual(['sendPrompt', 'EnsureTambBox', '/v1/events', 'getAgentTranscriptTail']);
});

test('pages learn when the way to the box is unknown, and when it is known again', async () => {
  const { host, clock, events } = await openStreaming();
  const { resolveGatewayConnection } = host.executors;
  host.executors.resolveGatewayConnection = () => Promise.reject(new Error('The backend is away'));
  await cloud.control.cutEventStreams({ kind: 'drop' });
  await host.reports.until(({ kind }) => kind === 'stream-down');
  await clock.advance(500);
  await events.until((event) => event.family === 'gateway-stream' && event.payload.isWayUnknown);
  host.executors.resolveGatewayConnection = resolveGatewayConnection;
  await clock.advance(1_000);
  const isLive = (event: PageEvent) => event.family === 'gateway-stream' && event.payload.isLive;
  expect(await events.until(isLive, 2)).toEqual({ family: 'gateway-stream', payload: { isLive: true } });
});

test('a stream that says nothing for half a minute is given up', async () => {
  const { host, clock } = await openStreaming();
  await cloud.control.cutEventStreams({ kind: 'silence' });
  // An event that was on its way still counts as a sign of life.
  await vi.waitFor(async () => {
    await clock.advance(30_000);
    expect(host.reports.all.find(({ kind }) => kind === 'stream-down')).toMatchObject({
      reason: 'stall-timeout',
      cause: null,
    });
  });
  await clock.advance(500);
  await host.reports.until(({ kind }) => kind === 'stream-connected', 2);
});

test('a restarted gateway is reconnected within seconds, however long the wait had grown', async () => {
  const { host, clock } = await openStreaming();
  const away = { kind: 'answer', status: 503 } as const;
  await cloud.control.setFault({ call: '/v1/events', does: away });
  await cloud.control.setFault({ call: '/v1/health', does: away });
  await cloud.control.cutEventStreams({ kind: 'restart' });
  await host.reports.until(({ kind }) => kind === 'stream-down');
  // The gateway's answers take real time, the waits between them none.
  const timerOf = async (ms: number) => {
    while (!clock.pendingMs().includes(ms)) await clock.advance(0);
  };
  for (const wait of [500, 1_000, 2_000, 4_000, 8_000]) {
    await timerOf(wait);
    await clock.advance(wait);
  }
  await timerOf(16_000);
  await clock.advance(2_000);
  await timerOf(2_000);
  await cloud.control.clearFaults();
  await clock.advance(2_000);
  await host.reports.until(({ kind }) => kind === 'stream-connected', 2);
});

test('when the network returns, a stream that still answers stays, and a dead one begins anew', async () => {
  const { host, askAsHost } = await openStreaming();
  const opened = await streamsOpened();
  expect(await askAsHost('noteNetworkReturn')).toEqual({ status: 'ok', value: { reconnecting: false } });
  expect(await streamsOpened()).toBe(opened);

  await cloud.control.setFault({ call: '/v1/echo', times: 1, does: { kind: 'answer', status: 503 } });
  expect(await askAsHost('noteNetworkReturn')).toEqual({ status: 'ok', value: { reconnecting: true } });
  expect(await host.reports.until(({ kind }) => kind === 'stream-down')).toMatchObject({
    reason: 'forced-reconnect',
    cause: 'network-return',
  });
  await host.reports.until(({ kind }) => kind === 'stream-connected', 2);
});

test('after a restart of the gateway, roster events of its new epoch count', async () => {
  const runtime = await openStreaming();
  const { host, events, clock } = runtime;
  await events.until(isWholeRoster);
  await cloud.control.cutEventStreams({ kind: 'restart' });
  await host.reports.until(({ kind }) => kind === 'stream-down');
  await clock.advance(500);
  const { payload } = await events.until(isWholeRoster, 2);
  const ordered = payload.event.ordered as OrderedStamp;
  // A Bot of the backend joins: the gateway's events about its chat don't count.
  const agent = { id: 'bot-new', harness: 'temporal' };
  await cloud.control.sendEvent({
    channel: 'agent-upserted',
    payload: { agent, ordered: { ...ordered, sequence: ordered.sequence + 1 } },
  });
  for (const agentId of ['bot-new', botIds.box])
    await cloud.control.sendEvent({ channel: 'transcript', payload: { type: 'cleared', agentId } });
  await events.until(({ family }) => family === 'transcript');
  expect(events.all.filter(({ family }) => family === 'transcript')).toEqual([
    { family: 'transcript', payload: { type: 'cleared', agentId: botIds.box } },
  ]);
});
