import { lazy } from '../../foundation/lazy.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import { fenceAccount } from '../accounts/accountFence.ts';
import { TambAuthSignInRequiredError } from '../accounts/auth/authErrors.ts';
import type { Accounts } from '../accounts/startAccounts.ts';
import type { BoxArea } from '../box/area.ts';
import type { HostArea } from '../hostArea.ts';
import type { ConnectorTools } from '../link-previews/connectorTitles.ts';
import type { Telemetry } from '../telemetry/telemetry.ts';
import { type AccountConnectors, createAccountConnectors } from './accountConnectors.ts';
import { connectorHandlers } from './connectorHandlers.ts';
import { createMcpManager } from './manager/mcpManager.ts';
import { createListingReports } from './registry/listingReports.ts';
import { createSignInReports } from './sign-in/signInReports.ts';
import { tailnetHandlers } from './tailnets/tailnetHandlers.ts';
import { callConnectorTool } from './tools/callConnectorTool.ts';

export interface ConnectorsDeps {
  core: HostCore;
  accounts: Accounts;
  box: BoxArea;
  telemetry: Telemetry;
  /** Ports to which browsers return from a sign-in. */
  callbackPorts?: readonly number[];
}

export interface ConnectorsArea extends HostArea {
  /** For what the host itself asks of the user's connectors. */
  tools: ConnectorTools;
  /** A page has sent the browser there, perhaps for a sign-in. */
  noteOpenedOutside(url: string): void;
}

/** Services that the user has connected, and the marketplace for more of them. */
export function createConnectorsArea(deps: ConnectorsDeps): ConnectorsArea {
  const { core, accounts, box, telemetry } = deps;
  let current: AccountConnectors | null = null;
  /** The connectors of whoever is signed in now. */
  const getConnectors = (): AccountConnectors => {
    if (current && !current.account.hasLeft()) return current;
    const account = fenceAccount(core.settings);
    const { scope } = account;
    if (scope === undefined) throw new TambAuthSignInRequiredError(core.texts.forPages);
    current = createAccountConnectors(
      {
        core,
        access: accounts.access,
        gates: accounts.experiments,
        box,
        forgetServer: manager().forgetServer,
        pushToBox: manager().pushToBox,
        report: createSignInReports(telemetry),
        reportListing: createListingReports(telemetry),
      },
      { ...account, scope },
    );
    return current;
  };
  const manager = lazy(() => createMcpManager({ ...deps, getRegistry: () => getConnectors().registry }));
  box.onBoxStream((isLive) => {
    if (!isLive) return;
    if (current && !current.account.hasLeft()) current.registry.noteBoxConnected();
    manager().noteBoxConnected();
  });
  return {
    name: 'connectors',
    handlers: [
      connectorHandlers(getConnectors, telemetry),
      tailnetHandlers(getConnectors),
      ...manager().handlers,
    ],
    noteAccountDeparted() {
      manager().noteAccountDeparted();
      if (current?.account.hasLeft()) current = null;
    },
    noteTeamChanged() {
      if (current && !current.account.hasLeft()) current.registry.noteTeamChanged();
    },
    noteOpenedOutside: (url) => manager().noteOpenedOutside(url),
    tools: { callTool: (name, args) => callConnectorTool(getConnectors().hub, name, args) },
    dispose: manager().dispose,
  };
}
