import { useRef, useState } from 'react';
import type { AppSecretsView } from '../client/cloud-agents/useCloudAgentAppSecrets.ts';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/**
 * Sends the values, then lets the run know that it can go on. A failure's own message may quote a value, so none is
 * shown or reported.
 */
export function useSecretsSubmission({ save, tell }: Pick<AppSecretsView, 'save' | 'tell'>) {
  const say = useTranslate();
  const [state, setState] = useState<{ isSending: boolean; note?: string }>({ isSending: false });
  const isRunning = useRef(false);

  /** The names of those that have arrived. */
  async function send(secrets: { name: string; value: string }[]): Promise<string[]> {
    if (isRunning.current || secrets.length === 0) return [];
    isRunning.current = true;
    setState({ isSending: true });
    const end = (note?: string) => setState({ isSending: false, ...(note && { note }) });
    try {
      const answer = await save(secrets).catch(() => null);
      if (!answer) {
        end(say(text.secretsUnclear));
        return [];
      }
      if (answer.kind === 'refused') {
        end(answer.message ? say(text.secretsRefused, { reason: answer.message }) : say(text.secretsFailed));
        return [];
      }
      const there = new Set(answer.secrets.filter(({ isSet }) => isSet).map(({ name }) => name));
      const arrived = secrets.map(({ name }) => name).filter((name) => there.has(name));
      if (arrived.length === 0) end(say(text.secretsFailed));
      else
        await tell(arrived).then(
          () => end(),
          () => end(say(text.secretsNotTold)),
        );
      return arrived;
    } finally {
      isRunning.current = false;
    }
  }
  return { ...state, send };
}
