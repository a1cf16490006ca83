import type { TailnetChoice, TeamTailnet, TeamTailnets } from '../../../contracts/host/tailnets.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createHostResource } from '../reads/hostReads.ts';
import { clientRefusal } from '../transport/failures.ts';
import { tailnetSlotIdOf } from './tailnetSlots.ts';

export type TeamTailnetEdit = { kind: 'add' | 'remove'; magicDnsSuffix: string } | { kind: 'disable' };

/** None while the team's tailnet is off. */
export const suffixesOfTeam = ({ enabled, magicDnsSuffix, magicDnsSuffixes }: TeamTailnet): string[] =>
  enabled ? (magicDnsSuffixes ?? (magicDnsSuffix ? [magicDnsSuffix] : [])) : [];

function edited(suffixes: readonly string[], edit: TeamTailnetEdit): string[] {
  if (edit.kind === 'disable') return [];
  const others = suffixes.filter((suffix) => suffix !== edit.magicDnsSuffix);
  return edit.kind === 'add' ? [...others, edit.magicDnsSuffix] : others;
}

function isMade(edit: TeamTailnetEdit, suffixes: readonly string[]): boolean {
  if (edit.kind === 'disable') return suffixes.length === 0;
  return suffixes.includes(edit.magicDnsSuffix) === (edit.kind === 'add');
}

interface Deps extends Pick<ModuleDeps, 'desktop' | 'clock' | 'reports'> {
  /** The connector has another row for each tailnet. */
  onChanged(): void;
}

/** The private networks of the user's teams, and which one the box reaches by name. */
export function createTeamTailnetStore(deps: Deps) {
  const { desktop, onChanged } = deps;
  const { snapshots, load, refresh, heal, reset, dispose } = createHostResource<TeamTailnets>(deps, {
    domain: 'connectors',
    operation: 'getTeamTailnets',
    read: () => desktop.getTeamTailnets(),
    quietRevalidation: { isSameValue: structuralEquals },
  });
  /** Settles once the change shows. Perhaps only the answer was lost, and the Bots go by the change. */
  async function change(
    write: () => Promise<unknown>,
    isDone: (now: TeamTailnets) => boolean,
  ): Promise<void> {
    const [written] = await Promise.allSettled([write()]);
    onChanged();
    await refresh();
    const state = snapshots.get();
    if (written.status === 'rejected' && !(state.status === 'ready' && isDone(state.value)))
      throw written.reason;
  }
  const teamIn = ({ teams }: TeamTailnets, teamId: number) => teams.find((one) => one.teamId === teamId);
  return {
    snapshots,
    load,
    refresh,
    setActive: (choice: TailnetChoice) =>
      change(
        () => desktop.setActiveTailnet({ choice }),
        ({ teams, active }) => tailnetSlotIdOf(active ?? null, teams) === tailnetSlotIdOf({ choice }, teams),
      ),
    /** A write replaces all that the team has, so it starts from what others have left there. */
    editTeam: (teamId: number, edit: TeamTailnetEdit) =>
      change(
        async () => {
          await refresh();
          const state = snapshots.get();
          const team = state.status === 'ready' && teamIn(state.value, teamId);
          if (!team)
            throw clientRefusal('connectors/tailnets-unread', 'The team’s tailnets couldn’t be read.');
          await desktop.setTeamTailnets({ teamId, magicDnsSuffixes: edited(suffixesOfTeam(team), edit) });
        },
        (now) => {
          const team = teamIn(now, teamId);
          return team !== undefined && isMade(edit, suffixesOfTeam(team));
        },
      ),
    discover: (teamId: number) => desktop.discoverTeamTailnet({ teamId }),
    noteReconnect: heal,
    reset,
    dispose,
  };
}
