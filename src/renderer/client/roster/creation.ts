import type { MethodArgs } from '../../../contracts/coordinator/methodTable.ts';
import type { TemplateSetupTerms } from '../../../contracts/coordinator/methods/roster.ts';
import { MINUTE_MS } from '../../../foundation/timing/durations.ts';
import { malformedReplyFailure } from '../transport/failures.ts';
import type { SourceCallOptions } from '../transport/source.ts';
import { type AgentRow, blankRow, isServerHosted } from './agentRow.ts';
import type { RosterContext } from './rosterContext.ts';
import { parseAgentRows, parseRowFields } from './rosterRows.ts';
import { isTransportFailure } from './writeFailures.ts';

/** A caller that may ask again after a failure gives a `clientNonce`, so that only one Bot is made. */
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
}

/** `seeds`: the rows made here, until their source lists them. */
export function createCreationWrites(context: RosterContext, seeds: Map<string, AgentRow>): CreationWrites {
  const { source, clock, scope } = context;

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

  /** A Bot may have been made though nobody has answered. Then it is in the list, and wasn't there before. */
  async function madeBy(creation: Promise<{ agent: unknown }>, name: string): Promise<unknown> {
    const [before, startedMs] = [context.shownRows(), clock.now()];
    try {
      return (await creation).agent;
    } catch (error) {
      if (!isTransportFailure(error) || scope.aborted) throw error;
      const listed = parseAgentRows(await source.listAgents().catch(() => []));
      const [made, other] = listed.filter(
        (row) => row.name === name && !before.has(row.id) && row.createdAt > startedMs - MINUTE_MS,
      );
      if (!made || other || scope.aborted) throw error;
      return made;
    }
  }

  return {
    async createAgent({ clientNonce = crypto.randomUUID(), ...request }) {
      const creation = source.createAgent({ origin: 'user', ...request, clientNonce });
      const agent = await madeBy(creation, request.name);
      return plant(agent, { name: request.name, description: request.description });
    },
    async createAgentFromTemplate(request, options) {
      const { agent, setup } = await source.createAgentFromTemplate(request, options);
      return { ...plant(agent), setup };
    },
    async createGroup({ clientNonce = crypto.randomUUID(), ...request }) {
      const agent = await madeBy(source.createGroup({ ...request, clientNonce }), request.name);
      return plant(agent, { name: request.name, isGroup: true, memberIds: request.memberAgentIds });
    },
    async clearGeneratedRoomNameStamps(rooms) {
      await source.clearGeneratedRoomNameStamps({ rooms });
    },
  };
}
