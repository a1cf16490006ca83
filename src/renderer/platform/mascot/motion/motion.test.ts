import { expect, test } from 'vitest';
import type { CompiledClip } from '../model.ts';
import { type ClipStage, MascotAnimator } from './animator.ts';
import { ClipPlayer } from './clipPlayer.ts';

const states = ['idle', 'waking', 'thinking', 'working', 'excited', 'happy', 'celebrate', 'sleeping'];
const frame = 1 / 60;

test('no change of state makes the body jump', () => {
  const player = new ClipPlayer();
  const animator = new MascotAnimator(player, 'idle', { seed: 3 });
  let last = player.pose;
  for (let count = 0; count < 12_000; count++) {
    // At uneven moments, so that every clip is left somewhere in its middle.
    if (count % 97 === 0) animator.setState(states[(count / 97) % states.length] ?? '');
    animator.advance(frame);
    player.advance(frame);
    const { rot, pos, scl } = player.pose;
    const where = `${animator.state}, frame ${count}`;
    // A full spin of two thirds of a second is the fastest motion there is.
    rot.forEach((angle, axis) =>
      expect(Math.abs(angle - (last.rot[axis] ?? 0)) % 360, where).toBeLessThan(30),
    );
    pos.forEach((place, axis) => expect(Math.abs(place - (last.pos[axis] ?? 0)), where).toBeLessThan(0.08));
    scl.forEach((factor, axis) => expect(Math.abs(factor - (last.scl[axis] ?? 1)), where).toBeLessThan(0.1));
    last = player.pose;
  }
});

function stageOf() {
  const loaded: CompiledClip[] = [];
  const stage: ClipStage & { loopCount: number } = {
    loopCount: 0,
    load: (clip) => loaded.push(clip),
    holdFace() {},
    setMorph() {},
    rest() {},
  };
  return { stage, loaded };
}

test('a timed state can end mid-clip, a sequence ends with its last clip, and neither while resting', () => {
  const { stage, loaded } = stageOf();
  const animator = new MascotAnimator(stage, 'excited');
  animator.advance(7.7);
  expect(animator.state).toBe('excited');
  animator.advance(0.2);
  expect(animator.state).toBe('happy');

  animator.setState('waking');
  animator.advance(60);
  expect(animator.state).toBe('waking');
  stage.loopCount += 1;
  animator.advance(frame);
  expect(animator.state).toBe('idle');

  animator.setState('happy');
  const count = loaded.length;
  stage.loopCount += 1;
  animator.advance(frame);
  expect(loaded, 'the same clip goes on').toHaveLength(count);

  animator.setState('excited');
  animator.setResting(true);
  animator.advance(60);
  expect(animator.state).toBe('excited');
});
