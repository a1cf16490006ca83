import type { CallOptions } from '../../foundation/edge/portSession.ts';
import { errorMessage } from '../../foundation/errors/errorText.ts';
import { createSingleFlight } from '../../foundation/resources/singleFlight.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';
import type { DispatchCommand } from '../commands/commandLayer.ts';
import type { PageEvents, RosterRow } from '../../contracts/coordinator/pageEvents.ts';
import type { HostControl } from '../hostControl.ts';
import type { AgentHarnessTracker } from './harnessTracker.ts';
import type { SlotAgents } from './slotAgents.ts';

export interface RosterKeeper {
  /** The command layer, which also learns from each roster that is read through it, whoever asks for it. */
  dispatchCommand: DispatchCommand;
  /** Reads the roster for a page that has just come. */
  seed(post: (seed: PageEvents['agents-roster-seed']) => void): Promise<void>;
  /** Reads the roster, unless one has come or been read already. */
  ensure(options: CallOptions): Promise<void>;
  /** Finds out whether a Bot that no roster has named yet is the backend's. Leaves a sleeping box asleep. */
  lookUp(agentId: string): Promise<void>;
  /** Asks the backend which of these Bots are gone, since the box doesn't list them. */
  doubt(agentIds: readonly string[]): Promise<void>;
  /** Events were missed: only a whole roster tells what they said. */
  catchUp(): void;
  /** A whole roster came with the event stream; those that are being read are older. */
  noteCompleteRoster(): void;
}

export function createRosterKeeper(deps: {
  dispatchCommand: DispatchCommand;
  tracker: Pick<AgentHarnessTracker, 'joined' | 'harnessOf' | 'forget'>;
  host: Pick<HostControl, 'serverRead'>;
  agents: SlotAgents;
  noteRoster(agents: unknown, options?: { isWhole: boolean }): void;
  log(line: string): void;
}): RosterKeeper {
  const { tracker, host, agents, noteRoster, log } = deps;
  let completeRosters = 0;
  let hasRead = false;
  const firstRoster = Promise.withResolvers<void>();
  const doubted = new Set<string>();

  /** The box lists the backend's Bots too, but they must work while it sleeps or is down. */
  const serverAgents = createSingleFlight({
    async read() {
      // The answer says nothing of those that are doubted while it is on its way.
      const asked = [...doubted];
      doubted.clear();
      return { asked, reply: await host.serverRead('listServerAgents', null) };
    },
    install({ asked, reply }) {
      if (reply.status !== 'ok') return;
      const listed = Array.isArray(reply.value) ? reply.value.filter(isUnknownRecord) : [];
      for (const agentId of asked) if (!listed.some(({ id }) => id === agentId)) tracker.forget(agentId);
      noteRoster(listed);
    },
    installFailure: (error) =>
      log(`node-agent-coordinator: server agents not listed: ${errorMessage(error)}`),
  });

  const dispatchCommand: DispatchCommand = async (method, args, options) => {
    const [rostersBefore, joinedBefore] = [completeRosters, tracker.joined];
    const reply = await deps.dispatchCommand(method, args, options).catch((error: unknown) => {
      if (method === 'listAgents') void serverAgents.run();
      throw error;
    });
    if (method === 'listAgents' && completeRosters === rostersBefore) {
      hasRead = true;
      // A Bot that has joined meanwhile may be missing in it, and isn't gone.
      noteRoster(reply, { isWhole: tracker.joined === joinedBefore });
      if (agents.current === null) agents.adoptActiveOf(reply);
      firstRoster.resolve();
    }
    return reply;
  };
  const read = async () =>
    (await dispatchCommand('listAgents', null, { demand: 'background' })) as RosterRow[];
  const logSkipped = (error: unknown) =>
    log(`node-agent-coordinator: agents roster seed skipped: ${errorMessage(error)}`);
  const catchingUp = createSingleFlight({ read, install: () => {}, installFailure: logSkipped });

  return {
    dispatchCommand,
    async seed(post) {
      const before = completeRosters;
      try {
        const roster = await read();
        post({ agents: roster, isNewestRoster: completeRosters === before });
      } catch (error) {
        logSkipped(error);
      }
    },
    async ensure(options) {
      if (completeRosters === 0 && !hasRead) await dispatchCommand('listAgents', null, options);
    },
    async lookUp(agentId) {
      if (tracker.harnessOf(agentId) !== undefined) return;
      const hasRoster = completeRosters > 0 || hasRead;
      // At the start a slow backend must not hold up the Bots of the box.
      await (hasRoster ? serverAgents.run() : Promise.race([serverAgents.run(), firstRoster.promise]));
    },
    async doubt(agentIds) {
      for (const agentId of agentIds) doubted.add(agentId);
      await serverAgents.run();
      if (doubted.size > 0) await serverAgents.run();
    },
    // A read that began before the gap showed may have missed the same.
    catchUp: () => void catchingUp.runLatest(),
    noteCompleteRoster() {
      completeRosters++;
      firstRoster.resolve();
    },
  };
}
