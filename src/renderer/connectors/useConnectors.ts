import { useMemo, useSyncExternalStore } from 'react';
import type { ArgsOf } from '../../contracts/host/mainEdge.ts';
import type { CellView } from '../../foundation/resources/cell.ts';
import { useAction } from '../client/actions/useAction.ts';
import { botServersKey, type McpStore } from '../client/integrations/mcp/mcpStore.ts';
import type { SuiteNote } from '../client/integrations/mcp/suiteTracker.ts';
import { useKeyedStoreRead } from '../client/reads/useStoreRead.ts';
import { useMainSessionId } from '../client/selection/useViewedSessionId.ts';
import { useClient } from '../client/useClient.tsx';
import { text } from './messages.ts';

const botServersRead = { name: 'mcp-bot-servers', copy: text.botServersFailed };

/**
 * The servers that a Bot may use in one of its conversations, by default in the user's own one. Without a Bot, nothing
 * is read.
 */
export function useOrvoBotAgentServers(agentId: string | null, sessionId?: string) {
  const { mcp } = useClient();
  const ownSessionId = useMainSessionId(agentId);
  const store = useMemo(
    () => ({ snapshotsFor: mcp.orvoBotAgentServersSnapshotsFor, refresh: mcp.refreshOrvoBotAgentServers }),
    [mcp],
  );
  return useKeyedStoreRead(
    botServersRead,
    agentId && botServersKey(agentId, sessionId ?? ownSessionId),
    store,
  );
}

/** For those who sign in to several connectors of one maker at once. */
export function useConnectorSuiteSignIn() {
  const { mcp } = useClient();
  return useMemo(
    () => ({
      noteStarted: (note: SuiteNote) => mcp.noteConnectorSuiteSignIn(note, 'started'),
      noteConnected: (note: SuiteNote) => mcp.noteConnectorSuiteSignIn(note, 'connected'),
      cancelSignIn: mcp.cancelAuthentication,
      dismissOutcome: mcp.dismissConnectorSuiteOutcome,
      hostToastInSheet: mcp.claimConnectorSuiteSheetHost,
    }),
    [mcp],
  );
}

/** Logos as data addresses, or empty where there is none. Null until all of them have settled. */
export function usePluginLogos(urls: readonly string[]): readonly string[] | null {
  const { mcp } = useClient();
  // Addresses hold no line break, so the list can be compared as one text.
  const joined = urls.join('\n');
  const logos = useMemo(() => logosOf(mcp, joined === '' ? [] : joined.split('\n')), [mcp, joined]);
  const settled = useSyncExternalStore(logos.subscribe, logos.get);
  return useMemo(() => (settled === null ? null : settled === '' ? [''] : settled.split('\n')), [settled]);
}

function logosOf(
  mcp: Pick<McpStore, 'pluginLogoSnapshotsFor'>,
  urls: readonly string[],
): CellView<string | null> {
  const cells = urls.map(mcp.pluginLogoSnapshotsFor);
  return {
    get() {
      const states = cells.map((cell) => cell.get());
      if (states.some(({ status }) => status === 'loading')) return null;
      return states.map((state) => (state.status === 'ready' ? (state.value ?? '') : '')).join('\n');
    },
    subscribe(listener) {
      const stops = cells.map((cell) => cell.subscribe(listener));
      return () => stops.forEach((stop) => stop());
    },
  };
}

/** Which connectors a Bot may also use in shared spaces. */
export function useSharedSpaceAllowlistUpdate() {
  const { desktop } = useClient();
  const { dispatch, isPending, failure } = useAction(
    (change: ArgsOf<'updateOrvoBotConnectorSharedSpaceAllowlist'>) =>
      desktop.updateOrvoBotConnectorSharedSpaceAllowlist(change),
  );
  return { update: dispatch, isPending, failure };
}
