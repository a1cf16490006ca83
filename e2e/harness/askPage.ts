import { once } from 'node:events';
import { setTimeout as sleep } from 'node:timers/promises';
import { PATIENCE_MS } from './until.ts';

const PAUSE_MS = 50;

interface Target {
  type: string;
  url: string;
  webSocketDebuggerUrl: string;
}

/** Runs an expression in the first page of a browser with this debugging port, as soon as there is one. */
export async function askPage<T>(port: number, expression: string): Promise<T> {
  const deadline = Date.now() + PATIENCE_MS;
  while (Date.now() < deadline) {
    const page = await findPage(port).catch(() => undefined);
    const answer = page && (await evaluate<T>(page, expression, deadline));
    if (answer) return answer.value;
    await sleep(PAUSE_MS);
  }
  throw new Error(`The page gave no answer to ${expression}`);
}

async function findPage(port: number): Promise<Target | undefined> {
  const targets = (await (await fetch(`http://127.0.0.1:${port}/json/list`)).json()) as Target[];
  return targets.find(({ type, url }) => type === 'page' && url.endsWith('.html'));
}

/** Null when the document went away before it had answered. */
async function evaluate<T>(page: Target, expression: string, deadline: number): Promise<{ value: T } | null> {
  const socket = new WebSocket(page.webSocketDebuggerUrl);
  const signal = AbortSignal.timeout(Math.max(0, deadline - Date.now()));
  try {
    await once(socket, 'open', { signal });
    const params = { expression, awaitPromise: true, returnByValue: true };
    socket.send(JSON.stringify({ id: 1, method: 'Runtime.evaluate', params }));
    const [{ data }] = (await once(socket, 'message', { signal })) as [MessageEvent<string>];
    const { result } = JSON.parse(data) as {
      result?: { result: { value: T }; exceptionDetails?: { exception?: { description?: string } } };
    };
    if (result?.exceptionDetails) throw new Error(result.exceptionDetails.exception?.description);
    return result ? { value: result.result.value } : null;
  } finally {
    socket.close();
  }
}
