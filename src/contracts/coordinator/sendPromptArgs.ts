import { parseAgentId } from '../../foundation/model/bots/agentId.ts';
import { isSessionId, type SessionId } from '../../foundation/model/bots/sessionIds.ts';
import { isText } from '../../foundation/validate/bounded.ts';
import { payloadParsed } from '../../foundation/validate/payload.ts';
import { isOneOf, isStringArray, isUnknownRecord } from '../../foundation/validate/records.ts';

/** What the user did to send. */
const SEND_SOURCES = ['chat', 'push', 'app_intent', 'action_button_dictation'] as const;
/** What a prompt can come from: the user's own idea, or something that the app proposed. */
export const SEND_INITIATORS = [
  'user',
  'template_import',
  'template_share',
  'card_action',
  'plugin_setup',
  'teach_recording',
] as const;
/** The page, other than the chat, from which the prompt was sent. */
export const SEND_PAGES = ['tasks'] as const;
/** Marks a prompt whose text came from outside: the Bot may not set up routines by it as if the user had asked. */
export const WRITE_PROVENANCES = ['untrusted', 'template_import'] as const;

export interface SendPromptArgs {
  prompt: string;
  agentId: string;
  /** The send's own name: a receiver that gets it twice takes it once. */
  clientNonce: string;
  directAddressedAcceptance?: true;
  attachmentPaths?: string[];
  attachmentNames?: string[];
  richText?: string;
  replyToId?: string;
  replyQuote?: string;
  isFork?: true;
  traceparent?: string;
  enterEpochMs?: number;
  composedAtMs?: number;
  mcpConfigJson?: string;
  sessionId?: SessionId;
  machineId?: string;
  taskId?: string;
  language?: string;
  onePasswordAppInstalled?: boolean;
  rendersMcpElicitationForms?: true;
  renderedCardKinds?: string[];
  source?: (typeof SEND_SOURCES)[number];
  initiator?: (typeof SEND_INITIATORS)[number];
  automationWriteProvenance?: (typeof WRITE_PROVENANCES)[number];
  sendPage?: (typeof SEND_PAGES)[number];
  firstSentAtMs?: number;
}

const isNumber = (value: unknown) => Number.isFinite(value);
const isTrue = (value: unknown) => value === true;
const isIn =
  <const Value>(values: readonly Value[]) =>
  (value: unknown) =>
    isOneOf(values, value);

const optionalMembers: Record<
  Exclude<keyof SendPromptArgs, 'prompt' | 'agentId' | 'clientNonce'>,
  (value: unknown) => boolean
> = {
  directAddressedAcceptance: isTrue,
  attachmentPaths: isStringArray,
  attachmentNames: isStringArray,
  richText: isText,
  replyToId: isText,
  replyQuote: isText,
  isFork: isTrue,
  traceparent: isText,
  enterEpochMs: isNumber,
  composedAtMs: isNumber,
  mcpConfigJson: isText,
  sessionId: isSessionId,
  machineId: isText,
  taskId: isText,
  language: isText,
  onePasswordAppInstalled: (value) => typeof value === 'boolean',
  rendersMcpElicitationForms: isTrue,
  renderedCardKinds: isStringArray,
  source: isIn(SEND_SOURCES),
  initiator: isIn(SEND_INITIATORS),
  automationWriteProvenance: isIn(WRITE_PROVENANCES),
  sendPage: isIn(SEND_PAGES),
  firstSentAtMs: isNumber,
};

/** Refuses a prompt that couldn't be told from others or delivered; other members are left out when they are wrong. */
export function parseSendPromptArgs(value: unknown): SendPromptArgs | undefined {
  if (!isUnknownRecord(value)) return undefined;
  const { prompt, clientNonce } = value;
  const agentId = parseAgentId(value.agentId);
  if (typeof prompt !== 'string' || agentId === null) return undefined;
  if (typeof clientNonce !== 'string' || clientNonce === '') return undefined;
  const optional = Object.entries(optionalMembers)
    .filter(([name, accepts]) => accepts(value[name]))
    .filter(([name]) => name !== 'replyQuote' || typeof value.replyToId === 'string')
    .map(([name]) => [name, value[name]]);
  return { prompt, agentId, clientNonce, ...Object.fromEntries(optional) };
}

export const sendPromptArgs = payloadParsed<SendPromptArgs>(
  'prompt with agentId and clientNonce',
  (value) => {
    const data = parseSendPromptArgs(value);
    return data ? { success: true, data } : { success: false };
  },
);
