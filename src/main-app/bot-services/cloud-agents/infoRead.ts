import { create } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import type { CloudAgentInfo } from '../../../contracts/coordinator/cloudAgents.ts';
import { type Clock, realClock } from '../../../foundation/clock.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import {
  type DetailedKestrune,
  DetailedKestruneSchema,
  KestruneStatus,
  KestruneSummarySchema,
} from '../../../proto/duzaziru/v1/cloud_agents_pb.js';
import { isConnectError } from '../../accounts/backend/connectErrors.ts';
import { listArtifacts } from './artifacts.ts';
import { type KestruneClient, RUN_CALL_OPTIONS } from './kestruneClient.ts';
import { readPullRequestState, rememberedPullRequest } from './pullRequestState.ts';
import { type FailedPart, failedPart, runStatusOf, storedPrStateOf } from './runVocabulary.ts';

export interface InfoReadOptions {
  includeFiles?: boolean;
  includeArtifacts?: boolean;
}

/** For the run and all its parts together. The coordinator waits a little longer. */
const READ_MS = 12_000;
const SKIPPED = { kind: 'skipped' } as const;
/** In earlier states, a run has nothing to leave behind. */
const WITH_ARTIFACTS = [KestruneStatus.RUNNING, KestruneStatus.FINISHED, KestruneStatus.ERROR];

/** All that a card shows of a run. Null for one that doesn't exist; a part that can't be read says so itself. */
export async function readCloudAgentInfo(
  client: KestruneClient,
  askedId: string,
  { includeFiles = true, includeArtifacts = false }: InfoReadOptions,
  clock: Clock = realClock,
): Promise<CloudAgentInfo | null> {
  const startedAtMs = clock.monotonicNow();
  const bcId = askedId.trim();
  if (bcId === '') return null;
  const run = await readRun(client, bcId);
  if (!run) return null;
  // While a run is being set up, the service may have nothing to tell of it.
  const summary = run.composer ?? create(KestruneSummarySchema);
  const { status, filesChanged, linesAdded, linesRemoved } = summary;
  const pr = run.prs.find(({ prUrl }) => prUrl) ?? run.prs[0];
  const prUrl = pr?.prUrl ?? '';
  const stored = storedPrStateOf(pr?.prStatus);
  const deadline = createDeadlinePolicy({
    name: 'cloud-agent-parts',
    timeoutMs: Math.max(1, READ_MS - (clock.monotonicNow() - startedAtMs)),
    clock,
  });
  /** A part that is late counts as failed, and holds up none of the others. */
  const part = <Read, Late>(read: () => Promise<Read>, late: (failure: FailedPart) => Late) =>
    deadline.run<Read | Late>(read).catch((error: unknown) => late(failedPart(error)));
  const asItIs = (failure: FailedPart) => failure;
  const [files, prState, artifacts, project] = await Promise.all([
    includeFiles && filesChanged > 0 ? part(() => readChangedFiles(client, bcId), asItIs) : SKIPPED,
    part(
      () => readPullRequestState(client, { prUrl, stored }),
      (failure) => rememberedPullRequest(stored, failure),
    ),
    includeArtifacts && WITH_ARTIFACTS.includes(status)
      ? part(() => listArtifacts(client, bcId), asItIs)
      : SKIPPED,
    summary.isProjectRoot
      ? part(
          () => readProject(client, bcId),
          (workers) => ({ role: 'root', workers }) as const,
        )
      : undefined,
  ]);
  const updatedAtMs = Number(summary.updatedAtMs) || undefined;
  return {
    bcId,
    status: runStatusOf(status),
    name: summary.name,
    prompt: run.prompt?.text ?? '',
    branchName: pr?.branchName ?? '',
    prUrl,
    prNumber: pr?.pullNumber || null,
    ...prState,
    lastActivityAtMs: Number(summary.lastMessageActivityAtMs ?? 0) || updatedAtMs || null,
    filesChanged,
    linesAdded,
    linesRemoved,
    files,
    artifacts,
    ...withoutAbsent({ updatedAtMs, project, parentProject: parentOf(run), failure: failureOf(run) }),
  };
}

async function readRun(client: KestruneClient, bcId: string): Promise<DetailedKestrune | null> {
  try {
    const request = { bcId, doNotThrowIfSetupNotFinished: true };
    return (
      (await client.getKestruneInfo(request, RUN_CALL_OPTIONS)).composer ?? create(DetailedKestruneSchema)
    );
  } catch (error) {
    if (isConnectError(error, Code.NotFound)) return null;
    throw error;
  }
}

const parentOf = ({ cloudSubagentParent: parent }: DetailedKestrune): CloudAgentInfo['parentProject'] =>
  parent?.parentAgentId ? { bcId: parent.parentAgentId } : undefined;

const failureOf = ({ permanentError, startError }: DetailedKestrune): string | undefined => {
  const { detail, title } = (permanentError ?? startError)?.details ?? {};
  return detail || title || undefined;
};

async function readChangedFiles(client: KestruneClient, bcId: string): Promise<CloudAgentInfo['files']> {
  try {
    const request = { bcId, excludeBeforeAfterDiffs: true };
    const { diff } = await client.getOptimizedDiffDetails(request, RUN_CALL_OPTIONS);
    const files = (diff?.files ?? []).filter(({ path }) => path !== '');
    return {
      kind: 'listed',
      files: files.map(({ path, linesAdded, linesRemoved }) => ({ path, linesAdded, linesRemoved })),
    };
  } catch (error) {
    return failedPart(error);
  }
}

const isAtWork = (status: KestruneStatus) =>
  status === KestruneStatus.CREATING || status === KestruneStatus.RUNNING;

async function readProject(
  client: KestruneClient,
  managerBcId: string,
): Promise<NonNullable<CloudAgentInfo['project']>> {
  try {
    const { memberships } = await client.listWorkersForManager({ managerBcId }, RUN_CALL_OPTIONS);
    const active = memberships.filter(({ status }) => isAtWork(status)).length;
    return { role: 'root', workers: { kind: 'counted', active } };
  } catch (error) {
    return { role: 'root', workers: failedPart(error) };
  }
}
