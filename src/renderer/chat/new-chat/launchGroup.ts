import { MAX_GROUP_NAME_LENGTH } from '../../../foundation/model/bots/nameLimits.ts';
import { listStylesOf } from '../../../foundation/model/bots/listStyles.ts';
import type { Client } from '../../client/client.ts';
import { isServerHosted } from '../../client/roster/agentRow.ts';
import { isTransportFailure } from '../../client/roster/writeFailures.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { type FirstMessage, willBeSent } from './firstMessage.ts';
import { normalizeBotName } from './launchRecipient.ts';
import { type Recipient, recipientKey, recipientName } from './recipients.ts';
import { enterNewChat, failCreation, lookOf } from './staging.ts';

const generatedGroupName = (names: readonly string[]): string =>
  listStylesOf(texts.get().locale)
    .primary.join([...names])
    .slice(0, MAX_GROUP_NAME_LENGTH)
    .toWellFormed();

function accountNameOf({ auth }: Pick<Client, 'auth'>): string | null {
  const { status } = auth.snapshots.get();
  return (status.kind === 'logged-in' && status.displayName?.trim()) || null;
}

/** Makes the members that don't exist yet, then the group chat. Null when there is none in the end. */
export async function launchGroup(
  client: Client,
  recipients: readonly Recipient[],
  first: FirstMessage,
): Promise<string | null> {
  const { roster, launcher } = client;
  const people = recipients.filter((recipient) => recipient.kind === 'human');
  const bots = recipients.filter((recipient) => recipient.kind !== 'human');
  const own = people.length > 0 ? accountNameOf(client) : null;
  const name = generatedGroupName([...(own ? [own] : []), ...[...people, ...bots].map(recipientName)]);
  const creation = launcher.beginCreation({
    kind: 'group',
    name,
    expectsContent: willBeSent(first),
    retryKey: JSON.stringify(recipients.map(recipientKey)),
  });
  creation.stage({ name, look: lookOf(creation) });

  const madeIds: string[] = [];
  const idOf = async (bot: (typeof bots)[number], seat: number) => {
    if (bot.kind === 'agent') return bot.id;
    const { agent } = await roster.createAgent({
      name: normalizeBotName(bot.name),
      description: '',
      clientNonce: `${creation.clientNonce}-${seat}`,
      isIntroductionSuppressed: true,
    });
    madeIds.push(agent.id);
    return agent.id;
  };

  let agentId: string;
  try {
    const memberAgentIds: string[] = [];
    for (const [seat, bot] of bots.entries()) {
      memberAgentIds.push(await idOf(bot, seat));
      if (creation.isWithdrawn()) return null;
    }
    const members = memberAgentIds.map(roster.agentNow);
    const isOfTeam = people.length > 0 || members.some((member) => member?.visibility === 'team');
    const { agent } = await roster.createGroup({
      name,
      memberAgentIds,
      clientNonce: creation.clientNonce,
      ...(people.length > 0 && { humanMemberUserIds: people.map(({ userId }) => userId) }),
      creationRoute: members.every(isServerHosted)
        ? { kind: 'temporal', scope: isOfTeam ? 'team' : 'owner' }
        : { kind: 'box' },
    });
    agentId = agent.id;
  } catch (error) {
    // Without an answer the group may exist, and after a withdrawal a second attempt may be using the same members.
    if (madeIds.length > 0 && !isTransportFailure(error) && !creation.isWithdrawn()) {
      launcher.releaseRetryIdentity();
      reportOutcome('agent_launch', roster.deleteAgents(madeIds));
    }
    failCreation(client, creation, { name, error, operation: 'group' });
    return null;
  }
  return (await enterNewChat(client, creation, { agentId, first, greets: false })) ? agentId : null;
}
