import { lstat, rm } from 'node:fs/promises';
import { writeFileAtomic } from '../../../foundation/durable/atomicWrite.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { isMissingPathError } from '../../../foundation/errors/errorCause.ts';
import {
  accountScopeOfPrincipal,
  accountScopeOfToken,
} from '../../../foundation/model/accounts/accountScope.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import { TambAuthSignInRequiredError } from '../../accounts/auth/authErrors.ts';
import type { TambMivrenAuthService } from '../../accounts/auth/authService.ts';

export interface DevTokenHandoff {
  /** The account that this computer has admitted, if anybody is signed in. */
  noteAuthorizedAccount(principal: string | undefined): void;
  stop(): void;
}

const INTERVAL_MS = 30_000;

/** Keeps a file with a valid token, by which a developer's tools act as the signed-in user. */
export function startDevTokenHandoff(deps: {
  path: string;
  backendUrl: string;
  auth: Pick<TambMivrenAuthService, 'getValidAccessToken'>;
  clock: Clock;
}): DevTokenHandoff {
  const { path, backendUrl, auth, clock } = deps;
  const steps = createTaskQueue();
  const stopped = new AbortController();
  let principal: string | undefined;
  let newest = 0;
  let written = '';

  const queue = (generation: number, leg: string, step: () => Promise<void>) =>
    steps
      .run(async () => {
        if (!stopped.signal.aborted && generation === newest) await step();
      })
      .catch((error: unknown) => reportDesktopEdgeFailure('dev-token-handoff', leg, error));
  const look = () =>
    lstat(path).catch((error: unknown) => {
      if (isMissingPathError(error)) return null;
      throw error;
    });
  const clear = async () => {
    if (!(await look())?.isSymbolicLink()) await rm(path, { force: true });
    written = '';
  };
  const write = async (accessToken: string) => {
    const found = await look();
    if (found?.isSymbolicLink()) written = '';
    else if (!found || accessToken !== written) {
      await writeFileAtomic(path, JSON.stringify({ accessToken }, null, 2), { mode: 0o600 });
      written = accessToken;
    }
  };

  const synchronise = async () => {
    if (stopped.signal.aborted) return;
    const generation = ++newest;
    const authorized = principal;
    if (authorized === undefined) return queue(generation, 'token-clear', clear);
    try {
      const accessToken = await auth.getValidAccessToken({ backendUrl });
      if (accountScopeOfToken({ accessToken }) === accountScopeOfPrincipal({ principal: authorized }))
        await queue(generation, 'write', () => write(accessToken));
    } catch (error) {
      if (error instanceof TambAuthSignInRequiredError) await queue(generation, 'token-clear', clear);
      else reportDesktopEdgeFailure('dev-token-handoff', 'access-token', error);
    }
  };

  createPollingPolicy({ name: 'dev-token-handoff', intervalMs: INTERVAL_MS, leading: false, clock }).start(
    synchronise,
    stopped.signal,
  );
  return {
    noteAuthorizedAccount(next) {
      principal = next;
      void synchronise();
    },
    stop: () => stopped.abort(),
  };
}
