import { randomUUID } from 'node:crypto';
import type { HandlerContext } from '@connectrpc/connect';
import {
  OrvoBotMessagingPhoneCodeConfirmOutcome as Confirming,
  OrvoBotMessagingPhoneCodeSendOutcome as Sending,
  OrvoBotMessagingPrefillSource as PrefillSource,
  TextingMethods,
} from '../../proto/duzaziru/v1/texting_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudArea, CloudParts } from '../parts.ts';
import type { Script } from '../scripted-bot/turn.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { groupChatMethods } from './groupChats.ts';

export interface TextingHabits {
  /** How long users wait before they can get another code; half a minute when left out. */
  resendMs?: number;
}

/** No text leaves this cloud, so the code is always the same. */
const CODE = '123456';
const LINE_NUMBER = '+12025550100';
const VALID_FOR_MS = 10 * 60_000;
const RESEND_AFTER_MS = 30_000;
const TRIES = 3;

/** The phone that an invitation fills in. */
const INVITED = { prefillId: 'invited-phone', address: '+447700900419' };

/** What becomes of a code, by the last digits of the phone's number. */
const TROUBLE_SENDING: Record<string, Sending> = {
  '0001': Sending.NO_LINE,
  '0002': Sending.SEND_FAILED,
  '0003': Sending.INVALID_ADDRESS,
};
const TROUBLE_LINKING: Record<string, Confirming> = {
  '0004': Confirming.NEEDS_MOVE_CONFIRM,
  '0005': Confirming.LINKED_TO_ANOTHER_ACCOUNT,
};

interface Texting {
  phones: { handleId: string; address: string; linkedAtMs: number }[];
  sent: { codeId: string; address: string; atMs: number; triesLeft: number } | null;
  linkCodeIssuedAtMs: number | null;
  /** The code has come as SMS, which links no phone. */
  hasCodeComeAsSms: boolean;
  /** The Bot has spoken of texting, so the next start of the app offers it. */
  isOfferDue: boolean;
  promptSeenAtMs: number | null;
}

const textingOf = (account: CloudAccount) =>
  account.keep<Texting>('texting', () => ({
    phones: [],
    sent: null,
    linkCodeIssuedAtMs: null,
    hasCodeComeAsSms: false,
    isOfferDue: false,
    promptSeenAtMs: null,
  }));

const linkCodeOf = (issuedAtMs: number, arrivedAsSms = false) => ({
  code: CODE,
  expiresAtMs: BigInt(issuedAtMs + VALID_FOR_MS),
  lineNumber: LINE_NUMBER,
  linkMessage: `Link ${CODE}`,
  smsUri: `sms:${LINE_NUMBER}?body=Link%20${CODE}`,
  arrivedAsSms,
});

const maskedOf = (address: string) =>
  address.includes('@')
    ? address.replace(/(?<=.).*(?=@)/, '•••')
    : `${address.slice(0, 3)} •••• ${address.slice(-3)}`;

