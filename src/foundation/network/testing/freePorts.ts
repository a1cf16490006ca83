import { once } from 'node:events';
import { type AddressInfo, connect, createServer } from 'node:net';

/**
 * Free ports, so that tests can run beside each other, and beside the app. As long as this process runs, it keeps a
 * connection that leaves from each of them: the system then gives the port to nobody else, but still lets a program
 * that asks for it listen there.
 */
export async function findFreePorts(count: number): Promise<number[]> {
  const host = '127.0.0.1';
  const server = createServer((socket) => socket.unref()).listen(0, host);
  await once(server, 'listening');
  const { port } = server.unref().address() as AddressInfo;
  const connections = Array.from({ length: count }, () => connect({ port, host, localAddress: host }));
  await Promise.all(connections.map((connection) => once(connection, 'connect')));
  return connections.map((connection) => connection.unref().localPort!);
}
