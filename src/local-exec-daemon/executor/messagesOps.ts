import { choice, nonEmptyText, textMatching } from '../../foundation/validate/namedValidators.ts';
import { isKeyOf } from '../../foundation/validate/records.ts';
import { type Checked, rpcObject, rpcOptional, rpcString } from '../../foundation/validate/rpcValidator.ts';
import type { MessagesOpRecord } from './executorRequest.ts';
import type { MessagesTimings } from './executorResponse.ts';

export const SENDING_OFF = 'The user has turned sending messages off on their computer.';
export const READING_OFF = 'The user has turned reading messages off on their computer.';

const READING_KINDS = {
  'find-chats': true,
  items: true,
  search: true,
  activity: true,
  'check-permissions': true,
  'fetch-attachment': true,
  'find-contacts': true,
};

/** An approval names recipient and text on separate lines, so a line break in the first could move text across. */
const recipient = rpcOptional(textMatching('recipient', (value) => !/[\r\n]/.test(value)));

const sendOp = rpcObject({
  kind: choice('send'),
  to: recipient,
  chatId: recipient,
  text: nonEmptyText,
  service: rpcOptional(rpcString()),
});
export type MessagesSendOp = Checked<typeof sendOp>;

/**
 * Only the fields of a send that were checked and described are passed on. The other kinds are checked where they are
 * run.
 */
export type MessagesOp = MessagesSendOp | ({ kind: keyof typeof READING_KINDS } & Record<string, unknown>);

export function parseMessagesOp(record: MessagesOpRecord): MessagesOp {
  if (isKeyOf(READING_KINDS, record.kind)) return { ...record, kind: record.kind };
  if (record.kind !== 'send') throw new Error('unknown_messages_op');
  const checked = sendOp.check(record, []);
  if (!checked.ok || !(checked.value.chatId || checked.value.to)) throw new Error('invalid_messages_op');
  const { to, chatId, ...send } = checked.value;
  return chatId ? { ...send, chatId } : { ...send, to };
}

/** A send failed before the helper was asked. After any other failure the message may be on its way. */
export class MessageNotSentError extends Error {
  override readonly name = 'MessageNotSentError';
}

/** Runs ops that the executor has allowed. */
export interface MessagesAccess {
  readonly available: boolean;
  /** Resolves to the op's result, and notes its own times in `timings`. */
  run(
    op: MessagesOp,
    maxFileBytes: number,
    timings: MessagesTimings,
    options: { draftCard?: true },
  ): Promise<unknown>;
  close(): Promise<void>;
}
