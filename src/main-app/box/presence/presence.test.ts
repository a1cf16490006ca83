import { expect, test } from 'vitest';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import type { GatewayPauseArgs } from '../../../contracts/coordinator/gatewayPause.ts';
import { ClientPausedError } from '../connection/boxRefusal.ts';
import { BASE_SPACING_MS, createBackendReturn, LONGEST_SPACING_MS } from './backendReturn.ts';
import { createClientPause } from './clientPause.ts';
import { createConnectivityEdges } from './connectivityEdges.ts';
import { nextParkState, type ParkInput, type ParkState } from './parkState.ts';

const wake: ParkInput = { kind: 'demand', mode: 'wake' };
const hold: ParkInput = { kind: 'demand', mode: 'hold' };
const release: ParkInput = { kind: 'demand', mode: 'release' };
const seen = (result: 'hibernated' | 'absent' | 'running' | 'starting'): ParkInput => ({
  kind: 'observation',
  result,
});

test.each<[ParkState, ParkInput[], ParkState[]]>([
  ['live', [seen('hibernated'), release, seen('absent')], ['live', 'following', 'parked']],
  ['parked', [seen('starting'), seen('running'), seen('starting')], ['parked', 'following', 'following']],
  ['parked', [hold, seen('running'), release], ['away-parked', 'away', 'following']],
  ['following', [hold, seen('hibernated'), wake], ['away', 'away-parked', 'live']],
])('the park states that follow from %s', (start, inputs, states) => {
  let state = start;
  expect(inputs.map((input) => (state = nextParkState(state, input)))).toEqual(states);
});

function openPause() {
  const clock = createManualClock();
  const world = { isPaused: false, state: 'live' as ParkState, parks: false, isHeld: false, isDown: false };
  const sent: GatewayPauseArgs[] = [];
  const pause = createClientPause({
    isPaused: () => world.isPaused,
    park: { state: () => world.state, parksUntilNeeded: () => world.parks },
    isAwayParkHeld: () => world.isHeld,
    hasCoordinator: () => true,
    async setGatewayPaused(args) {
      sent.push(args);
      if (world.isDown) throw new Error('gone');
      return { paused: args.paused };
    },
    dropObservedConnection() {},
    clock,
  });
  const change = async (changes: Partial<typeof world>) => {
    sent.length = 0;
    Object.assign(world, changes);
    pause.noteGateMayHaveChanged();
    await clock.advance(0);
    await pause.pushSettled();
    return [...sent];
  };
  return { pause, change, sent, clock };
}

test('the coordinator hears of each change of the pause once, and a new one gets the current state', async () => {
  const { pause, change, sent } = openPause();
  expect(await change({})).toEqual([]);
  expect(await change({ state: 'following' })).toEqual([]);
  // Whether the box stays parked until it is needed doesn't affect the daemon.
  expect(await change({ parks: true })).toEqual([
    { paused: false, state: 'unpaused', presentPark: true, preserveLocalExec: true },
  ]);
  expect(await change({ state: 'parked' })).toEqual([
    { paused: true, state: 'present-park', presentPark: true },
  ]);
  expect(await change({})).toEqual([]);
  pause.reapplyAfterCoordinatorLaunch();
  await pause.pushSettled();
  expect(sent).toHaveLength(1);
  expect(await change({ state: 'away-parked', isHeld: true })).toEqual([]);
  expect(await change({ isPaused: true })).toMatchObject([{ state: 'client-pause' }]);
  const connector = pause.guard({ connect: async () => ({ baseUrl: '' }) });
  await expect(connector.connect()).rejects.toThrow(ClientPausedError);
});

test('a push that fails is tried once more, and then with the next change', async () => {
  const { change } = openPause();
  expect(await change({ state: 'away-parked', isDown: true })).toHaveLength(2);
  expect(await change({ isDown: false })).toHaveLength(1);
  expect(await change({})).toHaveLength(0);
});

test('a backend that comes and goes is announced less and less often', async () => {
  const clock = createManualClock();
  const announced: number[] = [];
  const backend = createBackendReturn({
    onBackendReturn: () => void announced.push(clock.monotonicNow()),
    clock,
  });
  const flap = () => {
    backend.observe('down');
    backend.observe('back');
  };
  backend.observe('back');
  for (let times = 0; times < 4; times++) {
    flap();
    flap();
    await clock.advance(LONGEST_SPACING_MS / 2);
  }
  flap();
  backend.observe('down');
  await clock.advance(LONGEST_SPACING_MS);
  expect(announced.slice(0, 3)).toEqual([0, BASE_SPACING_MS, LONGEST_SPACING_MS / 2]);
  const before = announced.length;
  backend.observe('back');
  await clock.advance(0);
  expect(announced).toHaveLength(before + 1);
});

test('a returning network is reported once, and immediately after sleep', async () => {
  const clock = createManualClock();
  const world = { isOnline: true, address: 'cable', suspend() {}, resume() {} };
  let returns = 0;
  const rechecks: boolean[] = [];
  const edges = createConnectivityEdges({
    isOnline: () => world.isOnline,
    addresses: () => world.address,
    onSuspend: (fn) => (world.suspend = fn),
    onResume: (fn) => (world.resume = fn),
    async onNetworkReturn() {
      returns += 1;
    },
    onBackendReturn: async () => {},
    onRecheckRouting: ({ mayComeBack }) => void rechecks.push(mayComeBack),
    clock,
  });
  const pass = async (isOnline: boolean) => {
    world.isOnline = isOnline;
    await clock.advance(5_000);
    return returns;
  };
  expect([await pass(true), await pass(false), await pass(true), await pass(true)]).toEqual([0, 0, 1, 1]);
  world.address = 'wireless';
  expect([await pass(true), await pass(true)]).toEqual([2, 2]);
  // Two network changes in quick succession.
  world.address = 'telephone';
  edges.check();
  world.address = 'wireless';
  edges.check();
  expect([returns, await pass(true), await pass(true)]).toEqual([3, 4, 4]);
  world.resume();
  world.resume();
  expect(returns).toBe(5);
  world.suspend();
  world.resume();
  expect([returns, rechecks, edges.recentWake()]).toEqual([6, Array(6).fill(false), true]);
  edges.noteBackendObservation('down');
  // The network may be back in a moment, so connections that are only held up aren't ended.
  expect([returns, rechecks.slice(6)]).toEqual([6, [true]]);
  edges.dispose();
});
