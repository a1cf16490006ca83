import { createServer, type RequestListener, type Server } from 'node:http';
import { once } from 'node:events';
import { reportDesktopEdgeFailureClass } from '../../../../foundation/errors/edgeFailures.ts';
import { createTaskQueue } from '../../../../foundation/tasks/taskQueue.ts';
import { reportMcpFailure } from '../../reportMcpFailure.ts';

export const CALLBACK_PATH = '/callback';
/** Providers may know the first one by heart, so the others only serve when it is taken. */
export const CALLBACK_PORTS = [47_831, 47_832, 47_833, 47_834] as const;

export type PortFailure = 'in-use' | 'refused' | 'other';

/** One port of this computer to which the browser comes back. */
export interface HeldPort {
  /**
   * Takes the first port that is free on both addresses of `localhost`. A program that held one of them could get the
   * sign-in's code.
   */
  hold(): Promise<{ port: number } | { failure: PortFailure }>;
  current(): number | null;
  /** Pages that are on their way still arrive. */
  release(): void;
}

const MAX_HEADER_BYTES = 64 * 1024;

export function createHeldPort(answer: RequestListener, ports: readonly number[] = CALLBACK_PORTS): HeldPort {
  let held: { port: number; servers: Server[] } | null = null;
  const inOrder = createTaskQueue();

  return {
    hold: () =>
      inOrder.run(async () => {
        if (held) return { port: held.port };
        let first: PortFailure | null = null;
        for (const port of ports) {
          const bound = await listenEverywhere(port, answer);
          if (Array.isArray(bound)) {
            if (first) {
              reportDesktopEdgeFailureClass('mcp', 'oauth-loopback-bind', 'fallback_port');
              console.info(`[tamb:mcp] loopback OAuth moved a sign-in to fallback port ${port}`);
            }
            held = { port, servers: bound };
            return { port };
          }
          first ??= bound;
        }
        return { failure: first ?? 'other' };
      }),
    current: () => held?.port ?? null,
    release() {
      held?.servers.forEach((server) => server.close());
      held = null;
    },
  };
}

/** Browsers try both addresses of `localhost`, each in its own order. */
async function listenEverywhere(port: number, answer: RequestListener): Promise<Server[] | PortFailure> {
  const servers: Server[] = [];
  for (const host of ['127.0.0.1', '::1']) {
    const server = createServer({ maxHeaderSize: MAX_HEADER_BYTES }, answer).unref();
    try {
      server.listen({ port, host, exclusive: true });
      await once(server, 'listening');
      server.on('error', (error) => reportMcpFailure('oauth-loopback-accept', error));
      servers.push(server);
    } catch (error) {
      const { code } = error as NodeJS.ErrnoException;
      // A computer without IPv6 has no such address, so nobody else can listen there.
      if (host === '::1' && (code === 'EADDRNOTAVAIL' || code === 'EAFNOSUPPORT')) continue;
      for (const other of servers) other.close();
      if (code === 'EADDRINUSE') return 'in-use';
      return code === 'EACCES' ? 'refused' : 'other';
    }
  }
  return servers;
}
