import type { MethodArgs } from '../../../contracts/coordinator/methodTable.ts';
import type { TemplateSetupTerms } from '../../../contracts/coordinator/methods/roster.ts';
import { malformedReplyFailure } from '../transport/failures.ts';
import type { SourceCallOptions } from '../transport/source.ts';
import { type AgentRow, blankRow, isServerHosted } from './agentRow.ts';
import type { RosterContext } from './rosterContext.ts';
import { parseRowFields } from './rosterRows.ts';

/** Whoever may ask again after a failure gives a `clientNonce`, and gets one Bot. */
export type NewAgent = Omit<MethodArgs<'createAgent'>, 'clientNonce'> & { clientNonce?: string };

/** When they resolve, the Bot is in the roster. */
export interface CreationWrites {
  createAgent(agent: NewAgent): Promise<{ agent: AgentRow }>;
  createAgentFromTemplate(
    request: MethodArgs<'createAgentFromTemplate'>,
    options?: SourceCallOptions,
  ): Promise<{ agent: AgentRow; setup?: TemplateSetupTerms | undefined }>;
  createGroup(group: MethodArgs<'createGroup'>): Promise<{ agent: AgentRow }>;
  /** The groups go by their members again, if they still have these names. */
  clearGeneratedRoomNameStamps(rooms: { id: string; generatedName: string }[]): Promise<void>;
  addGroupPeople(request: { id: string; userIds: number[] }): Promise<void>;
  removeGroupPeople(request: { id: string; userIds: number[] }): Promise<void>;
}

/** `seeds`: the rows made here, until their source lists them. */
export function createCreationWrites(context: RosterContext, seeds: Map<string, AgentRow>): CreationWrites {
  const { source, desktop, clock, scope } = context;

  const plant = (created: unknown, asked: Partial<AgentRow> = {}) => {
    const fields = parseRowFields(created);
    if (!fields) throw malformedReplyFailure('The answer names no Bot.');
    const nowMs = clock.now();
    const agent: AgentRow = {
      ...blankRow(fields.id),
      createdAt: nowMs,
      updatedAt: nowMs,
      notificationsEnabled: true,
      notifyOnUpdatesEnabled: true,
      origin: 'user',
      ...asked,
      ...fields,
    };
    if (scope.aborted) return { agent };
    seeds.set(agent.id, agent);
    context.publish();
    if (isServerHosted(agent)) context.refreshServerRoster();
    return { agent: context.rowOf(agent.id) ?? agent };
  };

  return {
    async createAgent({ clientNonce = crypto.randomUUID(), ...request }) {
      const { agent } = await source.createAgent({ ...request, clientNonce });
      return plant(agent, { name: request.name, description: request.description });
    },
    async createAgentFromTemplate(request, options) {
      const { agent, setup } = await source.createAgentFromTemplate(request, options);
      return { ...plant(agent), setup };
    },
    async createGroup({ clientNonce = crypto.randomUUID(), ...request }) {
      const { agent } = await source.createGroup({ ...request, clientNonce });
      return plant(agent, { name: request.name, isGroup: true, memberIds: request.memberAgentIds });
    },
    async clearGeneratedRoomNameStamps(rooms) {
      await source.clearGeneratedRoomNameStamps({ rooms });
    },
    async removeGroupPeople({ id, userIds }) {
      await desktop.removeOrvoBotRoomPeople({ agentId: id, userIds });
      context.refreshServerRoster();
      context.refreshTeamAgents();
    },
    async addGroupPeople({ id, userIds }) {
      await desktop.addOrvoBotRoomPeople({ agentId: id, userIds });
      context.refreshServerRoster();
      context.refreshTeamAgents();
    },
  };
}
