import type { ConsoleMessage, Page } from 'playwright-core';
import type { Installation } from './installation.ts';

/** Notes what all pages of this page's browser say, and what this one said before the driver came. */
export async function watchPages(
  page: Page,
  { log, seams }: Pick<Installation, 'log' | 'seams'>,
): Promise<void> {
  const hearError = (error: Error) => {
    log.add('page', `uncaught ${error.stack || error.message}`);
    seams.notePageError(error);
  };
  const hearLine = (line: ConsoleMessage) => {
    // The browser's own errors don't name the file that they are about.
    const file = line.type() === 'error' ? line.location().url : '';
    log.add('page', `${line.type()} ${line.text()} ${file}`.trimEnd());
    seams.notePageLine(line.text());
  };
  page.context().on('weberror', (event) => hearError(event.error()));
  page.context().on('console', hearLine);
  for (const error of await page.pageErrors()) hearError(error);
  for (const line of await page.consoleMessages()) hearLine(line);
}
