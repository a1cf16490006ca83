import type { RosterRow } from '../../../../contracts/coordinator/pageEvents.ts';
import type { ManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import { registryOver } from '../../testing/storedTexts.ts';
import type { DesktopClient } from '../../transport/desktopClient.ts';
import type { CoordinatorSource } from '../../transport/source.ts';
import { createRosterStore } from '../rosterStore.ts';

export interface OpenCall {
  method: string;
  args: unknown[];
  resolve(value: unknown): void;
  reject(error: unknown): void;
}

export const settled = () => new Promise<void>((resolve) => setTimeout(resolve));

export const boxBot = (id: string, fields: object = {}): RosterRow => ({ id, name: id, ...fields });
export const serverBot = (id: string, fields: object = {}) =>
  boxBot(id, { harness: 'temporal', serverId: `s-${id}`, origin: 'user', ...fields });
export const teamBot = (agentId: string, fields: object = {}) => ({
  agentId,
  name: agentId,
  harness: 'temporal',
  serverId: `s-${agentId}`,
  visibility: 'team',
  viewerIsOwner: false,
  createdAtMs: 1,
  updatedAtMs: 1,
  ...fields,
});

/** A roster whose calls stay open until the test answers them. `stored` outlives it. */
export function createTestRoster(clock: ManualClock, stored = new Map<string, string>()) {
  const calls: OpenCall[] = [];
  const edge = new Proxy(
    {},
    {
      get: (_, method: string) =>
        method === 'popoutAgentId'
          ? null
          : (...args: unknown[]) =>
              new Promise((resolve, reject) => calls.push({ method, args, resolve, reject })),
    },
  );
  const registry = registryOver(stored);
  const source = edge as CoordinatorSource;
  const roster = createRosterStore({
    source,
    desktop: edge as DesktopClient,
    registry,
    clock,
    isTeamGateOff: () => false,
    teamAgentEventRefetchJitterMs: () => 500,
  });
  let sequence = 0;
  const ordered = () => ({ replicaKey: 'agents', epoch: 'e', sequence: ++sequence });

  const open = (method: string) => calls.filter((call) => call.method === method);
  /** Ends the oldest open call of the method, and gives its first argument. */
  const answer = async (method: string, reply: unknown = null) => {
    await settled();
    const [call] = open(method);
    if (!call) throw new Error(`${method} wasn't called`);
    calls.splice(calls.indexOf(call), 1);
    if (reply instanceof Error) call.reject(reply);
    else call.resolve(reply);
    await settled();
    return call.args[0];
  };
  const listServer = (agents: RosterRow[]) =>
    answer('readServerRoster', { status: 'ready', agents, boxAgentCount: 1 });
  const listBox = (agents: unknown[]) =>
    roster.ingestAgentsEvent({
      kind: 'agents',
      event: { agents: agents as RosterRow[], ordered: ordered() },
    });
  const connect = async (slot = 'ada', teamId: number | null = null) => {
    await roster.noteOpenTeam({ kind: 'known', teamId });
    await roster.restore(slot);
    roster.connect();
  };

  return {
    roster,
    clock,
    source,
    registry,
    stored,
    open,
    answer,
    connect,
    listBox,
    listServer,
    ids: () => roster.snapshots.get().agents.rows.map(({ id }) => id),
    skipEvent: ordered,
    upsert: (agent: unknown) =>
      roster.ingestAgentsEvent({
        kind: 'agent-upserted',
        event: { agent: agent as RosterRow, ordered: ordered() },
      }),
    /** Connects, and has all sources answer. */
    async start({
      box = [],
      server = [],
      team = [],
    }: {
      box?: unknown[];
      server?: RosterRow[];
      team?: object[];
    }) {
      await connect();
      listBox(box);
      await answer('listAgents', []);
      await listServer(server);
      await answer('listOrvoBotTeamAgents', team);
    },
  };
}
