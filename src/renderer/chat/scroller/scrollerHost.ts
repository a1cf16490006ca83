import type { Stop } from '../../../foundation/ports/listeners.ts';
import type { FollowState } from './frame/types.ts';
import type { Direction, Snapshot } from './layout/types.ts';
import type { MeasurementBox, RowRefs } from './measuring/rowElements.ts';
import type {
  NavigationOutcome,
  NavigationRequest,
  NavigationStart,
  NavigationState,
} from './motion/navigationState.ts';
import type { ScrollerOptions } from './options.ts';
import type { BottomPinState } from './pin/bottomPin.ts';

export interface InteractionState {
  isScrolling: boolean;
  isUserInputActive: boolean;
  /** Scroll events seen while a pointer was held. */
  scrollInputCount: number;
  direction: Direction;
  bottomPin: BottomPinState;
  follow: FollowState;
  navigation: NavigationState;
  latestNavigationCompletion: { navigationId: number; outcome: NavigationOutcome } | undefined;
}

/** All that the engine offers to the view that hosts it. */
export interface ScrollerHost {
  /** `rows` and `window` stay the same objects while they are equal. */
  readonly snapshot: Snapshot;
  mount(): void;
  unmount(): void;
  /** Throws for rows that break an invariant, and then keeps the old ones. */
  update(options: ScrollerOptions): void;

  bindScrollElement(element: HTMLElement | null): void;
  /** The same callbacks for as long as the row is in the window. */
  rowRefs(rowId: string): RowRefs;
  setOuterElement(rowId: string, element: HTMLElement | null): void;
  setMeasurementElement(rowId: string, element: HTMLElement | null, box: MeasurementBox): void;

  navigate(request: NavigationRequest): NavigationStart;
  /** Keeps the row where it stands through what changes next, as when it unfolds. Releases the pin. */
  keepRowOnce(rowId: string): void;
  /** Stops the engine's motion as a wheel event would, for a gesture outside the scroll element. */
  interruptForUserGesture(scrollTopPx: number): void;
  /** Scrolls for a control that acts on the reader's behalf. */
  writeUserInputProxyOffset(scrollTopPx: number): void;
  /** Takes in a scroll position or height that the engine hasn't seen yet. */
  probe(): void;

  /** The saved position names a row that isn't loaded, and the reader hasn't gone elsewhere. */
  isAwaitingSavedRow(): boolean;
  getInteractionState(): InteractionState;
  subscribe(fn: () => void): Stop;
  /** Runs before the frame's scroll write: the place to give the spacer its height. */
  subscribeEveryPublish(fn: () => void): Stop;
  readonly bottom: {
    subscribe(fn: () => void): Stop;
    isPinnedToBottom(): boolean;
    distanceFromBottomPx(): number;
  };
}
