import type {
  AccessUpdate,
  AgentAccess,
  SharingRefusal,
  SlackChannel,
} from '../../../contracts/host/botAccess.ts';
import type { ResultOf } from '../../../contracts/host/mainEdge.ts';
import { isAccessShared } from '../../../foundation/model/bots/botSharing.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { createPendingChanges } from '../../../foundation/resources/pendingChanges.ts';
import { createKeyedTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { createKeyedResource } from '../reads/keyedResource.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';
import type { RosterStore } from '../roster/rosterStore.ts';
import { photoLookupOf, resolveDirectoryPhotos } from '../team/directoryPhotos.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import { areSameGrants, entryKeyOf, grantsOf, listOf } from './accessEntries.ts';
import type { AccessCommands, AccessWrite, AccessWriteResult } from './accessWrites.ts';
import { applySlackChange, holdsSlackChange, type SlackSharingChange } from './slackSharing.ts';

type Deps = Pick<ModuleDeps, 'desktop' | 'clock' | 'session'> & {
  roster: Pick<RosterStore, 'snapshots' | 'setAccessOwnerOnly'>;
};

export type BotAccessStore = ReturnType<typeof createBotAccessStore>;

/** What became of a write, by the list as it was read afterwards. Null: it never arrived. */
function outcomeIn(access: AgentAccess, { entries, expectedStateToken }: AccessWrite): AccessUpdate | null {
  if (areSameGrants(grantsOf(access), grantsOf(listOf(entries)))) return { kind: 'updated', access };
  return access.expectedStateToken === expectedStateToken ? null : { kind: 'changed' };
}

/** The access lists, by the Bot's server id. */
export function createBotAccessStore({ desktop, clock, session, roster }: Deps) {
  const withPhotos = (access: AgentAccess) => resolveDirectoryPhotos(access, photoLookupOf(desktop));
  const slackChanges = createPendingChanges<
    AgentAccess['slackSharing'],
    { change: SlackSharingChange; candidates: readonly SlackChannel[] }
  >((sharing, { change, candidates }) => sharing && applySlackChange(sharing, change, candidates));
  const withSlackChanges = (serverId: string, access: AgentAccess): AgentAccess => {
    const slackSharing = slackChanges.over(serverId, access.slackSharing);
    return slackSharing ? { ...access, slackSharing } : access;
  };
  /** An answer of the backend, as it is to be shown. */
  const taken = (serverId: string, access: AgentAccess) => {
    slackChanges.confirm(serverId, access.slackSharing);
    return withSlackChanges(serverId, withPhotos(access));
  };
  const lists = createKeyedResource<AgentAccess>({
    name: 'getOrvoBotAgentAccess',
    async read(serverId, signal) {
      const access = await desktop.getOrvoBotAgentAccess({ serverId });
      // Something newer has taken its place.
      return signal.aborted ? access : taken(serverId, access);
    },
    lifetime: 'revalidate',
    unavailableCodes: [failureCodes.unavailable],
    clock,
  });
  const turns = createKeyedTaskQueue();
  const waiting = new Set<{ serverId: string }>();
  const unsettled = new Map<string, AccessWrite>();
  const shown = (serverId: string) => shownValue(lists.snapshotsFor(serverId).get());

  async function loaded(serverId: string) {
    if (!shown(serverId)) await lists.reread(serverId);
    // A newer read may have taken the place of that one.
    return shown(serverId) ?? listNow(serverId).then(withPhotos, () => undefined);
  }

  function inTurn(serverId: string, scope: AbortSignal, write: () => Promise<AccessWriteResult>) {
    const ticket = { serverId };
    waiting.add(ticket);
    return turns
      .run<AccessWriteResult>(serverId, () => (scope.aborted ? { kind: 'unavailable' } : write()))
      .finally(() => waiting.delete(ticket));
  }

  function install(serverId: string, access: AgentAccess): AccessWriteResult {
    lists.replace(serverId, access);
    // This answer may have come later than the news of a newer change.
    lists.refresh(serverId);
    const bot = roster.snapshots.get().agents.rows.find((row) => row.serverId === serverId);
    if (bot?.isAccessGrantsOnly) roster.setAccessOwnerOnly(bot.id, !isAccessShared(access));
    return { kind: 'updated', access };
  }

  const listNow = (serverId: string) => desktop.getOrvoBotAgentAccess({ serverId });

  async function send(serverId: string, write: AccessWrite, scope: AbortSignal): Promise<AccessWriteResult> {
    if (scope.aborted) return { kind: 'unavailable' };
    unsettled.delete(serverId);
    const result = await withLostWriteCheck<AccessUpdate | null>(
      desktop.updateOrvoBotAgentAccess({ serverId, ...write }),
      async () => outcomeIn(await listNow(serverId), write),
      (outcome) => outcome !== null,
      scope,
    );
    if (!result || scope.aborted) return { kind: 'unavailable' };
    if (result.kind === 'updated') return install(serverId, taken(serverId, result.access));
    if (result.kind === 'refused') return result;
    if (result.kind === 'changed') {
      const access = await listNow(serverId).catch(() => null);
      // Somebody else has made the same change, or an earlier try has landed.
      if (!scope.aborted && access && outcomeIn(access, write)?.kind === 'updated')
        return install(serverId, taken(serverId, access));
    }
    // A user who is told of the failure then sees the list as it is.
    if (!scope.aborted) await lists.reread(serverId);
    return result;
  }

  const commandsIn = (scope: AbortSignal, serverId: string): AccessCommands => ({
    loaded: () => loaded(serverId),
    isWriting: () => [...waiting].some((ticket) => ticket.serverId === serverId),
    update: (plan, { resendsUnsettled }) =>
      inTurn(serverId, scope, async () => {
        const current = await loaded(serverId);
        if (!current) return { kind: 'unavailable' };
        const write = plan(current);
        if (!write) return { kind: 'skipped' };
        const result = await send(serverId, write, scope);
        if (result.kind === 'unsettled' && resendsUnsettled) unsettled.set(serverId, write);
        return result;
      }),
    resendUnsettled: () =>
      inTurn(serverId, scope, async () => {
        const write = unsettled.get(serverId);
        // A later write has taken its place, so it can't be passed off as done.
        if (!write) return { kind: 'changed' };
        // A write that got no answer is kept, so that it can be sent once more.
        const result = await send(serverId, write, scope).catch((error: unknown) => {
          if (!scope.aborted) unsettled.set(serverId, write);
          throw error;
        });
        if (result.kind === 'unsettled') unsettled.set(serverId, write);
        return result;
      }),
  });

  /** Shown at once; after anything but success, the backend's state is read again. */
  async function changeSlackSharing(
    serverId: string,
    change: SlackSharingChange,
    candidates: readonly SlackChannel[],
  ): Promise<SharingRefusal | null> {
    const scope = session.accountScope();
    const show = () => {
      const access = shown(serverId);
      if (access && !scope.aborted) lists.replace(serverId, withSlackChanges(serverId, access));
    };
    const end = slackChanges.begin(serverId, { change, candidates }, shown(serverId)?.slackSharing);
    show();
    let isSaved = false;
    try {
      const result = await turns.run(serverId, () => {
        scope.throwIfAborted();
        return withLostWriteCheck<ResultOf<'updateOrvoBotAgentSlackSharing'> | null>(
          desktop.updateOrvoBotAgentSlackSharing({ serverId, change }),
          async () => {
            const { slackSharing } = await listNow(serverId);
            return slackSharing ? { kind: 'updated', slackSharing } : null;
          },
          (found) => found?.kind === 'updated' && holdsSlackChange(found.slackSharing, change),
          scope,
        );
      });
      if (result?.kind !== 'updated') return result;
      isSaved = true;
      if (!scope.aborted) slackChanges.confirm(serverId, result.slackSharing);
      return null;
    } finally {
      end();
      show();
      if (!isSaved && !scope.aborted) lists.refresh(serverId);
    }
  }

  /** Needs no plan, since somebody who came by an invite is no part of any other change. */
  async function removePerson(serverId: string, userId: number): Promise<void> {
    const scope = session.accountScope();
    const key = entryKeyOf({ kind: 'user', userId });
    try {
      await turns.run(serverId, () => {
        scope.throwIfAborted();
        return withLostWriteCheck<AgentAccess | null>(
          desktop.removeOrvoBotAgentAccessPerson({ serverId, userId }).then(() => null),
          () => listNow(serverId),
          (access) => access !== null && !grantsOf(access).has(key),
          scope,
        );
      });
    } finally {
      if (!scope.aborted) lists.refresh(serverId);
    }
  }

  return {
    snapshotsFor: lists.snapshotsFor,
    refresh: lists.refresh,
    refreshRead: lists.refreshRead,
    /** For news of a Bot: a list that nobody has read needn't be read again. */
    noteChanged(serverId: string) {
      if (shown(serverId)) lists.refresh(serverId);
    },
    /** They belong to the account that is signed in now, however late they are used. */
    commandsFor: (serverId: string) => commandsIn(session.accountScope(), serverId),
    changeSlackSharing,
    removePerson,
    connect: lists.connect,
    noteReconnect: lists.noteReconnect,
    reset() {
      unsettled.clear();
      slackChanges.clear();
      lists.reset();
    },
    dispose: lists.dispose,
  };
}
