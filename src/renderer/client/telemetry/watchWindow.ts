import { parentOfSession } from '../../../foundation/model/bots/sessionIds.ts';
import type { CellView } from '../../../foundation/resources/cell.ts';
import { installPolicyStopReporter } from '../../../foundation/timing/stopReport.ts';
import { afterNextPaint } from '../../platform/timing/afterNextPaint.ts';
import type { Client } from '../client.ts';
import { accountSlotOf } from '../account/auth.ts';
import { boxAccessOf, isAccessRefused } from '../box/boxAccess.ts';
import { reachOf } from '../box/reach.ts';
import { isServerHosted } from '../roster/agentRow.ts';
import { addressedSessionId, agentSessionIdOf } from '../transcript/viewedSession.ts';
import { installCrashClient, tagPageFailures } from './crashClient.ts';
import { createBoxAccessReports } from './boxAccessReports.ts';
import { createOpenThreadTiming } from './openThreadTiming.ts';
import { noOutage, outageLoadStateOf, stepRosterOutage } from './rosterOutage.ts';
import { createSignInGateReports } from './signInGate.ts';
import { createVisitMetrics } from './visitMetrics.ts';

/** Reports how the window fares: what fails in it, how conversations open, and whether the Bots can be reached. */
export function watchWindow(client: Client): void {
  tagPageFailures('window', client.desktop.popoutAgentId === null ? 'main' : 'popout');
  installCrashClient(client.reports);
  installPolicyStopReporter((stop) =>
    client.reports.reportClientFailure({ kind: 'policy_stopped', ...stop }),
  );
  followConversations(client);
  followCreations(client);
  // A chat's own window is opened from one that reports the rest.
  if (client.desktop.popoutAgentId !== null) return;
  followRoster(client);
  followStart(client);
}

function followStart({ reports, clock, auth, firstRun, boot }: Client) {
  const note = createSignInGateReports({ report: reports.reportSigninGate, clock });
  const look = () => {
    const slot = accountSlotOf(auth.snapshots.get());
    note({
      isSignedIn: slot === undefined ? null : slot !== null,
      phase: firstRun.snapshots.get(),
      boot: boot.get().status,
    });
  };
  for (const store of [auth.snapshots, firstRun.snapshots, boot]) store.subscribe(look);
  look();
}

function followConversations({
  reports,
  clock,
  selection,
  roster,
  transcript,
  olderPageReads,
  boxHostPhase,
  experiments,
  desktop,
}: Client) {
  /** A link can give any text as a Bot's id. */
  const isListed = (agentId: string) => roster.agentNow(agentId) !== undefined;
  const timing = createOpenThreadTiming({ emit: reports.reportAgentLoad, clock });
  const visits = createVisitMetrics({
    clock,
    hasOlderHistory: ({ agentId, sessionId }) =>
      transcript.snapshotsFor(agentId, { sessionId }).get().hasOlder,
    harnessOf: (agentId) => (isServerHosted(roster.agentNow(agentId)) ? 'temporal' : 'box'),
    report: (visit) => isListed(visit.agentId) && reports.reportTranscriptHistoryDepth(visit),
  });
  olderPageReads.add(visits.noteOlderPage);

  let before = selection.snapshots.get();
  let flight: number | null = null;
  let lastNamed: string | null = null;
  const noteOpened = async (agentId: string) => {
    if (flight === null) return;
    const ended = flight;
    flight = null;
    if ((await selection.waitForReady(agentId)) === 'failed') return timing.markFailed(agentId, ended);
    timing.markOpenRpcEnd(agentId, ended);
    afterNextPaint(() => timing.markInteractive(agentId));
  };
  const follow = () => {
    const now = selection.snapshots.get();
    const { currentAgentId: agentId, currentSessionId: sessionId, isLoadPending } = now;
    const { currentAgentId: lastId } = before;
    before = now;
    // The session whose pages are read: a user of a teammate's Bot has one of their own.
    const viewed = agentId === null ? '' : addressedSessionId({ experiments, roster, selection }, agentId);
    // The threads of a conversation share its history.
    visits.follow(agentId === null ? null : { agentId, sessionId: parentOfSession(viewed) });
    const named = agentId !== null && isListed(agentId) ? agentId : null;
    if (named !== lastNamed) desktop.noteSentryConversation({ agentId: named }).catch(() => {});
    lastNamed = named;
    if (agentId === null) return timing.reset();
    if (!isLoadPending) return void noteOpened(agentId);
    if (lastId === null || agentId === lastId) return;
    const row = roster.agentNow(agentId);
    const own = agentSessionIdOf(row);
    const shown = transcript.conversationFor(agentId, { sessionId: viewed }).get();
    const cold = shown.loadState !== 'ready';
    const isMainChat = sessionId === '' || sessionId === own;
    const hasNewest = !row?.lastMessageId || shown.entries.some(({ id }) => id === row.lastMessageId);
    timing.beginLoad(agentId, {
      cold,
      stale: !cold && isMainChat && !hasNewest,
      session: sessionId === '' ? 'default' : sessionId === own ? 'viewer' : 'other',
      boxState: boxHostPhase.snapshots.get(),
      expectsRpc: true,
    });
    flight = timing.markOpenRpcStart(agentId);
  };
  selection.snapshots.subscribe(follow);
  follow();
  // What was read until now is told before the page goes. Some pages come back.
  addEventListener('pagehide', visits.flush);
}

