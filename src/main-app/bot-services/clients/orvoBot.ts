import type { Clock } from '../../../foundation/clock.ts';
import { createAgentAccessClient } from './agentAccess.ts';
import type { PhotoReference } from './agentFacts.ts';
import { createAgentInvitesClient } from './agentInvites.ts';
import { createAgentPreferenceClient } from './agentPreference.ts';
import { createAgentPublishingClient } from './agentPublishing.ts';
import { createAgentsClient } from './agents.ts';
import type { BotClientDeps } from './botClient.ts';
import { createInPlaceShareClient, inPlaceSharePolicies } from './inPlaceShare.ts';
import { createMcpSettingsClient } from './mcpSettings.ts';
import { createMessagingClient } from './messaging.ts';
import { createRuntimeSettingsClient } from './runtimeSettings.ts';
import { createAgentSessionsClient } from './sessions.ts';
import { createSlackClient } from './slack.ts';
import { createTeamLinkPreviewClient } from './teamLinkPreview.ts';
import { createTeamsClient } from './teamsApp.ts';
import { createTeamsAccountLinkClient } from './teamsAccountLink.ts';
import type { Dashboard } from './teamsDashboard.ts';

export interface OrvoBotDeps extends BotClientDeps, Dashboard {
  photoOf: PhotoReference;
  clock: Clock;
  /** Language of what the backend writes to the user's phone. */
  language(): string;
}

/** The host's one way to the backend's service for Bots. No handler builds a request itself. */
export const createOrvoBotClientSet = (deps: OrvoBotDeps) => ({
  team: {
    ...createAgentsClient(deps, deps),
    ...createAgentPublishingClient(deps),
    ...createInPlaceShareClient(deps, inPlaceSharePolicies(deps)),
    ...createAgentAccessClient(deps, deps),
    ...createAgentInvitesClient(deps, deps),
  },
  teamLinkPreview: createTeamLinkPreviewClient(deps),
  messaging: createMessagingClient(deps, deps),
  agentPreference: createAgentPreferenceClient(deps),
  runtimeSettings: createRuntimeSettingsClient(deps),
  sessions: createAgentSessionsClient(deps),
  mcpSettings: createMcpSettingsClient(deps),
  slack: createSlackClient(deps),
  teams: createTeamsClient(deps, deps),
  teamsAccountLink: createTeamsAccountLinkClient(deps, deps),
});
export type OrvoBot = ReturnType<typeof createOrvoBotClientSet>;
