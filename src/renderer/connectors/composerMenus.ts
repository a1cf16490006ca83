import type { McpServerSummary } from '../../contracts/host/connectors.ts';
import { shownValue } from '../../foundation/resources/readState.ts';
import type { ComposerFeatures } from '../chat/composer/composerFeatures.ts';
import type { ToolIconReference, ToolListItem } from '../chat/composer/menus/menuOptions.ts';
import type { Client } from '../client/client.ts';
import { dedupeMcpServerRows } from '../client/integrations/dedupeMcpServerRows.ts';
import { accountKeyOf } from '../client/integrations/mcp/connectorKeys.ts';
import { signInProblemText } from '../client/integrations/mcp/connectorTexts.ts';
import { untilPrivacyAnswered } from '../client/integrations/mcp/untilPrivacyAnswered.ts';
import { reportOutcome } from '../platform/errorReports.ts';
import { translate } from '../platform/messages/activeCatalog.ts';
import { knownConnectorIcon } from '../platform/brand-icons/knownConnectorIcon.ts';
import { createDataCenterChoice } from './chat-card/useDataCenterChoice.ts';
import { text } from './messages.ts';

/** Only icons that come with the app: the prompt keeps the icon, and would keep a whole picture. */
const iconOf = (name: string, address?: string): ToolIconReference | undefined => {
  const iconId = knownConnectorIcon(name, address)?.iconId;
  return iconId ? { iconId } : undefined;
};

const toolItemOf = (row: McpServerSummary): ToolListItem => {
  const icon = iconOf(row.name, row.url);
  return {
    kind: 'server',
    name: row.name,
    status: row.status,
    serverId: row.id,
    serverIdentifier: row.serverIdentifier,
    accountKey: accountKeyOf(row),
    ...(row.url && { url: row.url }),
    ...(icon && { icon }),
  };
};

/** What "@" and "/" offer of the user's connectors: to use one, and to sign in to one. */
export function connectorMenuSources({
  mcp,
  connectorSignIns,
  alert,
  connectedAppCount,
  desktopWindow,
}: Pick<Client, 'mcp' | 'connectorSignIns' | 'alert' | 'connectedAppCount' | 'desktopWindow'>): NonNullable<
  ComposerFeatures['menuSourcesFor']
> {
  let isFollowed = false;
  /** A user who has opened a menu once will do so again, and expects it to be up to date. */
  const rows = () => {
    if (!isFollowed) mcp.serverSnapshots.subscribe(() => {});
    isFollowed = true;
    const servers = shownValue(mcp.knownServers.get())?.servers ?? [];
    return dedupeMcpServerRows(servers.filter(({ disabledByUser }) => !disabledByUser));
  };
  const chooseDataCenter = createDataCenterChoice({ say: translate, raise: alert.alertWhenFree });
  async function signIn(row: McpServerSummary) {
    const place = await chooseDataCenter(row);
    if (!place) return;
    const begun = await connectorSignIns.start(row, { entryPoint: 'other', ...place });
    if (begun.status === 'privacy-mode-required') await untilPrivacyAnswered(mcp);
    const problem = signInProblemText(begun);
    if (!problem) connectorSignIns.ends.tellEndOf(row);
    const title = translate(text.couldNotConnect, { name: row.name });
    if (problem) await alert.alertWhenFree({ kind: 'notice', title, description: problem });
  }
  const sources: ReturnType<NonNullable<ComposerFeatures['menuSourcesFor']>> = {
    getMcpSection() {
      const tools = rows().map(toolItemOf);
      const { status } = mcp.knownServers.get();
      const isUnread = tools.length === 0 && (status === 'loading' || status === 'failed');
      const label = translate(status === 'failed' ? text.listFailed : text.loading);
      return isUnread ? [{ kind: 'state', label }] : tools;
    },
    loadTools(query) {
      const { status } = mcp.knownServers.get();
      if (status === 'failed' && query === '') return mcp.loadServers();
      if (status !== 'loading') return null;
      const { promise, resolve } = Promise.withResolvers<void>();
      const stop = mcp.knownServers.subscribe(() => {
        if (mcp.knownServers.get().status !== 'loading') resolve();
      });
      return promise.finally(stop);
    },
    resolveSkillIcon: ({ name }) => iconOf(name),
    getActions: () => [
      ...rows()
        .filter(({ status, transport }) => status === 'needsAuth' && transport === 'http')
        .map((row) => ({
          id: `connect:${row.serverIdentifier}`,
          label: translate(text.connectNamed, { name: row.name }),
          run: () => reportOutcome('connect-by-menu', signIn(row)),
        })),
      {
        id: 'marketplace',
        label: translate(text.openMarketplace, { count: connectedAppCount.snapshots.get() ?? 0 }),
        run: () => desktopWindow.ingestDeepLink({ version: 1, route: 'marketplace' }),
      },
    ],
  };
  return () => sources;
}
