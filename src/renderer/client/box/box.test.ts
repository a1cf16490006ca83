import { expect, test } from 'vitest';
import type { SourceFailure } from '../../../contracts/coordinator/sourceFailure.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { raiseSourceFailure } from '../transport/sourceFailures.ts';
import {
  BEFORE_FIRST_BOX,
  firstBoxBootReducer,
  type FirstBoxEvent,
  type RosterFacts,
} from './firstBoxState.ts';
import { reachOf } from './reach.ts';
import { foldRecreateStage, NO_RECREATE } from './recreateStage.ts';

const roster = (facts: Partial<RosterFacts>): FirstBoxEvent => ({
  kind: 'roster',
  snapshot: {
    loadState: 'loading',
    boxFailure: null,
    isShowingRestoredRoster: false,
    confirmedFetches: 0,
    ...facts,
  },
});
function failed(reply: Partial<SourceFailure>): FirstBoxEvent {
  try {
    return raiseSourceFailure('listAgents', { code: 'gateway-unreachable', message: '', ...reply });
  } catch (error) {
    if (!(error instanceof ClientError)) throw error;
    return roster({ loadState: 'failed', boxFailure: error.failure });
  }
}
const after = (...events: FirstBoxEvent[]) => events.reduce(firstBoxBootReducer, BEFORE_FIRST_BOX);
const grace = { kind: 'grace-elapsed' } as const;
const ready = roster({ loadState: 'ready' });

test.each([
  ['connectivity-failure', [failed({ transportKind: 'dns' }), roster({})]],
  ['awaiting', [roster({ isShowingRestoredRoster: true }), roster({})]],
  ['grace-elapsed', [grace, roster({ isShowingRestoredRoster: true })]],
  ['reached', [grace, ready, grace, failed({ transportKind: 'dns' })]],
  ['reached', [failed({ failureMetadata: { kind: 'box-blocked', reason: 'present-park', display: null } })]],
  ['unsettled', [ready, { kind: 'account-changed' }]],
] as const)('the first contact ends as %s', (phase, events) => expect(after(...events).firstBox).toBe(phase));

test('a privacy block names its teams, and only a later fetch lifts it', () => {
  const enforcingTeams = [{ teamId: 7, teamName: 'Garden', teamSlug: null }];
  const refused = failed({ failureMetadata: { kind: 'no-storage', info: { enforcingTeams } } });
  expect(after(refused, ready).privacyBlock).toMatchObject({ kind: 'blocked', enforcingTeams });
  expect(after(refused, roster({ loadState: 'ready', confirmedFetches: 1 })).privacyBlock.kind).toBe('clear');
});

test.each([
  ['box', { isBoxAsleep: true }, 'asleep', 'settled'],
  ['server', { isBoxAsleep: true, isServerFeedLive: true }, 'reachable', 'settled'],
  ['server', { isBoxAsleep: true }, 'asleep', 'settled'],
  ['server', { isStreamLive: true }, 'unreachable', 'settled'],
  ['box', { isServerFeedLive: true }, 'unreachable', 'settled'],
  ['box', { isOnline: false }, 'offline', 'settled'],
  ['box', {}, 'waking', 'waking'],
  ['box', { isWayUnknown: true }, 'unreachable', 'waking'],
] as const)('a Bot in the %s with %o is %s', (home, lines, reach, phase) => {
  const down = {
    isOnline: true,
    isStreamLive: false,
    isBoxAsleep: false,
    isWayUnknown: false,
    isServerFeedLive: false,
  };
  expect(reachOf(home, { ...down, ...lines }, phase)).toBe(reach);
});

test('each stage of a rebuild is reported once, with the time of the one before', () => {
  let state = NO_RECREATE;
  const seen = [
    ['update', 'stop'],
    ['update', 'stop'],
    ['update', 'start'],
    ['reset', 'start'],
    ['reset', null],
  ] as const;
  const reports = seen.map(([kind, stage], index) => {
    const next = foldRecreateStage(state, { kind, stage, nowMs: index * 10 });
    state = next.state;
    return next.report && [next.report.fromStage, next.report.stageElapsedMs];
  });
  expect(reports).toEqual([[undefined, 0], null, ['stop', 20], [undefined, 0], null]);
});
