import type { HostCore } from '../../../main-core/hostCore.ts';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import type { BoxArea } from '../../box/area.ts';
import type { HostArea } from '../../hostArea.ts';
import { createNetworkDiagnostics } from './connectivity/networkDiagnostics.ts';

export interface DeveloperAreaDeps {
  core: HostCore;
  access: Pick<BackendAccess, 'backend'>;
  box: Pick<BoxArea, 'connector'>;
}

/** What finds faults, on the way to the user's Bots and in the app itself. */
export function createDeveloperArea({ core, access, box }: DeveloperAreaDeps): HostArea {
  const { environment } = core;
  return {
    name: 'developer-tools',
    handlers: [
      {
        runNetworkDiagnostics: createNetworkDiagnostics({
          ...core,
          backendUrl: () => access.backend.backendUrl,
          findBox: () => box.connector.connect({ wake: false, supportsAsleepBox: true }),
          onProgress: (found) => core.emitToPages('network-diagnostics', found),
        }),
        attachProdBoxStatus: async () => ({
          isRequested: environment.attachProdBoxRequested,
          isAttached: environment.attachProdBox,
        }),
      },
    ],
  };
}
