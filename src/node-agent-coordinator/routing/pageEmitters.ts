import type { ServerTurnRefresherDeps } from '../commands/serverTurnRefresh.ts';
import type { PostToPages } from './gatewayEvents.ts';

type Emitters = Pick<ServerTurnRefresherDeps, Extract<keyof ServerTurnRefresherDeps, `emit${string}`>>;

/** What a turn on the backend changed, as events for the pages. */
export const createPageEmitters = (post: PostToPages): Emitters => ({
  emitAutomationsChanged: (agentId) => post('automations-changed', { agentId }),
  emitAutomations: (agentId, automations) => post('agents-automation', { agentId, automations }),
  emitSkills: (agentId, workflows) => post('agent-workflows', { agentId, workflows }),
  emitBotSkillsChanged: (agentId) => post('bot-skills-changed', { agentId }),
  emitBotSecretsChanged: (agentId) => post('bot-secrets-changed', { agentId }),
  emitAgentTasksChanged: (agentId) => post('agent-tasks-changed', { agentId }),
  emitAgentMeetingsChanged: (agentId) => post('agent-meetings-changed', { agentId }),
  emitLibraryDocsChanged: (agentId) => post('library-docs-changed', { agentId }),
  emitSubagents: (parentAgentId, subagents) => post('subagents', { parentAgentId, subagents }),
});
