/** Where outside services call a routine of a Bot on the server, with its key as the bearer. */
export const ROUTINE_WEBHOOK_PATH = '/automations/webhook';

export function routineWebhookUrl(
  backendUrl: string,
  routine: { agentId: string; automationId: string },
): string {
  const query = new URLSearchParams({ agent: routine.agentId, automation: routine.automationId });
  return `${backendUrl.replace(/\/+$/, '')}${ROUTINE_WEBHOOK_PATH}?${query}`;
}
