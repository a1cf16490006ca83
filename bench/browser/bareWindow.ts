import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { crash } from '../../e2e/harness/processes.ts';
import { findBrowserProgram } from '../../src/desktop-runtime/chromium/browserProgram.ts';

/** A window of the browser with a page from a plain server, and nothing of ours. */
export interface BareWindow {
  startedAt: number;
  /** The first message that the page posts. */
  told: Promise<unknown>;
  end(): Promise<void>;
}

export async function openBareWindow(page: string, dataFolder: string): Promise<BareWindow> {
  const told = Promise.withResolvers<unknown>();
  const server = createServer((request, response) => {
    if (request.method === 'POST') told.resolve(text(request).then(JSON.parse));
    response.setHeader('content-type', 'text/html');
    response.end(request.url === `/${page}` ? readFileSync(`e2e/runtime/pages/${page}`) : '');
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  const startedAt = Date.now();
  const browser = spawn(
    findBrowserProgram(process.env)!,
    [
      `--user-data-dir=${dataFolder}`,
      `--app=http://127.0.0.1:${port}/${page}`,
      '--no-first-run',
      '--no-default-browser-check',
      '--host-resolver-rules=MAP * ~NOTFOUND, EXCLUDE 127.0.0.1',
      '--test-type',
      ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
    ],
    { stdio: 'ignore' },
  );
  return {
    startedAt,
    told: told.promise,
    async end() {
      const exit = once(browser, 'exit');
      browser.kill();
      await exit;
      crash(dataFolder, /^/);
      server.close();
      server.closeAllConnections();
    },
  };
}

/** From the start of the process to the first paint. */
export async function timeBareWindow(dataFolder: string): Promise<number> {
  const bare = await openBareWindow('paint.html', dataFolder);
  const paintedAt = (await bare.told) as number;
  await bare.end();
  return paintedAt - bare.startedAt;
}
