import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { errorMessage } from '../../foundation/errors/errorText.ts';
import { DeviceCallError } from '../../foundation/mac-helper/deviceClients.ts';
import { HelperError } from '../../foundation/mac-helper/helperErrors.ts';
import type { MacMessagesHelperClient } from '../../foundation/mac-helper/messagesClient.ts';
import { MessageNotSentError, type MessagesSendOp } from '../executor/messagesOps.ts';

const SERVICE_ORDERS = new Map([
  ['auto', ['iMessage', 'SMS']],
  ['imessage', ['iMessage']],
  ['sms', ['SMS']],
]);
/** The helper's error when the service doesn't reach the recipient, so that nothing was sent. */
const TRY_NEXT_SERVICE = 'service_unavailable';

type SendOutcome = { kind: 'sent'; service: string; via: string } | { kind: 'unconfirmed' };

function notSent(error: unknown): never {
  throw new MessageNotSentError(errorMessage(error), { cause: error });
}

export async function sendMessage(
  helper: MacMessagesHelperClient,
  { chatId, to = '', text, service: choice = 'auto' }: MessagesSendOp,
): Promise<SendOutcome> {
  const order = SERVICE_ORDERS.get(choice.toLowerCase()) ?? notSent('invalid_messages_op');
  // A chat's id begins with its service.
  const services = chatId ? chatId.split(';', 1) : order;
  const folder = await mkdtemp(join(tmpdir(), 'messages-send-')).catch(notSent);
  try {
    const textFile = join(folder, 'message.txt');
    await writeFile(textFile, text, { mode: 0o600 }).catch(notSent);
    for (const service of services) {
      try {
        const { via } = await helper.sendMessage(chatId ? { chatId, textFile } : { to, service, textFile });
        return { kind: 'sent', service, via };
      } catch (error) {
        if (new DeviceCallError(error).mayBeDone) return { kind: 'unconfirmed' };
        if (!(error instanceof HelperError && error.message === TRY_NEXT_SERVICE)) throw error;
      }
    }
    throw new HelperError(TRY_NEXT_SERVICE);
  } finally {
    // A message that was sent must not be reported as failed because its file can't be removed.
    await rm(folder, { recursive: true, force: true }).catch(() => {});
  }
}
