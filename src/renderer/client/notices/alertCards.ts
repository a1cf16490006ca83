import type { AgentRow } from '../roster/agentRow.ts';
import type { ShareGroup, ShareOrganization, SharePerson, ShareTeam } from '../sharing/vocabulary.ts';

/** Who is about to get a Bot. `team` is the Bot's own. */
export type ShareAlertAudience =
  | { kind: 'person'; person: SharePerson }
  | ({ kind: 'group' } & ShareGroup)
  | ({ kind: 'other-team' } & ShareTeam)
  | { kind: 'organization'; organization: ShareOrganization }
  | { kind: 'team'; iconSrc: string | null };

export interface ShareResourcesCard {
  kind: 'bot-share-resources';
  bot: { id: string; serverId: string };
  audience: ShareAlertAudience;
  /** Hears of each resource that is being made private, and whether that landed. */
  onMakePrivate(hasLanded: Promise<boolean>): void;
}

/** A connector that somebody else's Bot is to use in the user's name. */
export interface ConnectorConsentCard {
  kind: 'connector-consent';
  connectorName: string;
  botId: string;
  iconId?: string | undefined;
  iconUrl?: string | undefined;
  /** Where the user's code is kept. */
  platform?: string | undefined;
}

/** An app that can be connected together with others of the same maker. */
export interface SuiteApp {
  pluginId: string;
  name: string;
  description: string;
  iconId?: string | undefined;
  iconUrl?: string | undefined;
}

export interface ConnectorSuiteCard {
  kind: 'connector-suite';
  /** The one that the user started from. */
  tapped: SuiteApp;
  members: readonly SuiteApp[];
  onToggle(pluginId: string, isPicked: boolean): void;
}

/** What an alert shows beside its words. `shell/alerts/AlertRequestCard.tsx` draws each kind. */
export type AlertCard =
  { kind: 'team-agent'; agent: AgentRow } | ShareResourcesCard | ConnectorConsentCard | ConnectorSuiteCard;