/** The phones from which a user texts their Bots. */
export function textingArea({ clock, habits }: CloudParts): CloudArea {
  const callers = (context: HandlerContext) => textingOf(callerOf(context));
  /** Gives the link's id. A phone that is linked already keeps the one that it has. */
  const link = (texting: Texting, address: string): string => {
    const linked = texting.phones.find((phone) => phone.address === address);
    if (linked) return linked.handleId;
    const handleId = randomUUID();
    texting.phones.push({ handleId, address, linkedAtMs: Math.round(clock.now()) });
    return handleId;
  };
  const texting: Script = (turn) => {
    const own = textingOf(turn.account);
    if (turn.rest === 'scan' || turn.rest === 'sms') {
      if (own.linkCodeIssuedAtMs === null)
        return turn.say('There is no code to text me yet. Show one in the settings first.');
      own.hasCodeComeAsSms = turn.rest === 'sms';
      if (own.hasCodeComeAsSms)
        return turn.say('Your phone has texted me the code by SMS, which doesn’t link it.');
      own.linkCodeIssuedAtMs = null;
      link(own, INVITED.address);
      return turn.say('Your phone has texted me the code, and is linked.');
    }
    Object.assign(own, { isOfferDue: true, promptSeenAtMs: null });
    return turn.say(
      'You can text me from your phone: [an invitation](orvobot://app/v1/texting?t=invitation-to-text). I’ll offer it again at the next start.',
      { pieces: 1 },
    );
  };
  const isEveryday = habits.newAccounts.bots === 'everyday';

  return {
    gates: {
      orvo_bot_messaging: isEveryday,
      orvo_bot_messaging_send_code_link: isEveryday,
      orvo_bot_messaging_multiple_numbers: isEveryday,
    },
    scripts: { Texting: { texting } },
    methods: [
      backendMethods('OrvoBotService', TextingMethods, {
        issueOrvoBotMessagingLinkCode(_, context) {
          const issuedAtMs = Math.round(clock.now());
          Object.assign(callers(context), { linkCodeIssuedAtMs: issuedAtMs, hasCodeComeAsSms: false });
          return linkCodeOf(issuedAtMs);
        },
        getOrvoBotMessagingLinkStatus(_, context) {
          const { phones, linkCodeIssuedAtMs: atMs, hasCodeComeAsSms } = callers(context);
          const isPending = atMs !== null && clock.now() < atMs + VALID_FOR_MS;
          return {
            ...(phones.length > 0 && { lineNumber: LINE_NUMBER }),
            ...(isPending && { pendingCode: linkCodeOf(atMs, hasCodeComeAsSms) }),
          };
        },
        listOrvoBotMessagingLinkedPhones: (_, context) => ({
          phones: callers(context).phones.map((phone) => ({
            ...phone,
            linkedAtMs: BigInt(phone.linkedAtMs),
          })),
        }),
        unlinkOrvoBotMessagingPhone({ handleId }, context) {
          const own = callers(context);
          own.phones = own.phones.filter((phone) => phone.handleId !== handleId);
          return {};
        },
        sendOrvoBotMessagingPhoneCode({ address: { case: kind, value } }, context) {
          const address = kind === 'prefillId' ? value === INVITED.prefillId && INVITED.address : value;
          if (!address) return { outcome: Sending.INVALID_ADDRESS };
          const own = callers(context);
          const maskedAddress = maskedOf(address);
          if (own.phones.some((phone) => phone.address === address))
            return { outcome: Sending.ALREADY_LINKED, maskedAddress };
          const trouble = TROUBLE_SENDING[address.slice(-4)];
          if (trouble) return { outcome: trouble, lineNumber: LINE_NUMBER };
          const atMs = Math.round(clock.now());
          const resendMs = habits.texting?.resendMs ?? RESEND_AFTER_MS;
          const freeAtMs = own.sent ? own.sent.atMs + resendMs : 0;
          if (freeAtMs > atMs) return { outcome: Sending.RATE_LIMITED, retryAfterMs: BigInt(freeAtMs) };
          const codeId = randomUUID();
          own.sent = { codeId, address, atMs, triesLeft: TRIES };
          const times = { expiresAtMs: BigInt(atMs + VALID_FOR_MS), resendAfterMs: BigInt(atMs + resendMs) };
          return { outcome: Sending.SENT, codeId, maskedAddress, lineNumber: LINE_NUMBER, ...times };
        },
        confirmOrvoBotMessagingPhoneCode({ codeId, code, confirmMove }, context) {
          const own = callers(context);
          const { sent } = own;
          if (sent?.codeId !== codeId || clock.now() >= sent.atMs + VALID_FOR_MS)
            return { outcome: Confirming.EXPIRED };
          if (sent.triesLeft === 0) return { outcome: Confirming.TOO_MANY_TRIES };
          if (code !== CODE) return { outcome: Confirming.WRONG_CODE, triesLeft: --sent.triesLeft };
          const trouble = TROUBLE_LINKING[sent.address.slice(-4)];
          if (trouble && !(trouble === Confirming.NEEDS_MOVE_CONFIRM && confirmMove))
            return { outcome: trouble };
          // A phone texts the Bots of only one account.
          const isSame = (phone: { address: string }) => phone.address === sent.address;
          const holder = callerOf(context)
            .allAccounts()
            .map(textingOf)
            .find((one) => one !== own && one.phones.some(isSame));
          if (holder && !confirmMove) return { outcome: Confirming.NEEDS_MOVE_CONFIRM };
          if (holder) holder.phones = holder.phones.filter((phone) => !isSame(phone));
          own.sent = null;
          return { outcome: Confirming.LINKED, lineNumber: LINE_NUMBER, handleId: link(own, sent.address) };
        },
        getOrvoBotMessagingPrompt({ t }, context) {
          const { phones, isOfferDue, promptSeenAtMs } = callers(context);
          return {
            eligible: true,
            show: phones.length === 0 && isOfferDue && promptSeenAtMs === null,
            ...(t && {
              prefill: {
                prefillId: INVITED.prefillId,
                maskedAddress: maskedOf(INVITED.address),
                source: PrefillSource.LINK,
              },
            }),
          };
        },
        markOrvoBotMessagingPromptSeen: (_, context) => ({
          seenAtMs: BigInt((callers(context).promptSeenAtMs ??= Math.round(clock.now()))),
        }),
      }),
      groupChatMethods,
    ],
  };
}
