/**
 * Runs in a thread of its own as text, so it can name nothing of this file. The system's store can take seconds to
 * read, and a start has better things to do: the thread waits for a word before it begins.
 */
export function readCertificatesInWorker(): void {
  const { parentPort } = process.getBuiltinModule('node:worker_threads');
  parentPort?.once('message', () => {
    parentPort.postMessage(process.getBuiltinModule('node:tls').getCACertificates('system'));
  });
}
