import { useEffect, useRef, useState } from 'react';
import type {
  AuthCompletion,
  EffectivePlugin,
  McpListingState,
  McpServerSummary,
  RemoveServerOutcome,
} from '../../../../contracts/host/connectors.ts';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import type { SlackThreadRef } from '../../../../foundation/model/connectors/slackThread.ts';
import { withMember } from '../../../../foundation/withMember.ts';
import {
  accountKeyOf,
  connectorKeyOf,
  rowOfAccount,
} from '../../../client/integrations/mcp/connectorKeys.ts';
import { useAlert } from '../../../client/notices/useAlert.ts';
import { useToastOnceClosed } from '../../../client/notices/useToastOnceClosed.ts';
import { useClient } from '../../../client/useClient.tsx';
import { captureError, reportOutcome } from '../../../platform/errorReports.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import type { CatalogEntry } from '../../catalog/catalogEntry.ts';
import {
  awaitServerSettled,
  catalogRowInstallState,
  nextSignInAction,
  serversByName,
} from '../../catalog/installState.ts';
import { accountLabelOf } from '../../chat-card/accountPills.ts';
import type { AccountActions } from '../../plugin-detail/pluginDetailProps.ts';
import { reportedConnectorOf } from '../../reportedConnector.ts';
import { text } from './messages.ts';
import { needsSetup, type RawSetupValues, setupValuesOf } from '../../plugin-setup/setupValues.ts';
import { type ConnectOptions, useConnectServerAccount } from './connectAccount.ts';
import {
  addServersNoticeOf,
  authNoticeOf,
  failureNoticeOf,
  type MarketplaceNotice,
  noticeAfter,
} from './notices.ts';
import { useUnpublishPlugin } from './useUnpublishPlugin.ts';

/** Where in the marketplace something was asked for. */
export type Origin = Pick<ConnectOptions, 'entryPoint' | 'slackThread'>;

export interface SetupForm {
  entry: CatalogEntry;
  mode: 'install' | 'edit';
  /** The keys that have a value, which the app isn't told. */
  configuredKeys: readonly string[];
  origin: Origin;
}

export type Activity = 'adding' | 'removing';

export interface ActionDeps {
  servers: readonly McpServerSummary[];
  effectivePlugins: ReadonlyMap<string, EffectivePlugin>;
  /** The Bot that is open in the chat. */
  agentId: string | null;
  /** The subject of an open page has gone. */
  onGone(): void;
}

/** A user who has given up the sign-in needn't be told. */
function endNoticeOf(ended: AuthCompletion, say: Texts['say']): MarketplaceNotice | null {
  const { serverName: name } = ended;
  if (ended.outcome !== 'cancelled')
    return { kind: 'success', text: say(text.alreadyConnected, { name }), serverId: ended.serverId };
  if (ended.adminBlock) return { kind: 'error', text: say(text.adminBlocked, { name }) };
  return ended.failureDetail && !ended.isGivenUp ? { kind: 'error', text: ended.failureDetail } : null;
}

export type MarketplaceActions = ReturnType<typeof useMarketplaceActions>;

