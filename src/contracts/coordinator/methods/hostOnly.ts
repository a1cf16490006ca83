import { text } from '../../../foundation/validate/namedValidators.ts';
import { gatewayPauseArgs } from '../gatewayPause.ts';
import { withoutDemand } from '../methodDeclaration.ts';

/** Pages can't call these. */
export const hostOnlyMethods = {
  setSenderMachineId: withoutDemand().args({ machineId: text }),
  setGatewayPaused: withoutDemand<{ paused: boolean }>().args(gatewayPauseArgs),
  noteNetworkReturn: withoutDemand<{ reconnecting: boolean }>().noArgs,
  noteBoxAsleep: withoutDemand().noArgs,
  reconnectGateway: withoutDemand().noArgs,
  noteBackendReturn: withoutDemand().noArgs,
  noteTeamChanged: withoutDemand().noArgs,
  executeBoxMcpTool: withoutDemand({ nameInBox: 'executeMcpTool' }).anyRecord,
  readBoxMcpResource: withoutDemand({ nameInBox: 'readMcpResource' }).anyRecord,
};
