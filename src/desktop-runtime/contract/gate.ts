import type { Stop } from '../../foundation/ports/listeners.ts';

/**
 * Pages reach the network only through the gate, which is shut unless somebody holds a lease. The runtime itself
 * takes one for each public host that an app page draws an image from.
 */
export interface Gate {
  /** Opens the gate for the host and port of this address, public or not. Connections end with the last lease. */
  lease(url: string): Stop;
}
