import { createRandom } from '../../src/renderer/platform/mascot/geometry/random.ts';
import { type Bot, BOTS } from './cast.ts';
import { cloudFaults } from './cloudFaults.ts';
import { takesPageAlong, type Victim, VICTIMS } from './crashes.ts';

/** One prompt, what the cloud is told before it, and what happens `pauseMs` after Enter. */
export interface Step {
  bot: Bot;
  before: keyof typeof cloudFaults | 'the cloud is well';
  /** It is written in a window of the chat's own, which is closed after the pause. */
  isFromSmallWindow: boolean;
  pauseMs: number;
  after:
    | { kind: 'kill'; victim: Victim; isInAccountChange: boolean }
    | { kind: 'account change' | 'overlapping account changes' | 'check' | 'nothing' };
}

/** The seed settles the steps. What the processes make of them varies with the machine. */
export function planSteps(seed: number, count: number): Step[] {
  const random = createRandom(seed);
  const pick = <const Choice>(choices: readonly Choice[]) => choices[Math.floor(random() * choices.length)]!;
  const faults = Object.keys(cloudFaults) as (keyof typeof cloudFaults)[];
  const kill = (victim: Victim): Step['after'] => ({
    kind: 'kill',
    victim,
    isInAccountChange: takesPageAlong(victim) && random() < 0.25,
  });
  return Array.from({ length: count }, () => ({
    bot: pick(BOTS),
    isFromSmallWindow: random() < 0.3,
    before: random() < 0.2 ? 'the cloud is well' : pick(faults),
    pauseMs: pick([0, 0, 10, 40, 150, 600]),
    after:
      random() < 0.4
        ? kill(pick(VICTIMS))
        : { kind: pick(['account change', 'overlapping account changes', 'check', 'nothing', 'nothing']) },
  }));
}

export function describeStep({ bot, before, isFromSmallWindow, pauseMs, after }: Step): string {
  const then =
    after.kind === 'kill'
      ? `the ${after.victim} is killed${after.isInAccountChange ? ' in an account change' : ''}`
      : after.kind;
  const closes = isFromSmallWindow ? 'its small window closes, and ' : '';
  return `${before}, a prompt to ${bot.name}, after ${pauseMs} ms: ${closes}${then}`;
}
