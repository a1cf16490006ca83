import { NEW_TEAM_BOT_NAME } from '../../../foundation/model/bots/botSharing.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import type { Client } from '../../client/client.ts';
import { SERVER_HARNESS } from '../../client/roster/agentRow.ts';
import { NEW_CHAT_SLOT_KEY } from '../../client/send/drafts/slotKeys.ts';
import { captureError, reportOutcome } from '../../platform/errorReports.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { firstMessageOf } from './firstMessage.ts';
import { text } from './messages.ts';
import { enterNewChat, failCreation, lookOf, moveStagedDraft } from './staging.ts';

export type TeamBotLaunch = { kind: 'launched'; agentId: string } | { kind: 'held' | 'failed' };

async function isSharingHeld({ teamPolicy }: Client): Promise<boolean> {
  await teamPolicy.refresh();
  const state = teamPolicy.snapshots.get();
  const policy = shownValue(state);
  if (!policy) throw new Error('The team’s policy couldn’t be read.', { cause: state });
  return !policy.teamBotSharingAllowed;
}

const reportShareFailure = (error: unknown) =>
  captureError(error, { area: 'agent_launch', level: 'warning', tags: { operation: 'team_bot_share' } });

/** When on, a team's Bot begins as the user's own Bot, and the user shares it from its chat. */
export const isTeammateFlowOn = ({ experiments }: Pick<Client, 'experiments'>): boolean =>
  experiments.isGateOn('orvo_bot_create_a_bot_dialog') && experiments.isGateOn('orvo_bot_in_place_share');

/** Makes a Bot on the server and hands it to the team. It says nothing until somebody has set it up. */
export async function launchTeamBot(client: Client): Promise<TeamBotLaunch> {
  const { launcher, roster, alert, team } = client;
  const { say } = texts.get();
  launcher.open();
  if (launcher.snapshots.get().creation) return { kind: 'failed' };
  const name = NEW_TEAM_BOT_NAME;
  const first = firstMessageOf(client, 'open');
  // Another team may be selected before the Bot is made.
  const teamId = shownValue(team.snapshots.get())?.selectedTeamId ?? undefined;
  const creation = launcher.beginCreation({ kind: 'team-bot', name, expectsContent: false });
  const look = lookOf(creation);
  creation.stage({ name, look });

  const tell = (title: string, description?: string) =>
    void alert.alertWhenFree({ kind: 'notice', title, description, confirmLabel: say(text.close) });
  const cancel = () => moveStagedDraft(client, creation, NEW_CHAT_SLOT_KEY, creation.finish);
  const hold = (): TeamBotLaunch => {
    cancel();
    launcher.releaseRetryIdentity();
    tell(say(text.sharingHeld), say(text.sharingHeldDetail));
    return { kind: 'held' };
  };

  let agentId: string;
  try {
    const isHeld = await isSharingHeld(client);
    if (creation.isWithdrawn()) return { kind: 'failed' };
    if (creation.isAbandoned()) {
      cancel();
      return { kind: 'failed' };
    }
    if (isHeld) return hold();
    const { agent } = await roster.createAgent({
      ...look,
      name,
      description: '',
      harness: SERVER_HARNESS,
      clientNonce: creation.clientNonce,
      isIntroductionSuppressed: true,
    });
    agentId = agent.id;
  } catch (error) {
    failCreation(client, creation, { name, error, operation: 'team_bot' });
    return { kind: 'failed' };
  }
  if (creation.isWithdrawn()) return { kind: 'failed' };

  const shared = await roster.setAgentVisibility(agentId, 'team', teamId).catch((error: unknown) => {
    reportShareFailure(error);
    return null;
  });
  if (shared && shared.kind !== 'updated')
    reportShareFailure(new Error(`Team bot sharing refused: ${shared.kind}`));
  // The policy may have changed since it was read.
  const isRefused = shared === null && (await isSharingHeld(client).catch(() => false));
  if (!creation.isCurrentAccount()) return { kind: 'failed' };
  if (isRefused) {
    reportOutcome('agent_launch', roster.deleteAgents([agentId]));
    return hold();
  }
  if (shared?.kind !== 'updated') tell(say(text.notShared, { name }));
  launcher.noteTeamBotCreated(agentId);
  const isEntered = await enterNewChat(client, creation, { agentId, first, greets: false });
  return isEntered ? { kind: 'launched', agentId } : { kind: 'failed' };
}
