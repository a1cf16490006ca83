import type { CreationHandle, CreationRequest } from '../client/launcher/creation.ts';
import type { AgentRow } from '../client/roster/agentRow.ts';
import type { NewAgent } from '../client/roster/creation.ts';
import { translate } from '../platform/messages/activeCatalog.ts';
import { text } from './messages.ts';

/** Marks the roster's row of the Bot that sets up plugins. */
const PURPOSE = 'plugin-setup';

export interface PluginAuthBotRequest {
  name: string;
  description: string;
  purpose: string;
  firstRequest: string;
  beginCreation(
    request: CreationRequest,
  ): Pick<
    CreationHandle,
    | 'clientNonce'
    | 'setAgentId'
    | 'isCurrentAccount'
    | 'isAbandoned'
    | 'noteSendingFirstMessage'
    | 'fail'
    | 'finish'
  >;
  createAgent(agent: NewAgent): Promise<{ agent: Pick<AgentRow, 'id'> }>;
  selectAgent(agentId: string): void;
  sendPrompt(prompt: { agentId: string; prompt: string; initiator: 'plugin_setup' }): Promise<unknown>;
}

/** Makes the Bot that walks the user through setting up plugins. Null when the account changed meanwhile. */
export async function createPluginAuthBot({
  name,
  description,
  purpose,
  firstRequest,
  ...operations
}: PluginAuthBotRequest): Promise<string | null> {
  const creation = operations.beginCreation({ name, expectsContent: true, kind: 'plugin-auth' });
  try {
    const { agent } = await operations.createAgent({
      clientNonce: creation.clientNonce,
      name,
      description,
      purpose,
      isIntroductionSuppressed: true,
    });
    creation.setAgentId(agent.id);
    if (!creation.isCurrentAccount()) return null;
    if (!creation.isAbandoned()) operations.selectAgent(agent.id);
    creation.noteSendingFirstMessage();
    await operations.sendPrompt({ agentId: agent.id, prompt: firstRequest, initiator: 'plugin_setup' });
    creation.finish();
    return agent.id;
  } catch (error) {
    creation.fail(error);
    throw error;
  }
}

type BotTexts = Pick<PluginAuthBotRequest, 'name' | 'description' | 'purpose' | 'firstRequest'>;

export interface PluginAuthBotLaunch {
  /** Ends with the account that asks. */
  account: AbortSignal;
  agents: readonly Pick<AgentRow, 'id' | 'purpose'>[];
  isRosterComplete: boolean;
  selectAgent(agentId: string): void;
  launchNewAgent(bot: BotTexts): Promise<string | null>;
}

/** An account has one such Bot at most: a second launch joins the first, and one that exists is opened. */
export function createPluginAuthBotLauncher() {
  let launching: { account: AbortSignal; agentId: Promise<string | null> } | null = null;
  return {
    /** Null while the roster isn't known well enough to say that there is none. */
    launch({ account, agents, isRosterComplete, selectAgent, launchNewAgent }: PluginAuthBotLaunch) {
      if (launching?.account === account) return launching.agentId;
      const known = agents.find(({ purpose }) => purpose === PURPOSE);
      if (known) {
        selectAgent(known.id);
        return Promise.resolve(known.id);
      }
      if (!isRosterComplete) return Promise.resolve(null);
      const agentId: Promise<string | null> = launchNewAgent({
        name: translate(text.setupBot),
        description: translate(text.setupBotDescription),
        purpose: PURPOSE,
        firstRequest: translate(text.setupBotRequest),
      }).finally(() => {
        if (launching?.agentId === agentId) launching = null;
      });
      launching = { account, agentId };
      return agentId;
    },
  };
}
