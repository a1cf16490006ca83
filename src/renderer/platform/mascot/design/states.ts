import { glyphKinds } from '../model.ts';
import { compactThinkingClips, compactWorkingClips, thinkingClips, workingClips } from './clips/attention.ts';
import type { DesignClip } from './clips/clip.ts';
import { celebrateClips, excitedClips, happyClips } from './clips/feelings.ts';
import { compactIdleClips, idleClips } from './clips/idle.ts';
import { sleepingClips, wakingClips } from './clips/sleep.ts';
import type { Expression } from './expressions.ts';

/** What a mascot does while it is in a state. With `next` but no `holdSeconds`, the clips play once, in order. */
export interface MascotState {
  clips: readonly DesignClip[];
  /** For small marks. */
  compactClips?: readonly DesignClip[];
  next?: string;
  holdSeconds?: number;
  face?: Expression;
  /** The activity that the body melts into. */
  morph?: string;
}

const idle: MascotState = { clips: idleClips, compactClips: compactIdleClips };

const states: Readonly<Record<string, MascotState>> = {
  ...Object.fromEntries(glyphKinds.map((kind) => [kind, { ...idle, morph: kind }])),
  idle,
  waking: { clips: wakingClips, next: 'idle' },
  thinking: { clips: thinkingClips, compactClips: compactThinkingClips },
  working: { clips: workingClips, compactClips: compactWorkingClips },
  // Excitement passes by itself.
  excited: { clips: excitedClips, next: 'happy', holdSeconds: 7.8 },
  happy: { clips: happyClips, face: 'happy' },
  celebrate: { clips: celebrateClips, face: 'happy', next: 'happy' },
  sleeping: { clips: sleepingClips, face: 'asleep' },
};

/** An unknown state plays as idle, so that the mascot doesn't stand still. */
export const stateNamed = (name: string): MascotState =>
  (Object.hasOwn(states, name) ? states[name] : undefined) ?? idle;

export const emphasisFace: Expression = 'wide';
