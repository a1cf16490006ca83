import type { KeyInput } from '../../contract/pages.ts';
import type { Value } from '../../../foundation/ports/value.ts';
import type { BridgedChannels } from '../bridge/channels.ts';
import { KEY_CHANNEL } from '../pages/pageInputs.ts';
import type { WindowHandle } from './appWindow.ts';
import {
  OUTSIDE_ADDRESS_CHANNEL,
  PAGE_FACTS_CHANNEL,
  type PageFacts,
  type SystemFacts,
} from './pageFacts.ts';
import type { OpenWindows } from './windows.ts';

/** Brings what the runtime's own scripts report from each page to the window and the page that it is about. */
export function followReports(
  channels: BridgedChannels,
  windows: OpenWindows,
  hearSystem: (facts: SystemFacts) => void,
): void {
  const on = (channel: string, fn: (reporter: WindowHandle, report: Value) => void) =>
    channels.onNote(channel, ({ page }, report) => {
      const reporter = windows.handleOf(page);
      if (reporter) fn(reporter, report);
    });

  on(PAGE_FACTS_CHANNEL, (window, report) => {
    const facts = report as unknown as PageFacts;
    hearSystem(facts);
    window.hear(facts);
  });
  on(OUTSIDE_ADDRESS_CHANNEL, ({ page }, url) => {
    // The address leads nowhere by itself: a judge may take it to the desktop.
    if (typeof url === 'string')
      page.allows({ url, frameUrl: page.page.url, isMainFrame: true, isRedirect: false });
  });
  channels.serveNow(
    KEY_CHANNEL,
    ({ page }, key) => windows.handleOf(page)?.page.input.keeps(key as unknown as KeyInput) ?? false,
  );
}
