import type { Clock } from '../../../foundation/clock.ts';
import type { BackendMcpExec } from '../backendMcpExec.ts';
import type { ListedServer } from '../tools/mcpTool.ts';
import { reportMcpFailure } from '../reportMcpFailure.ts';
import { displayText } from '../sign-in/displayText.ts';

export type BackendOutcome = { kind: 'listed' } | { kind: 'failed'; error: unknown };

/** What backend and box last said of the account's servers. */
export interface ListingCache {
  /** Joins a listing of the same servers that has begun within the window. */
  joinBackend(servers: readonly string[], windowMs?: number): Promise<BackendOutcome>;
  isRecent(servers: readonly string[], windowMs: number): boolean;
  /** Absent before the backend was asked about the row; empty when it didn't know it, or gave no answer. */
  backendEntriesFor(server: string): readonly ListedServer[] | undefined;
  /** The same for the box. One listing runs at a time; of those asked for meanwhile, only the last is run. */
  listBox(servers: readonly string[], windowMs?: number): Promise<void>;
  boxServerFor(server: string): ListedServer | undefined;
  /** `failed`: the box can't be reached, or listed none of the servers that it was asked about in the same call. */
  boxStateFor(server: string): 'unasked' | 'listed' | 'failed';
  /** One of the server's accounts has signed in. The others stay as they are until the server is listed again. */
  noteSignedIn(server: string): void;
  /** Listings that begin from now on ask anew. */
  expire(): void;
}

export function createListingCache(deps: {
  backend: Pick<BackendMcpExec, 'listTools'>;
  listBox(servers: readonly string[]): Promise<ListedServer[]>;
  clock: Clock;
}): ListingCache {
  const { backend, clock } = deps;
  const backendRows = new Map<string, readonly ListedServer[]>();
  const boxRows = new Map<string, ListedServer>();
  let latest: { key: string; atMs: number; outcome: Promise<BackendOutcome> } | null = null;
  const boxStates = new Map<string, 'listed' | 'failed'>();
  let boxListed: { key: string; atMs: number } | null = null;
  /** The key is null once something has changed that the run may have missed. */
  let boxRun: { key: string | null; done: Promise<void> } | null = null;
  let boxQueue: { key: string; servers: readonly string[]; done: PromiseWithResolvers<void> } | null = null;

  const keyOf = (servers: readonly string[]) => [...servers].sort().join('\0');

  async function listBackend(servers: readonly string[], isLatest: () => boolean): Promise<BackendOutcome> {
    try {
      const listed = servers.length > 0 ? await backend.listTools(servers) : [];
      if (isLatest())
        for (const server of servers)
          backendRows.set(
            server,
            listed.filter(({ rowServerIdentifier }) => rowServerIdentifier === server),
          );
      return { kind: 'listed' };
    } catch (error) {
      reportMcpFailure('backend-list-tools', error);
      if (isLatest()) {
        for (const server of servers) if (!backendRows.has(server)) backendRows.set(server, []);
        // The next caller asks again.
        latest = null;
      }
      return { kind: 'failed', error };
    }
  }

  /** Forgets the states of all other servers. */
  const noteBoxState = (servers: readonly string[], state: 'listed' | 'failed') => {
    boxStates.clear();
    for (const server of servers) boxStates.set(server, state);
  };
  const logFailing = (listed: readonly ListedServer[]) => {
    for (const { serverIdentifier, status, statusDetail = '' } of listed)
      if (status === 'error' && boxRows.get(serverIdentifier)?.statusDetail !== statusDetail)
        console.warn(`[tamb:mcp] ${serverIdentifier} fails in the box: ${displayText(statusDetail)}`);
  };

  async function runBox(key: string, servers: readonly string[]): Promise<void> {
    const mine = { key, atMs: clock.monotonicNow() };
    try {
      const listed = await deps.listBox(servers);
      logFailing(listed);
      for (const server of servers) boxRows.delete(server);
      for (const server of listed) boxRows.set(server.serverIdentifier, server);
      noteBoxState(servers, listed.length > 0 ? 'listed' : 'failed');
      boxListed = listed.length > 0 && boxRun?.key === key ? mine : null;
    } catch (error) {
      reportMcpFailure('box-settings-list', error);
      boxRows.clear();
      noteBoxState(servers, 'failed');
    }
  }

  function startBox(key: string, servers: readonly string[]): Promise<void> {
    const done = runBox(key, servers).then(() => {
      boxRun = null;
      const next = boxQueue;
      boxQueue = null;
      if (next) void startBox(next.key, next.servers).then(next.done.resolve);
    });
    boxRun = { key, done };
    return done;
  }

  const expire = () => {
    latest = null;
    boxListed = null;
    if (boxRun) boxRun.key = null;
  };

  const recent = (key: string, windowMs: number) =>
    latest?.key === key && clock.monotonicNow() - latest.atMs <= windowMs ? latest : null;

  return {
    isRecent: (servers, windowMs) => recent(keyOf(servers), windowMs) !== null,
    joinBackend(servers, windowMs = 0) {
      const key = keyOf(servers);
      const joined = recent(key, windowMs);
      if (joined) return joined.outcome;
      const mine = {
        key,
        atMs: clock.monotonicNow(),
        outcome: Promise.resolve<BackendOutcome>({ kind: 'listed' }),
      };
      latest = mine;
      mine.outcome = listBackend(servers, () => latest === mine);
      return mine.outcome;
    },
    backendEntriesFor: (server) => backendRows.get(server),
    async listBox(servers, windowMs = 0) {
      if (servers.length === 0) return;
      const key = keyOf(servers);
      if (boxListed?.key === key && clock.monotonicNow() - boxListed.atMs <= windowMs) return;
      if (!boxRun) return startBox(key, servers);
      if (boxRun.key === key) return boxRun.done;
      const done = boxQueue?.done ?? Promise.withResolvers<void>();
      boxQueue = { key, servers, done };
      return done.promise;
    },
    boxServerFor: (server) => boxRows.get(server),
    boxStateFor: (server) => boxStates.get(server) ?? 'unasked',
    noteSignedIn(server) {
      const connected = backendRows.get(server)?.filter(({ status }) => status === 'connected') ?? [];
      if (connected.length > 0) backendRows.set(server, connected);
      else backendRows.delete(server);
      boxRows.delete(server);
      boxStates.delete(server);
      expire();
    },
    expire,
  };
}
