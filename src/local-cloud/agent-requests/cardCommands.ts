import { isUnknownRecord } from '../../foundation/validate/records.ts';
import { type CommandCall, type GatewayCommands, threadOf } from '../gateway/command.ts';
import { textOf } from '../serving/loopback.ts';
import { Refused } from '../world/refused.ts';
import { discardDraft, sendDraft } from './drafts.ts';
import { resolvePermission } from './permissions.ts';
import { dismissWidget, respondToWidget } from './questions.ts';
import { accepted, dispatched } from './replies.ts';
import { noteSecret } from './secrets.ts';
import { dismissUserForm, submitUserForm } from './userForms.ts';

const cardOf = (call: CommandCall) => ({ ...threadOf(call), entryId: textOf(call.args.entryId) });
const recordOf = (value: unknown) => (isUnknownRecord(value) ? value : {});
const permissionOf = (call: CommandCall) => ({
  ...threadOf(call),
  requestId: textOf(call.args.requestId),
  resolution: textOf(call.args.resolution),
});

export const cardCommands: GatewayCommands = {
  respondToWidget: (call) =>
    accepted(respondToWidget(cardOf(call), textOf(call.args.value), call.conversation)),
  dismissWidget: (call) => accepted(dismissWidget(cardOf(call), call.conversation)),

  submitUserForm: (call) =>
    accepted(submitUserForm(cardOf(call), recordOf(call.args.values), call.conversation)),
  dismissUserForm(call) {
    const mode = call.args.mode === 'escalated' ? 'escalated' : 'dismissed';
    return accepted(dismissUserForm(cardOf(call), mode, call.conversation));
  },
  submitSecret: (call) => accepted(noteSecret(cardOf(call), call.conversation)),

  sendDraft(call) {
    const { draft } = recordOf(call.args.draft);
    return accepted(sendDraft(cardOf(call), recordOf(draft), call.conversation));
  },
  discardDraft: (call) => accepted(discardDraft(cardOf(call), call.conversation)),

  resolveAutoReviewApproval(call) {
    const outcome = resolvePermission('approval', permissionOf(call), call.conversation);
    // The app knows a late approval by these first words alone.
    if (outcome === 'closed')
      throw new Refused('conflict', 'auto-review/stale: this approval waits no more.');
    return dispatched(outcome);
  },
  resolveConnectorGrant: (call) =>
    dispatched(resolvePermission('ask', permissionOf(call), call.conversation)),
  resolveLocalToolPermission: (call) =>
    dispatched(resolvePermission('ask', permissionOf(call), call.conversation)),
};
