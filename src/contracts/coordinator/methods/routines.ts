import { forPerson } from '../methodDeclaration.ts';

export const routineMethods = {
  getAgentAutomations: forPerson().anyRecord,
  getAutomationWebhookCredential: forPerson().anyRecord,
  runAutomationWebhook: forPerson().anyRecord,
  listAllAutomations: forPerson().noArgs,
  setAgentAutomationEnabled: forPerson().anyRecord,
  createAgentAutomation: forPerson().anyRecord,
  updateAgentAutomation: forPerson().anyRecord,
  deleteAgentAutomation: forPerson().anyRecord,
  runAgentAutomationNow: forPerson().anyRecord,
  rerunAutomationFromCard: forPerson().anyRecord,
};
