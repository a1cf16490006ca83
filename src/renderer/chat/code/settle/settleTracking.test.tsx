import { expect, test } from 'vitest';
import { codeHighlightReport } from '../../../../contracts/host/telemetry/reports/codeAndDiagrams.ts';
import { createManualClock } from '../../../../foundation/timing/testing/manualClock.ts';
import type { LongTask } from './longTasks.ts';
import type { CodeHighlightMount, CodeHighlightReport } from './settleMount.ts';
import { trackCodeHighlightSettle } from './settleTracking.ts';

/** Owns a tracker as the hook does: the colour's arrival replaces it. */
async function track({ tasks, colorsAny = true }: { tasks?: LongTask[]; colorsAny?: boolean }) {
  const clock = createManualClock();
  await clock.advance(1000);
  const element = document.createElement('pre');
  const reports: CodeHighlightReport[] = [];
  let detach: (() => void) | undefined;
  let isDone = false;
  function attach(mount: CodeHighlightMount) {
    detach?.();
    detach = trackCodeHighlightSettle(mount, {
      clock,
      watchLongTasks: (onTasks) => (tasks ? () => onTasks(tasks) : null),
      colorsAny: () => colorsAny,
      onLexed: () => () => {},
      report: (report) => reports.push(report),
      onColored: (coloredAt) => attach({ ...mount, coloredAt }),
      onDone: () => (isDone = true),
    })(element);
  }
  const block = { surface: 'message', code: 'let a', language: 'ts' } as const;
  attach({
    block,
    tokenizer: 'highlights',
    language: 'typescript',
    startedAt: 1000,
    coloredAt: null,
    sampleOneIn: 100,
  });
  await clock.advance(300);
  element.innerHTML =
    '<span class="ui-default-code__line-content"><span style="color: red">let</span></span>';
  await new Promise((resolve) => setTimeout(resolve));
  return { clock, reports, detach: () => detach?.(), isDone: () => isDone };
}

test('reports the time to the first colour, and the longest task that overlaps it', async () => {
  const tasks = [
    { startTime: 100, duration: 900 },
    { startTime: 950, duration: 80 },
    { startTime: 1300, duration: 400 },
  ];
  const { clock, reports, detach } = await track({ tasks });
  await clock.advance(5000);
  detach();
  expect(reports).toMatchObject([{ firstColorMs: 300, longestTaskMs: 80 }]);
  expect(codeHighlightReport.accepts(reports[0])).toBe(true);
});

test('a coloured block that leaves early is reported at once', async () => {
  const { reports, detach } = await track({});
  detach();
  expect(reports.map((report) => 'longestTaskMs' in report)).toEqual([false]);
});

test('code that gets no colour is not reported', async () => {
  const { clock, reports, isDone } = await track({ colorsAny: false });
  await clock.advance(5000);
  expect([reports, isDone()]).toEqual([[], true]);
});
