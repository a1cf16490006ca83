import type { UpdateCheckResult, UpdateState } from '../../../contracts/host/updateStatus.ts';
import type { UpdateDisabledReason } from '../../../foundation/errors/updateDisabledError.ts';
import { unreachable } from '../../../foundation/errors/unreachable.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';

/** The build that a restart would bring. */
export interface StagedBuild {
  version: string;
  stagedAtMs: number;
  /** The file that waits for the quit. Null where the system's own updater has taken it over. */
  path: string | null;
}

/**
 * What the host knows of an update. While a newer version is on its way, the build that was staged before it can still
 * be used: if the newer one fails, the state is `ready` again.
 */
export type HostUpdateState =
  | { type: 'disabled'; reason: UpdateDisabledReason }
  | { type: 'idle'; lastCheck?: UpdateCheckResult }
  | { type: 'checking' }
  | { type: 'available'; version: string; staged: StagedBuild | null }
  | { type: 'downloading'; version: string; progress: number | null; staged: StagedBuild | null }
  | { type: 'staging'; version: string; staged: StagedBuild | null }
  | { type: 'ready'; staged: StagedBuild; lastCheck?: UpdateCheckResult }
  | { type: 'move-required'; version: string; canMove: boolean };

export type UpdateEvent =
  | { type: 'disabled'; reason: UpdateDisabledReason }
  | { type: 'enabled' }
  | { type: 'check-began' }
  /** Nothing newer is on its way, or no longer. */
  | { type: 'check-ended'; lastCheck?: UpdateCheckResult }
  /** The feed has taken the staged build back. The check goes on. */
  | { type: 'withdrawn' }
  | { type: 'found'; version: string }
  | { type: 'move-required'; version: string; canMove: boolean }
  | { type: 'downloading'; version: string; progress: number | null }
  | { type: 'staging'; version: string }
  /** The system's own updater keeps one build only, and now has the new one. */
  | { type: 'taken-over' }
  | { type: 'staged'; build: StagedBuild }
  /** The system's own updater has no build any more. */
  | { type: 'lost'; lastCheck?: UpdateCheckResult | undefined };

export const stagedBuildOf = (state: HostUpdateState): StagedBuild | null =>
  'staged' in state ? state.staged : null;

export function nextUpdateState(state: HostUpdateState, event: UpdateEvent): HostUpdateState {
  const staged = stagedBuildOf(state);
  // What was under way when updates were turned off may still end.
  if (state.type === 'disabled' && event.type !== 'enabled' && event.type !== 'disabled') return state;
  switch (event.type) {
    case 'disabled':
    case 'move-required':
      return event;
    case 'enabled':
      return { type: 'idle' };
    case 'check-began':
      return state.type === 'ready' ? state : { type: 'checking' };
    case 'check-ended': {
      const known = withoutAbsent({ lastCheck: event.lastCheck });
      return staged ? { type: 'ready', staged, ...known } : { type: 'idle', ...known };
    }
    case 'withdrawn':
      return { type: 'checking' };
    case 'found':
      return { type: 'available', version: event.version, staged };
    case 'downloading':
      return { ...event, staged };
    case 'staging':
      // A build that was refused is staged once more, and counts as staged only after that.
      return { ...event, staged: staged?.version === event.version ? null : staged };
    case 'taken-over':
      return state.type === 'staging' ? { ...state, staged: null } : state;
    case 'staged':
      return { type: 'ready', staged: event.build };
    case 'lost':
      return { type: 'idle', ...withoutAbsent({ lastCheck: event.lastCheck }) };
    default:
      return unreachable(event);
  }
}

/** What the pages are told. */
export function shownUpdateState(state: HostUpdateState): UpdateState {
  switch (state.type) {
    case 'available':
    case 'staging':
      return { type: state.type, version: state.version };
    case 'downloading':
      return { type: 'downloading', version: state.version, progress: state.progress };
    case 'ready': {
      const { staged, ...shown } = state;
      return { ...shown, version: staged.version };
    }
    default:
      return state;
  }
}
