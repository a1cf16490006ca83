import { expect, test } from 'vitest';
import { MascotStateTrack } from './stateTrack.ts';

const pass = (track: MascotStateTrack, seconds: number) => {
  for (let time = 0; time < seconds; time += 1 / 60) track.advance(1 / 60);
};

test('a Bot’s body turns into its activity, switches to another, and returns facing forward', () => {
  const track = new MascotStateTrack();
  track.set('orbit');
  pass(track, 1);
  expect(track.snapshot()).toMatchObject({ kind: 'orbit', outgoing: null, isSettled: true });

  track.set('dots');
  track.advance(1 / 60);
  expect(track.snapshot()).toMatchObject({ kind: 'dots', outgoing: 'orbit' });
  expect(track.snapshot().swap).toBeLessThan(0.1);
  expect(track.snapshot().outgoingClock.stateTime).toBeGreaterThan(1);

  track.set(null);
  pass(track, 1);
  expect(track.snapshot()).toMatchObject({ kind: null, outgoing: null, isSettled: true });
  expect(Math.abs(track.snapshot().spin)).toBeCloseTo(1, 2);
});

test('during long work the face looks out now and then', () => {
  const track = new MascotStateTrack();
  track.set('pencil');
  const amounts = Array.from({ length: 24 }, () => {
    pass(track, 1);
    return Math.round(track.snapshot().amount);
  });
  expect(amounts.join('')).toMatch(/^1{8,9}0{2,3}1{8,10}0{2,3}1*$/);
});

test('with reduced motion, activities change at once and without spinning', () => {
  const track = new MascotStateTrack({ isReducedMotion: true });
  track.set('orbit');
  track.advance(0.01);
  track.set('dots');
  track.advance(0.01);
  expect(track.snapshot()).toMatchObject({ amount: 1, swap: 1, spin: 0, kind: 'dots', isSettled: true });
});
