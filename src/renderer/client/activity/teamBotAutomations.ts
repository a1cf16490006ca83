import type {
  AutomationListing,
  AutomationPolicy,
  AutomationWrite,
  TeamBotAutomation,
} from '../../../contracts/host/teamBotAutomations.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';
import { createWritableServerResource } from '../reads/writableServerResource.ts';
import { failureCodes } from '../transport/failureCodes.ts';

export type TeamRoutines = Omit<Extract<AutomationListing, { kind: 'available' }>, 'kind'>;

export type TeamRoutineWrite =
  { kind: 'updated' } | { kind: 'refused'; reason: 'not-found' | 'not-manageable' | 'other' };

const REASONS = {
  not_found: 'not-found',
  forbidden: 'not-manageable',
  refused: 'other',
  unknown: 'other',
} as const;

const failureOf = (code: string) => new ClientError({ code, boundary: 'client', retry: null });

const withRoutine = (
  known: TeamRoutines,
  { automation }: { automation: TeamBotAutomation },
): TeamRoutines => ({
  ...known,
  automations: known.automations.map((one) =>
    one.automationId === automation.automationId ? automation : one,
  ),
});

const withPolicy = (known: TeamRoutines, { policy }: { policy: AutomationPolicy }) => ({ ...known, policy });

/** The routines of one Bot on the server, whoever made them. It acts only while its account is signed in. */
function createTeamBotAutomationsEntry(
  { desktop, clock }: Pick<ModuleDeps, 'desktop' | 'clock'>,
  agentId: string,
  isCurrent: () => boolean,
) {
  async function asOwnAccount<Answer>(call: () => Promise<Answer>): Promise<Answer> {
    if (!isCurrent()) throw failureOf(failureCodes.accountChanged);
    const answer = await call();
    if (!isCurrent()) throw failureOf(failureCodes.accountChanged);
    return answer;
  }
  async function read(): Promise<TeamRoutines> {
    const listing = await asOwnAccount(() => desktop.listTeamBotAutomations({ agentId }));
    if (listing.kind === 'unavailable') throw failureOf(failureCodes.unavailable);
    return { automations: listing.automations, policy: listing.policy };
  }
  const server = createWritableServerResource<TeamRoutines>(read, {
    name: 'team-bot-automations',
    unavailableCodes: [failureCodes.unavailable],
    clock,
  });
  const write = <Updated>(
    call: () => Promise<AutomationWrite<Updated>>,
    apply: (known: TeamRoutines, updated: Updated) => TeamRoutines,
    isAsWanted: (listed: TeamRoutines) => boolean,
  ) =>
    server.afterWrite(
      server.serialize(async (): Promise<TeamRoutineWrite> => {
        let refusal: TeamRoutineWrite | undefined;
        const sent = asOwnAccount(call).then((answer) => {
          const known = server.latest();
          if (answer.kind === 'updated') return known ? apply(known, answer) : null;
          refusal = { kind: 'refused', reason: REASONS[answer.reason] };
          throw failureOf(answer.reason);
        });
        try {
          const now = await withLostWriteCheck<TeamRoutines | null>(
            sent,
            read,
            (listed) => listed !== null && isAsWanted(listed),
          );
          if (now) server.install(now);
          return { kind: 'updated' };
        } catch (error) {
          if (refusal) return refusal;
          throw error;
        }
      }),
    );
  const hasRoutine =
    (id: string, isAsWanted: (automation: TeamBotAutomation) => boolean) => (now: TeamRoutines) =>
      now.automations.some((automation) => automation.automationId === id && isAsWanted(automation));
  const { snapshots, dispose } = server.resource;

  return {
    snapshots,
    refresh: server.refresh,
    revalidate: server.revalidate,
    setEnabled: (change: { automationId: string; isEnabled: boolean }) =>
      write(
        () => desktop.setTeamBotAutomationEnabled({ agentId, ...change }),
        withRoutine,
        hasRoutine(change.automationId, ({ isEnabled }) => isEnabled === change.isEnabled),
      ),
    setForTeam: (change: { automationId: string; forTeam: boolean }) =>
      write(
        () => desktop.setTeamBotAutomationForTeam({ agentId, ...change }),
        withRoutine,
        hasRoutine(change.automationId, ({ isTeamAutomation }) => isTeamAutomation === change.forTeam),
      ),
    setCollaboratorCreation: (allow: boolean) =>
      write(
        () => desktop.setTeamBotCollaboratorAutomationCreation({ agentId, allow }),
        withPolicy,
        ({ policy }) => policy?.allowCollaboratorCreation === allow,
      ),
    dispose,
  };
}

export type TeamBotAutomationsEntry = ReturnType<typeof createTeamBotAutomationsEntry>;

/** An account's entries outlast a switch to another, and are there again on the way back. */
export function createAutomationsBySlot(deps: Pick<ModuleDeps, 'desktop' | 'clock' | 'session'>) {
  const { accountSlot } = deps.session;
  const bySlot = new Map<string | null, Map<string, TeamBotAutomationsEntry>>();
  const entriesOf = (slot: string | null) => {
    const entries = bySlot.get(slot) ?? new Map<string, TeamBotAutomationsEntry>();
    bySlot.set(slot, entries);
    return entries;
  };
  const currentSlotEntries = () => entriesOf(accountSlot.get());
  const revalidateAll = () => currentSlotEntries().forEach((entry) => entry.revalidate());

  return {
    accountSlot,
    entryFor(agentId: string, slot = accountSlot.get()): TeamBotAutomationsEntry {
      const entries = entriesOf(slot);
      const entry =
        entries.get(agentId) ??
        createTeamBotAutomationsEntry(deps, agentId, () => accountSlot.get() === slot);
      entries.set(agentId, entry);
      return entry;
    },
    noteAutomationsChanged: (agentId: string) => currentSlotEntries().get(agentId)?.revalidate(),
    noteReconnect: revalidateAll,
    noteWindowFocus: revalidateAll,
    dispose: () => bySlot.forEach((entries) => entries.forEach((entry) => entry.dispose())),
  };
}
