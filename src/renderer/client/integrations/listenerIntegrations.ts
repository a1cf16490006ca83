import type { MethodArgs } from '../../../contracts/coordinator/methodTable.ts';
import type { Handle } from '../../../foundation/clock.ts';
import { codeHostOfState, isCodeHost } from '../../../foundation/model/connectors/codeHosts.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import type { Resource } from '../../../foundation/resources/resource.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import type { ActivitySource } from '../../../foundation/timing/activity.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import { choice, nonEmptyText } from '../../../foundation/validate/namedValidators.ts';
import { rpcObject } from '../../../foundation/validate/rpcValidator.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createHostResource } from '../reads/hostReads.ts';
import { createWatchedPoll } from '../reads/watchedPoll.ts';
import { openWindowChannel } from '../transport/windowChannel.ts';
import { createCodeHostSignIns } from './codeHostSignIns.ts';
import { createConnectionObservation } from './connectionObservation.ts';
import { createSlackUnlinkSettle } from './slackUnlinkSettle.ts';

const POLL_MS = 5000;
/** As for the sign-ins of other connectors. */
const SIGN_IN_WAIT_MS = 2 * 60_000;

export interface ListenerIntegrationsDeps
  extends Pick<ModuleDeps, 'desktop' | 'source' | 'clock' | 'reports' | 'session' | 'registry'> {
  activity: ActivitySource;
  onConnectionChanged?(platform: string): void;
}

type CodeHostAnswer = MethodArgs<'completeGithubConnect'> & { error?: string | undefined };

/** `not-ours`: this account began no such sign-in here. */
export type CodeHostOutcome = 'connected' | 'not-ours' | SignInProblem;
/** Why the last sign-in has connected nothing. */
export type SignInProblem = 'waits-for-owner' | 'refused' | 'failed';

/** `waiting`: it goes on in the browser. `timedOut`: nobody has finished it there, though they still can. */
export type CodeHostSignIn = 'waiting' | 'timedOut' | SignInProblem;

const endedSignIn = rpcObject({
  accountSlot: nonEmptyText,
  state: nonEmptyText,
  outcome: choice('connected', 'waits-for-owner', 'refused', 'failed'),
});

