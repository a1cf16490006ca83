// The helper is a child process that speaks JSON-RPC, a message a line. It starts with the first request, and again
// with the next one after it has ended. Each request is settled once, and none is ever sent twice.
import { type ChildProcessByStdio, spawn } from 'node:child_process';
import { createInterface } from 'node:readline';
import type { Readable, Writable } from 'node:stream';
import { onAbort } from '../../foundation/timing/abort.ts';
import { createDelayPolicy } from '../../foundation/timing/delay.ts';
import { MINUTE_MS } from '../../foundation/timing/durations.ts';
import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../foundation/validate/records.ts';

export const HELPER_LIMIT_MINUTES = 2;
const helperLimit = createDelayPolicy({
  name: 'computer-use-helper',
  delayMs: HELPER_LIMIT_MINUTES * MINUTE_MS,
  keepEventLoopAlive: true,
});

export type HelperReply =
  | { kind: 'result'; value: unknown }
  | { kind: 'error' | 'exited'; message: string }
  | { kind: 'timed-out' | 'cancelled' };

export interface HelperCommand {
  program: string;
  args: string[];
}

interface Session {
  child: ChildProcessByStdio<Writable, Readable, null>;
  waiting: Map<unknown, (reply: HelperReply) => void>;
}

function exitText(code: number | null, signal: string | null): string {
  if (signal) return `The computer-use helper stopped (signal ${signal}) before it answered.`;
  if (code === 2)
    return 'The computer-use helper refused this launch (exit code 2); this helper build may not serve computer use.';
  if (code === 77) return 'The computer-use helper refused Orvo Bot as its parent process (exit code 77).';
  return `The computer-use helper stopped (exit code ${code ?? 'unknown'}) before it answered.`;
}

export function createHelperConnection({ program, args }: HelperCommand) {
  let current: Session | undefined;
  let lastId = 0;

  function start(): Session {
    const child = spawn(program, args, { stdio: ['pipe', 'pipe', 'ignore'] });
    const session: Session = { child, waiting: new Map() };
    const end = (code: number | null, signal: string | null) => {
      if (current === session) current = undefined;
      for (const settle of session.waiting.values())
        settle({ kind: 'exited', message: exitText(code, signal) });
    };
    child.on('close', end).on('error', () => end(null, null));
    // A broken pipe is reported by the exit that follows.
    child.stdin.on('error', () => {});
    createInterface(child.stdout).on('line', (line) => {
      const message = parseJsonOrUndefined(line);
      if (!isUnknownRecord(message) || 'method' in message) return;
      const { id, result, error } = message;
      session.waiting.get(id)?.(
        isUnknownRecord(error)
          ? { kind: 'error', message: String(error.message) }
          : { kind: 'result', value: result },
      );
    });
    return session;
  }

  function stop(session: Session | undefined): void {
    if (current === session) current = undefined;
    session?.child.kill('SIGKILL');
  }

  return {
    async request(method: string, params: object, signal: AbortSignal): Promise<HelperReply> {
      const session = (current ??= start());
      const send = (message: object) =>
        session.child.stdin.write(`${JSON.stringify({ jsonrpc: '2.0', ...message })}\n`);
      const id = ++lastId;
      const { promise, resolve } = Promise.withResolvers<HelperReply>();
      session.waiting.set(id, resolve);
      send({ id, method, params });
      const silence = helperLimit.arm(() => {
        resolve({ kind: 'timed-out' });
        stop(session);
      });
      const cancellation = onAbort(signal, () => {
        send({ method: 'notifications/cancelled', params: { requestId: id } });
        resolve({ kind: 'cancelled' });
      });
      try {
        return await promise;
      } finally {
        silence.dispose();
        cancellation.dispose();
        session.waiting.delete(id);
      }
    },
    close: () => stop(current),
  };
}
export type HelperConnection = ReturnType<typeof createHelperConnection>;
