import { readFile } from 'node:fs/promises';
import type { Socket } from 'node:net';

const ESTABLISHED = '01';
const LOOPBACK = '0100007F';
/** The kernel writes its table in pieces, and can skip a line while other sockets come and go. */
const READS = 3;

/** Whether a loopback connection comes from a program of the user who runs this one. False when that can't be told. */
export async function comesFromSameUser(socket: Socket): Promise<boolean> {
  const { remotePort, localPort } = socket;
  if (socket.remoteAddress !== '127.0.0.1' || remotePort === undefined || localPort === undefined)
    return false;
  for (let read = 0; read < READS; read++) {
    const table = await readFile('/proc/net/tcp', 'utf8').catch(() => '');
    const owner = ownerOfConnection(table, { from: remotePort, to: localPort });
    if (owner !== undefined) return owner === process.geteuid?.();
  }
  return false;
}

/** The user id behind the calling end, by Linux's table of TCP sockets. */
export function ownerOfConnection(table: string, ports: { from: number; to: number }): number | undefined {
  for (const line of table.split('\n')) {
    const [, local, remote, state, , , , userId] = line.trim().split(/\s+/);
    // A socket that its program has closed is listed as root's.
    if (local === endOf(ports.from) && remote === endOf(ports.to) && state === ESTABLISHED)
      return Number(userId);
  }
  return undefined;
}

const endOf = (port: number) => `${LOOPBACK}:${port.toString(16).toUpperCase().padStart(4, '0')}`;
