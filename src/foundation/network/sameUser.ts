import { readFile } from 'node:fs/promises';
import type { Socket } from 'node:net';

const ESTABLISHED = '01';
const LOOPBACK = '0100007F';
/** Where Linux lists the calling end, and how it writes its address there. */
const LISTED: Readonly<Record<string, readonly { table: string; address: string }[]>> = {
  '127.0.0.1': [
    { table: 'tcp', address: LOOPBACK },
    // For a program that speaks both IPv4 and IPv6 with one kind of socket.
    { table: 'tcp6', address: '0000000000000000FFFF00000100007F' },
  ],
  '::1': [{ table: 'tcp6', address: '00000000000000000000000001000000' }],
};
/** The kernel writes its table in pieces, and can skip a line while other sockets come and go. */
const READS = 3;

/** Whether a loopback connection comes from a program of the user who runs this one. False when that can't be told. */
export async function comesFromSameUser(socket: Socket): Promise<boolean> {
  const { remoteAddress = '', remotePort, localPort } = socket;
  if (remotePort === undefined || localPort === undefined) return false;
  for (let read = 0; read < READS; read++)
    for (const { table, address } of LISTED[remoteAddress] ?? []) {
      const text = await readFile(`/proc/net/${table}`, 'utf8').catch(() => '');
      const owner = ownerOfConnection(text, { from: remotePort, to: localPort, address });
      if (owner !== undefined) return owner === process.geteuid?.();
    }
  return false;
}

/** The user id behind the calling end, by one of Linux's tables of TCP sockets. */
export function ownerOfConnection(
  table: string,
  { from, to, address = LOOPBACK }: { from: number; to: number; address?: string },
): number | undefined {
  const endOf = (port: number) => `${address}:${port.toString(16).toUpperCase().padStart(4, '0')}`;
  for (const line of table.split('\n')) {
    const [, local, remote, state, , , , userId] = line.trim().split(/\s+/);
    // A socket that its program has closed is listed as root's.
    if (local === endOf(from) && remote === endOf(to) && state === ESTABLISHED) return Number(userId);
  }
  return undefined;
}
