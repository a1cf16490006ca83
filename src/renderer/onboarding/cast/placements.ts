import type { OnboardingStep } from '../../client/account/first-run/stepOrder.ts';
import {
  type Bob,
  DEMO_SCALE,
  demoAnchor,
  demoAt,
  heroJobsPosition,
  type JobBot,
  meetPosition,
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
}

export interface CastPlacement {
  x: number;
  y: number;
  scale: number;
  opacity: number;
  state: string;
  /** How the member moves here. */
  transition: 'none' | 'bounce' | 'slow' | 'standard' | 'exit';
  /** One of a row as wide as the scene, which is closer together in a narrow window. */
  isInRow?: boolean;
  isGazing?: boolean;
  bob?: Bob;
  /** Under the member lies something light, whatever the theme. */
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
        ...meetPosition,
        scale: 0.8,
        opacity: 1,
        state: hasFailed ? 'sleeping' : 'working',
        transition: 'bounce',
        isGazing: true,
      };
    default:
      return { ...offstage, state: 'idle' };
  }
}

export function jobBotPlacement(bot: JobBot, { step, beat }: OnboardingScene): CastPlacement {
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
      return {
        ...bot.walkPosition,
        scale: WALK_SCALE,
        opacity: 1,
        state: 'idle',
        transition: 'standard',
        bob: bot.bob,
      };
    case 'hand-off':
      return { ...bot.jobsPosition, scale: 0.8, opacity: 0, state: 'sleeping', transition: 'exit' };
    default:
      return { ...offstage, state: 'sleeping' };
  }
}
