import { parseAgentId } from '../../foundation/model/bots/agentId.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';

/** Methods that name their Bot `id`. */
const byId: readonly string[] = [
  'kickstartAgent',
  'interruptAgentRun',
  'startFreshConversation',
  'rollBackConversation',
  'setAgentUnread',
  'setAgentHiddenFromSidebar',
  'setAgentNotifyOnUpdates',
  'setAgentDraftingDisabled',
  'handBackForeverBox',
  'getAgentAutomations',
  'getSubagents',
  'deleteAgentAutomation',
  'getAutomationWebhookCredential',
  'runAutomationWebhook',
  'setAgentAutomationEnabled',
  'rerunAutomationFromCard',
  'runAgentAutomationNow',
  'setGroupMembers',
];

/** The Bot that a command concerns. */
export function commandAgentId(method: string, args: unknown): string | undefined {
  if (!isUnknownRecord(args) || method === 'completeMcpOAuth') return undefined;
  if (method === 'authenticateMcpServer') return parseAgentId(args.requestingAgentId) ?? undefined;
  return parseAgentId(byId.includes(method) ? args.id : args.agentId) ?? undefined;
}

/** The Bot whose transcript is read. The backend's transcripts have a road of their own, not through the host. */
export function tailAgentId(method: string, args: unknown): string | undefined {
  const isTailRead = method === 'openAgentTail' || method === 'getAgentTranscriptTail';
  return (isTailRead && isUnknownRecord(args) && parseAgentId(args.id)) || undefined;
}
