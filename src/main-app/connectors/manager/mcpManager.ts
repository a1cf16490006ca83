import type { HostCore } from '../../../main-core/hostCore.ts';
import type { Accounts } from '../../accounts/startAccounts.ts';
import type { BoxArea } from '../../box/area.ts';
import type { MainEdgeHandlers } from '../../hostArea.ts';
import type { Telemetry } from '../../telemetry/telemetry.ts';
import type { McpServerRegistry } from '../registry/mcpServerRegistry.ts';

export interface McpManagerDeps {
  core: HostCore;
  accounts: Pick<Accounts, 'access' | 'admission' | 'experiments'>;
  box: Pick<BoxArea, 'hostSettings' | 'accountScope'>;
  telemetry: Telemetry;
  /** Of whoever is signed in now. */
  getRegistry(): McpServerRegistry;
}

export interface RemovedServer {
  serverId: string;
  /** Under which earlier builds kept the user's instructions. */
  name: string;
  /** Another row has the same name, so what stands under it stays. */
  isNameShared: boolean;
}

/** Signing in to connectors, and what the user has told Bots about each. */
export interface McpManager {
  handlers: readonly Partial<MainEdgeHandlers>[];
  /** The server is gone: so are its sign-ins, the user's instructions for it, and its tools' permissions. */
  forgetServer(server: RemovedServer): void;
  dispose(): void;
}
