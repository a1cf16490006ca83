import type { AvatarShape } from '../../../foundation/model/bots/avatarShapes.ts';
import type { OnboardingDraft } from '../../client/account/first-run/onboardingRun.ts';
import type { OnboardingStep } from '../../client/account/first-run/stepOrder.ts';
import type { BotColor } from '../../platform/mascot/design/colors.ts';
import {
  type Bob,
  DEMO_SCALE,
  demoAnchor,
  demoAt,
  handOffPosition,
  hero,
  heroJobsPosition,
  type JobBot,
  meetPosition,
  type Point,
  pointerHotspot,
  restingPosition,
  WALK_SCALE,
} from './castTable.ts';

export interface OnboardingScene {
  step: OnboardingStep;
  /** How far the step's scene has come. Negative during its lead-in. */
  beat: number;
  /** The Bot couldn't be made. */
  hasFailed: boolean;
  /** How the Bot that is being made looks. */
  draft: OnboardingDraft;
  /** Where its avatar is to land, from the middle of the scene. */
  avatarTarget?: (Point & { sizePx: number }) | null;
  isAvatarLanded?: boolean;
}

export interface CastPlacement {
  x: number;
  y: number;
  scale: number;
  opacity: number;
  state: string;
  /** How the member moves here. */
  transition: 'none' | 'bounce' | 'slow' | 'standard' | 'exit';
  /** The member stands in a row as wide as the scene, which is closer together in a narrow window. */
  isInRow?: boolean;
  isGazing?: boolean;
  bob?: Bob;
  /** These replace the member's own colour and body. */
  recolor?: BotColor;
  body?: AvatarShape;
  /** The member lies on something light, whatever the theme. */
  surfaceTheme?: 'light';
}

const offstage = { ...restingPosition, scale: 0.5, opacity: 0, transition: 'none' } as const;

export function heroPlacement({ step, beat, hasFailed }: OnboardingScene): CastPlacement {
  switch (step) {
    case 'meet':
      if (beat < 0) return { ...offstage, y: meetPosition.y, state: 'waking' };
      return {
        ...meetPosition,
        scale: 0.8,
        opacity: 1,
        state: ['idle', 'thinking'][beat] ?? 'happy',
        transition: 'bounce',
        isGazing: true,
      };
    case 'computer-demo': {
      const { cursor } = demoAt(beat);
      return {
        x: demoAnchor.x + cursor.x - pointerHotspot.x * DEMO_SCALE,
        y: demoAnchor.y + cursor.y - pointerHotspot.y * DEMO_SCALE,
        scale: DEMO_SCALE,
        opacity: 1,
        state: beat < 0 ? 'thinking' : 'working',
        transition: 'slow',
        surfaceTheme: 'light',
      };
    }
    case 'jobs':
      return beat < 1
        ? {
            ...heroJobsPosition,
            scale: 1,
            opacity: 1,
            state: 'excited',
            transition: 'standard',
            isGazing: true,
          }
        : { ...heroJobsPosition, scale: 1.2, opacity: 0, state: 'celebrate', transition: 'exit' };
    case 'hand-off':
      if (beat < 0) return { ...offstage, y: meetPosition.y, state: 'waking' };
      return {
        ...handOffPosition,
        scale: 0.7,
        opacity: 1,
        state: hasFailed ? 'sleeping' : 'working',
        transition: 'bounce',
        isGazing: true,
      };
    default:
      return { ...offstage, state: 'idle' };
  }
}

/** The member that stands in for the Bot while it is made, and flies to its place. */
export const MADE_BOT = 'sales-forecast';
/** The member that stays to greet the Bot that moves in. It wears the hero's colour. */
const GREETER = 'invoice-chaser';

export function jobBotPlacement(bot: JobBot, scene: OnboardingScene): CastPlacement {
  const { step, beat } = scene;
  switch (step) {
    case 'jobs':
      if (beat < 1) return { ...offstage, state: 'sleeping' };
      return {
        ...bot.jobsPosition,
        scale: 1,
        opacity: 1,
        state: beat === 1 ? 'excited' : 'happy',
        transition: 'bounce',
        isInRow: true,
        isGazing: true,
      };
    case 'role':
    case 'connect':
    case 'attribution':
    case 'tools':
      return {
        ...bot.walkPosition,
        scale: WALK_SCALE,
        opacity: 1,
        state: 'idle',
        transition: 'standard',
        bob: bot.bob,
      };
    case 'create':
      return creationPlacement(bot, scene);
    case 'hand-off':
      if (beat < 0) return { ...offstage, state: 'sleeping' };
      if (bot.id === GREETER)
        return {
          ...bot.jobsPosition,
          scale: 1,
          opacity: 1,
          state: scene.hasFailed ? 'sleeping' : 'happy',
          transition: 'standard',
          isGazing: true,
          recolor: hero.color,
        };
      return { ...bot.jobsPosition, scale: 0.8, opacity: 0, state: 'sleeping', transition: 'exit' };
    default:
      return { ...offstage, state: 'sleeping' };
  }
}

function creationPlacement(bot: JobBot, scene: OnboardingScene): CastPlacement {
  const { x, y } = bot.walkPosition;
  if (bot.id !== MADE_BOT)
    return { x, y: y - 40, scale: WALK_SCALE * 0.8, opacity: 0, state: 'sleeping', transition: 'exit' };
  const { draft, avatarTarget: target, isAvatarLanded = false } = scene;
  const look = { recolor: draft.color, body: draft.shape, state: 'happy' };
  if (!target) return { x, y, scale: WALK_SCALE, opacity: 1, transition: 'standard', ...look };
  return {
    x: target.x,
    y: target.y,
    scale: target.sizePx / bot.sizePx,
    // Once the avatar has landed, it takes the member's place.
    opacity: isAvatarLanded ? 0 : 1,
    transition: isAvatarLanded ? 'none' : 'standard',
    ...look,
  };
}
