import { MAX_TEAMMATE_NAME_LENGTH } from '../../../foundation/model/bots/nameLimits.ts';
import type { Client } from '../../client/client.ts';
import type { BotLook } from '../../client/launcher/creation.ts';
import { SERVER_HARNESS } from '../../client/roster/agentRow.ts';
import type { NewAgent } from '../../client/roster/creation.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { firstMessageOf } from './firstMessage.ts';
import { text } from './messages.ts';
import { newBotHarness } from './newBotHarness.ts';
import { enterNewChat, failCreation, lookOf } from './staging.ts';

export interface TeammateOptions
  extends Pick<NewAgent, 'isBotBuilderRequested' | 'isTeammateBuilderRequested' | 'teamBotTeamId'> {
  name: string;
  description?: string;
  look?: BotLook;
  /** True when the caller begins the conversation itself, in place of the Bot's greeting. */
  onAgentCreated?(agentId: string): boolean;
}

/** Makes a Bot that introduces itself. Null when it fails, and while another creation is under way. */
export async function launchTeammate(client: Client, options: TeammateOptions): Promise<string | null> {
  const { launcher, roster } = client;
  if (launcher.snapshots.get().creation) return null;
  const name =
    options.name.trim().slice(0, MAX_TEAMMATE_NAME_LENGTH).toWellFormed() || texts.get().say(text.unnamedBot);
  const first = firstMessageOf(client, 'open');
  const creation = launcher.beginCreation({ kind: 'teammate', name, expectsContent: true });
  const { description = '', look = lookOf(creation), isBotBuilderRequested } = options;
  const { isTeammateBuilderRequested, teamBotTeamId } = options;
  creation.stage({ name, look });
  try {
    const { clientNonce } = creation;
    const harness = await newBotHarness(client);
    if (creation.isWithdrawn()) return null;
    const { agent } = await roster.createAgent({
      ...harness,
      ...look,
      name,
      description,
      clientNonce,
      isKickstartRequested: true,
      ...(isBotBuilderRequested && { isBotBuilderRequested }),
      ...(isTeammateBuilderRequested && { isTeammateBuilderRequested }),
      // A Bot in the box can't belong to a team.
      ...(teamBotTeamId !== undefined && { teamBotTeamId, harness: SERVER_HARNESS }),
    });
    const isTakenOver = !creation.isWithdrawn() && options.onAgentCreated?.(agent.id) === true;
    const isEntered = await enterNewChat(client, creation, {
      agentId: agent.id,
      first,
      greets: !isTakenOver,
    });
    return isEntered ? agent.id : null;
  } catch (error) {
    failCreation(client, creation, { name, error, operation: 'teammate' });
    return null;
  }
}
