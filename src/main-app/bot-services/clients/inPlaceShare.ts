import type { ResultOf } from '../../../contracts/host/mainEdge.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { createRetryPolicy } from '../../../foundation/timing/retry.ts';
import {
  OrvoBotAgentInPlaceShareState as State,
  ShareOrvoBotAgentInPlaceOutcome as Outcome,
} from '../../../proto/duzaziru/v1/agent_access_pb.js';
import { getConnectRetryAfterMs, isTransientConnectError } from '../../accounts/backend/connectErrors.ts';
import { AccessService } from './agentAccess.ts';
import { type BotClientDeps, botClient, readEnum } from './botClient.ts';

type ShareEnd = ResultOf<'awaitOrvoBotAgentInPlaceShare'>;

/** Moves a Bot into a team with all that it knows, which takes the backend a while. */
export interface InPlaceShareClient {
  shareInPlace(agentId: string, teamId?: number): Promise<ResultOf<'shareOrvoBotAgentInPlace'>>;
  readInPlaceShare(agentId: string): Promise<ResultOf<'readOrvoBotAgentInPlaceShare'>>;
  awaitInPlaceShare(agentId: string): Promise<ShareEnd>;
}

class ShareNotFinishedError extends Error {
  override name = 'ShareNotFinishedError';
}

export const inPlaceSharePolicies = ({ clock }: { clock: Clock }) => ({
  deadline: createDeadlinePolicy({ name: 'orvo-bot-in-place-share-deadline', timeoutMs: 180_000, clock }),
  wait: createRetryPolicy({
    name: 'orvo-bot-in-place-share-wait',
    mode: 'until-signal',
    initialDelayMs: 1000,
    maxDelayMs: 10_000,
    backoffFactor: 1.5,
    jitter: 'equal',
    shouldRetry: (error) => error instanceof ShareNotFinishedError || isTransientConnectError(error),
    delayHintFrom(error) {
      const delayMs = getConnectRetryAfterMs(error);
      return delayMs === undefined ? undefined : { kind: 'minimum', delayMs };
    },
    clock,
  }),
});

const OUTCOMES = new Map<Outcome, 'started' | 'unsupported' | 'ineligible' | 'unknown'>([
  [Outcome.STARTED, 'started'],
  [Outcome.UNSUPPORTED, 'unsupported'],
  [Outcome.INELIGIBLE, 'ineligible'],
]);

export function createInPlaceShareClient(
  deps: BotClientDeps,
  { deadline, wait }: ReturnType<typeof inPlaceSharePolicies>,
): InPlaceShareClient {
  const { service, callOptions } = botClient(AccessService, deps);
  const readStatus = (agentId: string, signal?: AbortSignal) =>
    service().getOrvoBotAgentInPlaceShareStatus({ agentId }, { ...callOptions, signal });

  /** `isBegun`: the backend has taken the share, and its status may not show it yet. */
  const awaitEnd = (agentId: string, { isBegun }: { isBegun: boolean }) =>
    deadline.run((signal) =>
      wait.runWithRetry(async (): Promise<ShareEnd> => {
        const { state, shared, failureReason } = await readStatus(agentId, signal);
        if (state === State.DONE)
          return shared ? { kind: 'shared' } : { kind: 'failed', reason: 'not_shared' };
        if (state === State.FAILED) return { kind: 'failed', reason: failureReason };
        if (state === State.RUNNING || (isBegun && state === State.NOT_STARTED))
          throw new ShareNotFinishedError();
        return { kind: 'failed', reason: 'not_running' };
      }, signal),
    );

  return {
    async shareInPlace(agentId, teamId) {
      const { outcome } = await service().shareOrvoBotAgentInPlace({ agentId, teamId }, callOptions);
      const source = { procedure: 'ShareOrvoBotAgentInPlace', field: 'outcome' };
      const kind = readEnum(source, outcome, OUTCOMES, { unknown: 'unknown' as const });
      if (kind === 'started') return awaitEnd(agentId, { isBegun: true });
      return kind === 'unsupported' && (await readStatus(agentId)).shared ? { kind: 'shared' } : { kind };
    },
    readInPlaceShare: async (agentId) => ({
      kind: (await readStatus(agentId)).state === State.RUNNING ? 'running' : 'idle',
    }),
    awaitInPlaceShare: (agentId) => awaitEnd(agentId, { isBegun: false }),
  };
}
