import { useMemo } from 'react';
import type { ResendArgs } from '../../client/send/sendArgs.ts';
import type { SendJournal } from '../../client/send/sendJournal.ts';
import {
  resendWithEffects,
  type SendPromptArgs,
  sendPromptWithEffects,
} from '../../client/send/sendPrompt.ts';
import { useClient } from '../../client/useClient.tsx';

export interface ClientSendActions extends Pick<SendJournal, 'deleteFailed' | 'cancelQueued'> {
  sendPrompt: (args: SendPromptArgs) => Promise<void>;
  resendFailed: (args: ResendArgs) => Promise<void>;
}

/** The same object from one render to the next. */
export function useSendActions(): ClientSendActions {
  const client = useClient();
  return useMemo(
    () => ({
      sendPrompt: (args) => sendPromptWithEffects(client, args),
      resendFailed: (args) => resendWithEffects(client, args),
      deleteFailed: client.sendJournal.deleteFailed,
      cancelQueued: client.sendJournal.cancelQueued,
    }),
    [client],
  );
}
