import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, onTestFinished, test } from 'vitest';
import { createServerFiles } from './appFiles.ts';

test('a development server is asked for files with their query, and a missing one gives null', async () => {
  const server = createServer(({ url }, response) => {
    response.writeHead(url === '/main/main.ts?v=2' ? 200 : 404, { 'content-type': 'text/javascript' });
    response.end('run();');
  }).listen(0, '127.0.0.1');
  onTestFinished(() => void server.close());
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  const answerFile = createServerFiles(new URL(`http://127.0.0.1:${port}`));
  const answer = await answerFile('/main/main.ts?v=2');
  expect([answer?.headers.get('content-type'), await answer?.text()]).toEqual(['text/javascript', 'run();']);
  expect(await answerFile('/main/other.ts')).toBeNull();
});
