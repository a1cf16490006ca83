import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import type { BoxConnector } from '../../box/connection/connector.ts';

/** Lets a developer see the app without its box, while all else can be reached. */
export interface GatewayOfflineControl {
  isInduced(): boolean;
  apply(wanted: boolean): Promise<{ induced: boolean }>;
  /**
   * Makes the connector find no way during an outage, so that a coordinator that starts meanwhile finds none either.
   */
  guard(connector: BoxConnector): BoxConnector;
}

/** `reconnect` has the coordinator look for its way anew. */
export function createGatewayOfflineControl(reconnect: () => Promise<unknown>): GatewayOfflineControl {
  const { run } = createTaskQueue();
  let isInduced = false;
  return {
    isInduced: () => isInduced,
    apply: (wanted) =>
      run(async () => {
        isInduced = wanted;
        await reconnect();
        return { induced: isInduced };
      }),
    guard: (connector) => ({
      ...connector,
      async connect(request) {
        if (isInduced) throw new Error('The gateway was taken offline with the developer controls');
        return connector.connect(request);
      },
    }),
  };
}
