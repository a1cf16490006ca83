import { BoundSocket } from 'node:net';

/** The two ports on this computer that the browser talks to. */
export interface HostPorts {
  loopback: number;
  gate: number;
}

export interface ReservedHostPorts {
  loopback: BoundSocket;
  gate: BoundSocket;
  ports: HostPorts;
}

/** The browser's profile names both ports, so they are taken before it starts, and long before anybody listens there. */
export function reserveHostPorts(): ReservedHostPorts {
  const [loopback, gate] = [takePlace(), takePlace()];
  return { loopback, gate, ports: { loopback: loopback.address().port, gate: gate.address().port } };
}

const takePlace = () => new BoundSocket({ host: '127.0.0.1', port: 0 });
