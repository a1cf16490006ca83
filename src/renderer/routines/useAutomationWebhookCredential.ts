import { createDelayPolicy } from '../../foundation/timing/delay.ts';
import { useEffect, useState } from 'react';
import type { RoutineRef } from '../client/activity/runFlights.ts';
import { useClient } from '../client/useClient.tsx';

const POLL_MS = 2000;
const MOST_ATTEMPTS = 15;

interface CredentialRead {
  url: string | null;
  key: string | null;
  hasFailed: boolean;
}

/** Asks until the key has been issued. The key is held only while it is shown. */
export function useAutomationWebhookCredential({ agentId, automationId }: RoutineRef) {
  const { source, clock } = useClient();
  const [read, setRead] = useState<CredentialRead>({ url: null, key: null, hasFailed: false });
  const { hasFailed } = read;
  useEffect(() => {
    if (hasFailed) return;
    const left = new AbortController();
    const { signal } = left;
    const ask = async (attempt: number) => {
      if (signal.aborted) return;
      const answer = await source
        .getAutomationWebhookCredential({ id: agentId, automationId }, { signal })
        .catch(() => null);
      if (signal.aborted) return;
      if (!answer) return setRead((earlier) => ({ ...earlier, hasFailed: true }));
      const key = answer.key || null;
      setRead({ url: answer.url, key, hasFailed: key === null && attempt === MOST_ATTEMPTS });
      if (key === null && attempt < MOST_ATTEMPTS)
        createDelayPolicy({ name: 'webhook-credential', delayMs: POLL_MS, clock }).arm(
          () => void ask(attempt + 1),
        );
    };
    void ask(1);
    return () => left.abort();
  }, [source, clock, agentId, automationId, hasFailed]);
  return { ...read, retry: () => setRead({ ...read, hasFailed: false }) };
}
