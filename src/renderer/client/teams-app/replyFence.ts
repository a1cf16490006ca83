import type { TeamsInstallState } from '../../../contracts/host/teamsApp.ts';
import type { TeamsConnectStep, TeamsInstalledStep, TeamsUpdatePendingStep } from './step.ts';
import { teamsIntegrationStepOf } from './steps.ts';

const MAX_READS_WITHOUT_TEAMS = 3;
const HELD_FOR_MS = 30 * 60_000;

/** Keeps what an operation has answered, until the backend's state has caught up with it. */
export interface ReplyFence {
  /** The state from before the operation. */
  before: TeamsInstallState | null;
  startedAtMs: number | null;
  readsWithoutTeams: number;
}

export const isFencedStep = (step: TeamsConnectStep): step is TeamsInstalledStep | TeamsUpdatePendingStep =>
  step.kind === 'installed' || step.kind === 'update_pending';

const standingOf = (step: TeamsConnectStep): string =>
  step.kind === 'installed'
    ? `installed ${step.needsDefinitionUpdate === true} ${step.isUpdateWaitingOnAdmin === true}`
    : step.kind;

/** The fence for the next reading. Null: this one counts. */
export function heldFence(
  fence: ReplyFence,
  step: TeamsConnectStep,
  fresh: TeamsInstallState,
  nowMs: number,
): ReplyFence | null {
  if (!isFencedStep(step) || fresh.poll?.terminal) return null;
  const startedAtMs = fence.startedAtMs ?? nowMs;
  if (nowMs - startedAtMs >= HELD_FOR_MS) return null;

  const standing = standingOf(teamsIntegrationStepOf(fresh));
  if (standing !== standingOf(step)) {
    // A state that is neither the old one nor the answered one is news.
    const isOld = fence.before !== null && standing === standingOf(teamsIntegrationStepOf(fence.before));
    return isOld ? { ...fence, startedAtMs } : null;
  }
  const lacksTeams = step.installedTeams.some(
    ({ teamId }) => !fresh.installedTeams.some((team) => team.teamId === teamId),
  );
  const readsWithoutTeams = fence.readsWithoutTeams + 1;
  return lacksTeams && readsWithoutTeams < MAX_READS_WITHOUT_TEAMS
    ? { ...fence, startedAtMs, readsWithoutTeams }
    : null;
}
