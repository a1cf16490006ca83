import type { BoxMigrationPhase } from '../../../contracts/host/boxState.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { LifecycleStage, RebuildKind } from '../../client/box/rebuild/lockState.ts';
import { stepText as step } from './messages.ts';

/** The steps of one kind of rebuild, and the step to which each stage and each migration phase belongs. */
export interface StageOrdering {
  labels: readonly MessageId[];
  stages: Record<LifecycleStage, number>;
  phases: Record<Exclude<BoxMigrationPhase, 'done' | 'failed'>, number>;
  /** The step of a clean-up that comes before the new box is made. */
  foldedCleaningUp: number;
}

export const computerLifecycleStages: Record<RebuildKind, StageOrdering> = {
  update: {
    labels: [
      step.preparing,
      step.backingUp,
      step.creating,
      step.moving,
      step.starting,
      step.cleaningUp,
      step.finishing,
    ],
    stages: { preparing: 0, tearingDown: 2, downloading: 2, starting: 4, finishing: 6 },
    phases: { 'backing-up': 1, wiping: 2, creating: 2, moving: 3, 'cleaning-up': 5 },
    foldedCleaningUp: 2,
  },
  reset: {
    labels: [step.preparing, step.wiping, step.creating, step.starting, step.cleaningUp, step.finishing],
    stages: { preparing: 0, tearingDown: 1, downloading: 3, starting: 3, finishing: 5 },
    phases: { 'backing-up': 0, wiping: 1, creating: 2, moving: 3, 'cleaning-up': 4 },
    foldedCleaningUp: 1,
  },
  recover: {
    labels: [step.preparing, step.replacing, step.starting, step.finishing],
    stages: { preparing: 0, tearingDown: 1, downloading: 2, starting: 2, finishing: 3 },
    phases: { 'backing-up': 1, wiping: 1, creating: 1, moving: 2, 'cleaning-up': 3 },
    foldedCleaningUp: 1,
  },
};
