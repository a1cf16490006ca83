import type { Clock } from '../../foundation/clock.ts';
import type { CallOptions } from '../../foundation/edge/portSession.ts';
import { parseAgentId } from '../../foundation/model/bots/agentId.ts';
import { createDeadlinePolicy } from '../../foundation/timing/deadline.ts';
import { isUnknownRecord, ownMember } from '../../foundation/validate/records.ts';
import type { MethodDeclaration } from '../../contracts/coordinator/methodDeclaration.ts';
import { declarationOf } from '../../contracts/coordinator/methodTable.ts';
import type { ServerReadReply } from '../../contracts/coordinator/serverReadReply.ts';
import type { TambGatewayClient } from '../gateway/client.ts';
import { TambGatewayCommandError } from '../gateway/failures.ts';
import type { HostControl } from '../hostControl.ts';
import type { AgentHarnessTracker } from '../routing/harnessTracker.ts';
import type { DispatchCommand } from './commandLayer.ts';
import { boxReplyReaders } from './replyMaps.ts';
import { unwrapServerReply } from './serverReply.ts';

export interface DeclaredServiceDeps {
  gateway: Pick<TambGatewayClient, 'call'>;
  host: Pick<HostControl, 'performServerAgentAction' | 'serverRead'>;
  tracker: Pick<AgentHarnessTracker, 'requiredAgents' | 'harnessOf'>;
  /** Asks the backend whether a Bot that isn't known yet is its own. */
  lookUpAgent(agentId: string): Promise<void>;
  /** Reads the roster, unless a whole one has come since this process began. */
  ensureRoster(options: CallOptions): Promise<void>;
  clock: Clock;
}

/** Asks the box or the backend, depending on the method's declaration and on where the Bot that it names lives. */
export function createDeclaredService({ gateway, host, tracker, ...deps }: DeclaredServiceDeps) {
  const agentNamedIn = ({ agentField }: MethodDeclaration, args: unknown): string | null =>
    agentField !== undefined && isUnknownRecord(args) ? parseAgentId(args[agentField]) : null;

  /** Before the first roster, a Bot of the backend would pass for one of the box. */
  const learnWhoseBot: DispatchCommand = async (method, args, options) => {
    const declared = declarationOf(method);
    const agentId = declared ? agentNamedIn(declared, args) : null;
    if (agentId === null || tracker.harnessOf(agentId) !== undefined) return;
    await deps.lookUpAgent(agentId);
    if (tracker.harnessOf(agentId) !== undefined) return;
    const mayWake = declared?.demand === 'person';
    await deps.ensureRoster({ ...options, ...(!mayWake && { demand: 'background' }) });
  };

  const askBox: DispatchCommand = async (method, args, options) => {
    const reply = await gateway.call(method, args, options);
    const read = ownMember(boxReplyReaders, method);
    return read ? read(reply, args) : reply;
  };

  async function askBackend(method: string, args: unknown, signal?: AbortSignal): Promise<ServerReadReply> {
    const { isRead, timeoutMs } = declarationOf(method) ?? {};
    if (!isRead) return host.performServerAgentAction({ method, args });
    if (timeoutMs === undefined) return host.serverRead(method, args, signal);
    const deadline = createDeadlinePolicy({ name: 'server-read', timeoutMs, clock: deps.clock });
    return deadline.run((inner) => host.serverRead(method, args, inner), signal);
  }

  const isForBackend = async (method: string, args: unknown, options?: CallOptions) => {
    const declared = declarationOf(method);
    if (!declared || declared.servedBy) return declared?.servedBy === 'backend';
    await learnWhoseBot(method, args, options);
    const agentId = agentNamedIn(declared, args);
    return agentId !== null && tracker.requiredAgents.has(agentId);
  };

  const ask: DispatchCommand = async (method, args, options) => {
    const { withoutBackend, boxStandsIn } = declarationOf(method) ?? {};
    if (await isForBackend(method, args, options)) {
      const reply = await askBackend(method, args, options?.signal);
      // The backend leaves some of its Bots to the box, and says so itself.
      const isLeft =
        reply.status === 'unimplemented' && (reply.scope === 'agent' || boxStandsIn || withoutBackend);
      if (!isLeft) return unwrapServerReply(method, reply);
    }
    if (!withoutBackend) return askBox(method, args, options);
    if ('refusal' in withoutBackend) throw new TambGatewayCommandError(withoutBackend.refusal);
    return withoutBackend.answer;
  };

  return { ask, askBox, learnWhoseBot };
}
