import { useState } from 'react';
import type { AgentAccess } from '../../../contracts/host/botAccess.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { isAccessShared } from '../../../foundation/model/bots/botSharing.ts';
import type { AlertRequest } from '../../client/notices/alert.ts';
import type { ShareAlertAudience, ShareResourcesCard } from '../../client/notices/alertCards.ts';
import type { Client } from '../../client/client.ts';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useAgentRow } from '../../client/roster/useAgentRow.ts';
import type { BotSharing } from '../../client/sharing/botSharing.ts';
import { organizationOf } from '../../client/sharing/shareDetails.ts';
import type { BotShareDetails, ShareChange } from '../../client/sharing/vocabulary.ts';
import { useTeamName } from '../../client/team/useTeams.ts';
import { useClient } from '../../client/useClient.tsx';
import { useIsMounted } from '../../platform/behaviours/useIsMounted.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { nameOfItem, type PickerItem } from './picker/candidates.ts';
import { reachesNobody } from './reach.ts';
import { resourceListsOf } from './resources/botResources.ts';
import { text } from './resources/messages.ts';

/** Resolves to whether the user wants to go on. */
type Question = () => Promise<boolean>;

/** Before a private Bot gets its first audience, shows its owner what goes with it. */
export interface ShareInterruption {
  isOn: boolean;
  /** An alert waits for the Bot's resources. */
  isWaiting: boolean;
  alertFor(change: ShareChange, picked?: PickerItem): Question | null;
  linkAlert(): Question | null;
}

type Details = Pick<BotShareDetails, 'everyone' | 'organization' | 'candidates' | 'reach' | 'members'>;

/** Null for a change that lets nobody new in. */
export function alertAudienceOf(change: ShareChange, details: Details, picked?: PickerItem) {
  const team = { kind: 'team', iconSrc: details.everyone.iconSrc } as const;
  if (change.kind === 'add') return picked ?? null;
  if (change.kind === 'create-link') return team;
  if (change.kind !== 'set-general-access' || change.access.kind === 'invited') return null;
  if (change.access.kind === 'everyone') return team;
  const organization = details.candidates.organization ??
    details.organization ?? { name: null, iconSrc: null };
  return { kind: 'organization', organization } as const;
}

const descriptions = {
  person: text.personDescription,
  group: text.groupDescription,
  organization: text.groupDescription,
  team: text.teamDescription,
  'other-team': text.teamDescription,
} satisfies Record<ShareAlertAudience['kind'], unknown>;

export function resourcesAlertOf(
  { bot, audience }: Pick<ShareResourcesCard, 'bot' | 'audience'>,
  names: { bot: string; audience: string },
  say: Texts['say'],
): AlertRequest {
  let lastWrite: Promise<boolean> | null = null;
  return {
    kind: 'confirm',
    size: 'md',
    title: say(names.audience ? text.titleWithAudience : text.title, names),
    description: say(names.audience ? descriptions[audience.kind] : text.description, names),
    confirmLabel: say(text.share),
    // What the Bot carries is read before this opens, and a user who presses Enter again meanwhile hasn't seen it yet.
    initialFocus: 'surface',
    card: {
      kind: 'bot-share-resources',
      bot,
      audience,
      onMakePrivate: (hasLanded) => void (lastWrite = hasLanded),
    },
    // A row leaves the list before its write has landed. If the write fails, this press shares nothing, even if the row
    // is back by now: the user saw it leave. Only the next press counts.
    async perform() {
      const hasFailed = (await lastWrite) === false;
      lastWrite = null;
      return hasFailed ? say(text.notYetPrivate) : null;
    },
  };
}

const resourcesBotOf = ({ id, serverId = id }: AgentRow): ShareResourcesCard['bot'] => ({ id, serverId });

/** Reads what a Bot carries afresh, since a list from earlier could lack something. False: it carries nothing. */
async function readCarried(client: Client, bot: ShareResourcesCard['bot']): Promise<boolean> {
  const lists = Object.values(resourceListsOf(client, bot));
  await Promise.allSettled(lists.map(({ reread }) => reread()));
  return lists.some(({ snapshots, rows }) => snapshots.get().status === 'failed' || rows().length > 0);
}

const isForOrganization = ({ entries }: AgentAccess) =>
  entries.some(({ principal }) => principal.kind === 'organization');

/** Publishing a Bot lets its whole team in, unless its owner has chosen others in place of the team. */
export function publishAlertOf(
  access: AgentAccess | undefined,
  ...[about, names, say]: Parameters<typeof resourcesAlertOf>
): AlertRequest {
  if (access && isForOrganization(access)) {
    const organization = organizationOf(access) ?? { name: null, iconSrc: null };
    const audience = { kind: 'organization', organization } as const;
    return resourcesAlertOf({ ...about, audience }, { ...names, audience: organization.name ?? '' }, say);
  }
  const alert = resourcesAlertOf(about, names, say);
  return !access || access.teamRowOn || !isAccessShared(access)
    ? alert
    : { ...alert, title: say(text.title, names), description: say(text.listDescription) };
}

/** Before a Bot is published, shows what its team gets with it, if anything, and says when a whole organization does. */
export function usePublishInterruption(botId: string): Question {
  const say = useTranslate();
  const client = useClient();
  const agent = useAgentRow(botId);
  const teamName = useTeamName(agent?.teamId ?? null) ?? '';
  return async () => {
    if (!agent) return true;
    const account = client.accountScope();
    const bot = resourcesBotOf(agent);
    const [carriesSomething, access] = await Promise.all([
      readCarried(client, bot),
      client.botAccess.commandsFor(bot.serverId).loaded(),
    ]);
    if (account.aborted) return false;
    if (!carriesSomething && access && !isForOrganization(access)) return true;
    const audience = { kind: 'team', iconSrc: null } as const;
    const names = { bot: agent.name.trim() || say(text.thisBot), audience: teamName };
    return client.alert.alertWhenFree(publishAlertOf(access, { bot, audience }, names, say));
  };
}

export function useShareInterruption(
  agent: AgentRow,
  { availability }: Pick<BotSharing, 'availability'>,
  details: Details | undefined,
): ShareInterruption {
  const say = useTranslate();
  const client = useClient();
  const [waitingCount, setWaitingCount] = useState(0);
  const isMounted = useIsMounted();
  // A copy begins without the resources of its original.
  const isOn = details !== undefined && reachesNobody(details.reach) && !availability.isSharedThroughTeamCopy;

  const alertFor = (change: ShareChange, picked?: PickerItem): Question | null => {
    const audience = isOn && alertAudienceOf(change, details, picked);
    if (!audience) return null;
    const bot = resourcesBotOf(agent);
    const names = {
      bot: agent.name.trim() || say(text.thisBot),
      audience: audience.kind === 'team' ? (details.everyone.teamName ?? '') : nameOfItem(audience),
    };
    return async () => {
      setWaitingCount((count) => count + 1);
      await readCarried(client, bot);
      const about = { bot, audience };
      const alert =
        change.kind === 'create-link'
          ? publishAlertOf(await client.botAccess.commandsFor(bot.serverId).loaded(), about, names, say)
          : resourcesAlertOf(about, names, say);
      setWaitingCount((count) => count - 1);
      // Everybody on the list of an unpublished Bot gets in together with the person who is added.
      const isForList = audience.kind === 'person' && details.members.length > 0;
      const description = isForList ? say(text.listDescription) : alert.description;
      return isMounted() && client.alert.alertWhenFree({ ...alert, description });
    };
  };
  return { isOn, isWaiting: waitingCount > 0, alertFor, linkAlert: () => alertFor({ kind: 'create-link' }) };
}
