import type { ScrollerCore } from '../core.ts';
import type { FollowState, FrameInput, FrameSource } from '../frame/types.ts';
import type { ModelState } from '../layout/types.ts';
import { maxScrollTopOf } from '../layout/viewport.ts';
import type { Motion } from '../motion/motion.ts';
import type { NavigationState } from '../motion/navigationState.ts';
import { observeUserInputAt, type UserInputObservation } from './userInput.ts';

type PassedOn =
  | 'nowMs'
  | 'scrollTopPx'
  | 'viewportHeightPx'
  | 'isGenerating'
  | 'streamingFollowEligible'
  | 'bottomOverscrollPx'
  | 'motionTargetPx';

export interface FrameFacts {
  source: FrameSource;
  readings: Pick<FrameInput, PassedOn>;
  navigation: NavigationState['kind'];
  isNativeFollowRunning: boolean;
  matchesOutstandingWrite: boolean;
  followState: FollowState;
  followFrameOwedAtQuietInput: boolean;
  user: UserInputObservation;
}

function composeFrameInput(facts: FrameFacts): FrameInput {
  const { source, user, followState } = facts;
  const isInterrupted =
    followState.kind === 'active' && (source === 'input-quiet' || facts.followFrameOwedAtQuietInput);
  return {
    ...facts.readings,
    navigation: facts.navigation === 'idle' ? 'idle' : 'in-flight',
    trigger: source === 'scroll' ? 'scroll-observation' : 'state-change',
    isProgrammaticScrollActive:
      facts.navigation === 'smooth' ||
      facts.isNativeFollowRunning ||
      (source === 'scroll' && facts.matchesOutstandingWrite),
    follow: isInterrupted ? { kind: 'interrupted' } : followState,
    isUserPointerDown: user.isPointerHeld,
    msSinceUserScrollInput: user.msSinceUserInput,
    userScrollDir: user.direction,
    userInput: user.input,
  };
}

/** Input expires without a timer: each look at it checks its age. */
export function observeUserInput(core: ScrollerCore): UserInputObservation {
  const user = observeUserInputAt(core.userInputState, core.env.now(), core.model.config.userInputWindowMs);
  core.userInputState = user.state;
  return user;
}

export function createFrameInput(
  core: ScrollerCore,
  motion: Motion,
  model: ModelState,
  source: FrameSource,
): FrameInput {
  const { env, surface, options } = core;
  const scrollTopPx = surface.readScrollTopPx();
  const viewportHeightPx = surface.readHeightPx();
  const pastEndPx = scrollTopPx - maxScrollTopOf(core.snapshot.totalSizePx, viewportHeightPx);
  return composeFrameInput({
    source,
    readings: {
      nowMs: env.now(),
      scrollTopPx,
      viewportHeightPx,
      isGenerating: model.isGenerating,
      streamingFollowEligible:
        options.streamingFollowEligible === true && surface.readable() !== null && !env.reducedMotion,
      bottomOverscrollPx: pastEndPx > 1 ? pastEndPx : 0,
      motionTargetPx: motion.runningPath()?.targetScrollTopPx,
    },
    navigation: core.navigation.kind,
    isNativeFollowRunning: motion.writer.nativeFollow !== undefined,
    matchesOutstandingWrite: motion.writer.isEchoAt(scrollTopPx),
    followState: core.followState,
    followFrameOwedAtQuietInput: core.followFrameOwedAtQuietInput,
    user: observeUserInput(core),
  });
}
