import {
  type CardAnswer,
  slowCardAnswerOptions,
  STALE_APPROVAL,
} from '../../../../contracts/coordinator/methods/requests.ts';
import { ChatTurnsMethods } from '../../../../proto/duzaziru/v1/chat_turns_pb.js';
import {
  DraftsAndApprovalsMethods,
  OrvoBotAutoReviewApprovalResolution as Approval,
  OrvoBotConnectorGrantResolution as Grant,
  OrvoBotLocalToolPermissionCardResolution as ToolPermission,
} from '../../../../proto/duzaziru/v1/drafts_and_approvals_pb.js';
import type { OrvoBotHarnessRefusal } from '../../../../proto/duzaziru/v1/shared_pb.js';
import {
  OrvoBotUserFormClientPlatform,
  OrvoBotUserFormDismissMode as DismissMode,
  UserFormsMethods,
  OrvoBotUserFormVaultTarget as VaultTarget,
} from '../../../../proto/duzaziru/v1/user_forms_pb.js';
import { serviceOf } from '../../../../proto/serviceOf.ts';
import { botClient } from '../../clients/botClient.ts';
import { outboundDraftToProto } from '../outboundDraftRequest.ts';
import { refusedAction } from './actionFailure.ts';
import { checkedRequests } from './checkedRequests.ts';

const CardsService = serviceOf(
  'duzaziru.v1.OrvoBotService',
  ChatTurnsMethods,
  DraftsAndApprovalsMethods,
  UserFormsMethods,
);

const APPROVALS = { approved: Approval.APPROVED, denied: Approval.DENIED, always: Approval.ALWAYS };
const TOOL_PERMISSIONS = {
  'allow-once': ToolPermission.ALLOW_ONCE,
  deny: ToolPermission.DENY,
  always: ToolPermission.ALWAYS,
  never: ToolPermission.NEVER,
};
const GRANTS = {
  allowed: Grant.ALLOWED,
  skipped: Grant.SKIPPED,
  'always-this-bot': Grant.ALWAYS_THIS_BOT,
  'always-all-team-bots': Grant.ALWAYS_ALL_TEAM_BOTS,
  'allow-in-channel': Grant.ALLOW_IN_CHANNEL,
};
const DISMISS_MODES = { dismissed: DismissMode.DISMISSED, escalated: DismissMode.ESCALATED };
const platform = OrvoBotUserFormClientPlatform.DESKTOP;

/** The user's answers to what a Bot asks on its cards, answered as the box answers them. */
export const cardActions = checkedRequests({
  async respondToWidget(card, { access }) {
    const { service, callOptions } = botClient(CardsService, { access }, slowCardAnswerOptions.timeoutMs);
    return answerOf(await service().respondOrvoBotWidget(card, callOptions));
  },
  async dismissWidget(card, { access }) {
    const { service, callOptions } = botClient(CardsService, { access });
    return answerOf(await service().dismissOrvoBotWidget(card, callOptions));
  },
  async submitSecret(card, { access }) {
    const { service, callOptions } = botClient(CardsService, { access });
    return answerOf(await service().submitOrvoBotSecret(card, callOptions));
  },
  async submitUserForm(card, { access }) {
    const { service, callOptions } = botClient(CardsService, { access });
    // A Bot's own vault may be read by everyone who shares the Bot.
    const request = { ...card, platform, vaultTarget: VaultTarget.PERSONAL };
    return answerOf(await service().submitOrvoBotUserForm(request, callOptions));
  },
  async dismissUserForm({ mode, ...card }, { access }) {
    const { service, callOptions } = botClient(CardsService, { access });
    const request = { ...card, platform, mode: DISMISS_MODES[mode] };
    return answerOf(await service().dismissOrvoBotUserForm(request, callOptions));
  },
  async sendDraft({ draft, macMail, ...card }, { access }) {
    const { service, callOptions } = botClient(CardsService, { access }, slowCardAnswerOptions.timeoutMs);
    const request = { ...card, draft: outboundDraftToProto(draft, macMail) };
    return answerOf(await service().sendOrvoBotDraft(request, callOptions));
  },
  async discardDraft(card, { access }) {
    const { service, callOptions } = botClient(CardsService, { access });
    return answerOf(await service().discardOrvoBotDraft(card, callOptions));
  },
  async resolveAutoReviewApproval({ resolution, ...approval }, { access }) {
    const { service, callOptions } = botClient(CardsService, { access });
    const request = { ...approval, resolution: APPROVALS[resolution] };
    const { dispatched } = await service().resolveOrvoBotAutoReviewApproval(request, callOptions);
    if (!dispatched) throw refusedAction(`${STALE_APPROVAL}: this approval is no longer pending.`);
    return { dispatched };
  },
  async resolveConnectorGrant({ resolution, ...card }, { access }) {
    const { service, callOptions } = botClient(CardsService, { access });
    const request = { ...card, resolution: GRANTS[resolution] };
    const reply = await service().resolveOrvoBotConnectorGrant(request, callOptions);
    return { dispatched: reply.dispatched, ...refusalOf(reply) };
  },
  async resolveLocalToolPermission({ resolution, ...card }, { access }) {
    const { service, callOptions } = botClient(CardsService, { access });
    const request = { ...card, resolution: TOOL_PERMISSIONS[resolution] };
    const reply = await service().resolveOrvoBotLocalToolPermission(request, callOptions);
    return { dispatched: reply.dispatched, ...refusalOf(reply) };
  },
});

interface Refusable {
  refusal?: OrvoBotHarnessRefusal | undefined;
}

const refusalOf = ({ refusal }: Refusable) =>
  refusal && { refusal: { failureCode: refusal.failureCode, message: refusal.message } };

const answerOf = (reply: Refusable & { accepted: boolean }): CardAnswer => ({
  accepted: reply.accepted,
  ...refusalOf(reply),
});
