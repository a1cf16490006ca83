/** What the primary instance hears of a further start. */
export interface Start {
  argv: string[];
  cwd: string;
}

export const HEARD = 'heard';

const answers = ['ending', 'heard', 'nobody'] as const;
const PATIENCE_MS = 10_000;

/**
 * The caller ends its process if there is a primary, so it blocks until it has the answer, which only another thread
 * can receive meanwhile. "ending" means that the primary hung up while it ended.
 */
export function announceStart(path: string, start: Start): (typeof answers)[number] {
  // Few starts find a primary, and with an import all would load this before their browser.
  const { Worker } = process.getBuiltinModule('node:worker_threads');
  const result = new Int32Array(new SharedArrayBuffer(4)).fill(-1);
  const workerData: Errand = { path, text: `${JSON.stringify(start)}\n`, heard: HEARD, result };
  const worker = new Worker(`(${runErrand.toString()})()`, { eval: true, workerData });
  worker.unref();
  // A primary that takes the connection and says nothing is busy, and alive.
  if (Atomics.wait(result, 0, -1, PATIENCE_MS) === 'timed-out') return 'heard';
  return answers[result[0]!]!;
}

interface Errand {
  path: string;
  text: string;
  heard: string;
  result: Int32Array;
}

/** Runs in the other thread as text, so it can name nothing of this file. */
function runErrand(): void {
  const { connect } = process.getBuiltinModule('node:net');
  const { path, text, heard, result } = process.getBuiltinModule('node:worker_threads').workerData as Errand;
  const settle = (answer: number) => {
    if (Atomics.compareExchange(result, 0, -1, answer) === -1) Atomics.notify(result, 0);
  };
  let received = '';
  const socket = connect(path, () => socket.write(text));
  socket.on('data', (part) => {
    received += String(part);
    if (received === heard) settle(1);
  });
  socket.on('error', ({ code }: NodeJS.ErrnoException) =>
    settle(code === 'ECONNREFUSED' || code === 'ENOENT' ? 2 : 0),
  );
  socket.on('close', () => settle(0));
}
