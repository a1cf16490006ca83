import { createHash } from 'node:crypto';
import type { Clock } from '../../foundation/clock.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { partOf } from '../world/transcript.ts';
import type { Conversation } from './conversations.ts';

export interface IncomingPrompt {
  agentId: string;
  sessionId: string;
  taskId?: string | undefined;
  machineId?: string | undefined;
  /** The app's own name for this send. A repeat carries it again. */
  clientNonce: string;
  text: string;
  richText?: string | undefined;
  replyToId?: string | undefined;
  replyQuote?: string | undefined;
  attachmentPaths: readonly string[];
  attachmentNames: readonly string[];
}

/** Where a prompt was sent, and under which name. */
interface SendAddress {
  agentId: string;
  sessionId?: string | undefined;
  taskId?: string | undefined;
  clientNonce: string;
}

export interface SendRecord extends SendAddress {
  digest: string;
  acceptedAtMs: number;
  /** Null until the prompt stands in the transcript. */
  echoEntryId: string | null;
}

export type Receipt =
  | { kind: 'accepted'; begin(): void }
  /** The prompt has arrived before, and its turn has begun. */
  | { kind: 'known' }
  | { kind: 'refused'; failureCode: string; message: string };

const KEPT_SENDS = 1000;

/** Callers have to name the conversation, too. */
export const findSend = (account: CloudAccount, asked: SendAddress): SendRecord | undefined =>
  sendsOf(account).find((send) => addressOf(send) === addressOf(asked));

const addressOf = ({ agentId, sessionId = '', taskId = '', clientNonce }: SendAddress) =>
  JSON.stringify([agentId, sessionId, taskId, clientNonce]);

const sendsOf = (account: CloudAccount) => account.keep<SendRecord[]>('sends', () => []);

/** Takes each prompt once. Nothing shows, and no turn starts, before `begin`. */
export function receivePrompt(
  prompt: IncomingPrompt,
  { account, turns }: Conversation,
  clock: Clock,
): Receipt {
  const { agentId, sessionId, taskId, machineId, clientNonce } = prompt;
  if (!account.bots.find(agentId))
    return { kind: 'refused', failureCode: 'send/agent-unavailable', message: `There is no Bot ${agentId}.` };
  const digest = digestOf(prompt);
  const known = sendsOf(account).find((send) => send.clientNonce === clientNonce);
  if (known?.digest === digest) return { kind: 'known' };
  if (known) {
    const failureCode = 'send/nonce-digest-mismatch';
    return { kind: 'refused', failureCode, message: `${failureCode}: this nonce came with another prompt.` };
  }

  const sends = sendsOf(account);
  const send: SendRecord = {
    agentId,
    sessionId,
    taskId,
    clientNonce,
    digest,
    acceptedAtMs: clock.now(),
    echoEntryId: null,
  };
  sends.push(send);
  if (sends.length > KEPT_SENDS) sends.shift();
  return {
    kind: 'accepted',
    begin() {
      const entry = showPrompt(prompt, account);
      send.echoEntryId = entry.id;
      noteForOthers(prompt, account, entry.id);
      turns.take({ agentId, sessionId, taskId, machineId, clientNonce, text: prompt.text, entry });
    },
  };
}

/** The author of what the user writes. With a teammate's Bot, an entry without an author is the owner's. */
export const signatureOf = ({ bots, identity }: CloudAccount, agentId: string) => {
  const bot = bots.find(agentId);
  return (
    (bot?.owner || bot?.people.length) && {
      author: { kind: 'mivren_user', id: identity.authId, name: identity.firstName },
    }
  );
};

/** To the other people in a group chat, a prompt is a message like any. */
function noteForOthers({ agentId, text }: IncomingPrompt, author: CloudAccount, entryId: string): void {
  if (!author.bots.find(agentId)?.people.length) return;
  const message = { entryId, text: `${author.identity.firstName}: ${text}` };
  for (const account of author.allAccounts())
    if (account !== author && account.bots.find(agentId)?.memberIds)
      account.bots.noteMessage(agentId, message);
}

/** Gives the entry by which the app knows that its send has arrived. */
function showPrompt(prompt: IncomingPrompt, account: CloudAccount) {
  const { clientNonce, text, richText, replyToId, replyQuote } = prompt;
  const transcript = partOf(account.transcript(prompt.agentId, prompt.sessionId), prompt.taskId);
  const shared = {
    clientNonce,
    ...signatureOf(account, prompt.agentId),
    ...(replyToId && { replyTo: replyToId, ...(replyQuote && { replyQuote }) }),
  };
  const attachments = prompt.attachmentPaths.map((path, at) =>
    transcript.append({
      kind: 'user-attachment',
      file_path: path,
      file_name: prompt.attachmentNames[at] ?? '',
      byteSize: account.files.find(path)?.sizeBytes,
      batchId: clientNonce,
      ...shared,
    }),
  );
  if (text === '' && attachments[0]) return attachments[0];
  return transcript.append({
    kind: 'message',
    role: 'user',
    content: text,
    requestId: clientNonce,
    ...(richText && { richText }),
    ...shared,
  });
}

/** Covers what the user wrote. How and when it is sent may differ from one attempt to the next. */
function digestOf(prompt: IncomingPrompt): string {
  const { agentId, sessionId, taskId, text, replyToId = '', attachmentPaths } = prompt;
  const written = JSON.stringify([agentId, sessionId, taskId, text, replyToId, attachmentPaths]);
  return createHash('sha256').update(written).digest('hex');
}
