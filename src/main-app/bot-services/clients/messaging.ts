import type { ArgsOf, ResultOf } from '../../../contracts/host/mainEdge.ts';
import type {
  GroupChatLog,
  LinkCode,
  LinkedPhone,
  LinkStatus,
  TextingPrompt,
} from '../../../contracts/host/texting.ts';
import {
  type IssueOrvoBotMessagingLinkCodeResponse,
  OrvoBotMessagingPrefillSource as PrefillSource,
  TextingMethods,
} from '../../../proto/duzaziru/v1/texting_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { type BotClientDeps, botClient } from './botClient.ts';
import { codeConfirmedOf, codeSentOf, groupChatLogOf, leaveOutcomeOf } from './messagingReplies.ts';

type TextingAddress = ArgsOf<'sendOrvoBotMessagingPhoneCode'>['address'];

/** The user's phone, and the group chats that a Bot takes part in over it. */
export interface OrvoBotMessagingClient {
  getLinkStatus(): Promise<LinkStatus>;
  issueLinkCode(): Promise<LinkCode>;
  listLinkedPhones(): Promise<LinkedPhone[]>;
  unlinkPhone(handleId: string): Promise<void>;
  sendPhoneCode(address: TextingAddress): Promise<ResultOf<'sendOrvoBotMessagingPhoneCode'>>;
  confirmPhoneCode(
    confirmation: ArgsOf<'confirmOrvoBotMessagingPhoneCode'>,
  ): Promise<ResultOf<'confirmOrvoBotMessagingPhoneCode'>>;
  /** With the token of a link that the user has followed, the backend may know the address already. */
  getPrompt(linkToken?: string): Promise<TextingPrompt>;
  markPromptSeen(): Promise<{ seenAtMs: number }>;
  getGroupChatLog(agentId: string): Promise<GroupChatLog>;
  leaveGroup(agentId: string): Promise<ResultOf<'leaveOrvoBotMessagingGroup'>>;
}

const TextingService = serviceOf('duzaziru.v1.OrvoBotService', TextingMethods);

const PREFILL_SOURCES = new Map<PrefillSource, 'link' | 'form_vault'>([
  [PrefillSource.LINK, 'link'],
  [PrefillSource.FORM_VAULT, 'form_vault'],
]);

export function createMessagingClient(
  deps: BotClientDeps,
  { language }: { language(): string },
): OrvoBotMessagingClient {
  const { service, callOptions } = botClient(TextingService, deps);
  return {
    async getLinkStatus() {
      const { lineNumber, pendingCode, disabledByTeamAdmin } = await service().getOrvoBotMessagingLinkStatus(
        {},
        callOptions,
      );
      return {
        lineNumber: lineNumber || null,
        pendingCode: pendingCode ? linkCodeOf(pendingCode) : null,
        disabledByTeamAdmin,
      };
    },
    issueLinkCode: async () => linkCodeOf(await service().issueOrvoBotMessagingLinkCode({}, callOptions)),
    async listLinkedPhones() {
      const { phones } = await service().listOrvoBotMessagingLinkedPhones({}, callOptions);
      return phones.map(({ handleId, address, linkedAtMs, lastSeenAtMs }) => ({
        handleId,
        address,
        linkedAtMs: Number(linkedAtMs),
        lastSeenAtMs: Number(lastSeenAtMs) || null,
      }));
    },
    async unlinkPhone(handleId) {
      await service().unlinkOrvoBotMessagingPhone({ handleId }, callOptions);
    },
    sendPhoneCode: async (address) =>
      codeSentOf(
        await service().sendOrvoBotMessagingPhoneCode({ address: wireAddressOf(address) }, callOptions),
      ),
    async confirmPhoneCode(confirmation) {
      const request = { ...confirmation, language: language() };
      return codeConfirmedOf(await service().confirmOrvoBotMessagingPhoneCode(request, callOptions));
    },
    async getPrompt(t) {
      const { eligible, show, prefill } = await service().getOrvoBotMessagingPrompt({ t }, callOptions);
      if (!prefill?.prefillId) return { eligible, show, prefill: null };
      const { prefillId, maskedAddress } = prefill;
      const source = PREFILL_SOURCES.get(prefill.source) ?? 'unknown';
      return { eligible, show, prefill: { prefillId, maskedAddress, source } };
    },
    markPromptSeen: async () => ({
      seenAtMs: Number((await service().markOrvoBotMessagingPromptSeen({}, callOptions)).seenAtMs),
    }),
    getGroupChatLog: async (agentId) =>
      groupChatLogOf(await service().getOrvoBotMessagingGroupChatLog({ agentId }, callOptions)),
    leaveGroup: async (agentId) =>
      leaveOutcomeOf((await service().leaveOrvoBotMessagingGroup({ agentId }, callOptions)).outcome),
  };
}

function linkCodeOf(wire: IssueOrvoBotMessagingLinkCodeResponse): LinkCode {
  const { code, lineNumber, linkMessage, smsUri, arrivedAsSms } = wire;
  return { code, lineNumber, linkMessage, smsUri, arrivedAsSms, expiresAtMs: Number(wire.expiresAtMs) };
}

function wireAddressOf(address: TextingAddress) {
  if (address.kind === 'phone') return { case: 'phone', value: address.number } as const;
  if (address.kind === 'apple_id_email') return { case: 'appleIdEmail', value: address.email } as const;
  return { case: 'prefillId', value: address.prefillId } as const;
}
