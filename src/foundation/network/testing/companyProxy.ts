import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, request } from 'node:http';
import { createServer as createTlsServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Duplex } from 'node:stream';
import { localhostCertificate, localhostKey } from './localhostCertificate.ts';

/** The address by which a server on this computer is reached behind the proxy. No name server knows it. */
export const behindProxy = (url: string): string => url.replace('http://127.0.0.1', 'https://backend.test');

/** A proxy that wants a password and looks into the connections, under an authority of its own. */
export async function startCompanyProxy() {
  const folder = mkdtempSync(join(tmpdir(), 'tamb-authority-'));
  const authorityFile = join(folder, 'authority.pem');
  writeFileSync(authorityFile, localhostCertificate);
  const seenPaths: string[] = [];
  const tunnels = new Set<Duplex>();

  const inspector = createTlsServer({ cert: localhostCertificate, key: localhostKey }, (asked, answer) => {
    const { method, url: path = '', headers } = asked;
    const host = headers.host?.replace('backend.test', '127.0.0.1');
    seenPaths.push(path);
    const onward = request(`http://${host}${path}`, { method, headers: { ...headers, host } }, (reply) => {
      answer.writeHead(reply.statusCode!, reply.headers).flushHeaders();
      reply.pipe(answer);
    });
    onward.on('error', () => answer.destroy());
    answer.once('close', () => onward.destroy());
    asked.pipe(onward);
  });
  const proxy = createServer().on('connect', ({ headers }, socket) => {
    tunnels.add(socket.on('error', () => {}));
    if (headers['proxy-authorization'] !== `Basic ${btoa('ada:p@ss')}`)
      return void socket.end('HTTP/1.1 407 Proxy Authentication Required\r\n\r\n');
    socket.write('HTTP/1.1 200 OK\r\n\r\n');
    inspector.emit('connection', socket);
  });
  await once(proxy.listen(0, '127.0.0.1'), 'listening');

  return {
    address: `http://ada:p%40ss@127.0.0.1:${(proxy.address() as AddressInfo).port}`,
    /** Makes its authority the system's, for a process that starts with these variables. */
    trust: { SSL_CERT_FILE: authorityFile },
    seenPaths,
    stop() {
      proxy.close();
      for (const tunnel of tunnels) tunnel.destroy();
      rmSync(folder, { recursive: true });
    },
  };
}
