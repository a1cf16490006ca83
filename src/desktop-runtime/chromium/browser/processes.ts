import { readFileSync } from 'node:fs';
import { attemptSync } from '../../../foundation/attemptSync.ts';
import type { ProcessFacts } from '../../contract/life.ts';
import { ignoreDevToolsError, type Session } from './devtools.ts';
import type { TracedFrame } from './protocol.ts';

/** The browser's processes, with the addresses of the frames of these pages that live in each. */
export async function readProcesses(
  browser: Session,
  pages: readonly Session[],
  namingFramesFromKb: number,
): Promise<ProcessFacts[]> {
  const { processInfo } = await browser.send('SystemInfo.getProcessInfo');
  const processes = processInfo.map(({ id: pid, type: kind, cpuTime }) => ({
    pid,
    kind,
    memoryKb: readMemoryKb(pid),
    cpuMs: Math.round(cpuTime * 1000),
  }));
  const frames: TracedFrame[] = [];
  // The browser takes one recording at a time.
  if (processes.some(({ kind, memoryKb }) => kind === 'renderer' && memoryKb >= namingFramesFromKb))
    for (const page of pages) frames.push(...(await readFrames(page)));
  return processes.map((process) => ({
    ...process,
    frameUrls: frames.filter(({ processId }) => processId === process.pid).map(({ url }) => url),
  }));
}

/** Only the head of a recording says which process a frame lives in. */
async function readFrames(page: Session): Promise<TracedFrame[]> {
  const frames: TracedFrame[] = [];
  const complete = Promise.withResolvers<void>();
  const stops = [
    page.on('Tracing.dataCollected', ({ value }) => {
      for (const { name, args } of value)
        if (name === 'TracingStartedInBrowser') frames.push(...(args.data?.frames ?? []));
    }),
    page.on('Tracing.tracingComplete', () => complete.resolve()),
    page.onEnded(() => complete.resolve()),
  ];
  try {
    await page.send('Tracing.start', {
      transferMode: 'ReportEvents',
      traceConfig: {
        includedCategories: ['disabled-by-default-devtools.timeline'],
        excludedCategories: ['*'],
      },
    });
    await page.send('Tracing.end');
    await complete.promise;
  } catch (error) {
    // A developer may be recording.
    ignoreDevToolsError(error);
  } finally {
    for (const stop of stops) stop();
  }
  return frames;
}

function readMemoryKb(pid: number): number {
  const status = attemptSync(() => readFileSync(`/proc/${pid}/status`, 'utf8'));
  const [, resident] = (status.ok && /^VmRSS:\s+(\d+)/m.exec(status.value)) || [];
  return Number(resident ?? 0);
}
