import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { AvatarShape } from '../../../foundation/model/bots/avatarShapes.ts';
import { ONBOARDING_BOT } from '../../client/account/first-run/onboardingBot.ts';
import type { BotColor } from '../../platform/mascot/design/colors.ts';
import { text } from '../steps/messages.ts';

// All positions are in pixels from the middle of the scene, which is 720 wide and 400 high.

export interface Point {
  x: number;
  y: number;
}

export interface Bob {
  amplitudePx: number;
  periodMs: number;
  delayMs: number;
}

interface Member {
  id: string;
  body: AvatarShape;
  color: BotColor;
  /** At scale 1. */
  sizePx: number;
}

/** The Bot that greets the user, and moves in at the end. */
export const hero: Member = {
  id: 'hero',
  body: ONBOARDING_BOT.avatarShape,
  color: ONBOARDING_BOT.avatarColor,
  sizePx: 160,
};

export interface JobBot extends Member {
  bubble: MessageId;
  jobsPosition: Point;
  walkPosition: Point;
  bob: Bob;
}

const CREW_PX = 88;
export const JOB_PITCH_PX = 184;
const crew = [
  { id: 'trip-planner', body: 'pebble', color: 'orange', bubble: text.jobTrips, periodMs: 3_400 },
  { id: 'garden-keeper', body: 'dome', color: 'green', bubble: text.jobGarden, periodMs: 2_900 },
  { id: 'invoice-chaser', body: 'pumpkin', color: 'yellow', bubble: text.jobInvoices, periodMs: 3_100 },
  { id: 'sales-forecast', body: 'cloud', color: 'blue', bubble: text.jobNumbers, periodMs: 3_700 },
] as const;

export const jobBots: readonly JobBot[] = crew.map(({ periodMs, ...member }, index) => {
  const fromMiddle = index - (crew.length - 1) / 2;
  return {
    ...member,
    sizePx: CREW_PX,
    jobsPosition: { x: fromMiddle * JOB_PITCH_PX, y: -62 },
    walkPosition: { x: fromMiddle * 80, y: -84 },
    bob: { amplitudePx: 3, periodMs, delayMs: index * 420 },
  };
});

export const WALK_SCALE = 56 / CREW_PX;

export const restingPosition: Point = { x: 0, y: 0 };
export const meetPosition: Point = { x: 0, y: -46 };
/** Beside the Bot that greets it. */
export const handOffPosition: Point = { x: -68, y: -56 };
export const heroJobsPosition: Point = { x: 0, y: -30 };

/** The screen that the hero works on. */
export const demoScreen = { width: 520, height: 264, top: -112 };
export const demoAnchor: Point = { x: -demoScreen.width / 2, y: demoScreen.top };
export const DEMO_SCALE = 0.45;
/** The tip of the pointer, from the middle of the hero at scale 1. */
export const pointerHotspot: Point = { x: -88, y: -56 };

/** What the hero does on its screen, beat by beat, over and over. */
const demoBeats: readonly { cursor: Point; does?: 'press-button' | 'press-close' | 'close' }[] = [
  { cursor: { x: 122, y: 184 } },
  { cursor: { x: 122, y: 184 }, does: 'press-button' },
  { cursor: { x: 300, y: 150 } },
  { cursor: { x: 360, y: 170 } },
  { cursor: { x: 74, y: 48 } },
  { cursor: { x: 74, y: 48 }, does: 'press-close' },
  { cursor: { x: 230, y: 140 }, does: 'close' },
];

export const demoAt = (beat: number) =>
  beat < 0 ? { cursor: { x: 330, y: 200 } } : demoBeats[beat % demoBeats.length]!;
