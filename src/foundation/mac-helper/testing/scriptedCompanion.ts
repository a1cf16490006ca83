import { once } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type Server, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { errorMessage } from '../../errors/errorText.ts';
import { type CallMacHelper, callMacHelper } from '../callMacHelper.ts';
import { HELPER_OVERRIDE_VARIABLE } from '../locate.ts';

export type CompanionRequest = { method: string; requestID: string } & Record<string, unknown>;

/** By method. A thrown error is answered as the helper's. A method that returns nothing uses the socket itself. */
export type CompanionScript = Record<
  string,
  (request: CompanionRequest, socket: Socket) => object | undefined | Promise<object | undefined>
>;

/** Stands in for the macOS helper, with a bundle, a service record and a real socket. */
export async function startScriptedCompanion(script: CompanionScript, { isRunning = true } = {}) {
  const home = mkdtempSync(join(tmpdir(), 'companion-'));
  const bundlePath = join(home, 'Scripted.app');
  const support = join(home, 'Library', 'Application Support', 'Scripted');
  for (const folder of [bundlePath, support]) mkdirSync(folder, { recursive: true });
  const recordPath = join(support, 'service.json');
  const rpcSocketPath = join(home, 'rpc.sock');
  const env = { [HELPER_OVERRIDE_VARIABLE]: bundlePath, HOME: home };
  const requests: CompanionRequest[] = [];
  const sockets = new Set<Socket>();
  let server: Server | undefined;

  async function answer(line: string, socket: Socket) {
    const request: CompanionRequest = JSON.parse(line);
    requests.push(request);
    const reply = await Promise.try(
      script[request.method] ?? (() => ({ error: 'unknown_method' })),
      request,
      socket,
    ).catch((error: unknown) => ({ error: errorMessage(error) }));
    if (reply) socket.end(`${JSON.stringify(reply)}\n`);
  }

  async function start() {
    server = createServer((socket) => {
      sockets.add(socket);
      createInterface(socket)
        .on('error', () => {})
        .once('line', (line) => void answer(line, socket));
    });
    await once(server.listen(rpcSocketPath), 'listening');
    writeFileSync(recordPath, JSON.stringify({ rpcSocketPath }));
  }

  /** As the helper does when it is idle. */
  function exit(): undefined {
    rmSync(recordPath, { force: true });
    server?.close();
    for (const socket of sockets) socket.destroy();
  }

  const surroundings = { env, home, execPath: '', moduleFolder: home };
  const call: CallMacHelper = (method, parameters, timeoutMs, options) =>
    callMacHelper(method, parameters, timeoutMs, { launch: start, surroundings, ...options });

  if (isRunning) await start();
  return {
    /** The real call, aimed at this companion. */
    call,
    /** Aims a process, or the workers of one, at this companion. */
    env,
    requests,
    recordPath,
    start,
    exit,
    [Symbol.dispose]() {
      exit();
      rmSync(home, { recursive: true, force: true });
    },
  };
}
