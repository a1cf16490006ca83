import type { McpAuthenticateResult, McpServerSummary } from '../../../../contracts/host/connectors.ts';
import type { ArgsOf } from '../../../../contracts/host/mainEdge.ts';
import { accountKeyOf } from '../../../client/integrations/mcp/connectorKeys.ts';
import { handoffRequestOf } from '../../../client/integrations/mcp/connectorSignIns.ts';
import type { SuiteApp } from '../../../client/notices/alertCards.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useDataCenterChoice } from '../../chat-card/useDataCenterChoice.ts';
import { defaultMicrosoftAccountType } from '../../plugin-detail/microsoftAccounts.ts';
import { useConnectorSuiteConnect } from '../../suites/useSuiteConnect.ts';

type SignInArgs = ArgsOf<'authenticateMcpServer'>;

export interface ConnectOptions {
  accountKey?: string | undefined;
  microsoftAccountType?: SignInArgs['microsoftAccountType'] | undefined;
  entryPoint: NonNullable<SignInArgs['entryPoint']>;
  forceReauth?: boolean;
  slackThread?: SignInArgs['slackThread'] | undefined;
}

/** Signs one account in to a server. Null: the user thought better of it. */
export function useConnectServerAccount() {
  const { mcp, connectorSignIns, accountScope, experiments } = useClient();
  const chooseDataCenter = useDataCenterChoice();
  const suite = useConnectorSuiteConnect();

  return async (server: McpServerSummary, options: ConnectOptions): Promise<McpAuthenticateResult | null> => {
    const account = accountScope();
    const { slackThread, entryPoint, forceReauth = false } = options;
    // When the user signs in to the same account again, it may be a personal one.
    const microsoftAccountType =
      options.microsoftAccountType ??
      (forceReauth ? undefined : defaultMicrosoftAccountType(server, experiments));
    const place = await chooseDataCenter(server);
    if (!place) return null;

    const accountKey = accountKeyOf({ accountKey: options.accountKey });
    const target = { server, accountKey, forceReauth };
    const probe = suite.probeFor(target);
    const request = (connectorSuite: SignInArgs['connectorSuite']) =>
      mcp.authenticate({
        serverId: server.id,
        accountKey,
        entryPoint,
        ...(forceReauth && { forceReauth }),
        ...(microsoftAccountType && { microsoftAccountType }),
        ...place,
        ...(slackThread && { slackThread }),
        ...(connectorSuite && { connectorSuite }),
      });
    const first = await request(probe);
    const result = await suite.settle({ target, tapped: appOf(server), probe, first, reprobe: request });
    if (result?.status === 'started' && !account.aborted)
      connectorSignIns.begin({ ...handoffRequestOf(server, accountKey, result), microsoftAccountType });
    return result;
  };
}

const appOf = ({ id, pluginId = id, name, pluginDisplayName, logoUrl }: McpServerSummary): SuiteApp => ({
  pluginId,
  name: pluginDisplayName ?? name,
  description: '',
  iconUrl: logoUrl,
});
