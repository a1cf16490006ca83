import { expect, test } from 'vitest';
import { type FaultReport, parseFaultReport } from '../../contracts/bridges/faultReport.ts';
import {
  createEntrypointErrorReporter,
  type EntrypointErrorEvent,
  type FaultWindow,
  installFaultReporter,
} from './faultReports.ts';

function pageWith(faults?: { report(report: FaultReport): void }) {
  const page = new EventTarget();
  const tell = (type: string, facts: object) => page.dispatchEvent(Object.assign(new Event(type), facts));
  return { page: Object.assign(page, { tamb: { faults } }) as unknown as FaultWindow, tell };
}

const catalog = { entrypointsById: { chat: {}, 'settings/usage': {} } } as never;

test('a page that keeps failing stops reporting that error, but still reports others', () => {
  const reports: FaultReport[] = [];
  const bridge = { report: (report: FaultReport) => void reports.push(report) };
  const { page, tell } = pageWith(bridge);
  installFaultReporter(page, bridge);
  createEntrypointErrorReporter(page, catalog);
  createEntrypointErrorReporter(page, catalog);
  tell('error', { error: null });
  for (let count = 0; count < 25; count++) tell('error', { error: new TypeError('secret') });
  tell('unhandledrejection', { reason: 'secret' });
  expect(reports.length).toBe(21);
  expect(reports.slice(-2)).toEqual([
    { kind: 'renderer_fault', origin: 'error', errorClass: 'type_error' },
    { kind: 'renderer_fault', origin: 'unhandled_rejection', errorClass: 'non_error' },
  ]);
});

test('each failure of a view reaches the host once', () => {
  const told: string[] = [];
  const { page } = pageWith({
    report(report) {
      const heard = parseFaultReport(report);
      if (heard?.kind === 'entrypoint_error')
        told.push(`${heard.entrypoint} ${heard.phase} ${heard.errorClass}`);
    },
  });
  const report = createEntrypointErrorReporter(page, catalog)!;
  const event: EntrypointErrorEvent = {
    entrypointId: 'chat',
    surface: 'workspace',
    phase: 'render',
    error: new TypeError(),
  };
  class OwnError extends TypeError {}
  report(event);
  report(event);
  report({ ...event, error: new RangeError() });
  report({ ...event, error: new OwnError() });
  report({ ...event, error: new DOMException() });
  report({ ...event, entrypointId: 'settings/usage' });
  report({ ...event, entrypointId: 'constructor' });
  report({ ...event, phase: 'availability' });
  report({ ...event, surface: 'aside' });
  expect(told).toEqual([
    'chat render type_error',
    'chat render range_error',
    'chat render other',
    'chat render dom_exception',
    'settings/usage render type_error',
    'unknown render type_error',
  ]);
  expect(createEntrypointErrorReporter(pageWith().page, catalog)).toBe(null);
});
