import { Code, ConnectError } from '@connectrpc/connect';
import type {
  MergeableState,
  PullRequestState,
  ReadFailureClass,
  RunStatus,
} from '../../../contracts/coordinator/cloudAgents.ts';
import { DeadlineExceededError } from '../../../foundation/timing/deadline.ts';
import {
  CloudAgentWorkflowStatus as Workflow,
  type GetPullRequestMergeStatusResponse,
  KestrunePr_Status as StoredPr,
  KestruneStatus,
} from '../../../proto/duzaziru/v1/cloud_agents_pb.js';

/** The backend's words for runs, in those of the app. What this app doesn't know reads as unknown. */

const statuses: Partial<Record<KestruneStatus, RunStatus>> = {
  [KestruneStatus.CREATING]: 'creating',
  [KestruneStatus.RUNNING]: 'running',
  [KestruneStatus.FINISHED]: 'finished',
  [KestruneStatus.ERROR]: 'error',
  [KestruneStatus.EXPIRED]: 'expired',
};
export const runStatusOf = (status: KestruneStatus): RunStatus => statuses[status] ?? 'unknown';

const workflowStatuses: Partial<Record<Workflow, RunStatus>> = {
  [Workflow.NOT_YET_STARTED]: 'creating',
  [Workflow.RUNNING]: 'running',
  [Workflow.WAITING_FOR_BACKGROUND_WORK]: 'running',
  [Workflow.IDLE]: 'finished',
  [Workflow.ARCHIVED]: 'finished',
  [Workflow.ERROR]: 'error',
  [Workflow.EXPIRED]: 'expired',
};
export const runStatusOfWorkflow = (status: Workflow): RunStatus => workflowStatuses[status] ?? 'unknown';

const storedPrStates: Partial<Record<StoredPr, PullRequestState>> = {
  [StoredPr.OPEN]: 'open',
  [StoredPr.DRAFT]: 'draft',
  [StoredPr.MERGED]: 'merged',
  [StoredPr.CLOSED]: 'closed',
};
export const storedPrStateOf = (status: StoredPr | undefined): PullRequestState =>
  storedPrStates[status ?? StoredPr.UNSPECIFIED] ?? 'none';

/** Each code host has its own words. Any other word means open. */
const settledPrStates: Record<string, PullRequestState | undefined> = {
  merged: 'merged',
  completed: 'merged',
  closed: 'closed',
  declined: 'closed',
  superseded: 'closed',
  abandoned: 'closed',
  draft: 'draft',
};

/** Null for an answer that says nothing of the state. */
export function livePrStateOf(
  reply: Pick<GetPullRequestMergeStatusResponse, 'isMerged' | 'isClosed' | 'isDraft' | 'state'>,
): PullRequestState | null {
  const settled = settledPrStates[reply.state.toLowerCase()];
  if (reply.isMerged || settled === 'merged') return 'merged';
  if (reply.isClosed || settled === 'closed') return 'closed';
  if (reply.isDraft || settled === 'draft') return 'draft';
  return reply.state === '' ? null : 'open';
}

const mergeableStates: Record<string, MergeableState | undefined> = {
  clean: 'mergeable',
  mergeable: 'mergeable',
  unstable: 'mergeable',
  has_hooks: 'mergeable',
  dirty: 'conflicting',
  conflicting: 'conflicting',
  blocked: 'blocked',
  behind: 'behind',
};
export const mergeableStateOf = (state: string): MergeableState =>
  mergeableStates[state.toLowerCase()] ?? 'unknown';

const failureClasses: Partial<Record<Code, ReadFailureClass>> = {
  [Code.Unavailable]: 'unreachable',
  [Code.DeadlineExceeded]: 'unreachable',
  [Code.Canceled]: 'unreachable',
  [Code.Aborted]: 'unreachable',
  [Code.ResourceExhausted]: 'throttled',
  [Code.Unauthenticated]: 'unauthenticated',
  [Code.PermissionDenied]: 'rejected',
  [Code.NotFound]: 'rejected',
  [Code.Unimplemented]: 'rejected',
  [Code.InvalidArgument]: 'rejected',
  [Code.FailedPrecondition]: 'rejected',
  [Code.AlreadyExists]: 'rejected',
  [Code.OutOfRange]: 'rejected',
};
function readFailureClassOf(error: unknown): ReadFailureClass {
  if (error instanceof DeadlineExceededError) return 'unreachable';
  return (error instanceof ConnectError && failureClasses[error.code]) || 'internal';
}

/** For the part of a run that couldn't be read. */
export const failedPart = (error: unknown) =>
  ({ kind: 'failed', reason: readFailureClassOf(error) }) as const;

export type FailedPart = ReturnType<typeof failedPart>;
