import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { type CommandCall, type GatewayCommands, chatOf } from '../gateway/command.ts';
import type { CloudParts } from '../parts.ts';
import { textOf } from '../serving/loopback.ts';
import { Refused } from '../world/refused.ts';
import { cardSecretCommands } from './cardSecretCommands.ts';
import { discardDraft, sendDraft } from './drafts.ts';
import { resolvePermission } from './permissions.ts';
import { dismissWidget, respondToWidget } from './questions.ts';
import { accepted, dispatched } from './replies.ts';
import { cardSecretNamesOf, noteSecret } from './secrets.ts';
import { dismissUserForm, submitUserForm } from './userForms.ts';

const cardOf = (call: CommandCall) => ({ ...chatOf(call), entryId: textOf(call.args.entryId) });
const recordOf = (value: unknown) => (isUnknownRecord(value) ? value : {});
const permissionOf = (call: CommandCall) => ({
  ...chatOf(call),
  requestId: textOf(call.args.requestId),
  resolution: textOf(call.args.resolution),
});

export const cardCommands = (parts: CloudParts): GatewayCommands => ({
  respondToWidget: (call) =>
    accepted(respondToWidget(cardOf(call), textOf(call.args.value), call.conversation)),
  dismissWidget: (call) => accepted(dismissWidget(cardOf(call), call.conversation)),

  submitUserForm(call) {
    const values = Object.entries(recordOf(call.args.values)).map(([id, value]) => [id, textOf(value)]);
    const submission = { values: Object.fromEntries(values), saveToVault: call.args.saveToVault === true };
    return accepted(submitUserForm({ ...cardOf(call), ...submission }, call.conversation, parts));
  },
  dismissUserForm(call) {
    const mode = call.args.mode === 'escalated' ? 'escalated' : 'dismissed';
    return accepted(dismissUserForm(cardOf(call), mode, call.conversation));
  },
  submitSecret: (call) => accepted(noteSecret(cardOf(call), call.conversation, parts)),
  ...cardSecretCommands(parts),
  getBoxSecretsStatus: ({ account }) => ({ cardKeys: cardSecretNamesOf(account) }),

  sendDraft(call) {
    const { draft } = recordOf(call.args.draft);
    return accepted(sendDraft(cardOf(call), recordOf(draft), call.conversation));
  },
  discardDraft: (call) => accepted(discardDraft(cardOf(call), call.conversation)),

  resolveAutoReviewApproval(call) {
    const approvedCommand = textOf(call.args.approvedCommand);
    const mcpElicitationContent = textOf(call.args.mcpElicitationContent);
    const answer = { ...permissionOf(call), approvedCommand, mcpElicitationContent };
    const outcome = resolvePermission('approval', answer, call.conversation);
    // The app knows a late approval by these first words alone.
    if (outcome === 'closed')
      throw new Refused('conflict', 'auto-review/stale: this approval is no longer pending.');
    return dispatched(outcome);
  },
  resolveConnectorGrant: (call) =>
    dispatched(resolvePermission('ask', permissionOf(call), call.conversation)),
  resolveLocalToolPermission: (call) =>
    dispatched(resolvePermission('ask', permissionOf(call), call.conversation)),
});
