import { type BoxMigrationPhase, hasMigrationEnded } from '../../../contracts/host/boxState.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { LifecycleStage, LockKind } from '../../client/box/rebuild/lockState.ts';
import { computerLifecycleStages, type StageOrdering } from './stages.ts';

export interface Step {
  label: string;
  state: 'done' | 'active' | 'pending';
}

export interface LifecycleFacts {
  kind: LockKind;
  stage: LifecycleStage;
  migrationStatus: BoxMigrationPhase | null;
  migrationPhases: readonly BoxMigrationPhase[];
  pullPercent: number | null;
}

/** These work on the old box, so how the box answers says nothing about the progress. */
const TAKEN_AS_IS: readonly (BoxMigrationPhase | null)[] = ['backing-up', 'wiping', 'cleaning-up'];

function migrationIndexOf(ordering: StageOrdering, { migrationStatus, migrationPhases }: LifecycleFacts) {
  if (migrationStatus === null || hasMigrationEnded(migrationStatus)) return null;
  const hasNewBox = migrationPhases.includes('creating') || migrationPhases.includes('moving');
  return migrationStatus === 'cleaning-up' && !hasNewBox
    ? ordering.foldedCleaningUp
    : ordering.phases[migrationStatus];
}

export function lifecycleStepsOf(say: (label: MessageId) => string, facts: LifecycleFacts) {
  const { kind, stage, pullPercent } = facts;
  const ordering = computerLifecycleStages[kind === 'reconnecting' ? 'update' : kind];
  const stageIndex = ordering.stages[stage];
  const migrationIndex = migrationIndexOf(ordering, facts) ?? stageIndex;
  const activeIndex = TAKEN_AS_IS.includes(facts.migrationStatus)
    ? migrationIndex
    : Math.max(stageIndex, migrationIndex);
  const fraction = activeIndex === stageIndex && stage === 'downloading' ? (pullPercent ?? 0) / 100 : 0;
  const steps = ordering.labels.map(
    (label, index): Step => ({
      label: say(label),
      state: index < activeIndex ? 'done' : index === activeIndex ? 'active' : 'pending',
    }),
  );
  return { steps, activeIndex, progress: (activeIndex + fraction) / steps.length };
}
