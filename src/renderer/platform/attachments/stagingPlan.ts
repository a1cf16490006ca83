import {
  ATTACHMENTS_PER_TURN,
  attachmentLimitsFor,
  mediaBudgetWeight,
  TURN_MEDIA_BUDGET_BYTES,
} from '../../../foundation/model/files/attachmentLimits.ts';

export interface AttachmentSize {
  name: string;
  sizeBytes: number;
}

export interface StagingPlan<C extends AttachmentSize> {
  accepted: C[];
  /** How many were refused because the turn is full. */
  overCount: number;
  /** How many were refused because the turn's media would weigh too much. */
  overTurnMediaBudget: number;
}

/** Which of the files the turn can take, besides those that it already holds. */
export function planStagedUploads<C extends AttachmentSize>({
  candidates,
  staged,
  storeUploads,
}: {
  candidates: readonly C[];
  staged: readonly AttachmentSize[];
  storeUploads: boolean;
}): StagingPlan<C> {
  const weightOf = (file: AttachmentSize) => mediaBudgetWeight(file.name, file.sizeBytes, storeUploads);
  const limits = attachmentLimitsFor(storeUploads);
  const freeSlots = Math.max(0, ATTACHMENTS_PER_TURN - staged.length);
  let usedBytes = staged.reduce((sum, file) => sum + weightOf(file), 0);
  const plan: StagingPlan<C> = { accepted: [], overCount: 0, overTurnMediaBudget: 0 };

  for (const candidate of candidates) {
    if (plan.accepted.length >= freeSlots) {
      plan.overCount++;
      continue;
    }
    // Staging will refuse a file that is too large by itself, and say so.
    const isTooLarge = candidate.sizeBytes > limits.forName(candidate.name);
    const weight = isTooLarge ? 0 : weightOf(candidate);
    if (usedBytes + weight > TURN_MEDIA_BUDGET_BYTES) {
      plan.overTurnMediaBudget++;
      continue;
    }
    plan.accepted.push(candidate);
    usedBytes += weight;
  }
  return plan;
}
