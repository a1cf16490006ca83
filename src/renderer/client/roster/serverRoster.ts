import type { ServerRoster } from '../../../contracts/host/serverRoster.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { createRereadTracker } from '../reads/rereadTracker.ts';
import type { DesktopClient } from '../transport/desktopClient.ts';
import { type AgentRow, isServerHosted } from './agentRow.ts';
import { withFallback } from './mergeRows.ts';
import { createReadRetry } from './readRetry.ts';
import { indexRows, parseAgentRows } from './rosterRows.ts';

export type ServerListing =
  | { kind: 'unread' }
  /** The team has changed, and the Bots of the one before must not show meanwhile. */
  | { kind: 'holding-previous-team' }
  | { kind: 'disabled' }
  /** `boxAgentCount`: how many Bots live in the box instead. */
  | { kind: 'listed'; rows: ReadonlyMap<string, AgentRow>; boxAgentCount: number | null };

/** What becomes of a read in flight. `refresh`: it is outdated. `retry-on-failure`: it will do, if it succeeds. */
export type ReadReason = 'refresh' | 'retry-on-failure';

export interface ServerRosterView {
  listing: ServerListing;
  error: ClientError | null;
  isFetching: boolean;
}

/** The user's own Bots that run on the server: one read at a time, and at most one behind it. */
export interface ServerRosterReader {
  view(): ServerRosterView;
  read(reason?: ReadReason): void;
  /** A read that nobody waits for. */
  reread(): void;
  holdPreviousTeam(): void;
  dispose(): void;
}

export interface ServerRosterDeps {
  desktop: Pick<DesktopClient, 'readServerRoster'>;
  clock: Clock;
  /** Knows what the server doesn't keep of a Bot. */
  fallbackOf(id: string): AgentRow | undefined;
  /** `listed`: the rows of a read that was just installed. */
  onChange(listed?: ReadonlyMap<string, AgentRow>): void;
}

const READ = 'serverRoster';

/** The backend may leave out what was never set. Groups have no such settings. */
const withSettings = (row: AgentRow): AgentRow =>
  row.isGroup ? row : { botAutoReview: { approvalMode: 'default' }, draftingDisabled: false, ...row };

export function createServerRosterReader(deps: ServerRosterDeps): ServerRosterReader {
  const { desktop, clock, fallbackOf, onChange } = deps;
  const rereads = createRereadTracker(clock);
  let listing: ServerListing = { kind: 'unread' };
  let error: ClientError | null = null;
  /** Until a read succeeds, what the host has kept may lack a change. The first read can't know what it has missed. */
  let isOutdated = true;
  let flight: { controller: AbortController; queued: ReadReason | null } | null = null;

  const endFlight = () => {
    flight?.controller.abort();
    flight = null;
    rereads.end(READ);
  };

  const install = (reply: ServerRoster) => {
    isOutdated = false;
    error = null;
    if (reply.status === 'disabled') {
      listing = listing.kind === 'listed' ? { ...listing, boxAgentCount: null } : { kind: 'disabled' };
      return changed();
    }
    const hosted = parseAgentRows(reply.agents).filter(isServerHosted);
    const rows = indexRows(hosted.map((row) => withSettings(withFallback(row, fallbackOf(row.id)))));
    listing = { kind: 'listed', rows, boxAgentCount: reply.boxAgentCount };
    changed(rows);
  };

  const start = async () => {
    const own: NonNullable<typeof flight> = { controller: new AbortController(), queued: null };
    flight = own;
    rereads.start(READ);
    changed();
    const outcome = await desktop.readServerRoster({ isOutdated }, { signal: own.controller.signal }).then(
      (reply) => ({ reply }),
      (thrown: unknown) => ({ thrown }),
    );
    if (flight !== own) return;
    endFlight();
    if (own.queued === 'refresh' || (own.queued && 'thrown' in outcome)) return read();
    if ('reply' in outcome) return install(outcome.reply);
    if (outcome.thrown instanceof ClientError) error = outcome.thrown;
    changed();
    if (error !== outcome.thrown) throw outcome.thrown;
  };

  function read(reason?: ReadReason): void {
    if (reason) isOutdated = true;
    // Whoever waits for this one shouldn't queue behind a read that hangs in the background.
    if (!rereads.isRereading() && rereads.abortRereadIfOverdue(READ)) endFlight();
    if (!flight) void start();
    else if (reason && flight.queued !== 'refresh') flight.queued = reason;
  }
  const reread = () => rereads.rereading(read);
  const backoff = createReadRetry('server-roster-retry', clock, {
    failure: () => error?.failure ?? null,
    isInFlight: () => flight !== null,
    retry: reread,
  });
  function changed(listed?: ReadonlyMap<string, AgentRow>) {
    backoff.evaluate();
    onChange(listed);
  }

  return {
    view: () => ({ listing, error, isFetching: flight !== null }),
    read,
    reread,
    holdPreviousTeam() {
      endFlight();
      listing = { kind: 'holding-previous-team' };
      error = null;
    },
    dispose() {
      endFlight();
      backoff.dispose();
    },
  };
}
