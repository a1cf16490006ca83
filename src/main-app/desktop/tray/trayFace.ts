import type { Clock, Handle } from '../../../foundation/clock.ts';
import { invariant } from '../../../foundation/errors/invariant.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import type { FacePose } from './trayImages.ts';

export type Glance = 'glance-left' | 'glance-right' | 'glance-up';
export type FaceMotion = 'rest' | 'blink-close' | 'blink-open' | Glance;

export interface FaceFrame {
  pose: FacePose;
  motion: FaceMotion;
  /** The name by which a schedule finds the frame. */
  anchor?: string;
}

/** A frame, by its place in the list, and how long it stays. */
export interface FaceStep {
  frame: number;
  holdMs: number;
}

const REST: FacePose = { open: 1, gaze: [0, 0] };
const CLOSED = 0.12;
const glances: Readonly<Record<Glance, FacePose['gaze']>> = {
  'glance-left': [-2, 0],
  'glance-right': [2, 0],
  'glance-up': [0.5, -1.6],
};

const glanceFrames = Object.entries(glances).flatMap(([glance, [x, y]]) => {
  const at = (share: number, anchor: string): FaceFrame => ({
    pose: { open: 1, gaze: [x * share, y * share] },
    motion: glance as Glance,
    anchor: `${glance}:${anchor}`,
  });
  return [at(0.4, 'in'), at(0.8, 'in'), at(1, 'hold'), at(0.7, 'out'), at(0.3, 'out')];
});

/** All that the face in the tray can do. */
export const faceFrames: readonly FaceFrame[] = [
  { pose: REST, motion: 'rest', anchor: 'rest' },
  ...(
    [
      [0.35, undefined],
      [0.55, 'blink-half'],
      [0.82, undefined],
      [1, 'blink-closed'],
    ] as const
  ).map(
    ([share, anchor]): FaceFrame => ({
      pose: { open: 1 + (CLOSED - 1) * share, gaze: REST.gaze },
      motion: 'blink-close',
      ...(anchor && { anchor }),
    }),
  ),
  ...[0.5, 0.85, 1.08].map(
    (open): FaceFrame => ({
      pose: { open, gaze: REST.gaze },
      motion: 'blink-open',
      ...(open > 1 && { anchor: 'blink-overshoot' }),
    }),
  ),
  ...glanceFrames,
];

const BLINK_STEP_MS = 40;
const GLANCE_STEP_MS = 50;
const SETTLE_MS = 600;
const PAUSE_MS = [2600, 6000] as const;
const BEFORE_GLANCE_MS = [1200, 3000] as const;
const GLANCE_MS = [700, 1500] as const;
/** The others are blinks. */
const SHARE_OF_GLANCES = 0.3;

const between = ([least, most]: readonly [number, number], random: () => number) =>
  least + (most - least) * random();
const framesOf = (isMeant: (frame: FaceFrame) => boolean) =>
  faceFrames.flatMap((frame, index) => (isMeant(frame) ? index : []));

function blinkSchedule(random: () => number): FaceStep[] {
  const moving = framesOf(({ motion }) => motion === 'blink-close' || motion === 'blink-open');
  return [
    { frame: 0, holdMs: between(PAUSE_MS, random) },
    ...moving.map((frame) => ({ frame, holdMs: BLINK_STEP_MS })),
  ];
}

function glanceSchedule(glance: Glance, random: () => number): FaceStep[] {
  const slots = (anchor: string) => framesOf((frame) => frame.anchor === `${glance}:${anchor}`);
  const [hold] = slots('hold');
  invariant(hold !== undefined, `missing tray face hold slot for ${glance}`);
  const step = (frame: number) => ({ frame, holdMs: GLANCE_STEP_MS });
  return [
    { frame: 0, holdMs: between(BEFORE_GLANCE_MS, random) },
    ...slots('in').map(step),
    { frame: hold, holdMs: between(GLANCE_MS, random) },
    ...slots('out').map(step),
    { frame: 0, holdMs: SETTLE_MS },
  ];
}

export interface FacePlayer<Image> {
  frames: readonly Image[];
  show(image: Image): void;
  random(): number;
  clock: Pick<Clock, 'schedule'>;
}

/** Blinks and looks around until it is stopped. */
export function playFace<Image>({ frames, show, random, clock }: FacePlayer<Image>): () => void {
  let timer: Handle | null = null;
  let steps: FaceStep[] = [];
  let shown = -1;
  const next = () => {
    if (steps.length === 0) {
      const all = Object.keys(glances) as Glance[];
      const glance = all[Math.floor(random() * all.length)] ?? 'glance-left';
      steps = random() < SHARE_OF_GLANCES ? glanceSchedule(glance, random) : blinkSchedule(random);
    }
    const { frame, holdMs } = steps.shift()!;
    if (frame !== shown) show(frames[frame]!);
    shown = frame;
    timer = createDelayPolicy({ name: 'tamb-tray-face', delayMs: holdMs, clock }).arm(next);
  };
  next();
  return () => timer?.dispose();
}
