import { expect, test } from 'vitest';
import { FAULT_CHANNEL } from '../contracts/bridges/pageChannels.ts';
import { createRuntimeDouble } from '../desktop-runtime/double/runtimeDouble.ts';
import { hearEdgeFailures } from '../foundation/errors/testing/hearEdgeFailures.ts';
import { hearPageFaults } from './pageFaults.ts';
import { appDocumentUrl } from './windows/appAddresses.ts';
import { createTrustedPages } from './windows/trustedPages.ts';

test('only the class of a page’s fault is reported, and nothing else that the page sends', async () => {
  const { runtime, page, settled } = createRuntimeDouble();
  const pages = createTrustedPages(runtime.channels);
  const signals: unknown[] = [];
  hearPageFaults(runtime.channels, pages, { report: (signal) => signals.push(signal) });
  const window = runtime.windows.open({ title: 'App', content: { width: 800, height: 600 }, page: {} });
  pages.admit(window, { role: 'main' });
  await window.page.load(appDocumentUrl('main'));
  const reported = hearEdgeFailures('renderer');

  const fault = { kind: 'renderer_fault', origin: 'unhandled_rejection', errorClass: 'type_error' };
  const view = { kind: 'entrypoint_error', entrypoint: 'chat', surface: 'home', phase: 'render' };
  const { note } = page(window.page).bridge();
  note(FAULT_CHANNEL, fault);
  note(FAULT_CHANNEL, { kind: 'preload_failed', errorClass: 'error' });
  note(FAULT_CHANNEL, { ...view, errorClass: 'other' });
  note(FAULT_CHANNEL, { ...fault, errorClass: 'Ann’s diary' });
  note(FAULT_CHANNEL, { ...view, errorClass: 'other', entrypoint: 'Ann’s diary' });
  page(window.page).bridge('https://guest.example/').note(FAULT_CHANNEL, fault);
  await settled();
  expect(reported).toEqual(['unhandled-rejection type_error', 'bridge error', 'view-render other']);
  expect(signals).toEqual([
    fault,
    { kind: 'preload_failed', errorClass: 'error' },
    { ...view, errorClass: 'other' },
  ]);
});
