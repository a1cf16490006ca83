import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { buildProgram, startProgram } from '../e2e/harness/program.ts';
import { checkRatio } from './ratio.ts';

/** 20 MB through a scheme of the app, against the same from a plain server on loopback. */
const film = new Uint8Array(20 * 1024 * 1024);
const server = createServer((_, response) => {
  response.writeHead(200, { 'access-control-allow-origin': '*', 'cache-control': 'no-store' });
  response.end(film);
});
server.listen(0, '127.0.0.1');
await once(server, 'listening');
const plainAddress = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;

const file = await buildProgram('e2e/runtime/plainHost.ts');
const host = startProgram(file, []);
await host.hear('loaded');
const timeFetch = (address: string) =>
  host.run<number>(`(async () => {
    const startedAt = performance.now();
    const { byteLength } = await (await fetch('${address}')).arrayBuffer();
    if (byteLength < 20_000_000) throw new Error('only ' + byteLength + ' bytes came');
    return performance.now() - startedAt;
  })()`);

const times = { app: [] as number[], bare: [] as number[] };
for (let round = 0; round < 15; round++) {
  times.app.push(await timeFetch('https://tamb-media.tamb.invalid/film'));
  times.bare.push(await timeFetch(plainAddress));
}
await host.clean();
checkRatio('20 MB', 'ms', times.app, times.bare, 2);
server.close();
