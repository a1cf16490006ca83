import type { MacMailMessage } from '../../../foundation/local-tools/macMailMessage.ts';
import { DeviceCallError } from '../../../foundation/mac-helper/deviceClients.ts';
import { errorMessage } from '../../../foundation/errors/errorText.ts';
import { choice, text } from '../../../foundation/validate/namedValidators.ts';
import { type Checked, rpcArray, rpcObject, rpcUnion } from '../../../foundation/validate/rpcValidator.ts';
import { type CompanionClient, companionFor } from '../companion.ts';

const SENT_CHECK_WAIT_MS = 20_000;

const composeAnswer = rpcUnion(
  rpcObject({ state: choice('refused'), error: text }),
  rpcObject({ state: choice('opened'), reason: text }),
  rpcObject({ state: choice('pressed'), pressedAt: text }),
  rpcObject({ state: choice('maybe-pressed'), error: text }),
);
const accountsReply = rpcObject({ accounts: rpcArray(rpcObject({ name: text, addresses: rpcArray(text) })) });

type ComposeRequest = MacMailMessage & { sendId: string; transport: string; soleSender: boolean };

export const createMailCompanionClient = (client: CompanionClient) => ({
  accounts: (signal: AbortSignal) => companionFor(client, signal).read('mail/accounts', {}, accountsReply),

  /** Takes no signal: hanging up wouldn't stop the send, only hide how it went. */
  async composeSend(request: ComposeRequest): Promise<Checked<typeof composeAnswer>> {
    try {
      const answer = composeAnswer.check(await client.call('mail/compose-send', request), []);
      return answer.ok ? answer.value : { state: 'maybe-pressed', error: 'helper_invalid_answer' };
    } catch (error) {
      const isSurelyUnsent =
        error instanceof DeviceCallError && ['refused', 'unavailable'].includes(error.kind);
      return { state: isSurelyUnsent ? 'refused' : 'maybe-pressed', error: errorMessage(error) };
    }
  },

  composeCancel: (sendId: string) => client.call('mail/compose-cancel', { sendId }, { launch: false }),

  sentCheck: (
    request: Omit<MacMailMessage, 'from'> & { sendId: string; since: string },
    signal: AbortSignal,
  ) =>
    client.call(
      'mail/sent-check',
      { ...request, waitMs: SENT_CHECK_WAIT_MS },
      { signal, retryAcrossIdleExit: true },
    ),
});
export type MailCompanionClient = ReturnType<typeof createMailCompanionClient>;
