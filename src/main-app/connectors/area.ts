import type { HostCore } from '../../main-core/hostCore.ts';
import type { Accounts } from '../accounts/startAccounts.ts';
import type { BoxArea } from '../box/area.ts';
import type { HostArea } from '../hostArea.ts';
import type { Telemetry } from '../telemetry/telemetry.ts';

export interface ConnectorsDeps {
  core: HostCore;
  accounts: Accounts;
  box: BoxArea;
  telemetry: Telemetry;
}

/** Services that the user has connected, and the marketplace of those to come. */
export const createConnectorsArea = (_deps: ConnectorsDeps): HostArea => ({
  name: 'connectors',
  handlers: [],
});
