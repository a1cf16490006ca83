import { useMemo } from 'react';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { AlertRequest } from '../../client/notices/alert.ts';
import type { ClientSession } from '../../client/clientModule.ts';
import { type AudienceChange, isPrivateBotBroadening } from '../../client/sharing/vocabulary.ts';
import { useClient } from '../../client/useClient.tsx';
import { captureError } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './change/messages.ts';

/** Before a private Bot is opened to others, tells its owner that its past meetings are shared too. */
export interface ShareBroadeningConfirmation {
  askIfNeeded(change: AudienceChange, onProceed: () => void, onCancel?: () => void): void;
  isShareAccepted(): Promise<boolean>;
}

export function createShareBroadening(deps: {
  botId: string;
  accountScope: ClientSession['accountScope'];
  readHasPastMeetings(botId: string): Promise<boolean>;
  raiseAlert(request: AlertRequest): Promise<boolean>;
  say(id: MessageId): string;
}): ShareBroadeningConfirmation {
  const { say } = deps;
  async function isShareAccepted() {
    const account = deps.accountScope();
    const hasPastMeetings = await deps.readHasPastMeetings(deps.botId).catch((error: unknown) => {
      captureError(error, { area: 'bot-sharing' });
      return true;
    });
    // The account that asked for the change is no longer signed in.
    if (account.aborted) return false;
    if (!hasPastMeetings) return true;
    return deps.raiseAlert({
      kind: 'confirm',
      title: say(text.pastMeetingsTitle),
      description: say(text.pastMeetingsDescription),
      confirmLabel: say(text.sharePastMeetings),
      cancelLabel: say(text.cancel),
      // This follows right after other questions, and a key pressed for those must not answer it.
      initialFocus: 'surface',
    });
  }
  return {
    isShareAccepted,
    askIfNeeded(change, onProceed, onCancel) {
      if (!isPrivateBotBroadening(change)) return onProceed();
      void isShareAccepted().then((isAccepted) => (isAccepted ? onProceed() : onCancel?.()));
    },
  };
}

export function useShareBroadening(botId: string): ShareBroadeningConfirmation {
  const { desktop, alert, accountScope } = useClient();
  const say = useTranslate();
  return useMemo(
    () =>
      createShareBroadening({
        botId,
        accountScope,
        readHasPastMeetings: (agentId) => desktop.hasOrvoBotAgentPastMeetings({ agentId }),
        raiseAlert: alert.alert,
        say,
      }),
    [botId, desktop, alert, accountScope, say],
  );
}
