import { errorMessage } from '../../foundation/errors/errorText.ts';
import { isKeyOf } from '../../foundation/validate/records.ts';

export interface ServerTurnRefresherDeps {
  reads: Record<
    'getAgentAutomations' | 'getAgentWorkflows' | 'getSubagents',
    (of: { id: string }) => Promise<unknown>
  >;
  emitAutomationsChanged(agentId: string): void;
  emitAutomations(agentId: string, automations: unknown): void;
  emitSkills(agentId: string, workflows: unknown): void;
  emitBotSkillsChanged(agentId: string): void;
  emitBotSecretsChanged(agentId: string): void;
  emitAgentTasksChanged(agentId: string): void;
  emitAgentMeetingsChanged(agentId: string): void;
  emitLibraryDocsChanged(agentId: string): void;
  emitSubagents(parentAgentId: string, subagents: unknown): void;
  isGatewayLive(): boolean;
  /** Whether the backend answers for a family of a Bot, so that a dead gateway doesn't matter. */
  isServedByServer?(agentId: string, family: string): boolean;
  log(line: string): void;
}

/** Reads anew, or lets the pages read anew, what a turn on the backend may have changed. */
export function createServerTurnRefresher(deps: ServerTurnRefresherDeps) {
  const { reads, log } = deps;
  const actions = {
    async automations(id: string) {
      deps.emitAutomationsChanged(id);
      deps.emitAutomations(id, await reads.getAgentAutomations({ id }));
    },
    skills: async (id: string) => deps.emitSkills(id, await reads.getAgentWorkflows({ id })),
    botSkills: deps.emitBotSkillsChanged,
    botPlugins: deps.emitBotSkillsChanged,
    botSecrets: deps.emitBotSecretsChanged,
    agentTasks: deps.emitAgentTasksChanged,
    meetings: deps.emitAgentMeetingsChanged,
    libraryDocs: deps.emitLibraryDocsChanged,
    subagents: async (id: string) => deps.emitSubagents(id, await reads.getSubagents({ id })),
  };
  /** Running refreshes by Bot and family; true once another run was asked for meanwhile. */
  const running = new Map<string, boolean>();

  const refreshOne = async (agentId: string, family: keyof typeof actions) => {
    const key = `${family} ${agentId}`;
    if (running.has(key)) return void running.set(key, true);
    do {
      running.set(key, false);
      if (!deps.isGatewayLive() && !deps.isServedByServer?.(agentId, family)) continue;
      try {
        await actions[family](agentId);
      } catch (error) {
        log(`${family} refresh for ${agentId} after a server turn failed: ${errorMessage(error)}`);
      }
    } while (running.get(key));
    running.delete(key);
  };

  return {
    async refresh(agentId: string, families: readonly string[]): Promise<void> {
      const known = [...new Set(families)].filter((family) => isKeyOf(actions, family));
      await Promise.all(known.map((family) => refreshOne(agentId, family)));
    },
  };
}
