import type { ScrollerEnvironment } from './environment.ts';
import type {
  FollowState,
  FrameProposal,
  FrameResult,
  FrameSource,
  MeasuredVerification,
} from './frame/types.ts';
import type { PublishMode } from './frame/publishListeners.ts';
import type { UserInputState } from './input/userInput.ts';
import type { ModelState, Snapshot } from './layout/types.ts';
import type { NavigationState } from './motion/navigationState.ts';
import type { ScrollerOptions } from './options.ts';
import type { Surface } from './surface/surface.ts';

export interface CommitOptions {
  /** Adopted together with the frame, so that a frame that fails changes nothing. */
  model?: ModelState;
  publish?: PublishMode;
}

/** What the engine's machines share. Each keeps the rest of its state to itself. */
export interface ScrollerCore {
  readonly env: ScrollerEnvironment;
  readonly surface: Surface;
  options: ScrollerOptions;
  model: ModelState;
  snapshot: Snapshot;
  isMounted: boolean;
  /** Raised by every mount and unmount. */
  lifecycleGeneration: number;
  followState: FollowState;
  navigation: NavigationState;
  userInputState: UserInputState;
  /** Until then there is no position worth saving, and a saved one may still be restored. */
  hasReaderMoved: boolean;
  heldMeasurements: readonly MeasuredVerification[];
  followFrameOwedAtQuietInput: boolean;
  commitFrame(proposals: readonly FrameProposal[], source: FrameSource, options?: CommitOptions): FrameResult;
  publishInteraction(): void;
}
