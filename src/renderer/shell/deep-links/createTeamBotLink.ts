import { shownValue } from '../../../foundation/resources/readState.ts';
import { isTeammateFlowOn, launchTeamBot, type TeamBotLaunch } from '../../chat/new-chat/launchTeamBot.ts';
import type { Client } from '../../client/client.ts';
import { type LinkContext, reportRejection } from './linkContext.ts';
import { text } from './messages.ts';

type TeamBotLinkOutcome =
  TeamBotLaunch | { kind: 'superseded' | 'unavailable' | 'declined' | 'busy' | 'dialog' };

export async function openCreateTeamBotDeepLink({
  client,
  texts,
  dismissStage,
  isFromOutside,
}: LinkContext): Promise<TeamBotLinkOutcome> {
  const { experiments, launcher, alert } = client;
  const account = client.accountScope();
  const hasTeam = await readHasTeam(client);
  if (hasTeam) await experiments.whenFirstSnapshot();
  if (account.aborted) return { kind: 'superseded' };
  if (hasTeam === null) return { kind: 'failed' };

  if (!hasTeam || !experiments.isGateOn('orvo_bot_multiplayer')) {
    reportRejection('team-bots-unavailable');
    await alert.alert({
      kind: 'notice',
      title: texts.say(text.noTeamBots),
      description: texts.say(text.noTeamBotsDetail),
    });
    return { kind: 'unavailable' };
  }
  if (isFromOutside) {
    const isAccepted = await alert.alertWhenFree({
      kind: 'confirm',
      title: texts.say(text.makeTeamBot),
      description: texts.say(text.makeTeamBotDetail),
      confirmLabel: texts.say(text.make),
      // The link has just raised this window, perhaps under a key or a click that was meant for another.
      initialFocus: 'cancel',
      isUnasked: true,
    });
    if (account.aborted) return { kind: 'superseded' };
    if (!isAccepted) return { kind: 'declined' };
  }
  const { creation } = launcher.snapshots.get();
  if (creation && !creation.outcome) return { kind: 'busy' };
  dismissStage();
  if (!isTeammateFlowOn(client)) return launchTeamBot(client);
  launcher.requestCreateBot('teammate');
  return { kind: 'dialog' };
}

/** Null when it can't be told. */
async function readHasTeam({ team, teamMemberships }: Client): Promise<boolean | null> {
  if (shownValue(team.snapshots.get())?.selectedTeamId) return true;
  await teamMemberships.refresh();
  const teams = shownValue(teamMemberships.snapshots.get());
  return teams ? teams.length > 0 : null;
}