/** All actions of the marketplace. Each says how it went in the one notice, which the next action clears. */
export function useMarketplaceActions({ servers, effectivePlugins, agentId, onGone }: ActionDeps) {
  const texts = useTexts();
  const { say } = texts;
  const { mcp, connectorSignIns, accountNames, accountScope, workflows, listenerIntegrations, reports } =
    useClient();
  const { raise } = useAlert();
  const connectAccount = useConnectServerAccount();
  const [notice, setNotice] = useState<MarketplaceNotice | null>(null);
  const [activities, setActivities] = useState<ReadonlyMap<string, Activity>>(new Map());
  const [busyServerIds, setBusyServerIds] = useState<ReadonlySet<string>>(new Set());
  /** The sign-in in the browser that the notice is about. */
  const [signingIn, setSigningIn] = useState<{ serverId: string; accountKey: string; key: string } | null>(
    null,
  );
  const [setupForm, setSetupForm] = useState<SetupForm | null>(null);
  const shown = useRef<AbortController>(null);
  useEffect(() => {
    const controller = new AbortController();
    shown.current = controller;
    return () => controller.abort();
  }, []);

  const completions = useStore(mcp.authCompletions);
  const ended =
    signingIn &&
    completions.find(
      (one) => one.serverId === signingIn.serverId && accountKeyOf(one) === signingIn.accountKey,
    );
  if (ended) {
    setSigningIn(null);
    setNotice((now) => noticeAfter(now, endNoticeOf(ended, say)));
  }

  const signIns = useStore(connectorSignIns.snapshots);
  // By then, the row says what became of the sign-in.
  const isOver =
    notice?.kind === 'pending' && signingIn !== null && signIns.get(signingIn.key)?.status !== 'waiting';

  const toastOnceClosed = useToastOnceClosed();
  const show = (next: MarketplaceNotice, subject?: string) => {
    const isNamed = !subject || next.text.includes(subject);
    setNotice((now) => noticeAfter(now, isNamed ? next : { ...next, subject }));
    if (next.kind === 'error') toastOnceClosed(next.text, subject);
  };
  const dismissNotice = () => setNotice(null);
  const tell = (kind: MarketplaceNotice['kind'], words: string) => show({ kind, text: words });
  const tellFailure = (error: unknown, subject?: string) => {
    captureError(error, { area: 'marketplace', level: 'warning' });
    show(failureNoticeOf(texts, error), subject);
  };
  /** Marks a plugin or a server as busy until the action ends, whether it works or not. */
  async function during(
    { id, name }: { id: string; name: string },
    activity: Activity,
    action: () => Promise<unknown>,
  ): Promise<void> {
    setNotice(null);
    // The last outcome may name what is being removed.
    mcp.dismissConnectorSuiteOutcome();
    setActivities((all) => new Map(all).set(id, activity));
    try {
      await action();
    } catch (error) {
      tellFailure(error, name);
    } finally {
      setActivities((all) => new Map([...all].filter(([other]) => other !== id)));
    }
  }

  async function connectServerAccount(server: McpServerSummary, options: ConnectOptions): Promise<void> {
    setSigningIn(null);
    const noteBusy = (isBusy: boolean) =>
      setBusyServerIds((ids) => new Set(withMember(ids, server.id, isBusy)));
    noteBusy(true);
    try {
      const result = await connectAccount(server, options);
      // The privacy question has a dialog of its own.
      if (!result || result.status === 'privacy-mode-required') return;
      show({ ...authNoticeOf(texts, result), serverId: server.id }, server.name);
      if (result.status !== 'started') return;
      const accountKey = accountKeyOf(options);
      setSigningIn({ serverId: server.id, accountKey, key: connectorKeyOf({ ...server, accountKey }) });
    } catch (error) {
      tellFailure(error, server.name);
    } finally {
      noteBusy(false);
    }
  }

  const connectRow = (row: McpServerSummary, origin: Origin) =>
    connectServerAccount(row, { ...origin, accountKey: accountKeyOf(row) });

  async function signInServer(serverId: string, options: ConnectOptions): Promise<void> {
    const row =
      rowOfAccount({ servers: [...servers] }, serverId, accountKeyOf(options)) ??
      servers.find(({ id }) => id === serverId);
    if (!row) return;
    reports.reportClientFailure({
      kind: 'connector_auth_clicked',
      ...reportedConnectorOf({ name: row.name, serverId }),
      entryPoint: options.entryPoint,
    });
    setNotice(null);
    if (row.status === 'disabledByTeamAdminPolicy')
      return tell('error', say(text.adminBlocked, { name: row.name }));
    await connectServerAccount(row, options);
  }

  /** Connects what an entry brought, once its server is up. */
  async function connectAdded(entry: CatalogEntry, state: McpListingState, origin: Origin): Promise<void> {
    const name = entry.displayName;
    const next = nextSignInAction(entry, state.servers);
    if (next.kind === 'authenticate') return connectRow(next.server, origin);
    const added = state.servers.filter(({ pluginId }) => pluginId === entry.id);
    // A server has a row for each of its accounts.
    const names = (rows: readonly McpServerSummary[]) => new Map(rows.map((row) => [row.id, row.name]));
    const failed = [...names(added.filter(({ status }) => status === 'error')).values()];
    const notice = addServersNoticeOf(texts, name, { failed, added: names(added).size });
    show(
      added[0]
        ? { ...notice, serverId: added[0].id }
        : { kind: 'success', text: say(text.isInstalled, { name }) },
    );
    if (next.kind === 'none') return;
    const signal = AbortSignal.any([accountScope(), shown.current?.signal ?? AbortSignal.abort()]);
    const settled = await awaitServerSettled(mcp.serverSnapshots, next.server.id, signal);
    if (settled.kind === 'settled' && settled.server.status === 'needsAuth')
      await connectRow(settled.server, origin);
  }

  async function add(entry: CatalogEntry, origin: Origin): Promise<void> {
    const name = entry.displayName;
    const state = catalogRowInstallState(entry, servers, serversByName(servers), effectivePlugins);
    if (state.catalogBlocked) {
      mcp.blockedPlugins.reportConnectAttempt(entry.id);
      return tell('error', say(text.adminBlocked, { name }));
    }
    if (state.accountUnavailable) return tell('error', say(text.accountUnavailable, { name }));
    // Source control is there already, and only wants a sign-in.
    if (entry.builtinServerIdentifier !== undefined)
      return state.server && signInServer(state.server.id, origin);
    const plugin = effectivePlugins.get(entry.id);
    if (needsSetup(entry, plugin)) {
      setNotice(null);
      return setSetupForm({ entry, mode: 'install', configuredKeys: [], origin });
    }
    const bringsSkillsAlone = entry.connectors.length === 0;
    if (bringsSkillsAlone && agentId === null) return tell('error', say(text.needsBot, { name }));
    await during({ id: entry.id, name }, 'adding', async () => {
      const { hasTeamConfiguredVariables } = plugin ?? {};
      const listed = await mcp.installEntry({
        entryId: entry.id,
        ...(hasTeamConfiguredVariables && { hasTeamConfiguredVariables }),
      });
      if (bringsSkillsAlone) reportOutcome('plugin-skills', workflows.own.syncPluginSkills());
      await connectAdded(entry, listed, origin);
    });
  }

  /** Calls `onSaved` once the values are saved. If that fails, what was typed stays. */
  async function submitSetup(raw: RawSetupValues, onSaved: () => void): Promise<void> {
    if (!setupForm) return;
    const { entry, mode, origin } = setupForm;
    const values = setupValuesOf(entry.fields ?? [], raw, 'trimmed');
    // Another form may have been opened meanwhile.
    const closeForm = () => setSetupForm((now) => (now?.entry.id === entry.id ? null : now));
    await during({ id: entry.id, name: entry.displayName }, 'adding', async () => {
      if (mode === 'edit') {
        // A field that was left empty keeps its stored value.
        await mcp.updatePluginInstall({ pluginId: entry.id, values, mergeWithStored: true });
        onSaved();
        tell('success', say(text.setupSaved, { name: entry.displayName }));
        return closeForm();
      }
      const listed = await mcp.installEntry({ entryId: entry.id, values });
      onSaved();
      closeForm();
      await connectAdded(entry, listed, origin);
    });
  }

  /** For a server of the user's own. */
  const tellAdded = (name: string) =>
    show({ kind: 'success', text: say(text.isInstalled, { name }), serverName: name });

  const openSetup = (entry: CatalogEntry) => {
    setNotice(null);
    setSetupForm({
      entry,
      mode: effectivePlugins.has(entry.id) ? 'edit' : 'install',
      configuredKeys: effectivePlugins.get(entry.id)?.configuredVariableKeys ?? [],
      origin: { entryPoint: 'plugin_detail' },
    });
  };

  const tellRemoval = ({ removed }: RemoveServerOutcome, name: string) =>
    removed
      ? tell('success', say(text.isRemoved, { name }))
      : tell('error', say(text.isStillThere, { name }));
  /** What the user has written can't be added again by a press. */
  const mayRemove = async (rows: readonly McpServerSummary[], name: string): Promise<boolean> => {
    const isOwn = rows.some(({ pluginId, servedBy }) => pluginId === undefined && servedBy === undefined);
    if (!isOwn && !rows.some(({ customInstructions }) => customInstructions?.trim())) return true;
    return raise({
      kind: 'confirm',
      title: say(text.removeTitle, { name }),
      description: say(isOwn ? text.removeOwnServer : text.removeInstructions),
      confirmLabel: say(text.remove),
      cancelLabel: say(text.cancel),
      destructive: true,
    });
  };
  const uninstall = async (server: McpServerSummary) => {
    const { id, name, pluginId } = server;
    // The whole plugin goes with it.
    const others = pluginId === undefined ? [] : servers.filter((row) => row.pluginId === pluginId);
    if (!(await mayRemove([server, ...others], name))) return;
    await during({ id: pluginId ?? id, name }, 'removing', async () => {
      const outcome = await mcp.remove(id);
      tellRemoval(outcome, name);
      if (outcome.removed) onGone();
    });
  };
  const uninstallPlugin = async ({ id, displayName: name }: CatalogEntry) => {
    const rows = servers.filter(({ pluginId }) => pluginId === id);
    if (!(await mayRemove(rows, name))) return;
    await during({ id, name }, 'removing', async () => tellRemoval(await mcp.uninstallPlugin(id), name));
  };

  async function removeServerAccount(serverId: string, accountKey: string): Promise<void> {
    const row = rowOfAccount({ servers: [...servers] }, serverId, accountKey);
    await during({ id: serverId, name: row?.name ?? '' }, 'removing', async () => {
      const codeHost = row?.mivrenScmProvider;
      if (codeHost) await listenerIntegrations.disconnectPlatform(codeHost);
      else await mcp.removeAccount({ serverId, accountKey });
      if (!row) return;
      const isOnlyOne = row.servedBy === 'orvo' || row.singleAccount || codeHost;
      tell(
        'success',
        isOnlyOne
          ? say(text.disconnected, { name: row.name })
          : say(text.accountRemoved, {
              account: accountLabelOf(row, say, accountNames.snapshots.get()).label,
            }),
      );
    });
  }

  const accountActionsFor = (slackThread?: SlackThreadRef): AccountActions => {
    const origin: Origin = { entryPoint: 'plugin_detail', slackThread };
    return {
      signIn: ({ serverId, ...account }) => signInServer(serverId, { ...account, ...origin }),
      reconnect: ({ serverId, accountKey }) =>
        signInServer(serverId, { accountKey, ...origin, forceReauth: true }),
      removeAccount: ({ serverId, accountKey }) => removeServerAccount(serverId, accountKey),
    };
  };

  const unpublishPlugin = useUnpublishPlugin({
    effectivePlugins,
    agentId,
    dismissNotice,
    tell,
    tellFailure,
    onGone,
  });
  return {
    notice: isOver ? null : notice,
    dismissNotice,
    tellFailure,
    tellAdded,
    activities,
    busyServerIds,
    setupForm,
    closeSetup: () => setSetupForm(null),
    openSetup,
    submitSetup,
    add,
    signInServer,
    uninstall,
    uninstallPlugin,
    unpublishPlugin,
    accountActionsFor,
  };
}
