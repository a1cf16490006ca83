import { randomUUID } from 'node:crypto';
import type { HandlerContext } from '@connectrpc/connect';
import {
  OrvoBotMessagingPhoneCodeConfirmOutcome as Confirming,
  OrvoBotMessagingPhoneCodeSendOutcome as Sending,
  TextingMethods,
} from '../../proto/duzaziru/v1/texting_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudArea, CloudParts } from '../parts.ts';
import { groupChatMethods } from './groupChats.ts';

/** No text leaves this cloud, so the code is always the same. */
const CODE = '123456';
const LINE_NUMBER = '+12025550100';
const VALID_FOR_MS = 10 * 60_000;
const RESEND_AFTER_MS = 30_000;
const TRIES = 3;

interface Texting {
  phones: { handleId: string; address: string; linkedAtMs: number }[];
  sent: { codeId: string; address: string; atMs: number; triesLeft: number } | null;
  linkCodeIssuedAtMs: number | null;
  promptSeenAtMs: number | null;
}

const textingOf = (context: HandlerContext) =>
  callerOf(context).keep<Texting>('texting', () => ({
    phones: [],
    sent: null,
    linkCodeIssuedAtMs: null,
    promptSeenAtMs: null,
  }));

const linkCodeOf = (issuedAtMs: number) => ({
  code: CODE,
  expiresAtMs: BigInt(issuedAtMs + VALID_FOR_MS),
  lineNumber: LINE_NUMBER,
  linkMessage: `Link ${CODE}`,
  smsUri: `sms:${LINE_NUMBER}?body=Link%20${CODE}`,
});

/** The phones from which a user texts their Bots. */
export const textingArea = ({ clock }: CloudParts): CloudArea => ({
  methods: [
    backendMethods('OrvoBotService', TextingMethods, {
      issueOrvoBotMessagingLinkCode: (_, context) =>
        linkCodeOf((textingOf(context).linkCodeIssuedAtMs = clock.now())),
      getOrvoBotMessagingLinkStatus(_, context) {
        const atMs = textingOf(context).linkCodeIssuedAtMs;
        const isPending = atMs !== null && clock.now() < atMs + VALID_FOR_MS;
        return { lineNumber: LINE_NUMBER, ...(isPending && { pendingCode: linkCodeOf(atMs) }) };
      },
      listOrvoBotMessagingLinkedPhones: (_, context) => ({
        phones: textingOf(context).phones.map((phone) => ({
          ...phone,
          linkedAtMs: BigInt(phone.linkedAtMs),
        })),
      }),
      unlinkOrvoBotMessagingPhone({ handleId }, context) {
        const texting = textingOf(context);
        texting.phones = texting.phones.filter((phone) => phone.handleId !== handleId);
        return {};
      },
      sendOrvoBotMessagingPhoneCode({ address: { case: kind, value: address } }, context) {
        if (!address || kind === 'prefillId') return { outcome: Sending.INVALID_ADDRESS };
        const texting = textingOf(context);
        const maskedAddress = `•••${address.slice(-4)}`;
        if (texting.phones.some((phone) => phone.address === address))
          return { outcome: Sending.ALREADY_LINKED, maskedAddress };
        const atMs = clock.now();
        const waitMs = texting.sent ? texting.sent.atMs + RESEND_AFTER_MS - atMs : 0;
        if (waitMs > 0) return { outcome: Sending.RATE_LIMITED, retryAfterMs: BigInt(waitMs) };
        const codeId = randomUUID();
        texting.sent = { codeId, address, atMs, triesLeft: TRIES };
        const times = { expiresAtMs: BigInt(atMs + VALID_FOR_MS), resendAfterMs: BigInt(RESEND_AFTER_MS) };
        return { outcome: Sending.SENT, codeId, maskedAddress, lineNumber: LINE_NUMBER, ...times };
      },
      confirmOrvoBotMessagingPhoneCode({ codeId, code }, context) {
        const texting = textingOf(context);
        const { sent } = texting;
        if (sent?.codeId !== codeId || clock.now() >= sent.atMs + VALID_FOR_MS)
          return { outcome: Confirming.EXPIRED };
        if (sent.triesLeft === 0) return { outcome: Confirming.TOO_MANY_TRIES };
        if (code !== CODE) return { outcome: Confirming.WRONG_CODE, triesLeft: --sent.triesLeft };
        texting.sent = null;
        texting.phones.push({ handleId: codeId, address: sent.address, linkedAtMs: clock.now() });
        return { outcome: Confirming.LINKED, lineNumber: LINE_NUMBER, handleId: codeId };
      },
      getOrvoBotMessagingPrompt(_, context) {
        const { phones, promptSeenAtMs } = textingOf(context);
        return { eligible: true, show: phones.length === 0 && promptSeenAtMs === null };
      },
      markOrvoBotMessagingPromptSeen: (_, context) => ({
        seenAtMs: BigInt((textingOf(context).promptSeenAtMs ??= clock.now())),
      }),
    }),
    groupChatMethods,
  ],
});
