import type { Direction, SnapshotGeometry } from '../layout/types.ts';
import {
  type NavigationTarget,
  type ResolvedTarget,
  resolveNavigationTarget,
  type UnresolvedTarget,
} from './navigationTarget.ts';

export type NavigationRequest = { target: NavigationTarget; origin: string } & (
  | { kind: 'instant' }
  | { kind: 'smooth'; watchdog: { kind: 'bounded'; timeoutMs: number } }
);

interface Started {
  navigationId: number;
  target: NavigationTarget;
  origin: string;
  resolvedTarget: ResolvedTarget;
  startedAtMs: number;
}

export type SmoothNavigation = Started & { kind: 'smooth'; watchdogDeadlineMs: number };
export type ActiveNavigation =
  SmoothNavigation | (Started & { kind: 'instant'; reason: 'requested' | 'reduced-motion' });
export type NavigationState = { kind: 'idle' } | ActiveNavigation;

export type NavigationStart =
  { kind: 'started'; navigation: ActiveNavigation } | { kind: 'unresolved'; resolution: UnresolvedTarget };

export type NavigationOutcome =
  | { kind: 'replaced'; replacementNavigationId: number }
  | {
      kind:
        | 'reduced-motion'
        | 'target-reached'
        | 'watchdog-expired'
        | 'target-unresolved'
        | 'user-interrupted'
        | 'disposed';
    };

export type NavigationSettlement =
  { kind: 'semantic-target' | 'none' } | { kind: 'observed-offset'; direction: Direction };

export function startNavigation(
  request: NavigationRequest,
  facts: { navigationId: number; geometry: SnapshotGeometry; nowMs: number; reducedMotion: boolean },
): NavigationStart {
  const { target, origin } = request;
  const resolvedTarget = resolveNavigationTarget(target, facts.geometry);
  if (resolvedTarget.kind === 'unresolved') return { kind: 'unresolved', resolution: resolvedTarget };
  const started = {
    navigationId: facts.navigationId,
    target,
    origin,
    resolvedTarget,
    startedAtMs: facts.nowMs,
  };
  const navigation: ActiveNavigation =
    request.kind === 'smooth' && !facts.reducedMotion
      ? { ...started, kind: 'smooth', watchdogDeadlineMs: facts.nowMs + request.watchdog.timeoutMs }
      : { ...started, kind: 'instant', reason: request.kind === 'smooth' ? 'reduced-motion' : 'requested' };
  return { kind: 'started', navigation };
}
