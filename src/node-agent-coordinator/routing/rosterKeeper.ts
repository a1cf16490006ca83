import { errorMessage } from '../../foundation/errors/errorText.ts';
import { createSingleFlight } from '../../foundation/resources/singleFlight.ts';
import type { DispatchCommand } from '../commands/commandLayer.ts';
import type { PageEvents, RosterRow } from '../contract/pageEvents.ts';
import type { SlotAgents } from './slotAgents.ts';

export interface RosterKeeper {
  /** Reads the roster for a page that has just come. */
  seed(post: (seed: PageEvents['agents-roster-seed']) => void): Promise<void>;
  /** Events were missed: only a whole roster tells what they said. */
  catchUp(): void;
  /** A whole roster came with the event stream; those that are being read are older. */
  noteCompleteRoster(): void;
}

export function createRosterKeeper(deps: {
  dispatchCommand: DispatchCommand;
  agents: SlotAgents;
  noteRoster(agents: unknown, options?: { isWhole: boolean }): void;
  log(line: string): void;
}): RosterKeeper {
  const { agents, noteRoster, log } = deps;
  let completeRosters = 0;
  const read = async () => {
    const roster = await deps.dispatchCommand('listAgents', null, { demand: 'background' });
    noteRoster(roster, { isWhole: true });
    if (agents.current === null) agents.adoptActiveOf(roster);
    return roster as RosterRow[];
  };
  const logSkipped = (error: unknown) =>
    log(`node-agent-coordinator: agents roster seed skipped: ${errorMessage(error)}`);
  const catchingUp = createSingleFlight({ read, install: () => {}, installFailure: logSkipped });

  return {
    async seed(post) {
      const before = completeRosters;
      try {
        const roster = await read();
        post({ agents: roster, isNewestRoster: completeRosters === before });
      } catch (error) {
        logSkipped(error);
      }
    },
    // A read that began before the gap showed may have missed the same.
    catchUp: () => void catchingUp.runLatest(),
    noteCompleteRoster() {
      completeRosters++;
    },
  };
}
