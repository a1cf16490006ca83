import { type Clock, realClock } from '../../../foundation/clock.ts';
import { accountScopeOfToken } from '../../../foundation/model/accounts/accountScope.ts';
import { PrivacyMode } from '../../../proto/duzaziru/v1/account_pb.js';

export interface PrivacyQuestion {
  backendUrl: string;
  accessToken: string;
  teamId: number | undefined;
}

export interface PrivacyModeCache {
  /** Absent when the backend gave no answer. Those who ask at the same time share one. */
  read(question: PrivacyQuestion, ask: () => Promise<PrivacyMode>): Promise<PrivacyMode | undefined>;
  /** Called when the user has changed their choice. */
  forget(): void;
}

const ANSWER_HOLDS_MS = 5 * 60_000;
/** How long a failure stands. Every signed-in call waits for the next read. */
const FAILURE_HOLDS_MS = 30_000;

export function createPrivacyModeCache({ clock = realClock }: { clock?: Clock } = {}): PrivacyModeCache {
  let entry: { key: string; value: Promise<PrivacyMode | undefined>; expiresAt: number } | undefined;

  return {
    read({ backendUrl, accessToken, teamId }, ask) {
      const key = JSON.stringify([backendUrl, accountScopeOfToken({ accessToken }), teamId]);
      const askedAt = clock.monotonicNow();
      if (entry?.key === key && askedAt < entry.expiresAt) return entry.value;
      const fresh = { key, value: Promise.try(ask).catch(() => undefined), expiresAt: Infinity };
      entry = fresh;
      void fresh.value.then((mode) => {
        fresh.expiresAt = askedAt + (mode === undefined ? FAILURE_HOLDS_MS : ANSWER_HOLDS_MS);
      });
      return fresh.value;
    },
    forget() {
      entry = undefined;
    },
  };
}

/** Users who haven't said that their data may be used have said no. */
export const ghostModeOf = (mode: PrivacyMode | undefined): string =>
  mode === PrivacyMode.USAGE_DATA_TRAINING_ALLOWED || mode === PrivacyMode.USAGE_CODEBASE_TRAINING_ALLOWED
    ? 'false'
    : 'true';
