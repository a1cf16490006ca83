import type { ScrollerCore } from '../core.ts';
import { freeAt, scrollIntent } from '../frame/frameProposals.ts';
import type { ArrivalTarget } from '../frame/types.ts';
import type { ScrollingState } from '../input/scrollingState.ts';
import { isPinned, isWithinPixel } from '../layout/viewport.ts';
import { unknownVariant } from '../unknownVariant.ts';
import {
  type ActiveNavigation,
  type NavigationOutcome,
  type NavigationRequest,
  type NavigationSettlement,
  type NavigationStart,
  startNavigation,
} from './navigationState.ts';
import { resolveNavigationDestination } from './navigationTarget.ts';
import { NavigationWatchdog } from './navigationWatchdog.ts';
import type { SmoothFollow } from './smoothFollow.ts';

const TRAVEL_MS = 800;
/** The spring needs about this long to ease out, once the speed limit no longer holds it back. */
const EASE_OUT_MS = 200;
/** Once the time is used up, the rest of the way is covered as if this much remained. */
const LAST_STRETCH_MS = 50;
const SLOWEST_PACE_PX_PER_MS = 1;

export type Navigator = ReturnType<typeof createNavigator>;

export function createNavigator(core: ScrollerCore, follow: SmoothFollow, scrolling: ScrollingState) {
  const { env, surface } = core;
  const watchdog = new NavigationWatchdog(env, completeNavigation);
  let latestNavigationId = 0;
  let latestNavigationCompletion: { navigationId: number; outcome: NavigationOutcome } | undefined;

  const resolveAgain = (navigation: ActiveNavigation) =>
    resolveNavigationDestination(navigation.resolvedTarget.destination, core.snapshot.geometry);
  const arrive = (navigationId: number, kind: 'target-reached' | 'reduced-motion' = 'target-reached') =>
    completeNavigation(navigationId, { kind }, { kind: 'semantic-target' });

  function settlingTargetOf(
    navigation: ActiveNavigation,
    settlement: NavigationSettlement,
  ): ArrivalTarget | undefined {
    switch (settlement.kind) {
      case 'semantic-target': {
        const resolved = resolveAgain(navigation);
        return resolved.kind === 'resolved' ? resolved.arrivalTarget : freeAt(surface.readScrollTopPx(), 0);
      }
      case 'observed-offset':
        return freeAt(surface.readScrollTopPx(), settlement.direction);
      case 'none':
        return undefined;
      default:
        return unknownVariant('navigation settlement', settlement);
    }
  }

  function completeNavigation(
    navigationId: number,
    outcome: NavigationOutcome,
    settlement: NavigationSettlement,
  ): boolean {
    const { navigation } = core;
    if (navigation.kind === 'idle' || navigation.navigationId !== navigationId) return false;
    const target = settlingTargetOf(navigation, settlement);
    watchdog.cancel(navigationId);
    core.navigation = { kind: 'idle' };
    follow.cancelSmoothFollow();
    latestNavigationCompletion = { navigationId, outcome };
    scrolling.stop();
    if (target) core.commitFrame([scrollIntent(target)], 'navigation');
    return true;
  }

  function endActive(outcome: NavigationOutcome, settlement: NavigationSettlement): boolean {
    return (
      core.navigation.kind !== 'idle' && completeNavigation(core.navigation.navigationId, outcome, settlement)
    );
  }

  /** Rows are measured as they come into view and move the target, so it is resolved again after every frame. */
  function syncNavigationPacer(): void {
    const { navigation } = core;
    if (navigation.kind !== 'smooth') return;
    const resolvedTarget = resolveAgain(navigation);
    if (resolvedTarget.kind === 'unresolved')
      return void endActive({ kind: 'target-unresolved' }, { kind: 'observed-offset', direction: 0 });

    const { spring } = follow;
    const distancePx = Math.abs(resolvedTarget.targetScrollTopPx - surface.readScrollTopPx());
    const hasRunAway = spring && distancePx > Math.abs(spring.targetScrollTopPx - spring.positionPx) + 1;
    core.navigation = { ...(hasRunAway ? watchdog.extend(navigation) : navigation), resolvedTarget };
    if (distancePx <= 1 || !surface.readable()) return void arrive(navigation.navigationId);

    const leftMs = Math.max(LAST_STRETCH_MS, navigation.startedAtMs + TRAVEL_MS - EASE_OUT_MS - env.now());
    const maxVelocityPxPerMs = Math.max(SLOWEST_PACE_PX_PER_MS, distancePx / leftMs);
    follow.applySmoothFollow(resolvedTarget.targetScrollTopPx, { maxVelocityPxPerMs });
  }

  function navigate(request: NavigationRequest): NavigationStart {
    const navigationId = ++latestNavigationId;
    const { geometry } = core.snapshot;
    const start = startNavigation(request, {
      navigationId,
      geometry,
      nowMs: env.now(),
      reducedMotion: env.reducedMotion,
    });
    if (start.kind === 'unresolved') return start;

    const { navigation } = start;
    endActive({ kind: 'replaced', replacementNavigationId: navigationId }, { kind: 'none' });
    follow.cancelSmoothFollow();
    core.navigation = navigation;
    core.hasReaderMoved = true;
    // The click that asked for this must not hold back the measurements at the target.
    if (core.userInputState.kind === 'recent') core.userInputState = { kind: 'idle' };

    const livePx = surface.readScrollTopPx();
    if (navigation.kind === 'instant')
      arrive(navigationId, navigation.reason === 'reduced-motion' ? 'reduced-motion' : 'target-reached');
    else if (isWithinPixel(livePx, navigation.resolvedTarget.targetScrollTopPx)) arrive(navigationId);
    else {
      watchdog.schedule(navigation);
      if (request.target.kind !== 'bottom' && isPinned(geometry))
        core.commitFrame([scrollIntent(freeAt(livePx, 0))], 'navigation');
      core.publishInteraction();
      syncNavigationPacer();
    }
    return start;
  }

  return {
    get latestNavigationCompletion() {
      return latestNavigationCompletion;
    },
    navigate,
    endActive,
    syncNavigationPacer,
    completeNavigationAtClamp(targetScrollTopPx: number): boolean {
      const { navigation } = core;
      if (navigation.kind !== 'smooth') return false;
      const resolved = resolveAgain(navigation);
      const hasLanded =
        resolved.kind === 'resolved' && isWithinPixel(resolved.targetScrollTopPx, targetScrollTopPx);
      return hasLanded && arrive(navigation.navigationId);
    },
  };
}
