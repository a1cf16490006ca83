import type { AgentIdentity } from '../../contracts/coordinator/agentStatus.ts';
import type { CoordinatorReport } from '../../contracts/coordinator/control.ts';
import type { CoordinatorLegs } from '../../contracts/coordinator/methodTable.ts';
import { NOTIFICATION_DECISION_EVENT } from '../../contracts/host/telemetry/events/desktop.ts';
import type { System } from '../../desktop-runtime/contract/system.ts';
import { boundedTelemetryToken as token } from '../../foundation/log/telemetryValues.ts';
import { createPollingPolicy } from '../../foundation/timing/polling.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import type { BackendAccess, FeatureGates } from '../accounts/backend/backendAccess.ts';
import { createActivityLease } from '../desktop/presence/activityLease.ts';
import type { DesktopIdleMonitor } from '../desktop/presence/idleMonitor.ts';
import type { ChatWindows } from '../desktop/windows/chatWindows.ts';
import type { Telemetry } from '../telemetry/telemetry.ts';
import { createAgentNotificationCenter } from './notificationCenter.ts';
import { createNotificationClient } from './notificationClient.ts';
import type { PermissionReading } from './permissionReading.ts';
import { createPermissionTracker } from './permissionReports.ts';

export interface AccountNotificationsDeps {
  core: Pick<HostCore, 'runtime' | 'clock' | 'settings' | 'texts'>;
  /** Good for this account only. */
  access: BackendAccess;
  gates: Pick<FeatureGates, 'checkFeatureGate'>;
  telemetry: Telemetry;
  idle: DesktopIdleMonitor;
  chats: Omit<ChatWindows, 'open'>;
  notices: System['notice'];
  coordinator: Pick<CoordinatorLegs, 'getAgentTasks'>;
  readPermission(): Promise<PermissionReading>;
  readServerAgents(
    access: BackendAccess,
    options: { isOutdated: boolean },
  ): Promise<readonly AgentIdentity[]>;
}

export interface AccountNotifications {
  takeReport(report: CoordinatorReport): void;
  noteSettingsChanged(): void;
  /** Tells the backend to send notifications elsewhere. */
  release(): Promise<void>;
  dispose(): void;
}

const LEASE_POLL_MS = 10_000;

/** The notifications of one account, from its sign-in until another takes its place. */
export function startAccountNotifications(deps: AccountNotificationsDeps): AccountNotifications {
  const { core, access, gates, telemetry, idle, chats, readPermission } = deps;
  const { clock, settings, texts } = core;
  const client = createNotificationClient(access, core.runtime.facts.platform);
  const feeds = { box: false, server: false };
  const feedLive = () => feeds.box || feeds.server;
  let bannersAllowed = true;

  const lease = createActivityLease({
    isActive: () =>
      feedLive() &&
      bannersAllowed &&
      settings.getDesktopNotificationPreferences().isEnabled &&
      !idle.isLocked() &&
      !idle.isIdle(),
    async refreshInputs() {
      const reading = await readPermission();
      bannersAllowed = reading.kind !== 'known' || reading.osPermission !== 'denied';
    },
    send: client.reportActivity,
    clock,
  });
  const tick = () => void lease.tick();
  const permission = createPermissionTracker({
    read: readPermission,
    send: client.reportPermission,
    telemetry,
    clock,
  });
  const center = createAgentNotificationCenter({
    focus() {
      const { agentId = null, taskId = null, isMainChatBeside = false } = chats.onScreen() ?? {};
      return {
        onScreenAgentId: agentId,
        onScreenTaskId: taskId,
        isMainChatBeside,
        offersThreads: gates.checkFeatureGate('tamb_tasks', { disableExposureLog: true }),
        routesToDesktop: lease.routesToDesktop(),
      };
    },
    readServerRoster: (options) => deps.readServerAgents(access, options),
    // By way of the coordinator, which asks where the Bot lives.
    async readAgentTasks(agentId, signal) {
      const { tasks, automationTasks } = await deps.coordinator.getAgentTasks({ agentId }, { signal });
      return new Map([...tasks, ...automationTasks].map((task) => [task.id, !task.unreadEntryId]));
    },
    makeNotice: deps.notices.make,
    getPreferences: settings.getDesktopNotificationPreferences,
    playSound: chats.playChime,
    openAgent: ({ agentId, taskId }) => chats.openFromNotice(agentId, taskId),
    reportDecision: ({ kind, outcome }) =>
      telemetry.record(NOTIFICATION_DECISION_EVENT, 'info', {
        kind: token(kind),
        outcome: token(outcome),
        source: token('server'),
      }),
    texts,
    clock,
  });

  const noteFeed = (feed: keyof typeof feeds, isLive: boolean) => {
    feeds[feed] = isLive;
    tick();
  };
  const polling = createPollingPolicy({
    name: 'tamb-desktop-activity',
    intervalMs: LEASE_POLL_MS,
    clock,
  }).start(lease.tick);
  const stops = [idle.onChange(tick), chats.onFocused(permission.refreshOnFocus)];
  void permission.refresh();

  return {
    takeReport(report) {
      switch (report.kind) {
        case 'agent-status':
          return center.takeFrame(report.frame);
        case 'agents-listed':
          return center.takeBoxRoster(report);
        case 'server-roster-changed':
          return center.noteServerRosterChanged();
        case 'server-feed':
          return noteFeed('server', report.isLive);
        case 'stream-connected':
        case 'stream-down':
          return noteFeed('box', report.kind === 'stream-connected');
        default:
      }
    },
    noteSettingsChanged() {
      tick();
      void permission.refresh();
    },
    release: lease.release,
    dispose() {
      polling.dispose();
      for (const stop of stops) stop();
      lease.dispose();
      permission.dispose();
      center.reset();
    },
  };
}
