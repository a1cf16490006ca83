import { expect, test, vi } from 'vitest';
import { VNC_SESSION_CHANNEL } from '../../../contracts/bridges/guestChannels.ts';
import type { BoxHostPhase } from '../../../contracts/host/boxState.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import type { GuestFrame, GuestPlace } from '../../platform/guests/guestFrame.ts';
import { createComputerFrames } from './computerFrames.ts';

const url = 'https://box.example/vnc.html';

/** A Bot's screen that its view has just left. */
function leaveScreen() {
  const clock = createManualClock();
  const status = { vncUrl: url };
  const versionSnapshots = createCell(0);
  const phase = createCell<BoxHostPhase>('settled');
  const roster = createCell({ agentsById: new Map([['bot', {}]]) });
  const frames = createComputerFrames({
    clock,
    foreverBox: { versionSnapshots, getStatus: () => ({ status }) },
    boxHostPhase: { snapshots: phase },
    roster: { snapshots: roster },
  } as never);
  // A plain element instead of a frame, which couldn't load anything here.
  const element = document.body.appendChild(document.createElement('div')) as never;
  const state: { place: GuestPlace | null } = { place: null };
  const guest: GuestFrame = {
    url,
    element,
    send: vi.fn(),
    run: async () => null,
    end: vi.fn(),
    moveTo: (next) => void (state.place = next),
  };
  const place: GuestPlace = { element: document.body, onRefused() {}, onEvent() {} };
  const create = vi.fn(() => guest);
  const keeper = frames.keeperOf('bot');
  keeper.take(url, place, create);
  keeper.noteSize({ width: 1280, height: 800 });
  return { clock, status, versionSnapshots, phase, roster, frames, guest, keeper, place, create, state };
}

test('a screen is kept after its view closes, and the next view gets it at once', () => {
  const { frames, guest, keeper, place, create } = leaveScreen();
  expect(keeper.keep(guest)).toBe(true);
  expect(frames.keeperOf('bot').take(url, place, create)).toBe(guest);
  expect(create).toHaveBeenCalledOnce();
  expect(guest.end).not.toHaveBeenCalled();
  expect(frames.held.frames.get()).toEqual([]);
});

test.each<[string, (keeper: ReturnType<typeof leaveScreen>['keeper']) => unknown]>([
  ['without a good picture', (keeper) => keeper.noteSize(undefined)],
  ['after the network was gone', () => dispatchEvent(new Event('offline'))],
])('%s, a screen isn’t kept', (_, happen) => {
  const { guest, keeper } = leaveScreen();
  happen(keeper);
  expect(keeper.keep(guest)).toBe(false);
});

const lost = { phase: 'rfb_disconnect', clean: false };

test.each<[string, (left: ReturnType<typeof leaveScreen>) => unknown]>([
  ['the network has gone', () => dispatchEvent(new Event('offline'))],
  ['a while has passed', ({ clock }) => clock.advance(120_000)],
  ['its Bot or the account has gone', ({ roster }) => roster.set({ agentsById: new Map() })],
  ['the computer falls asleep', ({ phase }) => phase.set('asleep')],
  [
    'the computer is another one',
    ({ status, versionSnapshots }) => {
      status.vncUrl = 'https://other.example';
      versionSnapshots.set(1);
    },
  ],
  ['its page has gone', ({ state }) => state.place?.onEvent({ kind: 'gone', id: 1 })],
  [
    'the connection breaks',
    ({ state }) =>
      state.place?.onEvent({
        kind: 'note',
        id: 1,
        channel: VNC_SESSION_CHANNEL,
        value: JSON.stringify(lost),
      }),
  ],
])('a screen that nobody sees is disconnected when %s', async (_, happen) => {
  const left = leaveScreen();
  left.keeper.keep(left.guest);
  expect(left.guest.end).not.toHaveBeenCalled();
  await happen(left);
  expect(left.guest.end).toHaveBeenCalledOnce();
});
