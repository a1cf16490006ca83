import { anyValue } from '../../../foundation/validate/namedValidators.ts';
import { oneOf } from '../../../foundation/validate/payload.ts';
import { rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import { entry, sessionId } from '../entryArgs.ts';
import { forPerson, inBackground, withoutDemand } from '../methodDeclaration.ts';

export const requestMethods = {
  respondToWidget: forPerson().anyRecord,
  dismissWidget: forPerson().anyRecord,
  resolveAutoReviewApproval: forPerson().anyRecord,
  resolveLocalToolPermission: forPerson().anyRecord,
  resolveConnectorGrant: forPerson().anyRecord,
  submitUserForm: forPerson().anyRecord,
  dismissUserForm: forPerson().anyRecord,
  sendDraft: forPerson().anyRecord,
  discardDraft: forPerson().anyRecord,
  answerLabelerQuestion: withoutDemand().args({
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
