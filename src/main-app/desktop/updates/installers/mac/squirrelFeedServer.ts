import { once } from 'node:events';
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { createServer, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { pipeline } from 'node:stream';
import { APP_NAME } from '../../../../../contracts/boot/app.ts';
import { type Clock, realClock } from '../../../../../foundation/clock.ts';

export interface ServedBuild {
  version: string;
  zipPath: string;
  releaseName?: string | undefined;
  pubDate?: string | undefined;
}

/** The Mac's own updater takes builds from a feed only, so a downloaded one is offered to it on this computer. */
export interface SquirrelFeedServer {
  /** Answers the feed's address. A build served before is offered no longer. */
  start(build: ServedBuild): Promise<string>;
  stop(): void;
}

export function createSquirrelFeedServer(clock: Pick<Clock, 'now'> = realClock): SquirrelFeedServer {
  let server: Server | null = null;
  const stop = () => {
    server?.close();
    server = null;
  };

  return {
    stop,
    async start({ version, zipPath, releaseName = `${APP_NAME} ${version}`, pubDate }) {
      stop();
      const { size } = await stat(zipPath);
      let origin = '';
      const answer = (path: string, response: ServerResponse) => {
        const fresh = { 'cache-control': 'no-store' };
        if (path === '/feed.json') {
          response.writeHead(200, { 'content-type': 'application/json', ...fresh });
          const pub_date = pubDate ?? new Date(clock.now()).toISOString();
          return response.end(JSON.stringify({ url: `${origin}/update.zip`, name: releaseName, pub_date }));
        }
        if (path !== '/update.zip') return response.writeHead(404).end();
        response.writeHead(200, { 'content-type': 'application/zip', 'content-length': size, ...fresh });
        // The pipeline destroys the response when the file can't be read to its end.
        return pipeline(createReadStream(zipPath), response, () => {});
      };
      const started = createServer((request, response) => {
        if (request.method !== 'GET') response.writeHead(405).end();
        else answer((request.url ?? '/').split('?', 1)[0]!, response);
      });
      server = started;
      started.listen(0, '127.0.0.1');
      await once(started, 'listening');
      origin = `http://127.0.0.1:${(started.address() as AddressInfo).port}`;
      return `${origin}/feed.json`;
    },
  };
}
