import type { ComputerUpgradeSchedule } from '../../../contracts/host/computerUpgrade.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import type { PollingRun } from '../../../foundation/timing/pollingRun.ts';
import { createHostResource, type HostReadDeps } from '../reads/hostReads.ts';

export interface UpgradeScheduleValue {
  schedule: ComputerUpgradeSchedule | null;
}
export type UpgradePlan = ArgsOf<'scheduleComputerUpgrade'>;

export interface ComputerUpgradeScheduleStore {
  snapshots: CellView<ReadState<UpgradeScheduleValue>>;
  /** Scheduled updates exist only while it is true. */
  enabled: CellView<boolean>;
  schedule(plan: UpgradePlan): Promise<void>;
  reschedule(plan: UpgradePlan): Promise<void>;
  cancel(): Promise<void>;
  /** Puts away a failed or missed update. */
  dismissTerminal(): Promise<void>;
  shouldAcknowledgeTerminalOnUpdate(): boolean;
  refresh(): Promise<void>;
  setEnabled(isEnabled: boolean): void;
  connect(): void;
  noteReconnect(): void;
  noteWindowFocus(): void;
  reset(): void;
  dispose(): void;
}

const POLL_MS = 30_000;
/** The backend moves these on by itself. */
const POLLED: readonly (ComputerUpgradeSchedule['state'] | undefined)[] = ['scheduled', 'claimed', 'running'];

export function createComputerUpgradeScheduleStore(deps: HostReadDeps): ComputerUpgradeScheduleStore {
  const { desktop, clock } = deps;
  const resource = createHostResource<UpgradeScheduleValue>(deps, {
    domain: 'computer',
    operation: 'getComputerUpgradeSchedule',
    read: () => desktop.getComputerUpgradeSchedule(),
  });
  const enabled = createCell(false, { name: 'upgrade-schedule-enabled' });
  const polling = createPollingPolicy({
    name: 'upgrade-schedule',
    intervalMs: POLL_MS,
    leading: false,
    clock,
  });
  let isConnected = false;
  let poll: PollingRun | null = null;

  const state = () => shownValue(resource.snapshots.get())?.schedule?.state;
  const isActive = () => !resource.isReleased && enabled.get() && isConnected;
  const decidePolling = () => {
    if (!isActive() || !POLLED.includes(state())) {
      poll?.dispose();
      poll = null;
    } else if (!poll) {
      const run = (poll = polling.start(refresh));
      void run.stopped.then(() => {
        if (poll === run) poll = null;
      });
    }
  };
  const refresh = async () => {
    if (isActive()) await resource.refresh();
    decidePolling();
  };
  const write = async (work: () => Promise<UpgradeScheduleValue>) => {
    if (!enabled.get()) throw new Error('Scheduled computer updates are disabled');
    await resource.write(work);
    await refresh();
  };
  const setEnabled = (isEnabled: boolean) => {
    if (resource.isReleased || isEnabled === enabled.get()) return;
    enabled.set(isEnabled);
    if (!isEnabled) resource.reset();
    void refresh();
  };

  return {
    snapshots: resource.snapshots,
    enabled,
    schedule: (plan) => write(() => desktop.scheduleComputerUpgrade(plan)),
    reschedule: (plan) => write(() => desktop.rescheduleComputerUpgrade(plan)),
    cancel: () => write(() => desktop.cancelComputerUpgrade({ dismissTerminalOutcome: false })),
    dismissTerminal: () => write(() => desktop.cancelComputerUpgrade({ dismissTerminalOutcome: true })),
    shouldAcknowledgeTerminalOnUpdate: () => enabled.get() && (state() === 'failed' || state() === 'missed'),
    refresh,
    setEnabled,
    connect() {
      isConnected = true;
      void refresh();
    },
    noteReconnect: () => void refresh(),
    noteWindowFocus: () => void refresh(),
    reset() {
      isConnected = false;
      setEnabled(false);
    },
    dispose() {
      resource.dispose();
      decidePolling();
    },
  };
}
