import { agentId, flag, nonEmptyText } from '../../../foundation/validate/namedValidators.ts';
import { sessionId } from '../entryArgs.ts';
import { forPerson } from '../methodDeclaration.ts';
import type { WebhookCredential } from '../routine.ts';

const routine = { id: agentId, automationId: nonEmptyText };
/** Answers with the Bot's routines, which `routinesIn` reads. */
const listing = forPerson<unknown[]>({ reply: { type: 'array' } });

export const routineMethods = {
  getAgentAutomations: listing.args({ id: agentId }),
  getAutomationWebhookCredential: forPerson<WebhookCredential>({
    reply: { type: 'object', required: ['url'], properties: { url: { type: 'string' } } },
  }).args(routine),
  runAutomationWebhook: forPerson().anyRecord,
  listAllAutomations: forPerson().noArgs,
  setAgentAutomationEnabled: listing.args({ ...routine, isEnabled: flag }),
  createAgentAutomation: forPerson().anyRecord,
  updateAgentAutomation: forPerson().anyRecord,
  deleteAgentAutomation: listing.args(routine),
  runAgentAutomationNow: forPerson<null>().args({ ...routine, sessionId }),
  rerunAutomationFromCard: forPerson().anyRecord,
};
