import { outboundDraft } from '../../../foundation/model/bots/outboundDraft.ts';
import { anyValue, choice, flag, nonEmptyText, text } from '../../../foundation/validate/namedValidators.ts';
import { oneOf } from '../../../foundation/validate/payload.ts';
import {
  type Checked,
  rpcObject,
  rpcOptional,
  rpcRecord,
} from '../../../foundation/validate/rpcValidator.ts';
import { entry, sessionId } from '../entryArgs.ts';
import { forPerson, inBackground, withoutDemand } from '../methodDeclaration.ts';

export interface CardRefusal {
  failureCode: string;
  message: string;
}

export interface CardAnswer {
  accepted: boolean;
  refusal?: CardRefusal;
}

export interface PermissionAnswer {
  dispatched: boolean;
  refusal?: CardRefusal;
}

/** How the refusal begins for an approval that no longer waits. */
export const STALE_APPROVAL = 'auto-review/stale';

const localToolResolution = choice('allow-once', 'deny', 'always', 'never');
export type LocalToolResolution = Checked<typeof localToolResolution>;

const connectorGrantResolution = choice(
  'allowed',
  'skipped',
  'always-this-bot',
  'always-all-team-bots',
  'allow-in-channel',
);
export type ConnectorGrantResolution = Checked<typeof connectorGrantResolution>;

const card = { ...entry, sessionId };

/** A card's answer may take as long as a prompt. Until it is over, the card takes no other. */
export const answered = { timeoutMs: 25_000, outlivesCaller: true } as const;
/**
 * For an answer that buys or sends something, perhaps with large files. If it were given up while it is still carried
 * out, it would be given twice.
 */
export const slowCardAnswerOptions = { ...answered, timeoutMs: 120_000 } as const;

export const requestMethods = {
  respondToWidget: forPerson<CardAnswer>(slowCardAnswerOptions).args({ ...card, value: text }),
  dismissWidget: forPerson<CardAnswer>(answered).args(card),
  resolveAutoReviewApproval: forPerson<PermissionAnswer>(answered).args({
    ...card,
    requestId: text,
    resolution: choice('approved', 'denied', 'always'),
    approvalPlatform: rpcOptional(text),
    approvedCommand: rpcOptional(text),
    mcpElicitationContent: rpcOptional(text),
  }),
  resolveLocalToolPermission: forPerson<PermissionAnswer>(answered).args({
    ...card,
    requestId: text,
    resolution: localToolResolution,
  }),
  resolveConnectorGrant: forPerson<PermissionAnswer>(answered).args({
    ...card,
    requestId: text,
    resolution: connectorGrantResolution,
  }),
  submitUserForm: forPerson<CardAnswer>(answered).args({
    ...card,
    values: rpcRecord(text),
    saveToVault: rpcOptional(flag),
  }),
  dismissUserForm: forPerson<CardAnswer>(answered).args({ ...card, mode: choice('dismissed', 'escalated') }),
  sendDraft: forPerson<CardAnswer>(slowCardAnswerOptions).args({
    ...card,
    draft: outboundDraft,
    shownSignatureHtml: rpcOptional(text),
    /** For an e-mail that goes out through Mail on one of the user's Macs. */
    macMail: rpcOptional(rpcObject({ machineId: nonEmptyText, approvalId: nonEmptyText })),
  }),
  discardDraft: forPerson<CardAnswer>(answered).args(card),
  answerLabelerQuestion: withoutDemand<null>({
    withoutBackend: { refusal: 'The server does not support answering this question' },
  }).args({
    ...entry,
    action: rpcOptional(oneOf('labeler question action', ['answer', 'dismiss', 'stop_asking', 'undo'])),
    answer: rpcOptional(anyValue),
    sessionId,
  }),
  resolveMessagesGrants: forPerson().anyRecord,
  requestMessagesGrants: inBackground().anyRecord,
  awaitMessagesGrants: inBackground().anyRecord,
  cancelMessagesGrants: inBackground().anyRecord,
  requestWebAuthnCeremony: inBackground().anyRecord,
};
