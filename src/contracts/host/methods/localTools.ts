import { isTambLocalToolAction } from '../../../foundation/local-tools/actions.ts';
import { macMailMessage } from '../../../foundation/local-tools/macMailMessage.ts';
import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import {
  isTambLocalToolPermission,
  type LocalToolPermission,
} from '../../../foundation/model/settings/localToolPermission.ts';
import {
  choice,
  flag,
  nonBlankText,
  nonEmptyText,
  text,
} from '../../../foundation/validate/namedValidators.ts';
import { payloadMatching } from '../../../foundation/validate/payload.ts';
import { rpcObject, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { type ReviewInstructions, reviewInstructions } from '../desktopSettings.ts';

const action = payloadMatching('local tool action', isTambLocalToolAction);
/** Absent for this computer. */
const machineId = rpcOptional(text);

interface GrantOutcome {
  stored: boolean;
}

/** What Bots may do without asking, and what they may do on this computer. */
export const localToolMethods = {
  /** The id by which a Bot's request names this computer. */
  getMachineId: rpcMethod<string>().noArgs,
  getLocalToolPermission: rpcMethod<LocalToolPermission>().noArgs,
  setLocalToolPermission: rpcMethod<LocalToolPermission>().args({
    permission: payloadMatching('local tool permission', isTambLocalToolPermission),
    machineId: rpcOptional(nonBlankText),
  }),

  // For one request
  recordLocalToolApproval: rpcMethod().args({
    approvalId: nonEmptyText,
    action,
    target: text,
    workingDirectory: rpcOptional(text),
    isConfined: rpcOptional(flag),
    machineId,
  }),
  recordMacMailSendApproval: rpcMethod().args({
    approvalId: nonEmptyText,
    machineId: nonEmptyText,
    input: macMailMessage,
  }),
  retireLocalToolApproval: rpcMethod().args({ approvalId: nonEmptyText }),
  retireMacMailSendApproval: rpcMethod().args({ approvalId: nonEmptyText }),
  clearLocalToolApprovals: rpcMethod().noArgs,

  // For good: an action for one recipient, or for all of them
  recordLocalToolStandingGrant: rpcMethod<GrantOutcome>().args({
    action,
    recipient: nonEmptyText,
    recipientName: rpcOptional(text),
    machineId,
  }),
  getLocalToolActionGrant: rpcMethod<{ granted: boolean }>().args({ action }),
  setLocalToolActionGrant: rpcMethod<GrantOutcome>().args({ action, granted: flag }),

  // The user's rules, in plain language
  getAutoReviewInstructions: rpcMethod<ReviewInstructions>().noArgs,
  setAutoReviewInstructions: rpcMethod<ReviewInstructions>().args({
    instructions: reviewInstructions,
    /** The rules that these were made from. If given, the save is refused unless they are still the current ones. */
    basedOn: rpcOptional(reviewInstructions),
    save: rpcOptional(
      rpcObject({
        surface: choice('draft_card', 'approval_card', 'settings', 'chat_card'),
        textSource: rpcOptional(
          choice('server_proposal', 'agent_fallback', 'recipients_rule', 'user_typed', 'chat_request'),
        ),
        connector: rpcOptional(text),
      }),
    ),
  }),
  getZellToolAccess: rpcMethod<'own' | 'shared'>().noArgs,
  setZellToolAccess: rpcMethod<'own' | 'shared'>().args({ access: choice('own', 'shared') }),

  /** An image address. */
  getMessagesAppIcon: rpcMethod<string | null>().noArgs,
};
