import type { CellView } from '../../../../foundation/resources/cell.ts';
import { reportOutcome } from '../../../platform/errorReports.ts';
import { isOwn } from '../../roster/agentRow.ts';
import { canBeMain, type MainAgentStore } from '../../roster/mainAgent.ts';
import type { RosterStore } from '../../roster/rosterStore.ts';

export interface MainBotAdoptionDeps {
  roster: Pick<RosterStore, 'snapshots'>;
  mainAgent: Pick<MainAgentStore, 'snapshots' | 'setMainAgent'>;
  onboardedThisSession: CellView<boolean>;
}

/**
 * A user who quits while their first Bot is being made finds it at the next start, but not as their main one. Looks
 * once for each account, so that a Bot which the user makes later stays what they made it.
 */
export function createMainBotAdoption({ roster, mainAgent, onboardedThisSession }: MainBotAdoptionDeps) {
  let hasLooked = false;
  const look = () => {
    const { agents, hasCompleteRoster, hasCompleteTemporalRoster } = roster.snapshots.get();
    const pointer = mainAgent.snapshots.get();
    if (hasLooked || pointer.kind === 'unknown' || !hasCompleteRoster || !hasCompleteTemporalRoster) return;
    hasLooked = true;
    if (pointer.agentId !== null || onboardedThisSession.get()) return;
    const [only, ...others] = agents.rows.filter((agent) => isOwn(agent) && !agent.isGroup);
    if (only && others.length === 0 && canBeMain(only))
      reportOutcome('first-bot', mainAgent.setMainAgent(only.id));
  };
  const stops = [roster.snapshots.subscribe(look), mainAgent.snapshots.subscribe(look)];
  return {
    reset() {
      hasLooked = false;
    },
    dispose() {
      for (const stop of stops) stop();
    },
  };
}
