import { once } from 'node:events';
import { findFreePorts } from '../../src/foundation/network/testing/freePorts.ts';

export const freePort = async (): Promise<number> => (await findFreePorts(1))[0]!;

/** Asks the browser to close the first window, as its close button does. A driver would answer the questions itself. */
export async function pressClose(port: number): Promise<void> {
  const pages = (await (await fetch(`http://127.0.0.1:${port}/json/list`)).json()) as {
    type: string;
    webSocketDebuggerUrl: string;
  }[];
  const socket = new WebSocket(pages.find(({ type }) => type === 'page')!.webSocketDebuggerUrl);
  await once(socket, 'open');
  socket.send(JSON.stringify({ id: 1, method: 'Page.close' }));
  // If the window closes, the reply may be lost with it.
  await Promise.race([once(socket, 'message'), once(socket, 'close')]);
  socket.close();
}
