import { agentId, flag, nonEmptyText } from '../../../foundation/validate/namedValidators.ts';
import { sessionId } from '../entryArgs.ts';
import { forPerson, setting } from '../methodDeclaration.ts';
import type { RerunResult, WebhookCredential } from '../routine.ts';

const routine = { id: agentId, automationId: nonEmptyText };
/** Answers with the Bot's routines, which `routinesIn` reads. */
const routines = { reply: { type: 'array' } } as const;
const listing = forPerson<unknown[]>(routines);

export const routineMethods = {
  getAgentAutomations: forPerson<unknown[]>({ ...routines, boxStandsIn: true }).args({ id: agentId }),
  getAutomationWebhookCredential: forPerson<WebhookCredential>({
    reply: { type: 'object', required: ['url'], properties: { url: { type: 'string' } } },
  }).args(routine),
  /** Calls the webhook as an outside service would. */
  runAutomationWebhook: forPerson<null>().args(routine),
  /** `routinesOfBotsIn` reads the answer. */
  listAllAutomations: listing.noArgs,
  setAgentAutomationEnabled: forPerson<unknown[]>({ ...setting, ...routines }).args({
    ...routine,
    isEnabled: flag,
  }),
  createAgentAutomation: forPerson().anyRecord,
  updateAgentAutomation: forPerson().anyRecord,
  deleteAgentAutomation: listing.args(routine),
  runAgentAutomationNow: forPerson<null>().args({ ...routine, sessionId }),
  rerunAutomationFromCard: forPerson<{ result: RerunResult }>({
    reply: { type: 'object', required: ['result'], properties: { result: { type: 'string' } } },
  }).args({ ...routine, entryId: nonEmptyText }),
};
