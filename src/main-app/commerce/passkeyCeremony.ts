import type { ArgsOf } from '../../contracts/host/mainEdge.ts';
import {
  PASSKEY_CEREMONY_MS,
  PASSKEY_POLL_MS,
  PASSKEY_REFUSALS,
  passkeyCeremonyUrl,
} from '../../contracts/host/passkeyPages.ts';
import type { Clock } from '../../foundation/clock.ts';
import { EdgeCallFailure } from '../../foundation/edge/edgeCallFailure.ts';
import { createDeadlinePolicy, DeadlineExceededError } from '../../foundation/timing/deadline.ts';
import { createPollingPolicy } from '../../foundation/timing/polling.ts';
import { isTransientConnectError } from '../accounts/backend/connectErrors.ts';
import { createCancellableRuns } from './cancellableRuns.ts';
import type { CeremonyStatus, OrvoBotPasskeyEnrollmentClient } from './clients/passkeyEnrollment.ts';
import { reportWithoutMessage } from '../main-edge/withoutMessages.ts';

export interface PasskeyCeremonyDeps extends Pick<OrvoBotPasskeyEnrollmentClient, 'readCeremonyStatus'> {
  clock: Clock;
  websiteUrl: string;
  openOutside(url: string): Promise<void>;
}

type Ceremony = ArgsOf<'runPasskeyCeremony'>;
type Ending = 'completed' | keyof typeof PASSKEY_REFUSALS;

/** The hosted page opens in the user's browser, where their passkeys are. Only the backend knows how it ended. */
export function createPasskeyCeremonies({
  clock,
  websiteUrl,
  openOutside,
  readCeremonyStatus,
}: PasskeyCeremonyDeps) {
  const runs = createCancellableRuns();
  const deadline = createDeadlinePolicy({ name: 'passkey-ceremony', timeoutMs: PASSKEY_CEREMONY_MS, clock });
  const polling = createPollingPolicy({
    name: 'passkey-ceremony-status',
    intervalMs: PASSKEY_POLL_MS,
    clock,
  });

  const awaitEnding = (ceremonyId: string, signal: AbortSignal) =>
    new Promise<Exclude<CeremonyStatus, 'pending'>>((resolve, reject) => {
      const poll = polling.start(async () => {
        try {
          const status = await readCeremonyStatus(ceremonyId, signal);
          if (status === 'pending') return;
          resolve(status);
        } catch (error) {
          // The user may be confirming while the network stumbles.
          if (isTransientConnectError(error)) return;
          reject(error);
        }
        poll.dispose();
      }, signal);
    });

  const endingOf = (ceremony: Ceremony) =>
    runs.run(ceremony.ceremonyId, async (cancellation): Promise<Ending> => {
      try {
        return await deadline.run(async (signal) => {
          await openOutside(passkeyCeremonyUrl(websiteUrl, ceremony));
          return awaitEnding(ceremony.ceremonyId, signal);
        }, cancellation);
      } catch (error) {
        if (cancellation.aborted) return 'cancelled';
        if (error instanceof DeadlineExceededError) return 'expired';
        reportWithoutMessage('passkey-ceremony', 'run', error);
        return 'unavailable';
      }
    });

  return {
    async run(ceremony: Ceremony): Promise<void> {
      runs.cancel(ceremony.ceremonyId);
      const ending = await endingOf(ceremony);
      if (ending !== 'completed')
        throw new EdgeCallFailure({ code: PASSKEY_REFUSALS[ending], detail: `Passkey ceremony ${ending}.` });
    },
    cancel: runs.cancel,
    cancelAll: runs.cancelAll,
  };
}

export type PasskeyCeremonies = ReturnType<typeof createPasskeyCeremonies>;
