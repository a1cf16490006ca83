import type { ClientModule, ModuleDeps } from '../clientModule.ts';
import { combineLifecycles } from '../lifecycle.ts';
import type { RootPorts } from '../rootPorts.ts';
import { type ConnectionStore, createConnectionStore } from './connection.ts';

export interface ConnectionMembers {
  connection: ConnectionStore;
}

export function createConnectionModule(
  deps: Pick<ModuleDeps, 'source' | 'desktop'>,
): ClientModule<ConnectionMembers, RootPorts> {
  const connection = createConnectionStore(deps);
  return {
    members: { connection },
    ports: { sourceEvents: { 'gateway-stream': connection.ingestStream } },
    lifecycle: combineLifecycles(connection),
  };
}