/** The workspace apps that Bots listen on, and the user's own Slack workspaces. Connecting happens in the browser. */
export function createListenerIntegrationsStore(deps: ListenerIntegrationsDeps) {
  const { desktop, source, clock, session, activity, onConnectionChanged } = deps;
  const read = <T>(operation: string, readOnce: () => Promise<T>) =>
    createHostResource<T>(deps, {
      domain: 'listeners',
      operation,
      read: readOnce,
      quietRevalidation: { isSameValue: structuralEquals },
    });
  const polled = <T>(name: string, resource: Resource<T>) =>
    createWatchedPoll(resource, createPollingPolicy({ name, intervalMs: POLL_MS, clock }), activity);

  const connections = createConnectionObservation();
  const unlinks = createSlackUnlinkSettle({ clock, onRelinked: () => void platforms.refresh() });
  const listed = read('getListenerIntegrations', () => source.getListenerIntegrations({}));
  const platforms = polled('listener-integrations', listed);
  const slackLink = polled(
    'slack-link',
    read('isSlackLinked', () => desktop.isSlackLinked()),
  );
  const slackWorkspaces = polled(
    'slack-workspaces',
    read('listSlackLinkedWorkspaces', async () => unlinks.settle(await desktop.listSlackLinkedWorkspaces())),
  );
  const stopObserving = listed.onSettle((state) => {
    if (state.status !== 'ready') return;
    for (const platform of connections.observe(state.value)) {
      // How the sign-in stood before says nothing any more.
      noteSignIn(platform, null);
      onConnectionChanged?.(platform);
    }
  });
  const refreshAll = () => Promise.all([platforms, slackLink, slackWorkspaces].map((each) => each.refresh()));
  const codeHostSignIns = createCodeHostSignIns(deps);
  const signIns = createCell<ReadonlyMap<string, CodeHostSignIn>>(new Map(), { name: 'code-host-sign-ins' });
  const signInWait = createDelayPolicy({ name: 'code-host-sign-in', delayMs: SIGN_IN_WAIT_MS, clock });
  const waits = new Map<string, Handle>();
  const noteSignIn = (platform: string, signIn: CodeHostSignIn | null) => {
    waits.get(platform)?.dispose();
    waits.delete(platform);
    if (signIn === 'waiting')
      waits.set(
        platform,
        signInWait.arm(() => noteSignIn(platform, 'timedOut')),
      );
    signIns.update((all) => {
      const others = [...all].filter(([other]) => other !== platform);
      return new Map(signIn ? [...others, [platform, signIn]] : others);
    });
  };
  const forgetSignIns = () => {
    for (const wait of waits.values()) wait.dispose();
    waits.clear();
    signIns.set(new Map());
  };
  const noteEnded = (state: string, outcome: 'connected' | SignInProblem) => {
    const platform = codeHostOfState(state);
    if (!platform) return;
    noteSignIn(platform, outcome === 'connected' ? null : outcome);
    connections.stepSignIn(platform, { kind: outcome === 'connected' ? outcome : 'ended', state });
    void refreshAll();
  };
  // The link comes to the main window, while a chat in a window of its own may wait for it.
  const windows = openWindowChannel('ended-sign-ins', endedSignIn, ({ accountSlot, state, outcome }) => {
    if (accountSlot === session.accountSlot.get()) noteEnded(state, outcome);
  });
  let attempts = 0;

  /** Opens the link, unless another account has come meanwhile. */
  async function signIn(platform: string, mint: () => Promise<{ url: string; state?: string }>) {
    const attempt = ++attempts;
    const account = session.accountScope();
    connections.stepSignIn(platform, { kind: 'click', attempt });
    noteSignIn(platform, null);
    try {
      const { url, state = url } = await mint();
      if (account.aborted) return;
      connections.stepSignIn(platform, { kind: 'minted', attempt, state });
      await codeHostSignIns.note(state);
      if (account.aborted) return;
      // Nobody tells how a sign-in to another platform ends.
      if (isCodeHost(platform)) noteSignIn(platform, 'waiting');
      await desktop.openExternal({ url });
      connections.stepSignIn(platform, { kind: 'opened', attempt });
    } catch (error) {
      if (!account.aborted) noteSignIn(platform, null);
      connections.stepSignIn(platform, { kind: 'failed', attempt });
      throw error;
    }
  }

  return {
    ...combineLifecycles(
      platforms,
      slackLink,
      slackWorkspaces,
      connections,
      unlinks,
      stopObserving,
      windows,
      { reset: forgetSignIns, dispose: forgetSignIns },
    ),
    /** Sign-ins to code hosts, by platform. */
    signIns,
    snapshots: platforms.snapshots,
    load: platforms.load,
    refresh: platforms.refresh,
    slackLink,
    slackWorkspaces,
    connectionRevisions: connections.snapshots,
    isConnectObservable: connections.isConnectObservable,
    connectPlatform: (platform: string, options?: { forceOauth: boolean }) =>
      signIn(platform, () => source.getListenerConnectUrl({ platform, ...options })),
    /** Ends a sign-in to a code host with what its link has brought back. */
    async completeCodeHostSignIn({ state, error, ...answer }: CodeHostAnswer): Promise<CodeHostOutcome> {
      const account = session.accountScope();
      const accountSlot = session.accountSlot.get();
      if (!accountSlot || !(await codeHostSignIns.take(state)) || account.aborted) return 'not-ours';
      const end = (outcome: Exclude<CodeHostOutcome, 'not-ours'>) => {
        if (account.aborted) return outcome;
        noteEnded(state, outcome);
        windows.tell({ accountSlot, state, outcome });
        return outcome;
      };
      if (error !== undefined) return end('refused');
      try {
        const { isConnected } = await source.completeGithubConnect({ state, ...answer });
        return end(isConnected ? 'connected' : 'waits-for-owner');
      } catch (failure) {
        end('failed');
        throw failure;
      }
    },
    async disconnectPlatform(platform: string) {
      if (isCodeHost(platform)) await desktop.disconnectScmConnection({ platform });
      else await source.disconnectListenerPlatform({ platform });
      if (platform === 'slack') unlinks.noteAllUnlinked();
      connections.noteDisconnected(platform);
      noteSignIn(platform, null);
      onConnectionChanged?.(platform);
      await refreshAll();
    },
    linkSlackWorkspace: () => signIn('slack', () => desktop.getSlackLinkUrl()),
    async unlinkSlackWorkspace(slackTeamId: string) {
      const link = shownValue(slackWorkspaces.snapshots.get())?.workspaces.find(
        (each) => each.slackTeamId === slackTeamId,
      );
      await desktop.unlinkSlackWorkspace({ slackTeamId });
      unlinks.noteUnlinked(slackTeamId, link?.linkedAt);
      await refreshAll();
    },
    reconnectSlackWorkspace: (slackTeamId: string) =>
      signIn('slack', () => desktop.getSlackReconnectUrl({ slackTeamId })),
  };
}
