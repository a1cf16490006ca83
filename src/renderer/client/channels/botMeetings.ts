import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { BotMeeting, BotMeetings } from '../../../contracts/host/meetings.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { createResource } from '../../../foundation/resources/resource.ts';
import { createSingleFlight } from '../../../foundation/resources/singleFlight.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import { captureError } from '../../platform/errorReports.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';
import { failureCodes } from '../transport/failureCodes.ts';
import type { UiStateMembers } from '../ui-state/uiStateModule.ts';

type MeetingsDesktop = Pick<
  ModuleDeps['desktop'],
  'listOrvoBotAgentMeetings' | 'leaveMeeting' | 'updateMeetingSettings'
>;

export interface BotMeetingsDeps extends Pick<ModuleDeps, 'clock' | 'session'> {
  desktop: MeetingsDesktop;
  uiState: Pick<UiStateMembers['uiState'], 'markMeetingSeen'>;
}

export const isOver = ({ endedAtMs }: Pick<BotMeeting, 'endedAtMs'>): boolean => endedAtMs !== undefined;

function createMeetingsStore(
  { desktop, clock }: Pick<BotMeetingsDeps, 'desktop' | 'clock'>,
  agentId: string,
  { isCurrent, noteAttending }: { isCurrent(): boolean; noteAttending(): void },
) {
  /** The backend keeps a list of its own, which lags behind a change. */
  let holdsFreshList = false;
  let isRelistQueued = false;
  let relists: Promise<void> | null = null;
  const requireCurrent = () => {
    if (!isCurrent())
      throw new ClientError({ code: failureCodes.accountChanged, boundary: 'client', retry: null });
  };
  const list = async (fresh: boolean) => {
    requireCurrent();
    const answer = await desktop.listOrvoBotAgentMeetings({ agentId, fresh });
    requireCurrent();
    if (answer.visible && !answer.meetings.every(isOver)) noteAttending();
    return answer;
  };
  const meetings = createResource<BotMeetings>({
    name: 'bot-meetings',
    async read() {
      const answer = await list(false);
      holdsFreshList = false;
      return answer;
    },
    unavailableCodes: [failureCodes.unavailable],
    quietRevalidation: { isSameValue: structuralEquals },
    clock,
  });
  const relisting = createSingleFlight({
    read: () => list(true),
    install(answer) {
      holdsFreshList = true;
      meetings.ingest(answer);
    },
    installFailure(error) {
      if (!isCurrent()) return;
      captureError(error, { area: 'team-bot-meetings' });
      if (!holdsFreshList) void meetings.refresh();
    },
  });
  async function relistWhileQueued(): Promise<void> {
    try {
      while (isRelistQueued) {
        isRelistQueued = false;
        await relisting.run();
      }
    } finally {
      relists = null;
    }
  }
  return {
    snapshots: meetings.snapshots,
    load: meetings.load,
    refresh: meetings.refresh,
    /** However many changes come during a relist, they cause only one more, and all of them wait for that. */
    relistFresh(): Promise<void> {
      isRelistQueued = true;
      return (relists ??= relistWhileQueued());
    },
    retryFailedRead(): void {
      if (meetings.snapshots.get().status === 'failed') void meetings.refresh();
    },
    dispose(): void {
      isRelistQueued = false;
      relisting.dispose();
      meetings.dispose();
    },
  };
}

export type BotMeetingsStore = ReturnType<typeof createMeetingsStore>;

/** The meetings that Bots attend. An account's lists outlast a switch to another, and are there on the way back. */
export function createMeetingsBySlot({ desktop, clock, session, uiState }: BotMeetingsDeps) {
  const { accountSlot } = session;
  const bySlot = new Map<string | null, Map<string, BotMeetingsStore>>();
  const storesOf = (slot: string | null) => {
    const stores = bySlot.get(slot) ?? new Map<string, BotMeetingsStore>();
    bySlot.set(slot, stores);
    return stores;
  };
  const forEachCurrent = (act: (store: BotMeetingsStore) => void) => storesOf(accountSlot.get()).forEach(act);
  const relistAll = () => forEachCurrent((store) => void store.relistFresh());
  const currentStore = (agentId: string) => storesOf(accountSlot.get()).get(agentId);

  /** Returns the meeting when only the list tells of the change, and null when the backend has answered. */
  async function change(
    { agentId, meetingId }: { agentId: string; meetingId: string },
    write: Promise<void>,
    isAsWanted: (meeting: BotMeeting) => boolean,
  ): Promise<BotMeeting | null> {
    const store = currentStore(agentId);
    try {
      const [meeting = null] = await withLostWriteCheck<BotMeeting[]>(
        write.then(() => []),
        async () => {
          const { meetings } = await desktop.listOrvoBotAgentMeetings({ agentId, fresh: true });
          return meetings.filter((one) => one.meetingId === meetingId && isAsWanted(one));
        },
        (found) => found.length > 0,
        session.accountScope(),
      );
      return meeting;
    } finally {
      await store?.relistFresh();
    }
  }

  return {
    accountSlot,
    entryFor(agentId: string, slot = accountSlot.get()): BotMeetingsStore {
      const stores = storesOf(slot);
      const store =
        stores.get(agentId) ??
        createMeetingsStore({ desktop, clock }, agentId, {
          isCurrent: () => accountSlot.get() === slot,
          noteAttending: () => uiState.markMeetingSeen(agentId),
        });
      stores.set(agentId, store);
      return store;
    },
    noteMeetingsChanged: (agentId: string) => void currentStore(agentId)?.relistFresh(),
    /** `was-over`: somebody else had sent the Bot away before, or the answer of an earlier attempt was lost. */
    async leave({ agentId, meetingId }: ArgsOf<'leaveMeeting'>): Promise<'left' | 'was-over'> {
      const ended = await change(
        { agentId, meetingId },
        desktop.leaveMeeting({ agentId, meetingId }),
        isOver,
      );
      return ended ? 'was-over' : 'left';
    },
    async updateSettings(update: ArgsOf<'updateMeetingSettings'>): Promise<void> {
      const { interactive, shouldCameraOn } = update.settings;
      await change(
        update,
        desktop.updateMeetingSettings(update),
        ({ settings }) =>
          (interactive ?? settings.interactive) === settings.interactive &&
          (shouldCameraOn ?? settings.shouldCameraOn) === settings.shouldCameraOn,
      );
    },
    /** While an account was away, its changes went unheard. */
    connect: relistAll,
    noteReconnect: relistAll,
    noteWindowFocus: () => forEachCurrent((store) => store.retryFailedRead()),
    dispose: () => bySlot.forEach((stores) => stores.forEach((store) => store.dispose())),
  };
}
