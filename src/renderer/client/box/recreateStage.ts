import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';

export interface RecreateStageState {
  kind: string | null;
  stage: string | null;
  stageEnteredAtMs: number;
}

export interface RecreateObservation {
  kind: string | null;
  stage: string | null;
  nowMs: number;
  migrationPhase?: string;
  operationId?: string;
}

export const NO_RECREATE: RecreateStageState = { kind: null, stage: null, stageEnteredAtMs: 0 };

/** Turns the stages of a rebuild of the box into one report for each transition. */
export function foldRecreateStage(
  state: RecreateStageState,
  { kind, stage, nowMs, migrationPhase, operationId }: RecreateObservation,
): { state: RecreateStageState; report: ArgsOf<'reportBoxVisibility'> | null } {
  if (kind === null || stage === null) return { state: NO_RECREATE, report: null };
  const isSameKind = kind === state.kind;
  if (isSameKind && stage === state.stage) return { state, report: null };
  const fromStage = (isSameKind && state.stage) || undefined;
  return {
    state: { kind, stage, stageEnteredAtMs: nowMs },
    report: {
      event: 'recreate',
      phase: 'stage_transition',
      kind,
      stage,
      stageElapsedMs: isSameKind ? Math.max(0, nowMs - state.stageEnteredAtMs) : 0,
      ...withoutAbsent({ fromStage, migrationPhase, operationId }),
    },
  };
}
