import { readFile } from 'node:fs/promises';
import type { IncomingMessage } from 'node:http';
import { stripTypeScriptTypes } from 'node:module';
import { join } from 'node:path';
import type { Duplex } from 'node:stream';
import { WebSocketServer } from 'ws';
import { portTokenOf } from '../box/boxTokens.ts';
import { type ClosableServer, createHttp1Only } from '../serving/bothHttpVersions.ts';
import type { Request, Response } from '../serving/loopback.ts';
import { isFromOwnSite } from '../serving/ownSite.ts';
import type { Accounts, CloudAccount } from '../world/accounts.ts';
import { screenPage } from './screenPage.ts';
import type { Screens } from './screens.ts';

/** The address of a box's main desktop. The socket's address is a parameter of the page's. */
export function screenAddressOf(screenUrl: string, account: CloudAccount): string {
  const credential = new URLSearchParams({ port_token: portTokenOf(account, 'screen') }).toString();
  return `${screenUrl}/vnc.html?${credential}&path=${encodeURIComponent(`websockify?${credential}`)}`;
}

async function answer(request: Request, response: Response): Promise<void> {
  const path = request.url?.split('?', 1)[0] ?? '';
  const module = /^\/client\/(ui|session|paint)\.js$/.exec(path)?.[1];
  if (path === '/vnc.html') response.writeHead(200, { 'content-type': 'text/html' }).end(screenPage);
  else if (!module) response.writeHead(404).end();
  else {
    const source = await readFile(join(import.meta.dirname, 'client', `${module}.ts`), 'utf8');
    const script = stripTypeScriptTypes(source).replaceAll(/(?<=from '\.\/\w+)\.ts'/g, ".js'");
    response.writeHead(200, { 'content-type': 'text/javascript' }).end(script);
  }
}

/** The remote-desktop client, which holds no secret, and its socket, which needs the box's port token. */
export function createScreenServer(deps: { accounts: Accounts; screens: Screens }): ClosableServer {
  const { accounts, screens } = deps;
  const { server, close } = createHttp1Only((request, response) => {
    answer(request, response).catch(() => response.destroy());
  });
  const sockets = new WebSocketServer({ noServer: true });
  server.on('upgrade', (request: IncomingMessage, socket: Duplex, head: Buffer) => {
    const query = new URLSearchParams(request.url?.split('?')[1]);
    const fork = query.get('token') ?? '';
    const way = fork ? 'further-screens' : 'screen';
    const account = accounts.all().find((one) => portTokenOf(one, way) === query.get('port_token'));
    if (!account || !isFromOwnSite(request)) return void socket.destroy();
    sockets.handleUpgrade(request, socket, head, (opened) => screens.show(opened, account, fork));
  });
  return {
    server,
    close() {
      close();
      for (const socket of sockets.clients) socket.terminate();
    },
  };
}
