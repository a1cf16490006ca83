import { ConversationMessage_MessageType as Speaker } from '../../proto/duzaziru/v1/agent_shared_pb.js';
import {
  CloudAgentsMethods,
  KestrunePr_Status as PrStatus,
  KestruneStatus as Status,
} from '../../proto/duzaziru/v1/cloud_agents_pb.js';
import { type BackendMethods, backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudParts } from '../parts.ts';
import type { CallHandler } from '../serving/desk.ts';
import { noteFor } from '../serving/desk.ts';
import { answerJson, bearerOf, readRecord } from '../serving/loopback.ts';
import { hasPullRequest, type KeptRun, prStatusOf, prUrlOf, RUN_FAILURE, runsOf, summaryOf } from './runs.ts';
import { Refused } from '../world/refused.ts';
import { streamUpdates } from './updateStreams.ts';

const prTitle = 'Water the seedlings before sunrise';

/** What the backend knows of the runs. */
export const runMethods = (parts: CloudParts): BackendMethods => {
  const now = () => parts.clock.now();
  return backendMethods('KestruneService', CloudAgentsMethods, {
    getKestruneInfo({ bcId, doNotThrowIfSetupNotFinished }, context) {
      const run = runsOf(callerOf(context)).require(bcId);
      const composer = summaryOf(run, now());
      if (composer.status === Status.CREATING && !doNotThrowIfSetupNotFinished)
        throw new Refused('conflict', 'The run is still being set up.');
      const hasFailed = composer.status === Status.ERROR;
      return {
        composer: {
          composer,
          status: composer.status,
          prompt: { text: run.prompt },
          prs: hasPullRequest(run, now())
            ? [
                {
                  branchName: 'agent/work',
                  pullNumber: run.prNumber,
                  prStatus: prStatusOf(run),
                  prUrl: prUrlOf(run),
                },
              ]
            : [],
          ...(hasFailed && { permanentError: { details: { detail: RUN_FAILURE } } }),
        },
      };
    },
    getKestruneConversation({ bcId }, context) {
      const run = runsOf(callerOf(context)).require(bcId);
      return {
        conversation: [
          { bubbleId: `${bcId}/0`, type: Speaker.HUMAN, text: run.prompt },
          ...run.talk.map(({ from, text }, index) => ({
            bubbleId: `${bcId}/${index + 1}${from === 'run' ? ':sent' : ''}`,
            type: from === 'run' ? Speaker.AI : Speaker.HUMAN,
            text,
          })),
        ],
      };
    },
    getTurnSummaryKestrune({ bcId }, context) {
      const { artifacts } = runsOf(callerOf(context)).require(bcId);
      return { summary: artifacts.length > 0 ? `Done. See ${artifacts.join(' and ')}.` : '' };
    },
    listKestruneArtifacts({ bcId }, context) {
      const account = callerOf(context);
      const run = runsOf(account).require(bcId);
      return {
        artifacts: run.artifacts.map((absolutePath) => ({
          absolutePath,
          sizeBytes: BigInt(account.files.find(boxPathOf(run, absolutePath), 'box')?.sizeBytes ?? 0),
        })),
      };
    },
    getOptimizedDiffDetails({ bcId }, context) {
      const { linesAdded, linesRemoved } = summaryOf(runsOf(callerOf(context)).require(bcId), now());
      return { diff: { files: [{ path: 'shop/order.ts', linesAdded, linesRemoved }] } };
    },
    listWorkersForManager: () => ({ memberships: [] }),
    getPullRequestMergeStatus({ prUrl }, context) {
      const run = runsOf(callerOf(context))
        .all()
        .find((one) => prUrlOf(one) === prUrl);
      const isMerged = run !== undefined && prStatusOf(run) === PrStatus.MERGED;
      return {
        title: run?.name ?? prTitle,
        state: isMerged ? 'merged' : 'open',
        isMerged,
        mergeableState: isMerged ? '' : 'clean',
      };
    },
    streamKestruneUpdates: (request, context) =>
      streamUpdates(callerOf(context), request, context.signal, parts),
  });
};

/** Where the box keeps its copy of what a run has left. */
export const boxPathOf = ({ bcId }: Pick<KeptRun, 'bcId'>, path: string): string =>
  `/cloud-agents/${bcId}${path}`;

/** The service of pull requests, which speaks JSON alone. */
export const answerPullRequestStatuses =
  ({ sessions }: Pick<CloudParts, 'sessions'>): CallHandler =>
  async (request, response, note) => {
    const account = await sessions.accountOf(bearerOf(request.headers.authorization));
    const body = await readRecord(request);
    noteFor(note, account)({ body });
    if (!account) return answerJson(response, 401, { code: 'unauthenticated' });
    const runs = runsOf(account).all();
    const asked = Array.isArray(body.prUrls) ? body.prUrls : [];
    const entryOf = (url: string) => {
      const run = runs.find((one) => prUrlOf(one) === url);
      const isMerged = run?.plan === 'merged';
      const state = isMerged ? 'SCM_PULL_REQUEST_STATE_MERGED' : 'SCM_PULL_REQUEST_STATE_OPEN';
      return { title: run?.name ?? prTitle, state, isMerged, isDraft: false };
    };
    answerJson(response, 200, {
      pullRequests: Object.fromEntries(asked.map((url) => [`${url}`, entryOf(`${url}`)])),
    });
  };
