import type { BoxGatewayDescriptor } from '../../../contracts/host/gatewayDescriptor.ts';
import { createListeners } from '../../../foundation/ports/listeners.ts';
import { createStaleGuard } from '../../../foundation/tasks/staleGuard.ts';
import { endsRoute } from './boxRefusal.ts';
import type { BoxConnector } from './connector.ts';

/** Tells of each live connection to the box, and of its loss. */
export interface BoxConnectionBroadcaster {
  /** The same connector, but observers hear of its results. */
  wrap(connector: BoxConnector): BoxConnector;
  /** The observer gets null when there is no connection. */
  attach(observer: (descriptor: BoxGatewayDescriptor | null) => void): () => void;
  noteAccountDeparted(): void;
  dropObservedConnection(): void;
}

export function createBoxConnectionBroadcaster(): BoxConnectionBroadcaster {
  const observers = createListeners<[BoxGatewayDescriptor | null]>();
  const connections = createStaleGuard();
  const endObservation = () => {
    connections.invalidate();
    observers.tell(null);
  };
  return {
    wrap: (connector) => ({
      ...connector,
      async connect(request) {
        const isStale = connections.watch();
        const tell = (descriptor: BoxGatewayDescriptor | null) => {
          if (!isStale()) observers.tell(descriptor);
        };
        try {
          const descriptor = await connector.connect(request);
          tell(descriptor);
          return descriptor;
        } catch (error) {
          if (endsRoute(error)) tell(null);
          throw error;
        }
      },
    }),
    attach: observers.add,
    noteAccountDeparted: endObservation,
    dropObservedConnection: endObservation,
  };
}
