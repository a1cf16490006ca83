import type { PhotoReference } from './agentFacts.ts';
import { createAgentPreferenceClient } from './agentPreference.ts';
import { createAgentsClient } from './agents.ts';
import type { BotClientDeps } from './botClient.ts';
import { createMcpSettingsClient } from './mcpSettings.ts';
import { createRuntimeSettingsClient } from './runtimeSettings.ts';
import { createAgentSessionsClient } from './sessions.ts';

export interface OrvoBotDeps extends BotClientDeps {
  photoOf: PhotoReference;
}

/** The host's one way to the backend's service for Bots. No handler builds a request itself. */
export const createOrvoBotClientSet = (deps: OrvoBotDeps) => ({
  team: createAgentsClient(deps, deps),
  agentPreference: createAgentPreferenceClient(deps),
  runtimeSettings: createRuntimeSettingsClient(deps),
  sessions: createAgentSessionsClient(deps),
  mcpSettings: createMcpSettingsClient(deps),
});
export type OrvoBot = ReturnType<typeof createOrvoBotClientSet>;
