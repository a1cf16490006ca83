import { expect, test, vi } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import type { ClientFailure } from '../../../foundation/resources/clientFailure.ts';
import { createBoxAccessReports } from './boxAccessReports.ts';
import { createClientCallFailureTracker } from './callFailures.ts';
import { createOpenThreadTiming } from './openThreadTiming.ts';
import { noOutage, outageLoadStateOf, type RosterFacts, stepRosterOutage } from './rosterOutage.ts';
import { createSignInGateReports } from './signInGate.ts';
import { createVisitMetrics } from './visitMetrics.ts';

test('a call reports each new reason to fail, and one end of the whole outage', async () => {
  const clock = createManualClock();
  const reportClientFailure = vi.fn();
  const calls = createClientCallFailureTracker({ reports: { reportClientFailure }, clock });
  const failure = (code: string): ClientFailure => ({ code, boundary: 'host', retry: null });
  calls.noteSuccess('listAgents');
  calls.noteFailure('listAgents', { ...failure('a'), transportKind: 'pre_port_settle' });
  for (const code of ['a', 'a', 'b']) {
    calls.noteFailure('listAgents', failure(code));
    await clock.advance(100);
  }
  calls.noteSuccess('listAgents');
  calls.noteSuccess('listAgents');
  expect(reportClientFailure.mock.calls.map(([report]) => report)).toMatchObject([
    { state: 'failed', failureCode: 'a', retryOwner: 'none' },
    { state: 'failed', failureCode: 'b' },
    { state: 'recovered', failureCode: 'b', failedMs: 300 },
  ]);
});

test('a “not found” answer is no outage, and an outage isn’t carried over to the next account', () => {
  const reportClientFailure = vi.fn();
  const calls = createClientCallFailureTracker({
    reports: { reportClientFailure },
    clock: createManualClock(),
  });
  calls.noteFailure('renameAgent', { code: 'agent/not-found', boundary: 'host', retry: null });
  expect(reportClientFailure).not.toHaveBeenCalled();
  calls.noteFailure('listAgents', { code: 'a', boundary: 'host', retry: null });
  calls.reset();
  calls.noteSuccess('listAgents');
  expect(reportClientFailure).toHaveBeenCalledTimes(1);
});

test('a conversation is timed until it can be used, whichever of its reads ends', async () => {
  const clock = createManualClock();
  const emit = vi.fn();
  const timing = createOpenThreadTiming({ emit, clock });
  const facts = { session: 'default', boxState: '', expectsRpc: true } as const;
  timing.beginLoad('left-early', { ...facts, cold: true, stale: true });
  await clock.advance(5);
  timing.beginLoad('bot', { ...facts, cold: false, stale: true });
  const first = timing.markOpenRpcStart('bot');
  await clock.advance(10);
  const second = timing.markOpenRpcStart('bot');
  timing.markOpenRpcEnd('bot', first);
  await clock.advance(10);
  timing.markInteractive('bot');
  await clock.advance(10);
  timing.markOpenRpcEnd('bot', second);
  expect(emit.mock.calls).toEqual([
    [{ durationMs: 5, cold: true, session: 'default', boxState: 'unknown', outcome: 'superseded' }],
    [
      {
        durationMs: 20,
        queueMs: 0,
        openRpcMs: 30,
        renderMs: 0,
        cold: false,
        stale: true,
        session: 'default',
        boxState: 'unknown',
        outcome: 'ready',
      },
    ],
  ]);
});

test('a visit tells how far back somebody read, unless there was nothing to read', async () => {
  const clock = createManualClock();
  const report = vi.fn();
  const visits = createVisitMetrics({
    clock,
    hasOlderHistory: () => false,
    harnessOf: () => 'box',
    report,
  });
  const bot = { agentId: 'bot', sessionId: '' };
  const page = { ...bot, trigger: 'scroll', rows: 50, isHistoryExhausted: true } as const;
  visits.follow({ agentId: 'other', sessionId: '' });
  visits.follow(bot);
  visits.noteOlderPage({ ...page, outcome: 'landed', oldestTimestampMs: clock.now() - 90_000 });
  visits.noteOlderPage({ ...page, outcome: 'failed', oldestTimestampMs: null });
  visits.noteOlderPage({ ...page, agentId: 'other', outcome: 'landed', oldestTimestampMs: 0 });
  await clock.advance(2500);
  visits.follow({ ...bot });
  visits.flush();
  // Nothing more was read since.
  visits.follow(null);
  expect(report.mock.calls).toEqual([
    [
      {
        agentId: 'bot',
        harness: 'box',
        scrollPages: 1,
        libraryPages: 0,
        revealPages: 0,
        olderRows: 50,
        failedReads: 1,
        reachedStart: true,
        oldestAgeMinutes: 1,
        visitSeconds: 2,
      },
    ],
  ]);
});

