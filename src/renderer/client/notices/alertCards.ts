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

/** What an alert shows beside its words. `shell/alerts/AlertRequestCard.tsx` draws each kind. */
// LATER(connectors): `connector-consent` and `connector-suite`.
export type AlertCard = { kind: 'team-agent'; agent: AgentRow } | ShareResourcesCard;
