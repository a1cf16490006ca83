/** The tabs of a Bot's pane, in their order. */
export const AGENT_PANE_TABS = ['overview', 'routines', 'media', 'computer', 'meetings', 'members'] as const;

export type AgentPaneTab = (typeof AGENT_PANE_TABS)[number];

/** The fields of a routine's webhook that a link can point at. */
export const WEBHOOK_FIELDS = ['webhook-url', 'webhook-key', 'webhook-header'] as const;

export type WebhookField = (typeof WEBHOOK_FIELDS)[number];