const settled = { listState: 'ready', hasBeenReached: true, isPassing: false } as const;
test.each([
  ['failed', { ...settled, reach: 'unreachable' }],
  ['failed', { ...settled, reach: 'offline' }],
  ['loading', { ...settled, reach: 'unreachable', isPassing: true }],
  ['loading', { ...settled, reach: 'asleep' }],
  ['ready', { ...settled, reach: 'reachable', listState: 'failed' }],
  // At the start, no line is open yet.
  ['loading', { ...settled, reach: 'unreachable', hasBeenReached: false }],
  ['failed', { ...settled, reach: 'unreachable', hasBeenReached: false, listState: 'failed' }],
] as const)('the way to the Bots is %s with %j', (expected, facts) => {
  expect(outageLoadStateOf(facts)).toBe(expected);
});

test('an outage of the roster is reported once, with the user’s retries and how often they failed', () => {
  let state = noOutage;
  const told: unknown[] = [];
  const look = (facts: Partial<RosterFacts>) => {
    const step = stepRosterOutage(state, {
      loadState: 'failed',
      isRetrying: false,
      errorClass: 'offline',
      hasAskedForRetry: false,
      nowMs: 0,
      ...facts,
    });
    state = step.state;
    for (const { phase, isManual } of step.events) told.push(isManual ? `${phase} by hand` : phase);
    if (step.action) told.push(step.action.consecutiveIdentical);
  };
  look({ loadState: 'ready' });
  look({});
  look({ isRetrying: true });
  for (const errorClass of ['offline', 'offline', 'refused']) {
    look({});
    look({ isRetrying: true, hasAskedForRetry: true, errorClass });
  }
  look({ loadState: 'ready' });
  const byHand = 'retry by hand';
  expect(told).toEqual(['entered', 'retry', byHand, 1, byHand, 2, byHand, 1, 'recovered']);
});

test('a blocked way to the box is reported once, and its end with how long it lasted', async () => {
  const clock = createManualClock();
  const report = vi.fn();
  const access = createBoxAccessReports({ report, clock });
  const failure = (transportKind: ClientFailure['transportKind'], tambBoxBlockReason?: string) => ({
    failure: { code: 'a', boundary: 'host', retry: null, transportKind, tambBoxBlockReason } as ClientFailure,
    hasAnswered: false,
  });
  access.look(failure('box_blocked', 'present-park'));
  access.look(failure('box_blocked', 'over-budget'));
  await clock.advance(500);
  for (const kind of ['box_blocked', 'refused'] as const) access.look(failure(kind));
  access.look({ failure: null, hasAnswered: false });
  access.look({ failure: null, hasAnswered: true });
  access.look(failure('access_denied'));
  access.reset();
  access.look({ failure: null, hasAnswered: true });
  const budget = { cause: 'box_blocked', accessReason: 'over-budget' };
  expect(report.mock.calls).toEqual([
    [{ edge: 'blocked', ...budget }],
    [{ edge: 'unblocked', ...budget, msBlocked: 500 }],
    [{ edge: 'blocked', cause: 'access_denied' }],
  ]);
});

test('a start reports once where it lands, what holds it up, and how the account answered', async () => {
  const clock = createManualClock();
  const told: unknown[] = [];
  const note = createSignInGateReports({ report: (what) => told.push(what), clock });
  const shell = { isSignedIn: true, phase: { kind: 'shell' }, boot: 'ready' } as const;
  note({ isSignedIn: null, phase: { kind: 'checking' }, boot: 'restoring' });
  await clock.advance(20_000);
  note({ ...shell, phase: { kind: 'probing' } });
  await clock.advance(20_000);
  note({ ...shell, boot: 'restoring' });
  note(shell);
  note({ ...shell, phase: { kind: 'probing' } });
  await clock.advance(40_000);
  note({ ...shell, phase: { kind: 'failed' } });
  expect(told).toEqual([
    { stall: 'auth_status', signedIn: null },
    { consult: 'answered' },
    { gate: 'signed_in' },
    { consult: 'timeout' },
  ]);
});
