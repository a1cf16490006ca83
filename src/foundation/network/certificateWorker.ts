/**
 * Runs in a thread of its own, which gets only the text of this function, so it can't use anything else in this file.
 * Reading the system's store can take seconds, which mustn't slow a start: the thread waits for a message before it
 * begins.
 */
export function readCertificatesInWorker(): void {
  const { parentPort } = process.getBuiltinModule('node:worker_threads');
  parentPort?.once('message', () => {
    parentPort.postMessage(process.getBuiltinModule('node:tls').getCACertificates('system'));
  });
}
