import { ChatTurnsMethods } from '../../proto/duzaziru/v1/chat_turns_pb.js';
import {
  DraftsAndApprovalsMethods,
  OrvoBotAutoReviewApprovalResolution as ApprovalResolution,
  OrvoBotConnectorGrantResolution as GrantResolution,
  OrvoBotLocalToolPermissionCardResolution as ToolResolution,
} from '../../proto/duzaziru/v1/drafts_and_approvals_pb.js';
import { MachinesMethods } from '../../proto/duzaziru/v1/machines_pb.js';
import {
  OrvoBotUserFormDismissMode,
  OrvoBotUserFormVaultTarget,
  UserFormsMethods,
} from '../../proto/duzaziru/v1/user_forms_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudParts } from '../parts.ts';
import { retryMessagesPermission } from './devicePermissions.ts';
import { Refused } from '../world/refused.ts';
import { discardDraft, sendDraft } from './drafts.ts';
import { resolvePermission } from './permissions.ts';
import { dismissWidget, respondToWidget } from './questions.ts';
import { accepted, dispatched } from './replies.ts';
import { noteSecret } from './secrets.ts';
import { dismissUserForm, submitUserForm } from './userForms.ts';

/** The same cards, for Bots that live on the server. */
export function cardMethods(parts: CloudParts) {
  const caller = (context: Parameters<typeof callerOf>[0]) => parts.conversations.of(callerOf(context));
  return [
    backendMethods('OrvoBotService', ChatTurnsMethods, {
      respondOrvoBotWidget: (card, context) => accepted(respondToWidget(card, card.value, caller(context))),
      dismissOrvoBotWidget: (card, context) => accepted(dismissWidget(card, caller(context))),
      submitOrvoBotSecret: (card, context) => accepted(noteSecret(card, caller(context), parts)),
    }),
    backendMethods('OrvoBotService', MachinesMethods, {
      retryTambMessagesPermission({ tryAgain, ...card }, context) {
        retryMessagesPermission({ ...card, sessionId: '' }, tryAgain, caller(context));
        // The card is answered on the computer that has to ask, so that one is awake already.
        return { woken: false };
      },
    }),
    backendMethods('OrvoBotService', UserFormsMethods, {
      submitOrvoBotUserForm(card, context) {
        if (card.saveToVault && card.vaultTarget !== OrvoBotUserFormVaultTarget.PERSONAL)
          throw new Refused('invalid', 'This can be saved only to the personal vault.');
        return accepted(submitUserForm(card, caller(context), parts));
      },
      dismissOrvoBotUserForm(card, context) {
        const mode = card.mode === OrvoBotUserFormDismissMode.ESCALATED ? 'escalated' : 'dismissed';
        return accepted(dismissUserForm(card, mode, caller(context)));
      },
    }),
    backendMethods('OrvoBotService', DraftsAndApprovalsMethods, {
      sendOrvoBotDraft: (card, context) =>
        accepted(sendDraft(card, { ...card.draft.value }, caller(context))),
      discardOrvoBotDraft: (card, context) => accepted(discardDraft(card, caller(context))),
      resolveOrvoBotAutoReviewApproval({ sessionId = '', resolution, ...of }, context) {
        const permission = { ...of, sessionId, resolution: approvalNames[resolution] ?? '' };
        return dispatched(resolvePermission('approval', permission, caller(context)));
      },
      resolveOrvoBotConnectorGrant({ sessionId = '', resolution, ...of }, context) {
        const permission = { ...of, sessionId, resolution: grantNames[resolution] ?? 'skipped' };
        return dispatched(resolvePermission('ask', permission, caller(context)));
      },
      resolveOrvoBotLocalToolPermission({ sessionId = '', resolution, ...of }, context) {
        const permission = { ...of, sessionId, resolution: toolNames[resolution] ?? '' };
        return dispatched(resolvePermission('ask', permission, caller(context)));
      },
    }),
  ];
}

const approvalNames: Partial<Record<ApprovalResolution, string>> = {
  [ApprovalResolution.APPROVED]: 'approved',
  [ApprovalResolution.ALWAYS]: 'always',
};
const toolNames: Partial<Record<ToolResolution, string>> = {
  [ToolResolution.ALLOW_ONCE]: 'allow-once',
  [ToolResolution.ALWAYS]: 'always',
  [ToolResolution.NEVER]: 'never',
};
const grantNames: Partial<Record<GrantResolution, string>> = {
  [GrantResolution.ALLOWED]: 'allowed',
  [GrantResolution.ALWAYS_THIS_BOT]: 'always-this-bot',
  [GrantResolution.ALWAYS_ALL_TEAM_BOTS]: 'always-all-team-bots',
  [GrantResolution.ALLOW_IN_CHANNEL]: 'allow-in-channel',
};