function followRoster(client: Client) {
  const { reports, clock, roster, accountSlot, connection, boxHostPhase } = client;
  const { isBoxWaking, isLineSettling, computerRebuild } = client;
  let state = noOutage;
  let isReached = false;
  let retries = roster.retryCount();
  const access = createBoxAccessReports({ report: reports.reportAccessBlocked, clock });
  const look = () => {
    const { loadState, isBoxFetching, boxFailure, failure, hasCompleteRoster } = roster.snapshots.get();
    const reach = reachOf('box', connection.snapshots.get(), boxHostPhase.snapshots.get());
    const asked = roster.retryCount();
    // No event says that the box is still within reach, so it counts as reached until now.
    if (isReached) state = { ...state, lastReachedAtMs: clock.now() };
    const step = stepRosterOutage(state, {
      loadState: outageLoadStateOf({
        listState: loadState,
        reach,
        hasBeenReached: state.lastReachedAtMs !== null,
        isPassing:
          isLineSettling.box.get() ||
          isBoxWaking.get() ||
          computerRebuild.lockSnapshots.get().isLocked ||
          isAccessRefused(boxAccessOf(boxFailure)),
      }),
      isRetrying: isBoxFetching,
      errorClass: ((boxFailure ?? failure)?.code ?? reach).replaceAll(/\W/g, '_').slice(0, 64),
      hasAskedForRetry: asked !== retries,
      nowMs: clock.now(),
    });
    retries = asked;
    state = step.state;
    isReached = reach === 'reachable';
    for (const event of step.events) reports.reportAgentsUnreachable(event);
    if (step.action) reports.reportRecoveryAction(step.action);
    access.look({ failure: boxFailure, hasAnswered: hasCompleteRoster && !boxFailure });
  };
  const followed: readonly CellView<unknown>[] = [
    roster.snapshots,
    connection.snapshots,
    boxHostPhase.snapshots,
    isBoxWaking,
    isLineSettling.box,
    computerRebuild.lockSnapshots,
  ];
  for (const store of followed) store.subscribe(look);
  accountSlot.subscribe(() => {
    state = noOutage;
    isReached = false;
    retries = roster.retryCount();
    access.reset();
  });
  look();
}

function followCreations({ reports, launcher }: Client) {
  let { creation: before } = launcher.snapshots.get();
  launcher.snapshots.subscribe(() => {
    const last = before;
    const { creation } = launcher.snapshots.get();
    before = creation;
    // A `plugin-auth` Bot is made for a connector, and isn't the user's.
    if (!creation || creation.kind === 'plugin-auth') return;
    const { kind, outcome } = creation;
    const about = { entrypoint: 'chooser', kind } as const;
    if (!outcome && (!last || last.outcome)) reports.reportBotCreate({ action: 'create_started', ...about });
    if (outcome === 'failed' && last?.outcome !== 'failed')
      reports.reportBotCreate({ action: 'create_failed', ...about });
  });
}
