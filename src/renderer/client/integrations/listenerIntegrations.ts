import { shownValue } from '../../../foundation/resources/readState.ts';
import type { Resource } from '../../../foundation/resources/resource.ts';
import { structuralEquals } from '../../../foundation/resources/structuralEquals.ts';
import type { ActivitySource } from '../../../foundation/timing/activity.ts';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import { createHostResource } from '../reads/hostReads.ts';
import { createWatchedPoll } from '../reads/watchedPoll.ts';
import { createConnectionObservation } from './connectionObservation.ts';
import { createSlackUnlinkSettle } from './slackUnlinkSettle.ts';

const POLL_MS = 5000;

export interface ListenerIntegrationsDeps
  extends Pick<ModuleDeps, 'desktop' | 'source' | 'clock' | 'reports' | 'session'> {
  activity: ActivitySource;
  onConnectionChanged?(platform: string): void;
}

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
    if (state.status === 'ready')
      for (const platform of connections.observe(state.value)) onConnectionChanged?.(platform);
  });
  const refreshAll = () => Promise.all([platforms, slackLink, slackWorkspaces].map((each) => each.refresh()));
  let attempts = 0;

  /** Opens the link, unless another account has come meanwhile. */
  async function signIn(platform: string, mint: () => Promise<{ url: string; state?: string }>) {
    const attempt = ++attempts;
    const account = session.accountScope();
    connections.stepSignIn(platform, { kind: 'click', attempt });
    try {
      const { url, state = url } = await mint();
      if (account.aborted) return;
      connections.stepSignIn(platform, { kind: 'minted', attempt, state });
      await desktop.openExternal({ url });
      connections.stepSignIn(platform, { kind: 'opened', attempt });
    } catch (error) {
      connections.stepSignIn(platform, { kind: 'failed', attempt });
      throw error;
    }
  }

  return {
    ...combineLifecycles(platforms, slackLink, slackWorkspaces, connections, unlinks, stopObserving),
    snapshots: platforms.snapshots,
    load: platforms.load,
    refresh: platforms.refresh,
    slackLink,
    slackWorkspaces,
    connectionRevisions: connections.snapshots,
    isConnectObservable: connections.isConnectObservable,
    connectPlatform: (platform: string, options?: { forceOauth: boolean }) =>
      signIn(platform, () => source.getListenerConnectUrl({ platform, ...options })),
    // LATER(listeners): the links that come back from a sign-in end here.
    noteSignInReturned(platform: string, outcome: { kind: 'ended' | 'connected'; state: string }) {
      connections.stepSignIn(platform, outcome);
      void refreshAll();
    },
    async disconnectPlatform(platform: string) {
      const account = session.accountScope();
      await source.disconnectListenerPlatform({ platform });
      if (account.aborted) return;
      if (platform === 'slack') unlinks.noteAllUnlinked();
      connections.noteDisconnected(platform);
      onConnectionChanged?.(platform);
      await refreshAll();
    },
    async unlinkSlackWorkspace(slackTeamId: string) {
      const account = session.accountScope();
      const link = shownValue(slackWorkspaces.snapshots.get())?.workspaces.find(
        (each) => each.slackTeamId === slackTeamId,
      );
      await desktop.unlinkSlackWorkspace({ slackTeamId });
      if (account.aborted) return;
      unlinks.noteUnlinked(slackTeamId, link?.linkedAt);
      await refreshAll();
    },
    reconnectSlackWorkspace: (slackTeamId: string) =>
      signIn('slack', () => desktop.getSlackReconnectUrl({ slackTeamId })),
  };
}
