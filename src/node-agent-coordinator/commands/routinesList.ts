import type { CallOptions } from '../../foundation/edge/portSession.ts';
import { errorMessage } from '../../foundation/errors/errorText.ts';
import { parseAgentId } from '../../foundation/model/bots/agentId.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import type { ServerReadReply } from '../../contracts/coordinator/serverReadReply.ts';
import { TambGatewayCommandError } from '../gateway/failures.ts';

export interface RoutineRow {
  agentId: string;
  automation: Record<string, unknown>;
}

export interface RoutinesListDeps {
  callGateway(method: string, args: unknown, options?: CallOptions): Promise<unknown>;
  serverRead(method: string, args: unknown): Promise<ServerReadReply>;
  /** The Bots of the backend, in the order of the roster. */
  serverAgentIds(): readonly string[];
  noteBoxRoutines(agentId: string): void;
  log(line: string): void;
}

/** What the backend answered for its Bots. A Bot that isn't served keeps the rows that the box has for it. */
interface ServerRows {
  servedByServer: Set<string>;
  fromServer: RoutineRow[];
}

const BATCH_SIZE = 50;
const READS_AT_ONCE = 4;

/** The routines of all Bots: the box's rows, and the backend's in place of those that the box has for its Bots. */
export function createRoutinesList(deps: RoutinesListDeps): (options?: CallOptions) => Promise<unknown> {
  const { log } = deps;
  const isUnknownToServer = (reply: ServerReadReply) =>
    reply.status === 'unimplemented' && reply.scope !== 'agent';
  const rowsOf = (agentId: string, automations: Record<string, unknown>[]) =>
    automations.map((automation) => ({ agentId, automation }));
  const noteBoxRows = (rows: RoutineRow[]) => {
    for (const agentId of new Set(rows.map((row) => row.agentId))) deps.noteBoxRoutines(agentId);
  };

  const readOneByOne = async (agentIds: readonly string[]): Promise<ServerRows> => {
    const replies: (ServerReadReply | undefined)[] = [];
    const queue = agentIds.entries();
    const work = async () => {
      for (const [position, id] of queue) {
        const reply = await deps.serverRead('getAgentAutomations', { id });
        replies[position] = reply;
        if (isUnknownToServer(reply)) return;
      }
    };
    await Promise.all(Array.from({ length: READS_AT_ONCE }, work));

    const rows: ServerRows = { servedByServer: new Set(), fromServer: [] };
    for (const [position, agentId] of agentIds.entries()) {
      const reply = replies[position];
      if (!reply || reply.status === 'unimplemented') continue;
      if (reply.status !== 'ok') {
        log(
          `listAllAutomations keeps the box rows for Temporal agent ${agentId}: server read ${reply.status}`,
        );
        continue;
      }
      if (!isRoutines(reply.value)) throw new TambGatewayCommandError('Invalid server routines reply');
      rows.servedByServer.add(agentId);
      rows.fromServer.push(...rowsOf(agentId, reply.value));
    }
    return rows;
  };

  /** Undefined when the backend can't read many Bots at once. */
  const readInBatches = async (agentIds: readonly string[]): Promise<ServerRows | undefined> => {
    const rows: ServerRows = { servedByServer: new Set(), fromServer: [] };
    const individually: string[] = [];
    for (let start = 0; start < agentIds.length; start += BATCH_SIZE) {
      const batch = agentIds.slice(start, start + BATCH_SIZE);
      const reply = await deps.serverRead('listAccountAutomations', { agentIds: batch });
      if (isUnknownToServer(reply)) {
        if (start === 0) return undefined;
        individually.push(...agentIds.slice(start));
        break;
      }
      if (reply.status !== 'ok') {
        log(`listAllAutomations keeps the box rows for a Temporal batch: server read ${reply.status}`);
        continue;
      }
      const entries = new Map(parseBatch(reply.value).map((entry) => [entry.agentId, entry]));
      for (const agentId of batch) {
        const entry = entries.get(agentId);
        if (!entry) throw new TambGatewayCommandError('Invalid server routines reply');
        if (entry.readIndividually) individually.push(agentId);
        else if (entry.unavailable)
          log(`listAllAutomations keeps the box rows for Temporal agent ${agentId}: server read unavailable`);
        else {
          rows.servedByServer.add(agentId);
          rows.fromServer.push(...rowsOf(agentId, entry.automations));
        }
      }
    }
    if (individually.length === 0) return rows;
    const others = await readOneByOne(individually);
    const positions = new Map(agentIds.map((agentId, position) => [agentId, position]));
    const positionOf = (row: RoutineRow) => positions.get(row.agentId) ?? 0;
    return {
      servedByServer: rows.servedByServer.union(others.servedByServer),
      fromServer: [...rows.fromServer, ...others.fromServer].sort((a, b) => positionOf(a) - positionOf(b)),
    };
  };

  return async (options) => {
    const agentIds = deps.serverAgentIds();
    const askBox = () => deps.callGateway('listAllAutomations', {}, options);
    if (agentIds.length === 0) {
      const reply = await askBox();
      if (isRoutineRows(reply)) noteBoxRows(reply);
      return reply;
    }
    const server = (await readInBatches(agentIds)) ?? (await readOneByOne(agentIds));
    let fromBox: RoutineRow[] = [];
    try {
      const reply = await askBox();
      if (!isRoutineRows(reply)) throw new TambGatewayCommandError('Invalid routines reply');
      fromBox = reply.filter((row) => !server.servedByServer.has(row.agentId));
    } catch (error) {
      if (server.servedByServer.size === 0) throw error;
      log(`listAllAutomations serves the server rows alone: the box list failed (${errorMessage(error)})`);
    }
    noteBoxRows(fromBox);
    return [...fromBox, ...server.fromServer];
  };
}

interface BatchEntry {
  agentId: string;
  automations: Record<string, unknown>[];
  unavailable?: boolean;
  readIndividually?: boolean;
}

function parseBatch(value: unknown): BatchEntry[] {
  if (Array.isArray(value) && value.every(isBatchEntry)) return value;
  throw new TambGatewayCommandError('Invalid server routines reply');
}

function isBatchEntry(value: unknown): value is BatchEntry {
  if (!isUnknownRecord(value) || parseAgentId(value.agentId) === null || !isRoutines(value.automations))
    return false;
  const { unavailable = false, readIndividually = false, automations } = value;
  if (typeof unavailable !== 'boolean' || typeof readIndividually !== 'boolean') return false;
  return (
    !(unavailable && readIndividually) && (!(unavailable || readIndividually) || automations.length === 0)
  );
}

const isRoutine = (value: unknown): value is Record<string, unknown> =>
  isUnknownRecord(value) && typeof value.id === 'string';
const isRoutines = (value: unknown): value is Record<string, unknown>[] =>
  Array.isArray(value) && value.every(isRoutine);
const isRoutineRows = (value: unknown): value is RoutineRow[] =>
  Array.isArray(value) &&
  value.every(
    (row) => isUnknownRecord(row) && parseAgentId(row.agentId) !== null && isRoutine(row.automation),
  );
